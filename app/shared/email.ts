import { isLive } from './finance.ts'
import type { Failure } from './messages/failure.ts'
import type { BusinessDocument, Email, EmailDelivery, EmailMessage, Instant, Pence, ProviderError } from './records.ts'
import { isOwed } from './reminders.ts'
import type { PublicState } from './state.ts'
import type { Text } from './texts/index.ts'

/** What the program itself notes on a document of its letters. */
export const MARKS = ['sentAt', 'sentProvider', 'messageId', 'emailSchedule', 'emailClaims'] as const satisfies (keyof BusinessDocument)[]

/** One letter as it would go out. */
export interface PreviewedEmail {
  /** Of the document. */
  id: string
  number: string
  client: string
  recipient: string
  subject: string
  text: string
  /** The name of the PDF. */
  attachment: string
  total: Pence
  balance: Pence
  due: string
  /** Of a reminder: so many days after the due date. */
  offset: number | null
  /** The client has had this letter already, also where that stands only in the activity log, as after restoring an older copy. */
  sentBefore: boolean
  fingerprint: string
}

export interface EmailPreview {
  items: PreviewedEmail[]
  /** What can't go out, and why. */
  excluded: { id: string; number: string; client: string; reason: Failure }[]
  delivery: Pick<EmailDelivery, 'provider' | 'sender'>
  kind: EmailMessage['kind']
  /** Not before this time. */
  when: Instant | null
  /** One document at a time that the user chose. */
  scheduled: boolean
  /** Stands for all that the user has seen; confirming takes it. */
  hash: string
}

export interface EmailPreviewInput {
  /** Of the documents. */
  ids: string[]
  kind?: EmailMessage['kind']
  /** Of reminders; without it each invoice gets the one that is due. */
  offset?: number | null
  /** A time in London, or an instant. */
  when?: string | null
  scheduled?: boolean
  /** Subjects that the user typed, by document. An empty one means the template's. */
  subjects?: Record<string, string>
}

export interface SmtpTest {
  ok: boolean
  code: 'VERIFIED' | 'AUTH' | 'TLS' | 'CONNECTION' | 'REJECTED'
  messageSent: false
  deliveryConfirmed: false
}

/** What became of a test, in words. A message that was refused on the way to its server has the same reasons. */
export const SMTP_TEXTS: Record<SmtpTest['code'], Text> = {
  VERIFIED: 'Connection and login verified. No email was sent; sender permission and inbox delivery are not confirmed.',
  AUTH: 'Login rejected. Check the app password and account permissions.',
  TLS: 'Secure connection failed. Check the server and port; certificate checks remain enabled.',
  CONNECTION: 'The mail server could not be reached. Check the internet, server name and firewall.',
  REJECTED: 'The provider did not complete the connection test. Check its SMTP requirements.',
}

/** Why a message wasn't taken. */
export function providerProblem({ code, command, responseCode }: ProviderError): Text {
  if (code === 'DOCUMENT') return 'The PDF could not be attached. Nothing was sent.'
  if (code === 'AUTH' || code === 'TLS' || code === 'CONNECTION') return SMTP_TEXTS[code]
  // Too many messages in an hour, a full mailbox: the server itself says that it isn't final.
  if (responseCode && responseCode < 500) return 'The mail server can’t take this message now. Try again later.'
  return command === 'RCPT TO'
    ? 'The mail server refused this address. Check it with your client.'
    : 'The mail server refused this message. Ask your email provider for the reason.'
}

/** Whether a message goes out by itself when its turn comes. */
export const waits = ({ status }: EmailMessage) => status === 'queued' || status === 'retry-scheduled'

/** Whose Gmail a message waits for: it goes out through the account for which it was approved, and that can't send now. */
export function awaitedGmail(message: EmailMessage, { gmailConnected, emailDelivery }: PublicState): string | undefined {
  const { delivery } = message
  if (!waits(message) || delivery?.provider !== 'gmail') return undefined
  return gmailConnected && emailDelivery?.sender === delivery.sender ? undefined : delivery.sender
}

const DROPPED: ReadonlySet<string | undefined> = new Set<Text>([
  'Email settings changed before submission.',
  'Document changed',
  'This message could not be sent.',
])

/** Taken out of the queue by the program, and nobody has looked at it since. */
export const isDropped = ({ status, log }: EmailMessage) => status === 'cancelled' && DROPPED.has(log.at(-1)?.event)

/**
 * Messages that were approved and then dropped, because something had changed. Whoever approved them believes that they are on
 * their way. Those aren't among them whose letter was sent in another way since, or that nobody would send any more.
 */
export function droppedMessages({ email, documents }: { email?: Email; documents: readonly BusinessDocument[] }): EmailMessage[] {
  const last = new Map(email?.messages.map(message => [`${message.kind} ${message.documentId}`, message]))
  const dropped = [...last.values()].filter(isDropped)
  if (!dropped.length) return dropped
  const known = new Map(documents.map(document => [document.id, document]))
  return dropped.filter(({ kind, documentId, cancelledAt }) => {
    const document = known.get(documentId)
    if (!document || document.archived || !isLive(document)) return false
    return kind === 'reminder' ? isOwed(document) : (document.manualSentAt ?? '') < (cancelledAt ?? '')
  })
}

/** Whether this user's messages can go out. Of the account some see only the sender. */
export function canSend({ data: { smtp }, emailDelivery, gmailConnected, permissions }: PublicState): boolean {
  if (gmailConnected) return true
  return permissions.includes('settings.manage')
    ? Boolean(smtp.host && smtp.user && smtp.from && smtp.hasPassword)
    : Boolean(emailDelivery?.sender)
}
