export type { Language } from '../languages.ts'

/** A calendar day of Europe/London, `YYYY-MM-DD`; days compare as texts. */
export type BusinessDate = string

/** From its first day to its last. */
export interface Period {
  from: BusinessDate
  to: BusinessDate
}

/** An instant in UTC, ISO 8601 with milliseconds. */
export type Instant = string

/** Money in whole pence. */
export type Pence = number

/** In percent. */
export const VAT_RATES = [0, 5, 20] as const
export type VatRate = (typeof VAT_RATES)[number]

/** What a confirmed bank action leaves on everything it made, so that it can be undone. */
export interface BankOrigin {
  actionId: string
  transactionId: string
  sessionId: string
}

/** Stands in `data` for an original that is kept in the local object vault. */
export interface LocalObjectReference {
  format: 'ZRN-LOCAL-OBJECT-1'
  sha: string
  bytes: number
  mime: string
}

/** A stored original: its bytes as Base64 text, or the reference to them. */
export interface Attachment {
  name: string
  type: string
  data: string | LocalObjectReference
  size?: number
  sha256?: string
}

export interface Actor {
  userId: string
  role: string
  name?: string
}
