import { type Language, languageNames, languages } from '../../shared/languages.ts'
import { dictionaryText } from '../../shared/texts/dictionary.ts'
import general from '../../shared/texts/general.ts'
import type { Rows } from '../../shared/texts/row.ts'

export const codes = languages

export const labels = languageNames

/** The most common words, for a page whose table of texts is missing. */
const builtIn: Rows = general

const missing = new Set<string>()

/** The texts asked for that have no translation, as `de:Save client`. */
export const missingKeys = (): string[] => [...missing]

/** A text in a language. What has no translation is shown in English and remembered. */
export function translate(code: Language, en: string, ru?: string): string {
  if (code === 'en') return en
  const further = code === 'ru' ? ru : code !== 'cy' && Object.hasOwn(builtIn, en) && builtIn[en]?.[code]
  const text = dictionaryText(en, code) || further
  if (text) return text
  missing.add(`${code}:${en}`)
  return en
}
