import type { Dialogs, FileFilter } from '../host/host.ts'
import { isLanguage } from '../shared/languages.ts'
import type { Text } from '../shared/texts/index.ts'
import { rowOf, translator } from '../shared/texts/translator.ts'

// Callers write the texts of their dialogs in English. Here they become the user's, where the table has them.

export const text = <T>(language: string, value: T): T | string =>
  typeof value === 'string' && isLanguage(language) && rowOf(value) ? translator(language)(value as Text) : value

const TEXTS = ['title', 'message', 'detail', 'buttonLabel', 'checkboxLabel'] as const

interface Translatable extends Partial<Record<(typeof TEXTS)[number], unknown>> {
  buttons?: readonly string[]
  filters?: readonly FileFilter[]
}

/** A copy of a dialog's options in that language. */
export function options<O>(language: string, given: O): O {
  if (typeof given !== 'object' || given === null) return given
  const { buttons, filters, ...rest } = given as Translatable
  const translated = TEXTS.filter(name => name in rest).map(name => [name, text(language, rest[name])])
  return {
    ...given,
    ...Object.fromEntries(translated),
    ...(buttons && { buttons: buttons.map(button => text(language, button)) }),
    ...(filters && { filters: filters.map(filter => ({ ...filter, name: text(language, filter.name) })) }),
  }
}

/** From now on the file choosers speak the user's language. */
export function install(dialogs: Dialogs, language: () => string): void {
  const { showOpenDialog, showSaveDialog } = dialogs
  dialogs.showOpenDialog = (parent, given) => showOpenDialog(parent, options(language(), given))
  dialogs.showSaveDialog = (parent, given) => showSaveDialog(parent, options(language(), given))
}
