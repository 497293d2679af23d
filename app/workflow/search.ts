import { can } from '../records/users/users.ts'
import { isLive } from '../shared/finance.ts'
import type { BusinessRecords, Pence, User } from '../shared/records.ts'
import type { Permission } from '../shared/rights.ts'
import { finder, searchText } from '../shared/search-text.ts'
import type { SearchResult } from '../shared/summaries.ts'

const [OF_A_KIND, IN_ALL] = [8, 30]

interface Found extends Omit<SearchResult, 'type'> {
  /** All texts that the record is found by. */
  by: readonly (string | null | undefined)[]
  /** What it came to, and what was paid of it. */
  sums?: readonly Pence[]
}

/** Only with its pence is a number surely an amount, such as that of a line on a bank statement. */
const asSum = (typed: string) => (/^£? ?[\d,]+\.\d\d$/.test(typed) ? Math.round(Number(typed.replaceAll(/[£, ]/g, '')) * 100) : undefined)

interface Source {
  type: SearchResult['type']
  rights: readonly Permission[]
  rows(records: BusinessRecords): Found[]
}

/** Private notes and insurance numbers are no way to find somebody. */
const sources: readonly Source[] = [
  {
    type: 'client',
    rights: ['clients.view'],
    rows: ({ clients }) =>
      clients
        .filter(({ deletedAt }) => !deletedAt)
        .map(({ id, name, email, phone, address, contacts = [] }) => ({
          id,
          title: name,
          subtitle: email || phone || address.replace(/\s*\n\s*/g, ', '),
          by: [name, email, phone, address, ...contacts.flatMap(contact => [contact.name, contact.email, contact.phone])],
        })),
  },
  {
    type: 'job',
    rights: ['jobs.view'],
    rows: ({ jobs, clients }) => {
      const names = new Map(clients.map(({ id, name }) => [id, name]))
      return jobs
        .map(({ id, title, address, clientId }) => {
          const client = names.get(clientId) ?? ''
          return { id, title, subtitle: client || address, by: [title, address, client] }
        })
        .toReversed()
    },
  },
  {
    type: 'document',
    rights: ['invoices.view'],
    rows: ({ documents }) =>
      documents
        .filter(isLive)
        .map(({ id, number, client, reference, date, lines, total, payments }) => ({
          id,
          title: number ?? '',
          subtitle: [client.name, date].join(' · '),
          by: [number, client.name, reference, ...lines.map(({ description }) => description)],
          sums: [total, ...payments.map(({ amount }) => amount)],
        }))
        .toReversed(),
  },
  {
    type: 'worker',
    rights: ['workers.view'],
    rows: ({ workers }) => workers.map(({ id, name, role }) => ({ id, title: name, subtitle: role, by: [name, role] })),
  },
  {
    type: 'historical',
    rights: ['invoices.view', 'clients.view'],
    rows: ({ historicalReceivables = [], clients }) => {
      const names = new Map(clients.map(({ id, name }) => [id, name]))
      return historicalReceivables
        .map(({ id, number, clientId, issuedOn }) => {
          const client = names.get(clientId) ?? ''
          return { id, title: number, subtitle: [client, issuedOn].filter(Boolean).join(' · '), by: [number, client] }
        })
        .toReversed()
    },
  },
]

/** What a text is found in, as far as this user may see it: first what begins with it, then the newest. */
export function search(records: BusinessRecords, user: User | undefined, typed: unknown): SearchResult[] {
  const text = typeof typed === 'string' ? searchText(typed.trim().slice(0, 200)) : ''
  if (!text) return []
  const isFound = finder(text)
  const sum = asSum(text)
  return sources
    .filter(({ rights }) => rights.every(right => can(user, right)))
    .flatMap(({ type, rows }) => {
      const found = rows(records).filter(
        ({ by, sums }) => by.some(part => part && isFound(part)) || (sum !== undefined && sums?.includes(sum)),
      )
      const begins = ({ title }: Found) => Number(!searchText(title).startsWith(text))
      return found
        .toSorted((a, b) => begins(a) - begins(b))
        .slice(0, OF_A_KIND)
        .map(({ id, title, subtitle }) => ({ type, id, title, subtitle }))
    })
    .slice(0, IN_ALL)
}
