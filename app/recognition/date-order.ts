// Whether 4/5/2024 is in April or in May. Neither the language nor the seller's country settles that alone, since programs from
// everywhere print invoices; the other dates of the document do.
import type { Evidence, PreviewField, PreviewFields, PrintedDates, RecognisedLine } from '../shared/document-preview.ts'
import { onPage } from './labels.ts'
import { ambiguous, digitalInvoiceDate } from './readings.ts'

type DateOrder = NonNullable<PrintedDates['order']>

const FORMAT = /\b(?:mm?|month) ?[-/.] ?(?:dd?|day) ?[-/.] ?(?:yy|yyy|yyyy|year)\b/i
const IN_FIGURES = /(?<![\d/.-])(\d{1,2})([-/.])(\d{1,2})\2\d{4}(?!\d)/g
const TIME = /\b\d{1,2}:\d\d\b/

/** The order in which a document prints its dates, as far as anything tells. `seller`: where that stands, and its money is British too. */
export function dateOrder(
  lines: readonly RecognisedLine[],
  issuedOn: PreviewField,
  dueOn: PreviewField,
  seller: 'British' | 'foreign' | undefined,
): DateOrder | undefined {
  const printed = lines.flatMap(({ text }) =>
    [...text.matchAll(IN_FIGURES)].map(([, first, , second]) => ({ text, first: Number(first), second: Number(second) })),
  )
  if (onPage(lines, 1).some(({ text }) => FORMAT.test(text)) || printed.some(({ first, second }) => first <= 12 && second > 12)) {
    return 'month first'
  }
  // A browser adds day and time in its own way when it prints.
  if (printed.some(({ text, first, second }) => first > 12 && second <= 12 && !TIME.test(text))) return 'day first'
  if (seller === 'foreign') return undefined
  return byTerms(issuedOn, dueOn) ?? (seller ? 'day first' : undefined)
}

const USUAL = new Set([0, 7, 10, 14, 15, 20, 21, 28, 29, 30, 31, 45, 59, 60, 61, 62, 89, 90, 91, 92])

/** Invoices are due after two weeks or a month, not the day after and not before they were written. */
function byTerms(issuedOn: PreviewField, dueOn: PreviewField): DateOrder | undefined {
  const [issued, due] = [issuedOn, dueOn].map(({ evidence }) => evidence.map(numbersOf).find(numbers => numbers))
  if (!issued || !due) return undefined
  const days = (from: Figures, to: Figures) =>
    (Date.UTC(to.year, to.month - 1, to.day) - Date.UTC(from.year, from.month - 1, from.day)) / 86_400_000
  const turned = ({ day, month, year }: Figures) => ({ day: month, month: day, year })
  const dayFirst = USUAL.has(days(issued, due))
  const monthFirst = USUAL.has(days(turned(issued), turned(due)))
  if (dayFirst === monthFirst) return undefined
  return dayFirst ? 'day first' : 'month first'
}

const NUMERIC = /^(\d{1,2})([-/.])(\d{1,2})\2(\d{4})$/
interface Figures {
  day: number
  month: number
  year: number
}
/** The figures of a date, as if its day came first. */
function numbersOf({ raw = '' }: Evidence): Figures | undefined {
  const [, day, , month, year] = NUMERIC.exec(raw) ?? []
  return year === undefined ? undefined : { day: Number(day), month: Number(month), year: Number(year) }
}

/** A date field, once the order of its document is known. */
export function inOrder(field: PreviewField, order: DateOrder | undefined): PreviewField {
  const isEither = (entry: Evidence) => {
    const figures = numbersOf(entry)
    return figures?.day !== figures?.month
  }
  if (order === 'month first' && field.evidence.some(isEither)) return ambiguous(field.evidence)
  if (field.status !== 'ambiguous') return field
  const evidence = field.evidence.map(entry => ({ ...entry, parsed: digitalInvoiceDate(entry.raw ?? '', order === 'day first') }))
  const value = evidence[0]?.parsed
  return value && evidence.every(({ parsed }) => parsed === value) ? { status: 'suggested', value, evidence } : field
}

/** What the dates of an invoice tell about others, and what others may tell about its own. */
export function printedDates(lines: readonly RecognisedLine[], { issuedOn, dueOn }: PreviewFields): PrintedDates {
  const order = dateOrder(lines, issuedOn, dueOn, undefined)
  const ifDayFirst = (field: PreviewField) => (field.status === 'ambiguous' ? inOrder(field, 'day first').value : null)
  const [issued, due] = [issuedOn, dueOn].map(ifDayFirst)
  return { ...(order && { order }), ...(issued && { issuedOn: issued }), ...(due && { dueOn: due }) }
}
