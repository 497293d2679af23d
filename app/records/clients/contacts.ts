import type { Fields } from '../../shared/operations/actions.ts'
import type { AttributionAdjustment, BusinessRecords, Client, Service } from '../../shared/records.ts'
import { VAT_RATES } from '../../shared/records/common.ts'
import { refusal } from '../../shared/refusal.ts'
import { append as audit } from '../activity/chain.ts'
import { clientInput } from './client-input.ts'
import { decimal, id, oneOf, put, text } from '../helpers.ts'
import { applying } from '../rules.ts'

// What money or time was ever recorded for is not deleted here: it can only be made inactive.

export const apply = applying({
  client: saveClient,
  'client-active': (records, input) => setClientActive(records, input, true),
  'client-inactive': (records, input) => setClientActive(records, input, false),
  service: saveService,
  'service-delete': deleteService,
  'contact-delete': deleteWorker,
})

function saveClient(records: BusinessRecords, input: Fields<keyof Client>) {
  const { clients } = records
  const client = clientInput(input)
  // That of a deleted client is free again: the numbers that it has given stay taken.
  const isTaken = ({ id, series, deletedAt }: Client) => id !== client.id && series === client.series && !deletedAt
  const stored = clients.find(({ id }) => id === client.id)
  if (client.type === 'business' && client.series && !stored?.deletedAt && clients.some(isTaken)) {
    throw refusal('This business invoice prefix is already used.')
  }
  put(clients, { ...stored, ...client, nextInvoice: stored?.nextInvoice ?? 1 })
  audit(records, 'Saved client')
}

function setClientActive(records: BusinessRecords, { id, reason }: Fields<'id' | 'reason'>, active: boolean) {
  const client = records.clients.find(client => client.id === id && !client.deletedAt)
  if (!client) throw refusal('Client not found.')
  client.active = active
  client.inactiveReason = active ? '' : text(reason, 1000)
  audit(records, active ? 'Client made active' : 'Client marked inactive', { entityType: 'clients', entityId: client.id })
}

function saveService({ services }: BusinessRecords, input: Fields<keyof Service>) {
  const pricePence = decimal(input.price)
  const description = text(input.description, 1000)
  const vat = oneOf(VAT_RATES, Number(input.vat) || 0)
  if (!description || vat === undefined) throw refusal('Check the service details.')
  put(services, { id: text(input.id, 80) || id(), description, price: pricePence / 100, pricePence, vat })
}

function deleteService(records: BusinessRecords, { id, confirm }: Fields<'id' | 'confirm'>) {
  if (confirm !== true) throw refusal('Confirm service deletion.')
  const service = records.services.find(service => service.id === id)
  if (!service) throw refusal('Service not found.')
  records.services = records.services.filter(other => other !== service)
  audit(records, 'Deleted saved service; invoice snapshots preserved')
}

function deleteWorker(records: BusinessRecords, { kind, id, confirm }: Fields<'kind' | 'id' | 'confirm'>) {
  if (kind === 'clients') throw refusal('Use Clients > Delete to review linked records and confirm deletion as Owner/Admin.')
  if (kind !== 'workers' || confirm !== true) throw refusal('Confirm the client or worker deletion.')
  const worker = records.workers.find(worker => worker.id === id)
  if (!worker) throw refusal('Record not found.')
  if (linked(records, worker.id)) {
    throw refusal('This record has financial history. Mark it inactive instead; its records must be kept.')
  }
  records.workers = records.workers.filter(other => other !== worker)
  audit(records, 'Deleted unused workers profile')
}

/**
 * Whether documents, hours, payments or leave know a worker. Documents are searched to the bottom: a correction can
 * name another worker, but earlier versions and credits still refer to the first one.
 */
export function linked({ documents, timesheets, workerPayments, leave }: BusinessRecords, id: string): boolean {
  const seen = new Set<object>()
  const names = (value: unknown): boolean => {
    if (typeof value !== 'object' || value === null || seen.has(value)) return false
    seen.add(value)
    const { workerId, workerIds, attributionAdjustments } = value as {
      workerId?: string
      workerIds?: string[]
      attributionAdjustments?: AttributionAdjustment[]
    }
    return (
      workerId === id ||
      workerIds?.includes(id) ||
      attributionAdjustments?.some(({ before, after }) => Object.hasOwn(before, id) || Object.hasOwn(after, id)) ||
      Object.values(value).some(names)
    )
  }
  return names(documents) || [...timesheets, ...workerPayments, ...leave].some(({ workerId }) => workerId === id)
}
