import type { Language } from '../languages.ts'
import type { Rows } from './row.ts'

/** A text in the languages that are known of it. */
export type Entry = { readonly [L in Language]?: string }

/** The page's table of texts, keyed by the exact English text. */
export type Dictionary = Record<string, Entry>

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

/** How a script that adds rows treats the entry that stands there already. */
export type Policy = (entry: Entry, added: Entry) => Entry

const texts = (entry: Entry, holds = (_language: string, _text: string): boolean => true): Entry =>
  Object.fromEntries(Object.entries(entry).filter(([language, text]) => textIn(entry, language) && holds(language, text)))

export const replaceRow: Policy = (_entry, added) => added

export const addIfAbsent: Policy = entry => entry

export const keepExisting: Policy = (entry, added) => ({ ...added, ...texts(entry) })

/** As `keepExisting`, but a copy of the English is no translation and gives way. */
export const keepTranslated: Policy = (entry, added) => ({
  ...added,
  ...texts(entry, (language, text) => language === 'en' || text !== added.en),
})

export const overrideGiven: Policy = (entry, added) => ({ ...entry, ...added })

/** Adds rows to the page's table. Each entry carries its English text too, as failures look that up like any language. */
export function addRows(rows: Rows | Dictionary, policy: Policy): void {
  const dictionary = (globalThis.ZRNTranslations ??= {})
  for (const [en, row] of Object.entries(rows)) {
    const entry = Object.hasOwn(dictionary, en) ? dictionary[en] : undefined
    dictionary[en] = entry ? policy(entry, { en, ...row }) : { en, ...row }
  }
}
