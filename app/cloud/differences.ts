// What two versions of a company differ in, for somebody who has to decide between them: by the names under which he knows his records.

import { COLLECTIONS } from '../records/activity/changes.ts'
import { omit } from '../rights/hide-members.ts'
import type { Kind } from '../shared/activity-words.ts'
import type { Difference } from '../shared/cloud.ts'
import { type ALL, isSame } from './snapshot.ts'
import type { BusinessSnapshot } from './sync-types.ts'

const KINDS = {
  ...COLLECTIONS,
  company: 'business',
  workflowVersion: 'business',
  sourceDocuments: 'source-document',
  historicalReceivables: 'old-invoice',
  ratePlans: 'worker',
  tax: 'tax',
  sole: 'tax',
  taxReminders: 'tax',
  bankAccounts: 'bank',
  bankSessions: 'bank',
  bankTransactions: 'bank',
  bankActions: 'bank',
  bankRules: 'bank',
  bankIncome: 'bank',
  bankCredits: 'bank',
  bankClassifications: 'bank',
  bankVersion: 'bank',
} satisfies Record<(typeof ALL)[number], Kind>

type Row = Record<string, unknown>

/** They move with every invoice, which stands there itself. */
const COUNTERS = ['nextInvoice', 'nextQuote']

const isAlike = (one: Row, other: Row) => isSame(omit(one, ...COUNTERS), omit(other, ...COUNTERS))

/** Company details and tax settings count as a list of one. */
const rowsOf = ({ fields }: BusinessSnapshot, name: string) => [(fields as Row)[name] ?? []].flat() as Row[]

/** Hours, holiday and pay are known by whose they are, and by their day. */
function titleOf(
  { number, title, name, description, client, workerId, date }: Row,
  snapshot: BusinessSnapshot,
): Pick<Difference, 'name' | 'date'> {
  const worker = workerId && snapshot.fields.workers?.find(({ id }) => id === workerId)?.name
  const known = [worker, number, title, name, description, (client as Row | undefined)?.['name']]
  const found = known.find(text => typeof text === 'string' && text) as string | undefined
  return { name: found ?? '', ...((worker || !found) && typeof date === 'string' && { date }) }
}

/** First what only this computer has: that is what would give way. */
export function differences(here: BusinessSnapshot, cloud: BusinessSnapshot): Difference[] {
  const found: Difference[] = []
  for (const [name, kind] of Object.entries(KINDS)) {
    // They are worked out from the hours and invoices, which stand there themselves.
    if (name === 'workEntries') continue
    const others = new Map(rowsOf(cloud, name).map(row => [row['id'], row]))
    for (const row of rowsOf(here, name)) {
      const other = others.get(row['id'])
      others.delete(row['id'])
      if (!other || !isAlike(row, other)) found.push({ kind, ...titleOf(row, here), where: other ? 'both' : 'here' })
    }
    for (const row of others.values()) found.push({ kind, ...titleOf(row, cloud), where: 'cloud' })
  }
  const order = ['here', 'both', 'cloud']
  return found.toSorted((one, other) => order.indexOf(one.where) - order.indexOf(other.where))
}
