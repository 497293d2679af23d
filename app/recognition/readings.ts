import { valid } from '../shared/business-date.ts'
import type { Evidence, PreviewField, RecognisedLine } from '../shared/document-preview.ts'
import type { BusinessDate } from '../shared/records.ts'

/** A label at the start of a line, with what reads the value after it. */
export type LabelRule<V extends string | number = string> = readonly [label: RegExp, read: (value: string) => V | null]

export const missing = <V extends string | number>(evidence: Evidence<V>[] = []): PreviewField<V> => ({
  status: 'missing',
  value: null,
  evidence,
})

/** Something is there, and a person has to say what it is. */
export const ambiguous = <V extends string | number>(evidence: Evidence<V>[]): PreviewField<V> => ({
  status: 'ambiguous',
  value: null,
  evidence,
})

/** What labelled lines agree on. One that can't be read, or says something else, leaves it to a person. */
export function suggestion<V extends string | number>(lines: readonly RecognisedLine[], [label, read]: LabelRule<V>): PreviewField<V> {
  const evidence = lines.flatMap(line => {
    const raw = label.exec(line.text)?.[1]?.trim()
    return raw === undefined ? [] : [{ ...line, raw, parsed: read(raw) }]
  })
  const values = new Set(evidence.filter(({ raw }) => raw).map(({ parsed }) => parsed))
  const [value] = values
  if (value === undefined) return missing(evidence)
  return value === null || values.size > 1 ? ambiguous(evidence) : { status: 'suggested', value, evidence }
}

export const MONTHS = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
]

/** The number of an English month, by its name or its first three letters; 0 for anything else. */
const monthOf = (name: string) => MONTHS.findIndex(month => month === name.toLowerCase() || month.slice(0, 3) === name.toLowerCase()) + 1

/** A date as it is printed. 4/5/2024 may be April or May: only a document that is known to be British settles that. */
export function date(text: string, ukDocument = false): BusinessDate | null {
  const iso = (year = '', month: string | number = '', day = '') => {
    const found = `${year}-${String(month).padStart(2, '0')}-${day.padStart(2, '0')}`
    return valid(found) ? found : null
  }
  const american = /^([a-z]+)\s+(\d{1,2}),\s*(\d{4})$/i.exec(text)
  if (american) return iso(american[3], monthOf(american[1] ?? ''), american[2])
  const named = /^(\d{1,2})\s+([a-z]+),?\s+(\d{4})$/i.exec(text)
  if (named) return iso(named[3], monthOf(named[2] ?? ''), named[1])
  const yearFirst = /^(\d{4})([/.])(\d{1,2})\2(\d{1,2})$/.exec(text)
  if (yearFirst) return iso(yearFirst[1], yearFirst[3], yearFirst[4])
  const numeric = /^(\d{1,2})([-/.])(\d{1,2})\2(\d{4})$/.exec(text)
  if (numeric) {
    const [, day = '', separator, month = '', year] = numeric
    const isUnclear = separator !== '.' && Number(day) <= 12 && Number(month) <= 12 && Number(day) !== Number(month)
    return isUnclear && !ukDocument ? null : iso(year, month, day)
  }
  return valid(text) ? text : null
}

const HYPHENATED = /^(\d{1,2})-([a-z]{3,9})-(\d{4})$/i

/** The day that a date means on a paper made by a program: those print 5-Mar-2024, too, which people don't write. */
export function digitalInvoiceDate(text: string, ukDocument = false): BusinessDate | null {
  const [, day, month = '', year] = HYPHENATED.exec(text) ?? []
  return date(day ? `${day} ${month.toLowerCase() === 'sept' ? 'Sep' : month} ${year}` : text, ukDocument)
}

/** A date in a document that is known to be British. */
export const ukDate = (text: string) => digitalInvoiceDate(text, true)
