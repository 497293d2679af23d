import { workAmount } from '../shared/money-math.ts'
import type { BusinessDocument, BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { digest } from './digest.ts'
import { decimal, id } from './helpers.ts'

export const REVISION = 9

/** Stands first: records of a newer program must not be touched. */
export function schemaRevision(records: BusinessRecords) {
  if ((records.schemaRevision ?? 0) > REVISION) throw refusal('This vault needs a newer ZRN Pane version. No data was changed.')
  records.schemaRevision = REVISION
}

export function companyAndServices({ company, services }: BusinessRecords) {
  company.documentRendererVersion ??= 2
  company.documentLanguage ??= 'en'
  for (const service of services) service.pricePence ??= decimal(service.price)
}

export function staffAndJobs(records: BusinessRecords) {
  records.ratePlans ??= []
  for (const client of records.clients) client.hourlyRate ??= 0
  records.workers ??= []
  records.timesheets ??= []
  for (const entry of records.timesheets) {
    // Older versions rounded differently. What was recorded stays, and somebody looks at it before payroll.
    if (Math.abs(workAmount(entry.hours, entry.rate) - entry.amount) === 1) entry.legacyAmountNeedsReview = true
  }
  records.workerPayments ??= []
  records.leave ??= []
  records.jobs ??= []
}

export function preferences(records: BusinessRecords) {
  records.preferences ??= {
    theme: 'dark',
    visualStyle: 'modern',
    font: 'system',
    fontSize: 16,
    offline: true,
    background: false,
    startWithWindows: false,
    updateUrl: '',
  }
}

export function settings(records: BusinessRecords) {
  records.tax ??= { country: 'GB', region: 'England', businessType: 'limited', vatBasis: 'standard' }
  records.installationId ??= id()
  records.preferences.profitBasis ??= 'invoiced'
  records.preferences.headerPinned ??= true
}

export function people({ workers, clients }: BusinessRecords) {
  for (const worker of workers) {
    worker.documents ??= []
    worker.active ??= true
    worker.inactiveReason ??= ''
    // Without a day on which employment began no holiday can be worked out, and the business couldn't be shown.
    worker.start ||= worker.leaveYear
    worker.hoursHistory ??= [{ date: worker.start, weeklyHours: worker.weeklyHours, daysPerWeek: worker.daysPerWeek }]
  }
  for (const client of clients) {
    client.active ??= true
    client.inactiveReason ??= ''
    client.type ??= 'individual'
    client.series ??= ''
    client.nextInvoice ??= 1
  }
}

export function documents(records: BusinessRecords) {
  for (const document of records.documents) {
    if (document.issued) document.issuedSnapshot ??= asIssued(document)
    if (document.issuedSnapshot) document.issuedSnapshotHash ??= digest(document.issuedSnapshot)
    document.workerIds ??= []
    document.jobId ??= ''
    document.discountType ??= 'percent'
    document.discountValue ??= document.discount ?? 0
  }
}

/** A document from before there were snapshots, as it was when issued: each correction kept what it replaced. */
function asIssued(document: BusinessDocument): BusinessDocument {
  const { issuedSnapshot: _, revisions: __, financialAdjustments: ___, ...issued } = document.revisions?.[0]?.document ?? document
  return structuredClone(issued)
}
