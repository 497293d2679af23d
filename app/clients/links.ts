import type { BusinessRecords } from '../shared/records.ts'
import type { Text } from '../shared/texts/index.ts'

const KINDS: Partial<Record<keyof BusinessRecords, Text>> = {
  documents: 'Invoices / quotes',
  recurring: 'Recurring history',
  occurrences: 'Recurring history',
  ratePlans: 'Rates',
  jobs: 'Jobs',
  taxReminders: 'Tax records',
  sole: 'Tax records',
  tax: 'Tax records',
  bankAccounts: 'Bank records',
  bankSessions: 'Bank records',
  bankTransactions: 'Bank records',
  bankActions: 'Bank records',
  bankRules: 'Bank records',
  bankIncome: 'Bank records',
  bankCredits: 'Bank records',
  bankClassifications: 'Bank records',
  historicalReceivables: 'Old invoices',
}

/** What may name a client without holding on to it: the client itself, past imports, and the log. */
const OWN = new Set<string>(['clients', 'clientImportBatches', 'activity'])

/**
 * In which parts of the records each of these clients is named. Everything is searched to the bottom, whoever keeps it:
 * a link that is missed would let a client be erased whom a record still needs.
 */
export function linksOf(records: BusinessRecords, ids: readonly string[]): Map<string, Set<Text>> {
  const links = new Map(ids.map(id => [id, new Set<Text>()]))
  function search(value: unknown, kind: Text) {
    if (typeof value === 'string') links.get(value)?.add(kind)
    else if (typeof value === 'object' && value !== null) {
      for (const [name, member] of Object.entries(value)) {
        links.get(name)?.add(kind)
        search(member, kind)
      }
    }
  }
  for (const [name, part] of Object.entries(records)) {
    if (OWN.has(name)) continue
    // Of an erased document only its number is left, and nobody's details.
    const living = name === 'documents' ? records.documents.filter(({ purgedAt }) => !purgedAt) : part
    search(living, KINDS[name as keyof BusinessRecords] ?? 'Linked history')
  }
  return links
}
