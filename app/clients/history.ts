import type { Main } from '../contract.ts'
import { append } from '../records/activity/chain.ts'
import { digest } from '../records/digest.ts'
import { fields } from '../records/helpers.ts'
import type { Check } from '../records/rules.ts'
import { isList, isNew, isOneOf, isText, isTime, type Unchecked } from '../records/values.ts'
import type { ImportSummary, UndoPlan } from '../shared/client-import.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessRecords, Client, ImportBatch, ImportOperation, RemovedClient } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { linksOf } from './links.ts'

const MOST = 10_000

const isSnapshot = (client: unknown) => isText((client as Unchecked<Client>)?.id, 100)
const isOperation = (operation: Unchecked<ImportOperation>) =>
  isText(operation?.clientId, 100) &&
  isSnapshot(operation.after) &&
  (operation.type === 'add' || (operation.type === 'update' && isSnapshot(operation.before)))

export const validate: Check = ({ clientImportBatches: batches }) => {
  if (batches === undefined) return
  if (!isList(batches, MOST)) throw refusal('Invalid import history.')
  const ids = new Set<unknown>()
  for (const batch of batches as Unchecked<ImportBatch>[]) {
    const sound =
      isNew(batch?.id, ids) && isTime(batch?.at) && isOneOf(['active', 'partial', 'undone'], batch.status) && isList(batch.operations, MOST)
    if (!sound) throw refusal('Invalid import batch.')
    if (!(batch.operations as ImportOperation[]).every(isOperation)) throw refusal('Invalid import rollback snapshot.')
  }
}

const isRemoved = (client: Client | RemovedClient | undefined): client is RemovedClient => client !== undefined && 'removed' in client

/** Details of somebody who was erased must not live on in what an import remembers. */
export function forgetClients({ clientImportBatches = [] }: BusinessRecords, ids: ReadonlySet<string>) {
  for (const { operations } of clientImportBatches) {
    for (const operation of operations) {
      if (!ids.has(operation.clientId)) continue
      const removed: RemovedClient = { id: operation.clientId, removed: true }
      operation.after = removed
      if (operation.before) operation.before = removed
    }
  }
}

export const findBatch = ({ clientImportBatches = [] }: BusinessRecords, id: unknown): ImportBatch => {
  const batch = clientImportBatches.find(batch => batch.id === id)
  if (!batch) throw refusal('This import no longer exists.')
  return batch
}

function summary({ id, at, fileName, status, skipped, notImported, operations }: ImportBatch): ImportSummary {
  const count = (type: string) => operations.filter(operation => operation.type === type).length
  return { id, at, fileName, status, skipped, notImported, added: count('add'), updated: count('update') }
}

const nameOf = (client: Client | undefined, { after }: ImportOperation) => client?.name ?? (isRemoved(after) ? '' : after.name)

/** What the program fills in by itself is no change. */
const isEmpty = (value: unknown) => value === undefined || value === '' || (Array.isArray(value) && value.length === 0)
const isSame = (one: unknown, other: unknown) => (isEmpty(one) && isEmpty(other)) || JSON.stringify(one) === JSON.stringify(other)
const members = (...clients: Client[]) => new Set(clients.flatMap(client => Object.keys(client))) as Set<keyof Client>

/** Why a client stays as it is, or nothing. */
function obstacle({ type, before, after }: ImportOperation, client: Client | undefined, isLinked: boolean): Text | undefined {
  if (!client || client.deletedAt || isRemoved(after)) return 'Already deleted'
  if (type === 'add') {
    if ([...members(client, after)].some(name => !isSame(client[name], after[name]))) return 'Changed after import'
    return isLinked ? 'Has linked records' : undefined
  }
  const imported = before && !isRemoved(before) ? changed(before, after) : []
  return imported.some(name => !isSame(client[name], after[name])) ? 'Changed after import' : undefined
}

const changed = (before: Client, after: Client) => [...members(before, after)].filter(name => !isSame(before[name], after[name]))

function undoPlan(
  records: BusinessRecords,
  id: unknown,
): UndoPlan & { open: { operation: ImportOperation; client: Client | undefined; reason: Text | undefined }[] } {
  const batch = findBatch(records, id)
  const clients = new Map(records.clients.map(client => [client.id, client]))
  const left = batch.operations.filter(({ undone }) => !undone)
  const links = linksOf(
    records,
    left.map(({ clientId }) => clientId),
  )
  const open = left.map(operation => {
    const client = clients.get(operation.clientId)
    return { operation, client, reason: obstacle(operation, client, (links.get(operation.clientId)?.size ?? 0) > 0) }
  })
  const items = open.map(({ operation, client, reason }) => ({
    clientId: operation.clientId,
    name: nameOf(client, operation),
    type: operation.type,
    eligible: reason === undefined,
    ...(reason && { reason }),
  }))
  const eligible = items.filter(item => item.eligible).length
  const fingerprint = digest([batch.id, items, open.map(({ client }) => client && digest(client))])
  return { id: batch.id, items, eligible, protected: items.length - eligible, fingerprint, open }
}

/** Past imports of client lists, and taking one back. */
export const importHistory = (main: Main) =>
  ({
    'client-import-history'(input) {
      const { records } = main
      const { id } = fields(input)
      if (id === undefined) return (records.clientImportBatches ?? []).map(summary).toReversed()
      const batch = findBatch(records, id)
      const clients = new Map(records.clients.map(client => [client.id, client]))
      const rows = batch.operations.map(operation => {
        const { clientId, type, undone = false } = operation
        return { clientId, name: nameOf(clients.get(clientId), operation), type, undone }
      })
      return { ...summary(batch), clients: rows }
    },

    'client-import-undo-preview'(input) {
      const { open: _, ...plan } = undoPlan(main.records, fields(input)['id'])
      return plan
    },

    async 'client-import-undo'(input) {
      main.requireWrite()
      const { id, fingerprint, confirm } = fields(input)
      const records = main.copy()
      const plan = undoPlan(records, id)
      if (confirm !== true || plan.fingerprint !== fingerprint) throw refusal('Client records changed. Review the undo again.')
      if (plan.eligible === 0) throw refusal('There is nothing to undo here.')

      const removed = new Set<string>()
      let restored = 0
      for (const { operation, client, reason } of plan.open) {
        if (reason || !client) continue
        const { type, before, after } = operation
        if (type === 'add') removed.add(client.id)
        else if (before && !isRemoved(before) && !isRemoved(after)) {
          const earlier = { ...client, ...Object.fromEntries(changed(before, after).map(name => [name, before[name]])) }
          // A member that wasn't there goes again: stored records have none without a value.
          for (const name of members(earlier)) if (earlier[name] === undefined) delete earlier[name]
          records.clients[records.clients.indexOf(client)] = earlier
          restored++
        }
        operation.undone = true
      }
      records.clients = records.clients.filter(client => !removed.has(client.id))
      forgetClients(records, removed)
      const batch = findBatch(records, id)
      batch.status = batch.operations.every(({ undone }) => undone) ? 'undone' : 'partial'
      const counts = { removed: removed.size, restored, kept: plan.protected }
      append(records, 'Undid a client import', { entityType: 'clients', entityId: batch.id, ...counts })
      return { ...counts, state: main.commit(records) }
    },
  }) satisfies Partial<Handlers>
