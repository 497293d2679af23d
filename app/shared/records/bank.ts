import type { BankOrigin, BusinessDate, Instant, Pence } from './common.ts'

/** What a payment on a statement can turn out to be. */
export const BANK_KINDS = ['invoice', 'income', 'expense', 'credit', 'classification'] as const

/** Payments that stay out of the books. */
export const BANK_CLASSES = ['transfer', 'personal', 'fee', 'other'] as const

export interface BankAccount {
  id: string
  currency: 'GBP'
  name?: string
  bank?: string
  last4?: string
  active?: boolean
  createdAt?: Instant
}

export interface BankSession {
  id: string
  rows: { transactionId: string; sourceRow?: number; page?: number; status?: string }[]
  totals: { in?: Pence; out?: Pence; count?: number }
  accountId?: string
  fileName?: string
  format?: string
  sha256?: string
  importedAt?: Instant
  userId?: string
  from?: BusinessDate
  to?: BusinessDate
  outgoing?: boolean
  warnings?: string[]
}

export interface BankTransaction {
  id: string
  date: BusinessDate
  accountId: string
  sources: { sessionId: string; sourceRow?: number; page?: number }[]
  amount?: Pence
  balance?: Pence | null
  description?: string
  reference?: string
  externalId?: string
  fingerprint?: string
  key?: string
  corrections?: unknown[]
  /** Invoices that it doesn't pay, as somebody said. */
  rejected?: string[]
  /** Somebody compared it with one of the same day and amount: they are two. */
  separate?: boolean
}

export interface BankAction {
  id: string
  kind: string
  transactionId: string
  state: string
  invoiceId?: string
  sessionId?: string
  targetId?: string
  amount?: Pence
  at?: Instant
  userId?: string
  undoneAt?: Instant
  undoneBy?: string
  reason?: string
}

export interface BankRule {
  id: string
  contains?: string
  direction?: 'in' | 'out'
  kind?: string
  category?: string
  clientId?: string
  active?: boolean
}

/** Income that came straight from a bank statement, without an invoice. */
export interface BankIncome {
  id: string
  date: BusinessDate
  description: string
  reference: string
  amount: Pence
  vat: Pence
  net: Pence
  state: 'posted' | 'reversed'
  taxReview?: unknown
  bankOrigin?: BankOrigin
}

export interface BankCredit {
  id: string
  date?: BusinessDate
  clientId?: string
  amount?: Pence
  state?: string
  transactionId?: string
  bankOrigin?: BankOrigin
}

export interface BankClassification {
  id: string
  date?: BusinessDate
  amount?: Pence
  kind?: string
  note?: string
  state?: string
  transactionId?: string
  bankOrigin?: BankOrigin
}
