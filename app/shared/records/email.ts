import type { Instant } from './common.ts'

export interface Smtp {
  host: string
  port: number
  user: string
  password: string
  from: string
  secure: boolean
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
  providerError?: { code: string; command: string; responseCode: number | null } | null
  createdAt?: Instant
  createdBy?: string
  acceptedAt?: Instant | null
  providerMessageId?: string | null
  messageId?: string | null
  resolvedAt?: Instant | null
  cancelledAt?: Instant | null
}

/** How a message was to go out when the user confirmed it. */
export type EmailDelivery =
  { provider: 'gmail'; sender: string; binding: string } | { provider: 'smtp'; sender: string; host: string; port: number; user: string }

export interface Email {
  version: number
  paused: boolean
  intervalSeconds: number
  lastAttemptAt: Instant | null
  messages: EmailMessage[]
  suppression: { id: string; address: string; reason: string; note: string; at: Instant }[]
  reminders: { enabled: boolean; offsets: number[]; disabledClients: string[] }
  templates?: Record<string, unknown>
}
