import type { Language } from '../languages.ts'

/** A text in the other interface languages. The English text is the key that the row stands under. */
export type Row = Readonly<Record<Exclude<Language, 'en'>, string>>

export type Rows = Readonly<Record<string, Row>>
