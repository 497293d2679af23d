import { docInput } from '../records/documents/drafts.ts'
import { date, id, oneOf, text, today } from '../records/helpers.ts'
import { isWhole } from '../records/values.ts'
import { add, now } from '../shared/business-date.ts'
import { isLive } from '../shared/finance.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, Occurrence, Pattern, Recurring } from '../shared/records.ts'
import { FREQUENCIES } from '../shared/records/workflow.ts'
import { refusal } from '../shared/refusal.ts'
import { forDay } from '../shared/repeated-document.ts'
import type { CatchUp } from '../shared/summaries.ts'
import { findClient } from './jobs.ts'

/** So many missed dates are offered at once. */
const MOST_DATES = 60

const DAYS: { readonly [F in Recurring['frequency']]?: number } = { weekly: 7, fortnightly: 14 }
const MONTHS: { readonly [F in Recurring['frequency']]?: number } = { monthly: 1, quarterly: 3, yearly: 12 }

type Schedule = Pick<Recurring, 'frequency' | 'interval' | 'anchorDay'>

/** The date after one. A month without that day gives its last one, and the next month has the day again. */
export function following({ frequency, interval, anchorDay }: Schedule, day: BusinessDate): BusinessDate {
  const months = MONTHS[frequency]
  if (!months) return add(day, DAYS[frequency] ?? interval)
  const month = Temporal.PlainDate.from(day).with({ day: 1 }).add({ months })
  return month.with({ day: Math.min(anchorDay, month.daysInMonth) }).toString()
}

export const occurrenceKey = (templateId: string, day: BusinessDate) => `recurring|${templateId}|${day}`

type Handled = ReadonlySet<string>
export const handledDates = ({ occurrences }: Pick<BusinessRecords, 'occurrences'>): Handled => new Set(occurrences.map(({ key }) => key))

/** The first date from one on that nothing was decided about yet. */
function firstOpen(template: Recurring, from: BusinessDate, handled: Handled): BusinessDate {
  let day = from
  while (handled.has(occurrenceKey(template.id, day))) day = following(template, day)
  return day
}

const find = ({ recurring }: BusinessRecords, id: unknown): Recurring => {
  const template = recurring.find(template => template.id === id && !template.cancelledAt)
  if (!template) throw refusal('Recurring invoice not found.')
  return template
}

const KEPT = [
  ...(['lines', 'net', 'vat', 'total', 'discount', 'discountType', 'discountValue', 'discountCents'] as const),
  ...(['kind', 'clientId', 'client', 'date', 'due', 'supply', 'showSupplyDate'] as const),
  ...(['notes', 'reference', 'paymentMethodId', 'jobId', 'separateSeries'] as const),
] satisfies (keyof Pattern)[]

/** Keeps an invoice as the pattern of those to come: what is charged to whom, and nothing of its own history. */
export function createRepeat(records: BusinessRecords, input: Fields<'id' | 'frequency' | 'next'>) {
  const invoice = records.documents.find(document => document.id === input.id && document.kind === 'invoice' && isLive(document))
  if (!invoice) throw refusal('Invoice not found.')
  const frequency = oneOf(FREQUENCIES, input.frequency)
  const { next } = input
  if (!frequency || !date(next)) throw refusal('Choose an invoice and valid recurrence.')
  const source = structuredClone(invoice)
  const anchor = anchors(next)
  records.recurring.push({
    id: id(),
    template: Object.fromEntries(KEPT.map(name => [name, source[name]])) as unknown as Pattern,
    frequency,
    interval: 7,
    // The invoice itself is the one of its own day: that work isn't charged twice.
    next: next === invoice.date ? following({ frequency, interval: 7, ...anchor }, next) : next,
    ...anchor,
    dueDays: 14,
    active: true,
    revision: 1,
    createdAt: now().toISOString(),
  })
}

export const anchors = (day: BusinessDate) => ({ anchorDay: Number(day.slice(8)), anchorMonth: Number(day.slice(5, 7)) })

export function editRepeat(records: BusinessRecords, input: Fields<'id' | 'frequency' | 'interval' | 'next' | 'dueDays'>) {
  const template = find(records, input.id)
  const frequency = oneOf(FREQUENCIES, input.frequency)
  const { next } = input
  const [interval, dueDays] = [Number(input.interval ?? template.interval), Number(input.dueDays ?? template.dueDays)]
  if (!frequency || !date(next) || !isWhole(interval, 1, 366) || !isWhole(dueDays, 0, 366))
    throw refusal('Choose a valid recurring schedule.')
  // 28 February may stand for the 31st that somebody once chose.
  if (next !== template.next || !MONTHS[template.frequency]) Object.assign(template, anchors(next))
  Object.assign(template, { frequency, interval, dueDays, revision: template.revision + 1 })
  template.next = firstOpen(template, next, handledDates(records))
}

export function toggleRepeat(records: BusinessRecords, input: Fields<'id'>) {
  const template = find(records, input.id)
  template.active = !template.active
}

/** Ends it for good. It stays as the history of what it made. */
export function cancelRepeat(records: BusinessRecords, input: Fields<'id' | 'confirm'>) {
  const template = find(records, input.id)
  if (input.confirm !== true) throw refusal('Confirm cancelling this recurring invoice.')
  Object.assign(template, { active: false, cancelledAt: now().toISOString() })
}

const isBlocked = (records: BusinessRecords, { template }: Recurring) => findClient(records, template.clientId)?.active !== true

const BLOCKED = 'The client is inactive or deleted. To go on, make a new template from an invoice for another client.'

/** The dates up to today that are still to be decided about. */
export function recurringPreview(records: BusinessRecords, template: Recurring, handled = handledDates(records), day = today()): CatchUp {
  const dates: BusinessDate[] = []
  let next = template.next
  for (; template.active && next <= day && dates.length < MOST_DATES; next = following(template, next)) {
    if (!handled.has(occurrenceKey(template.id, next))) dates.push(next)
  }
  const blocked = isBlocked(records, template) ? BLOCKED : ''
  return { dates, count: dates.length, truncated: template.active && dates.length === MOST_DATES && next <= day, blocked }
}

/** Makes the draft of one date, or notes that the date is skipped. */
function handle(records: BusinessRecords, template: Recurring, day: BusinessDate, make: boolean) {
  const key = occurrenceKey(template.id, day)
  let documentId = ''
  if (make) {
    if (isBlocked(records, template)) throw refusal(BLOCKED)
    const pattern = template.template
    const draft = docInput(records, { ...pattern, ...forDay(pattern, records, day, template.dueDays) })
    Object.assign(draft, {
      occurrenceKey: key,
      recurringId: template.id,
      recurringDate: day,
      recurringRevision: template.revision,
    })
    records.documents.push(draft)
    documentId = draft.id
  }
  const occurrence: Occurrence = {
    id: id(),
    key,
    recurringId: template.id,
    date: day,
    revision: template.revision,
    documentId,
    createdAt: now().toISOString(),
  }
  records.occurrences.push(occurrence)
}

/** Drafts the next invoice, be it before its day. */
export function draftNext(records: BusinessRecords, input: Fields<'id'>) {
  const template = find(records, input.id)
  if (!template.active) throw refusal('Resume this recurring invoice first.')
  const { next } = template
  if (handledDates(records).has(occurrenceKey(template.id, next))) throw refusal('This date already has a draft.')
  handle(records, template, next, true)
  template.next = firstOpen(template, next, handledDates(records))
}

/** Drafts the chosen ones of the dates that are due and skips the others, once somebody has looked at all of them. */
export function catchUp(records: BusinessRecords, input: Fields<'id' | 'dates' | 'skip' | 'confirm'>) {
  const template = find(records, input.id)
  const { dates } = recurringPreview(records, template)
  const [chosen, skipped] = [input.dates, input.skip].map(list => new Set(Array.isArray(list) ? list.map(day => text(day)) : []))
  const decided = (day: BusinessDate) => chosen?.has(day) !== skipped?.has(day)
  const known = (chosen?.size ?? 0) + (skipped?.size ?? 0) === dates.length
  if (input.confirm !== true || dates.length === 0 || !known || !dates.every(decided))
    throw refusal('Due dates changed. Review them again.')
  for (const day of dates) handle(records, template, day, chosen?.has(day) === true)
  template.next = firstOpen(template, template.next, handledDates(records))
}
