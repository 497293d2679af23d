import { type Choice, inOneLine } from '../../shared/builders.ts'
import type { Client } from '../../shared/records.ts'
import type { OldInvoiceView } from '../../shared/state.ts'
import type { UxContext } from '../context.ts'

/** A client as one of many: the place tells those apart who share a name. */
export const whereabouts = ({ name, address }: Pick<Client, 'name' | 'address'>) =>
  [name, inOneLine(address.trim())].filter(Boolean).join(' · ')

export const customerChoices = ({ D }: Pick<UxContext, 'D'>, offered: (client: Client) => boolean = () => true): Choice[] =>
  D()
    .clients.filter(offered)
    .toSorted((a, b) => a.name.localeCompare(b.name))
    .map(client => [client.id, whereabouts(client)])

export const customerOf = ({ D }: Pick<UxContext, 'D'>, { clientId, customerName }: OldInvoiceView) =>
  D().clients.find(({ id }) => id === clientId)?.name ?? (customerName || '—')
