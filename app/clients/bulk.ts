import type { Main } from '../contract.ts'
import { append } from '../records/activity/chain.ts'
import { digest } from '../records/digest.ts'
import { fields, text } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { BulkPlan } from '../shared/client-import.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { forgetClients } from './history.ts'
import { linksOf } from './links.ts'

const MOST = 10_000

function bulkPlan(records: BusinessRecords, ids: unknown, wanted: unknown): BulkPlan {
  const action = wanted === 'archive' ? 'archive' : 'delete'
  const sound = Array.isArray(ids) && ids.length > 0 && ids.length <= MOST && new Set(ids).size === ids.length
  if (!sound) throw refusal('Select 1–10,000 unique clients.')
  const clients = new Map(records.clients.filter(({ deletedAt }) => !deletedAt).map(client => [client.id, client]))
  const links = linksOf(records, ids as string[])
  const invoices = Map.groupBy(
    records.documents.filter(({ purgedAt }) => !purgedAt),
    ({ clientId }) => clientId,
  )
  const items = (ids as string[]).map(id => {
    const client = clients.get(id)
    if (!client) throw refusal('A selected client no longer exists.')
    return { id, name: client.name, invoiceCount: invoices.get(id)?.length ?? 0, references: [...(links.get(id) ?? [])] }
  })
  const linked = items.filter(({ references }) => references.length > 0).length
  const fingerprint = digest([action, items, ids.map(id => digest(clients.get(id as string)))])
  return { action, items, eligible: items.length - linked, protected: linked, fingerprint }
}

/** Changes of many clients at once. What has records of its own is only hidden, never erased. */
export const bulkChanges = (main: Main) =>
  ({
    'client-bulk-preview': (ids, action) => bulkPlan(main.records, ids, action),

    async 'client-bulk-commit'(input) {
      main.requireWrite()
      const { ids, action, fingerprint, confirm, note } = fields(input)
      const records = main.copy()
      const plan = bulkPlan(records, ids, action)
      if (confirm !== true || plan.fingerprint !== fingerprint) throw refusal('Client selection changed. Review again.')

      const chosen = new Map(plan.items.map(item => [item.id, item]))
      if (plan.action === 'archive') {
        for (const client of records.clients) {
          if (chosen.has(client.id)) Object.assign(client, { active: false, inactiveReason: text(note, 1000) || client.inactiveReason })
        }
      } else {
        const erased = new Set(plan.items.filter(({ references }) => references.length === 0).map(({ id }) => id))
        records.clients = records.clients.filter(({ id }) => !erased.has(id))
        for (const client of records.clients) if (chosen.has(client.id)) client.deletedAt = now().toISOString()
        forgetClients(records, erased)
      }
      const words = plan.action === 'archive' ? 'Marked clients inactive' : 'Deleted clients'
      append(records, words, { entityType: 'clients', entityId: 'selection', count: plan.items.length })
      return { changed: plan.items.length, state: main.commit(records) }
    },
  }) satisfies Partial<Handlers>
