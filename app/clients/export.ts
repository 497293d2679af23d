import type { Main } from '../contract.ts'
import { fields } from '../records/helpers.ts'
import { today } from '../shared/business-date.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessRecords, Client } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { csv } from '../tables/csv.ts'

/** The clients that aren't deleted; of these only the given ones, when a list is given. */
export function chosenClients({ clients }: BusinessRecords, ids: unknown): Client[] {
  const wanted = Array.isArray(ids) ? new Set(ids) : undefined
  return clients.filter(({ id, deletedAt }) => !deletedAt && (wanted?.has(id) ?? true))
}

export const clientExport = (main: Main) =>
  ({
    async 'clients-export'(input) {
      const { confirm, notes, ids } = fields(input)
      if (confirm !== true) throw refusal('Confirm client export.')
      const unchanged = main.exportSession()
      const clients = chosenClients(main.records, ids)
      const rows = clients.map(client => [
        client.name,
        client.address,
        client.email,
        client.phone,
        client.active ? 'Active' : 'Inactive',
        client.type || 'individual',
        client.vatNumber ?? '',
        client.companyNumber ?? '',
        ...(notes === true ? [client.notes ?? ''] : []),
      ])
      const heads = [
        'Name',
        'Address',
        'Email',
        'Phone',
        'Status',
        'Type',
        'VAT number',
        'Company number',
        ...(notes === true ? ['Internal notes'] : []),
      ]
      const { canceled, filePath } = await main.saveFile({
        defaultPath: `ZRN-clients-${today()}.csv`,
        filters: [{ name: 'CSV spreadsheet', extensions: ['csv'] }],
      })
      if (canceled || !filePath) return false
      unchanged()
      const scope = Array.isArray(ids) ? 'Selected clients' : 'All clients'
      await main.exportFile(filePath, csv([heads, ...rows]), { entityType: 'clients', format: 'CSV', count: clients.length, scope })
      return clients.length
    },
  }) satisfies Partial<Handlers>
