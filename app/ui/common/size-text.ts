import type { Language } from '../../shared/languages.ts'

const UNITS = [
  [1_073_741_824, 'GiB'],
  [1_048_576, 'MiB'],
  [1024, 'KiB'],
  [1, 'B'],
] as const

/** The size of a file or a storage, as the language writes numbers. */
export function sizeText(bytes: number, language: Language): string {
  const [size, unit] = UNITS.find(([size]) => bytes >= size) ?? UNITS[3]
  const locales = [language === 'en' ? 'en-GB' : language, 'en-GB']
  return `${new Intl.NumberFormat(locales, { maximumFractionDigits: 2 }).format(bytes / size)} ${unit}`
}
