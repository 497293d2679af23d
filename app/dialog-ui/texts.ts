import type { Language } from '../shared/languages.ts'
import fileChooser from '../shared/texts/file-chooser.ts'
import { fill, type Values } from '../shared/texts/fill.ts'
import general from '../shared/texts/general.ts'
import type { Rows } from '../shared/texts/row.ts'
import { shown } from '../shared/texts/shown.ts'

// Only the rows that this small page needs.
const rows = { ...fileChooser, ...general }

export type Text = keyof typeof rows

/** A text in the language of the page. */
export function T(text: Text, values: Values = {}): string {
  const language = document.documentElement.lang as Language
  return fill(language === 'en' ? shown(text) : ((rows as Rows)[text]?.[language] ?? text), values)
}
