import type { FormInput } from '../shared/operations/actions.ts'
import type { Attachment, BusinessRecords, Expense } from '../shared/records.ts'

/** An original that somebody chose for the expense form. Whoever read it knows what it takes to save it. */
export interface PendingReceipt {
  readonly attachment: Attachment
  /** Throws where the expense form doesn't fit this original. */
  check(records: BusinessRecords, input: FormInput): void
  /** Puts the original among the source documents and links the expense to it. */
  keep(records: BusinessRecords, expense: Expense): void
  /** The expense is saved with it. */
  saved(): void
}

/** Holds the one receipt that waits for its expense, until that is saved or the session ends. */
export interface ReceiptTray {
  pending?: PendingReceipt | undefined
}
