import { date, id, oneOf, text } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, Client, Job } from '../shared/records.ts'
import { JOB_STATUSES } from '../shared/records/workflow.ts'
import { refusal } from '../shared/refusal.ts'

type JobInput = Fields<'id' | 'name' | 'title' | 'clientId' | 'siteId' | 'address' | 'status' | 'plannedStart' | 'dueDate' | 'notes'>

export const findJob = ({ jobs }: Pick<BusinessRecords, 'jobs'>, id: unknown): Job | undefined => jobs.find(job => job.id === id)

/** A client who is still there. */
export const findClient = ({ clients }: Pick<BusinessRecords, 'clients'>, id: unknown): Client | undefined =>
  clients.find(client => client.id === id && !client.deletedAt)

/** Saves a job card. Short forms send a part of it: what they leave out stays. */
export function saveJob(records: BusinessRecords, input: JobInput) {
  const stored = findJob(records, input.id)
  if (input.id && !stored) throw refusal('Job not found.')
  const title = text(input.name ?? input.title ?? stored?.title, 200)
  if (!title) throw refusal('Add a job title.')
  const clientId = text(input.clientId ?? stored?.clientId, 80)
  const client = findClient(records, clientId)
  if (clientId && !client && clientId !== stored?.clientId) throw refusal('Choose an existing client.')
  const siteId = input.siteId ?? stored?.siteId
  const status = oneOf(JOB_STATUSES, input.status ?? stored?.status, 'planned')

  const job: Job = {
    ...stored,
    id: stored?.id ?? id(),
    name: title,
    title,
    clientId,
    siteId: client?.sites?.find(site => site.id === siteId)?.id ?? '',
    address: text(input.address ?? stored?.address, 1000),
    status,
    plannedStart: day(input.plannedStart ?? stored?.plannedStart),
    dueDate: day(input.dueDate ?? stored?.dueDate),
    completedAt: status === 'completed' ? stored?.completedAt || now().toISOString() : '',
    quoteId: stored?.quoteId ?? '',
    notes: text(input.notes ?? stored?.notes, 3000),
    createdAt: stored?.createdAt ?? now().toISOString(),
  }
  // A new one stands last: whoever adds it on the way to something else finds it there.
  if (stored) records.jobs[records.jobs.indexOf(stored)] = job
  else records.jobs.push(job)
}

function day(value: unknown): string {
  if (value && !date(value)) throw refusal('Choose a valid job date.')
  return (value as string | undefined) || ''
}
