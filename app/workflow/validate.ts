import { date } from '../records/helpers.ts'
import type { Check } from '../records/rules.ts'
import { isList, isNew, isOneOf, isText, isWhole, type Unchecked } from '../records/values.ts'
import type {
  BusinessDocument,
  BusinessRecords,
  Client,
  ClientContact,
  ClientSite,
  Job,
  PeriodLock,
  Recurring,
  TaxReminder,
} from '../shared/records.ts'
import { FREQUENCIES, JOB_STATUSES } from '../shared/records/workflow.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { MOST_CONTACTS, MOST_SITES } from './client-card.ts'
import { QUOTE_STATES } from './quotes.ts'

const isJob = (job: Unchecked<Job>) => isText(job?.title, 200) && job.title.trim() !== '' && isOneOf(JOB_STATUSES, job.status)

const isSite = (site: Unchecked<ClientSite>) => isText(site?.id) && isText(site.name, 150) && isText(site.address, 1000)
const isContact = (contact: Unchecked<ClientContact>) => isText(contact?.id) && isText(contact.name, 150) && isText(contact.email, 254)
const isCard = ({ sites = [], contacts = [] }: Client) =>
  isList(sites, MOST_SITES) && sites.every(isSite) && isList(contacts, MOST_CONTACTS) && contacts.every(isContact)

function jobLinks({ jobs, documents, expenses, timesheets, workerPayments }: BusinessRecords) {
  const known = new Set(jobs.map(({ id }) => id))
  const linked: readonly (readonly { jobId?: string }[])[] = [documents, expenses, timesheets, workerPayments]
  return linked.every(rows => rows.every(({ jobId }) => !jobId || known.has(jobId)))
}

/** A quotation and its invoice name each other. What is left of a document that was deleted for good names nothing. */
function conversions({ documents }: BusinessRecords) {
  const byId = new Map(documents.map(document => [document.id, document]))
  const isPaired = (id: string | undefined, kind: BusinessDocument['kind'], names: (other: BusinessDocument) => boolean) => {
    const other = id ? byId.get(id) : undefined
    return !id || (other?.kind === kind && (Boolean(other.purgedAt) || names(other)))
  }
  return documents.every(
    ({ id, kind, conversionId, sourceQuoteId, purgedAt }) =>
      purgedAt ||
      (kind === 'quote'
        ? isPaired(conversionId, 'invoice', invoice => invoice.sourceQuoteId === id)
        : isPaired(sourceQuoteId, 'quote', quote => quote.conversionId === id)),
  )
}

function reversals({ expenses }: BusinessRecords) {
  const byId = new Map(expenses.filter(({ reversalOf, reversedBy }) => reversalOf || reversedBy).map(expense => [expense.id, expense]))
  return expenses.every(({ id, reversalOf, reversedBy, amount, vat }) => {
    if (reversedBy) return byId.get(reversedBy)?.reversalOf === id
    const original = reversalOf ? byId.get(reversalOf) : undefined
    return !reversalOf || (original?.reversedBy === id && original.amount + amount === 0 && original.vat + vat === 0)
  })
}

function occurrences({ occurrences }: BusinessRecords) {
  const [ids, keys] = [new Set<unknown>(), new Set<unknown>()]
  return occurrences.every(({ id, key }) => isNew(id, ids) && isNew(key, keys))
}

const isSchedule = ({ frequency, interval, anchorDay, dueDays }: Recurring) =>
  isOneOf(FREQUENCIES, frequency) && isWhole(interval, 1, 366) && isWhole(anchorDay, 1, 31) && isWhole(dueDays, 0, 366)

const isPeriod = ({ from, to, reason }: PeriodLock) => date(from) && date(to) && from <= to && isText(reason, 1000) && reason.trim() !== ''

const isDeadline = (reminder: Unchecked<TaxReminder>) => isText(reminder?.id) && isText(reminder.title) && date(reminder.due)

const isQuote = ({ kind, quoteState, expiryDate }: BusinessDocument) =>
  kind !== 'quote' || (isOneOf(QUOTE_STATES, quoteState) && date(expiryDate))

/** What must hold, and what is said where it doesn't, in the order in which it is looked at. */
const RULES: readonly (readonly [sound: (records: BusinessRecords) => boolean, fault: Text])[] = [
  [({ workflowVersion }) => workflowVersion === 1, 'Unknown service workflow version.'],
  [({ preferences }) => Object.values(preferences.features ?? {}).every(on => typeof on === 'boolean'), 'Invalid feature switches.'],
  [({ preferences }) => isOneOf(['comfortable', 'compact'], preferences.density), 'Invalid table density.'],
  [({ jobs }) => allNew(jobs) && jobs.every(isJob), 'Invalid job card.'],
  [({ clients }) => clients.every(isCard), 'Invalid client site or contact.'],
  [jobLinks, 'Invalid job link.'],
  [conversions, 'Invalid quote conversion link.'],
  [reversals, 'Invalid expense reversal.'],
  [occurrences, 'Invalid recurring occurrence.'],
  [({ recurring }) => recurring.every(isSchedule), 'Invalid recurring schedule.'],
  [({ periodLocks }) => periodLocks.every(isPeriod), 'Invalid closed period.'],
  [({ taxReminders }) => isList(taxReminders) && taxReminders.every(isDeadline), 'Invalid deadline.'],
  [({ documents }) => documents.every(isQuote), 'Invalid quote lifecycle.'],
]

const allNew = (rows: readonly { id: string }[]) => {
  const ids = new Set<unknown>()
  return rows.every(({ id }) => isNew(id, ids))
}

export const validate: Check = records => {
  if (records.workflowVersion === undefined) return
  const broken = RULES.find(([sound]) => !sound(records))
  if (broken) throw refusal(broken[1])
}
