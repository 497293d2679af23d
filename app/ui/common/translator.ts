import type { Language } from '../../shared/languages.ts'
import { fill, type Values } from '../../shared/texts/fill.ts'
import type { Translate } from '../../shared/texts/index.ts'
import { shown } from '../../shared/texts/shown.ts'
import { translate } from '../texts/languages.ts'

/** The page's `T`: texts in the language that is on screen at that moment. */
export const translator =
  (language: () => Language): Translate =>
  (text: string, values?: Values) => {
    const translated = shown(translate(language(), text))
    return values ? fill(translated, values) : translated
  }

/** For page scripts that aren't handed a `T`: texts in the language that the page says it is in. */
export const pageText: Translate = translator(() => document.documentElement.lang as Language)
