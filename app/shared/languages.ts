/** The interface languages, in the order in which every list of languages stands. */
export const languages = ['en', 'ru', 'uk', 'pl', 'de', 'cy'] as const

export type Language = (typeof languages)[number]

/** Each language's own name, shown the same in every interface language. */
export const languageNames: Readonly<Record<Language, string>> = {
  en: 'English',
  ru: 'Русский',
  uk: 'Українська',
  pl: 'Polski',
  de: 'Deutsch',
  cy: 'Cymraeg',
}

export const isLanguage = (value: unknown): value is Language => (languages as readonly unknown[]).includes(value)

/** The language that was chosen, or English. */
export const languageOf = (value: unknown): Language => (isLanguage(value) ? value : 'en')
