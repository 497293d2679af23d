import type { Language } from '../languages.ts'
import extraRows from '../messages/extras.ts'
import { messages } from '../messages/index.ts'
import { fill, type Values } from './fill.ts'
import { base, type Translate } from './index.ts'
import type { Row, Rows } from './row.ts'
import { shown } from './shown.ts'

/** All texts. */
export const rows = { ...base, ...extraRows, ...messages }

/** The row of a text that is only known at run time. */
export const rowOf = (english: string): Row | undefined => (Object.hasOwn(rows, english) ? (rows as Rows)[english] : undefined)

/** The main side's `T`: the texts in one language. */
export const translator =
  (language: Language): Translate =>
  (text: string, values?: Values) => {
    const translated = (language !== 'en' && rowOf(text)?.[language]) || shown(text)
    return values ? fill(translated, values) : translated
  }
