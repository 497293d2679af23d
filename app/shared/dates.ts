import { localInput, type Moment, valid } from './business-date.ts'
import type { Language } from './languages.ts'

const BRITISH =
  'January February March April May June July August September October November December Jan Feb Mar Apr Jun Jul Aug Sept Oct Nov Dec Sun Mon Tue Wed Thu Fri Sat'
const WELSH =
  'Ionawr Chwefror Mawrth Ebrill Mai Mehefin Gorffennaf Awst Medi Hydref Tachwedd Rhagfyr Ion Chwef Maw Ebr Meh Gorff Awst Medi Hyd Tach Rhag Sul Llun Maw Mer Iau Gwe Sad'
/** Months and days of the week. */
export const welshNames = WELSH.split(' ')
const translated = new Map(BRITISH.split(' ').map((name, i) => [name, welshNames[i]]))

/**
 * Days and times as the interface language writes them. The browser knows no Welsh ones and puts British ones there, and has a word for
 * "year" behind each Russian and Ukrainian one.
 */
export function dates(language: Language, parts: Intl.DateTimeFormatOptions): { format(time: Date): string } {
  const format = new Intl.DateTimeFormat([language === 'en' ? 'en-GB' : language, 'en-GB'], parts)
  const write = (time: Date) => format.format(time).replace(/(?<=\d)\s[гр]\./, '')
  return { format: language === 'cy' ? time => write(time).replaceAll(/\p{L}+/gu, word => translated.get(word) ?? word) : write }
}

/** Months, as in `2026-10`, by their names: October 2026. Below a chart of one year: Oct. */
export const monthNames = (language: Language, { short = false } = {}) => {
  const { format } = dates(language, { timeZone: 'UTC', ...(short ? { month: 'short' } : { month: 'long', year: 'numeric' }) })
  return (month: string) => format(new Date(month))
}

const MONTHS: Readonly<Record<Exclude<Language, 'de'>, string>> = {
  en: 'Jan Feb Mar Apr May Jun Jul Aug Sept Oct Nov Dec',
  ru: 'янв. февр. мар. апр. мая июн. июл. авг. сент. окт. нояб. дек.',
  uk: 'січ. лют. бер. квіт. трав. черв. лип. серп. вер. жовт. лист. груд.',
  pl: 'sty lut mar kwi maj cze lip sie wrz paź lis gru',
  cy: 'Ion Chwef Maw Ebr Mai Meh Gorff Awst Medi Hyd Tach Rhag',
}

/**
 * The one short form in which lists, headings and sentences show a day: 26 Oct 2026. By hand, since a list has many, and the browser's own
 * way holds up the first screen while it gets ready. What is no day, as in old records, stands as it is.
 */
export function shortDate(language: Language, date: string | null | undefined): string {
  if (!valid(date)) return date ?? ''
  const [year, month, day] = date.split('-') as [string, string, string]
  if (language === 'de') return `${day}.${month}.${year}`
  return [Number(day), MONTHS[language].split(' ')[Number(month) - 1], year].join('\u00a0')
}

/** A moment by London's clocks, in the same form. */
export function dayAndTime(language: Language, at: Moment): string {
  const [day, time] = localInput(at).split('T')
  return `${shortDate(language, day)}, ${time}`
}
