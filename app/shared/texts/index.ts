import type { Language } from '../languages.ts'
import extraRows from '../messages/extras.ts'
import { messages } from '../messages/index.ts'
import access from './access.ts'
import amountsAndDates from './amounts-and-dates.ts'
import attachments from './attachments.ts'
import files from './files.ts'
import { fill, type Values } from './fill.ts'
import general from './general.ts'
import paymentOptions from './payment-options.ts'
import presentation from './presentation.ts'
import records from './records.ts'
import type { Row, Rows } from './row.ts'

/** A file a subject, in alphabetical order: so two people who add one rarely meet in the same line. */
export const base = {
  ...access,
  ...amountsAndDates,
  ...attachments,
  ...files,
  ...general,
  ...paymentOptions,
  ...presentation,
  ...records,
}

/** All texts. On the page only the scripts that fill its table hold them; the others import nothing but the types. */
export const rows = {
  ...base,
  ...extraRows,
  ...messages,
}

type Key = keyof typeof rows

/** A text with places for values, such as `{total}`. */
export type Template = Extract<Key, `${string}{${string}}${string}`>

/** A text that stands as it is. */
export type Text = Exclude<Key, Template>

type Names<K extends string> = K extends `${string}{${infer Name}}${infer Rest}` ? Name | Names<Rest> : never

/** The values that a template asks for. */
export type ValuesOf<K extends string> = { readonly [N in Names<K>]: string | number }

/** `T('Save client')`, `T('{shown} of {total}', { shown: 20, total: 135 })`: a text in the user's language. */
export type Translate = <K extends Text | Template>(text: K, ...values: [K] extends [Template] ? [values: ValuesOf<K>] : []) => string

/** The words of an English text that are shown. What follows ` @` only tells two meanings of one word apart: `From @sender`. */
export const shown = (english: string): string => english.replace(/ @[a-z ]+$/, '')

/** The row of a text that is only known at run time. */
export const rowOf = (english: string): Row | undefined => (Object.hasOwn(rows, english) ? (rows as Rows)[english] : undefined)

/** The main side's `T`: the texts in one language. */
export const translator =
  (language: Language): Translate =>
  (text: string, values?: Values) => {
    const translated = (language !== 'en' && rowOf(text)?.[language]) || shown(text)
    return values ? fill(translated, values) : translated
  }
