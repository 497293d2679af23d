import type { Language } from '../languages.ts'
import type { Rows } from './row.ts'

/** A text in the languages that are known of it. */
export type Entry = { readonly [L in Language]?: string }

/** The page's table of texts, keyed by the exact English text. */
type Dictionary = Record<string, Entry>

declare global {
  /** Only the page has it: its script `translations` creates it, later scripts add the rows of their screens. */
  var ZRNTranslations: Dictionary | undefined
}

/** The text of an entry in a language; a text that is missing or empty counts as none. */
export function textIn(entry: Entry | undefined, language: string): string | undefined {
  const text = entry && Object.hasOwn(entry, language) ? entry[language as Language] : undefined
  return typeof text === 'string' && text ? text : undefined
}

/** A text of the page's table in a language. */
export const dictionaryText = (english: string, language: string): string | undefined => {
  const dictionary = globalThis.ZRNTranslations
  return dictionary && Object.hasOwn(dictionary, english) ? textIn(dictionary[english], language) : undefined
}

/** Adds rows to the page's table, each with its English text too: failures look that up like any language. No text has two rows. */
export function addRows(rows: Rows): void {
  const dictionary = (globalThis.ZRNTranslations ??= {})
  for (const [en, row] of Object.entries(rows)) dictionary[en] = { en, ...row }
}
