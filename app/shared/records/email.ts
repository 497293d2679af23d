import type { Instant } from './common.ts'

export interface Smtp {
  host: string
  port: number
  user: string
  password: string
  from: string
  secure: boolean
}

/** Why a provider didn't take a message. Never in its own words, which can hold addresses. */
export interface ProviderError {
  code: string
  command: string
  responseCode: number | null
}

export interface EmailMessage {
  id: string
  kind: 'document' | 'reminder'
  documentId: string
  status: 'queued' | 'sending' | 'accepted' | 'failed' | 'retry-scheduled' | 'uncertain' | 'cancelled'
  notBefore: Instant
  attempts: number
  subject: string
  text: string
  fingerprint: string
  log: { at: Instant; event: string }[]
  recipient: string
  delivery?: EmailDelivery | null
  offset?: number
  safeRetry?: boolean
  providerError?: ProviderError | null
  createdAt?: Instant
  createdBy?: string
  acceptedAt?: Instant | null
  providerMessageId?: string | null
  messageId?: string | null
  resolvedAt?: Instant | null
  cancelledAt?: Instant | null
  /** What had gone out from another computer of the company when this was confirmed all the same. */
  after?: string
}

/** A letter that goes out from one computer of a company, and from no other. */
export interface EmailClaim {
  /** Of the message, in the queue there. */
  id: string
  at: Instant
  /** Of a reminder. */
  offset?: number
}

/** How a message was to go out when the user confirmed it. */
export type EmailDelivery =
  { provider: 'gmail'; sender: string; binding: string } | { provider: 'smtp'; sender: string; host: string; port: number; user: string }

/** An address that gets nothing any more, because its server returned a message or its owner complained. */
export interface SuppressedAddress {
  id: string
  address: string
  reason: 'bounce' | 'complaint' | 'manual'
  note: string
  at: Instant
}

export interface Email {
  version: number
  paused: boolean
  intervalSeconds: number
  lastAttemptAt: Instant | null
  messages: EmailMessage[]
  suppression: SuppressedAddress[]
  reminders: { enabled: boolean; offsets: number[]; disabledClients: string[] }
  /** Absent until the user changes one. */
  templates?: Partial<EmailTemplates>
}

/** The letters that go with documents, with places for what differs. */
export const EMAIL_TEMPLATES = ['invoice', 'quote', 'reminder'] as const
export type EmailTemplate = Record<'subject' | 'text', string>
export type EmailTemplates = Record<(typeof EMAIL_TEMPLATES)[number], EmailTemplate>

/** What a template may name; in its text each stands in curly brackets. */
export const PLACEHOLDERS = ['number', 'client', 'date', 'due', 'total', 'balance', 'company'] as const
