import type { Language } from '../../shared/languages.ts'

const BRITISH =
  'January February March April May June July August September October November December Jan Feb Mar Apr Jun Jul Aug Sept Oct Nov Dec Sun Mon Tue Wed Thu Fri Sat'
const WELSH =
  'Ionawr Chwefror Mawrth Ebrill Mai Mehefin Gorffennaf Awst Medi Hydref Tachwedd Rhagfyr Ion Chwef Maw Ebr Meh Gorff Awst Medi Hyd Tach Rhag Sul Llun Maw Mer Iau Gwe Sad'
/** Months and days of the week. */
export const welshNames = WELSH.split(' ')
const translated = new Map(BRITISH.split(' ').map((name, i) => [name, welshNames[i]]))

/** Days and times as the interface language writes them. The browser knows no Welsh ones and puts British ones there. */
export function dates(language: Language, parts: Intl.DateTimeFormatOptions): { format(time: Date): string } {
  const format = new Intl.DateTimeFormat([language === 'en' ? 'en-GB' : language, 'en-GB'], parts)
  if (language !== 'cy') return format
  return { format: time => format.format(time).replaceAll(/\p{L}+/gu, word => translated.get(word) ?? word) }
}
