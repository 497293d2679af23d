import { docInput } from '../records/documents/drafts.ts'
import { assertWorkOriginsAvailable } from '../records/work/origins.ts'
import { byJob } from '../records/work/work.ts'
import { today } from '../shared/business-date.ts'
import { isLive } from '../shared/finance.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords, StaffWork, WorkEntry } from '../shared/records.ts'
import { hourlyPrice, inTwoWeeks } from '../shared/repeated-document.ts'
import { refusal } from '../shared/refusal.ts'
import { findClient, findJob } from './jobs.ts'

/** Hours as private work behind a line of the invoice. They keep their origin: so nobody counts them or charges for them twice. */
const behindLine = ({ workerId, date, hours, rate, originId, sourceId }: WorkEntry, lineIndex: number): Partial<StaffWork> => ({
  sourceId,
  originId,
  workerId,
  date,
  hours,
  rate,
  lineIndex,
})

/** Drafts the invoice for a job, with the recorded hours that nobody has charged yet. While that draft is open, there is no second one. */
export function invoiceJob(records: BusinessRecords, input: Fields<'id'>) {
  const { documents, company } = records
  const job = findJob(records, input.id)
  if (!job) throw refusal('Job not found.')
  const mark = `job|${job.id}|`
  const earlier = documents.filter(({ jobInvoiceKey }) => jobInvoiceKey?.startsWith(mark))
  if (earlier.some(document => !document.issued && isLive(document))) return
  const client = findClient(records, job.clientId)
  if (!client) throw refusal('Choose a client for this job first.')

  const recorded = byJob(records, job.id).rows.filter(row => row.source === 'timesheet' && row.approvalState === 'approved')
  const reserved = reservedWork(documents)
  const rows = recorded.filter(row => !reserved.has(workKey(row)))

  // An invoice that doesn't say which hours it charges may have charged any that there were by then. The price of an accepted
  // quotation stands for all hours of its job.
  const quotes = new Set(documents.filter(({ kind, jobId }) => kind === 'quote' && jobId === job.id).map(({ id }) => id))
  const isFixed = ({ sourceQuoteId = '' }: BusinessDocument) => quotes.has(sourceQuoteId)
  const unlinked = documents.filter(
    document =>
      (isFixed(document) || earlier.includes(document)) &&
      isLive(document) &&
      !document.archived &&
      !document.staffWork.some(work => work.originId),
  )
  if (rows.some(row => unlinked.some(document => isFixed(document) || row.date <= document.date))) {
    throw refusal('An earlier invoice for this job is not linked to its recorded work. Review it before billing more hours.')
  }

  const byTheHour = rows.length > 0 && client.hourlyRate > 0
  const priced = byTheHour ? [...Map.groupBy(rows, row => hourlyPrice(client, row.date))] : [[0, rows] as const]
  const day = today()
  const invoice = docInput(records, {
    clientId: client.id,
    date: day,
    supply: day,
    due: inTwoWeeks(),
    lines: priced.map(([price, rows]) => ({
      description: job.title,
      ...(byTheHour ? { quantity: hoursOf(rows), unit: 'hours', price: price / 100 } : { quantity: 1, unit: 'service', price: 0 }),
      vat: company.vatRegistered ? 20 : 0,
    })),
    workerIds: [...new Set(rows.map(row => row.workerId))],
    staffWork: priced.flatMap(([, rows], line) => rows.map(row => behindLine(row, line))),
    jobId: job.id,
  })
  const last = Math.max(0, ...earlier.map(({ jobInvoiceKey = '' }) => Number(jobInvoiceKey.slice(mark.length)) || 0))
  invoice.jobInvoiceKey = mark + String(last + 1)
  // With nothing else left to charge, the invoice that has the hours is named.
  if (rows.length === 0 && recorded.length > 0)
    assertWorkOriginsAvailable(records, { ...invoice, staffWork: recorded.map(row => behindLine(row, 0)) as StaffWork[] })
  documents.push(invoice)
}

const hoursOf = (rows: readonly WorkEntry[]) => rows.reduce((sum, row) => sum + Math.round(row.hours * 1000), 0) / 1000

const workKey = ({ workerId, originId }: Pick<StaffWork, 'workerId' | 'originId'>) => JSON.stringify([workerId, originId])

/** The recorded work that an invoice has, be it a draft. */
const reservedWork = (documents: readonly BusinessDocument[]) =>
  new Set(
    documents
      .filter(document => document.kind === 'invoice' && !document.archived && isLive(document))
      .flatMap(({ staffWork }) => staffWork.map(workKey)),
  )
