import { digest } from '../records/digest.ts'
import type { BankTransaction, BusinessRecords } from '../shared/records.ts'
import type { StatementRow } from './statement-row.ts'
import { normalised } from './suggest.ts'

// A payment is known for ever, whichever file it comes in again. Two equal payments on one day are two, so equal ones are counted.

/** What tells one payment from another where the bank gives it no number. A later correction doesn't change it. */
export const keyOf = ({ date, amount, description }: Pick<StatementRow, 'date' | 'amount' | 'description'>) =>
  digest([date, amount, normalised(description)])

/** The bank's own number. A payment and its fee may share it, so the amount belongs to it. */
export const fingerprintOf = (row: Pick<StatementRow, 'date' | 'amount' | 'description' | 'externalId'>) =>
  row.externalId ? digest([row.externalId, row.amount]) : keyOf(row)

interface PlannedRow {
  row: StatementRow
  status: 'new' | 'duplicate' | 'invalid'
  /** The payment that it is, or will be. */
  transaction?: BankTransaction
}

type Known = Pick<BankTransaction, 'key' | 'fingerprint' | 'externalId'>

/** Finds out which payments of some files are new. `add` makes a payment of a row. */
export function plan(
  { bankTransactions }: Pick<BusinessRecords, 'bankTransactions'>,
  accountId: string,
  files: readonly (readonly StatementRow[])[],
  add: (row: StatementRow) => BankTransaction,
): PlannedRow[][] {
  const known = new Map<string, BankTransaction[]>()
  const remember = (transaction: BankTransaction) => {
    const names = new Set([transaction.key, transaction.fingerprint])
    for (const name of names) if (name) known.set(name, [...(known.get(name) ?? []), transaction])
  }
  for (const transaction of bankTransactions) if (transaction.accountId === accountId) remember(transaction)

  return files.map(rows => {
    // Within one file each payment stands once.
    const seen = new Set<Known>()
    return rows.map((row): PlannedRow => {
      if (!row.valid) return { row, status: 'invalid' }
      const fresh = (name: string, fits: (known: Known) => boolean) => known.get(name)?.find(known => !seen.has(known) && fits(known))
      // Of two payments that both have a number, only the number counts.
      const earlier =
        (row.externalId ? fresh(fingerprintOf(row), () => true) : undefined) ??
        fresh(keyOf(row), ({ externalId }) => !row.externalId || !externalId)
      const transaction = earlier ?? add(row)
      seen.add(transaction)
      if (!earlier) remember(transaction)
      return { row, status: earlier ? 'duplicate' : 'new', transaction }
    })
  })
}
