import { byJob, type WorkView } from '../records/work/work.ts'
import type { BusinessDate, BusinessRecords } from '../shared/records.ts'
import type { DashboardOverview, ProjectedRecords } from '../shared/state.ts'
import { centre } from './action-centre.ts'
import { clientSummaries } from './client-summaries.ts'
import { jobSummaries } from './job-summary.ts'
import { lifecycles } from './quotes.ts'
import { handledDates, recurringPreview } from './repeats.ts'

/** Adds what the screens say of jobs, clients, quotations and repeats, and what needs doing today. */
export function addSummaries(
  data: ProjectedRecords,
  records: BusinessRecords,
  day: BusinessDate,
  overview: DashboardOverview,
  work: WorkView,
): void {
  const jobs = jobSummaries(records, work)
  const clients = clientSummaries(records, jobs)
  const handled = handledDates(records)
  const repeats = new Map(records.recurring.map(template => [template.id, recurringPreview(records, template, handled, day)]))
  const quotes = lifecycles(records, day)
  const rows = Map.groupBy(work.rows, ({ jobId }) => jobId)

  data.jobs = data.jobs.map(job => ({
    ...job,
    workSummary: byJob(records, job.id, undefined, undefined, { ...work, rows: rows.get(job.id) ?? [] }),
    summary: jobs.get(job.id)!,
  }))
  data.clients = data.clients.map(client => ({ ...client, summary: clients.get(client.id)! }))
  data.documents = data.documents.map(document =>
    document.kind === 'quote' ? { ...document, lifecycle: quotes.get(document.id)! } : document,
  )
  data.recurring = data.recurring.map(template => ({ ...template, catchup: repeats.get(template.id)! }))
  data.actionCentre = centre(records, day, { jobs, quotes, repeats, work, overview })
}
