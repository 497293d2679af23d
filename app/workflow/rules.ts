import { hash } from 'node:crypto'
import type { BusinessRecords } from '../shared/records.ts'
import { anchors, occurrenceKey } from './repeats.ts'

export { apply } from './changes.ts'
/** Wages that stand among the expenses too. */
export { validate as payrollCosts } from './cost-review.ts'
export { validate } from './validate.ts'

export function initialize(records: BusinessRecords) {
  records.workflowVersion ??= 1
  records.periodLocks ??= []
  records.occurrences ??= []
  records.taxReminders ??= []

  const { preferences } = records
  preferences.features ??= features(records)
  preferences.featuresConfigured ??= false
  preferences.reduceMotion ??= false
  preferences.comfort ??= false
  preferences.sounds ??= false
  preferences.density ??= 'comfortable'

  for (const client of records.clients) {
    client.sites ??= []
    client.contacts ??= []
    client.notes ??= ''
  }
  for (const document of records.documents) {
    if (document.kind !== 'quote') continue
    document.quoteState ??= document.issued ? 'issued' : 'draft'
    document.expiryDate ??= document.due
    document.conversionId ??= ''
  }
  for (const job of records.jobs) {
    job.title ??= job.name
    job.name ??= job.title
    job.status ??= 'planned'
    for (const name of ['clientId', 'siteId', 'address', 'plannedStart', 'dueDate', 'completedAt', 'quoteId', 'notes'] as const)
      job[name] ??= ''
  }
  for (const template of records.recurring) {
    const { anchorDay, anchorMonth } = anchors(template.next)
    template.interval ??= 7
    template.anchorDay ??= anchorDay
    template.anchorMonth ??= anchorMonth
    template.dueDays ??= 14
    template.active ??= true
    template.revision ??= 1
  }
  addOccurrences(records)
  return records
}

/** Each invoice that a repeat made has taken its date, also where an older version didn't write that down. */
function addOccurrences({ documents, occurrences }: BusinessRecords) {
  const known = new Set(occurrences.map(({ key }) => key))
  for (const { id: documentId, recurringId, recurringDate: date, recurringRevision: revision = 1, created } of documents) {
    if (!recurringId || !date) continue
    const key = occurrenceKey(recurringId, date)
    if (known.has(key)) continue
    known.add(key)
    occurrences.push({ id: fixedId(key), key, recurringId, date, revision, documentId, createdAt: created })
  }
}

/** An id that comes out the same at every attempt. */
const fixedId = (key: string) => hash('sha256', key).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*$/, '$1-$2-$3-$4-$5')

/** Nobody should lose sight of something that was in use before it could be switched off. */
function features({ mode, workers, jobs, documents }: BusinessRecords) {
  const advanced = mode === 'advanced'
  return {
    workers: advanced || workers.length > 0,
    jobs: advanced || jobs.length > 0,
    quotes: advanced || documents.some(document => document.kind === 'quote'),
    supplierCredit: advanced,
    advanced,
  }
}
