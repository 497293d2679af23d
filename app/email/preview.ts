import { filename } from '../documents/filename.ts'
import { allEntries } from '../records/activity/packed.ts'
import { digest } from '../records/digest.ts'
import { assertComplete } from '../records/documents/readiness.ts'
import { fields, text } from '../records/helpers.ts'
import { add, instant, today } from '../shared/business-date.ts'
import type { EmailPreview, PreviewedEmail } from '../shared/email.ts'
import { valid } from '../shared/email-address.ts'
import { balance } from '../shared/invoice-status.ts'
import { wire } from '../shared/messages/failure.ts'
import type { BusinessDocument, BusinessRecords, EmailDelivery, EmailMessage, Instant } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { dueReminders, isOwed } from '../shared/reminders.ts'
import { awaitsOutcome, sameScope } from './messages.ts'
import { claimOn } from './claims.ts'
import { isOffset } from './settings.ts'
import { isSubject, letter } from './templates.ts'

const MOST = 100

/** A letter as it was confirmed. It goes out only while the document still says the same to the same person. */
export const fingerprint = (document: BusinessDocument, kind: EmailMessage['kind'], recipient: string): string =>
  digest([
    document.issuedSnapshotHash,
    document.total,
    balance(document),
    document.archived,
    document.lines,
    document.client,
    document.company,
    document.financialAdjustments,
    document.revisions,
    kind,
    recipient,
  ])

export const isSuppressed = ({ email }: BusinessRecords, address: string): boolean =>
  email.suppression.some(entry => entry.address.toLowerCase() === address.toLowerCase())

export const gone = () =>
  refusal('This document is cancelled or deleted. Save its PDF for your records; do not send it as a payable invoice.')
export const noAddress = () => refusal('Add the recipient email to send by email. You can still save the invoice and export its PDF.')

/** What the activity log calls a document that went out. It outlives restoring an older copy of the records. */
export const EMAILED = 'Emailed document'

/** When these documents, or reminders of them, last went out, as the activity log knows it. */
function lastSent({ activity }: BusinessRecords, kind: EmailMessage['kind'], documents: readonly BusinessDocument[]) {
  const times = new Map<string, Instant>()
  const first = documents.reduce((first, { created }) => (created < first ? created : first), '9')
  for (const { action, entityId, at, ...entry } of allEntries(activity)) {
    if (at < first) break
    const isKind = (entry['scope'] === 'reminder') === (kind === 'reminder')
    if (action === EMAILED && isKind && !times.has(entityId)) times.set(entityId, at)
  }
  return times
}

/** Whether the client has had this letter: the document, or the reminder that has been due since a day. `last`: as far as is known. */
const wasSent = ({ sentAt, manualSentAt, due }: BusinessDocument, offset: number | null, last: Instant | undefined) =>
  offset === null ? Boolean(sentAt || manualSentAt || last) : last !== undefined && today(last) >= add(due, offset)

/** Throws the reason why a document can't go out by e-mail. */
function check(records: BusinessRecords, document: BusinessDocument | undefined, kind: EmailMessage['kind']): BusinessDocument {
  if (!document) throw refusal('Document not found.')
  if (document.archived || document.deletedAt || document.purgedAt) throw gone()
  if (!document.issued) throw refusal('Issue the document first.')
  assertComplete(document)
  const recipient = document.client.email.trim()
  if (!valid(recipient)) throw noAddress()
  if (isSuppressed(records, recipient)) throw refusal('This address is on the suppression list.')
  if (kind === 'reminder') {
    const { enabled, disabledClients } = records.email.reminders
    if (!isOwed(document)) throw refusal('This invoice has nothing left to pay.')
    if (!enabled) throw refusal('Payment reminders are switched off.')
    if (disabledClients.includes(document.clientId)) throw refusal('Reminders are disabled for this client.')
  }
  return document
}

export interface Prepared extends EmailPreview {
  /** Everything about how it goes out, of which the page sees a part. */
  through: EmailDelivery
}

/**
 * What would go out, to whom, and what can't. The hash stands for all of it: confirming with another one is refused, so
 * that nothing goes out that nobody has seen, and nothing twice.
 */
export function prepare(records: BusinessRecords, input: unknown, through: EmailDelivery): Prepared {
  const { ids, kind: asked, offset: given, when: time, scheduled, subjects } = fields(input)
  const chosen = Array.isArray(ids) ? ids : []
  if (!chosen.length || chosen.length > MOST || new Set(chosen).size < chosen.length) throw refusal('Choose 1 to 100 documents.')
  const kind = asked === 'reminder' ? 'reminder' : 'document'
  const when = time ? instant(time) : null
  const due = dueReminders(records.email)
  const documents = new Map(records.documents.filter(({ id }) => chosen.includes(id)).map(document => [document.id, document]))
  const sent = lastSent(records, kind, [...documents.values()])

  const items: PreviewedEmail[] = []
  const excluded: EmailPreview['excluded'] = []
  const scope = new Map<string, unknown[]>()
  for (const id of chosen) {
    const found = documents.get(id as string)
    try {
      const document = check(records, found, kind)
      const recipient = document.client.email.trim()
      const offset = kind === 'reminder' ? (isOffset(given) ? given : due(document)) : null
      if (offset === undefined) throw refusal('No reminder is due for this invoice yet.')
      const earlier = records.email.messages.filter(message => sameScope(message, { kind, documentId: document.id }))
      if (scheduled !== true && earlier.some(awaitsOutcome)) {
        throw refusal('Check the existing message outcome with the provider before sending again.')
      }
      const { subject, text: body } = letter(records, document, kind)
      const typed = text(fields(subjects)[document.id])
      if (typed && !isSubject(typed)) throw codedRefusal('EMAIL_TEMPLATE_INVALID')
      const elsewhere = claimOn(records, { kind, documentId: document.id })
      const last = [sent.get(document.id) ?? '', elsewhere?.at ?? ''].toSorted().at(-1) || undefined
      scope.set(document.id, [...earlier.map(message => [message.id, message.status]), elsewhere?.id])
      items.push({
        id: document.id,
        number: document.number ?? '',
        client: document.client.name,
        recipient,
        subject: typed || subject,
        text: body,
        attachment: filename(document),
        total: document.total,
        balance: balance(document),
        due: document.due,
        offset,
        sentBefore: wasSent(document, offset, last),
        fingerprint: fingerprint(document, kind, recipient),
      })
    } catch (error) {
      // Alone, an incomplete invoice opens the review of what it lacks.
      if (chosen.length === 1) throw error
      const reason = 'invoiceReadiness' in (error as object) ? refusal('This invoice lacks required details. Correct it first.') : error
      excluded.push({ id: String(id), number: found?.number ?? '', client: found?.client.name ?? '', reason: wire(reason) })
    }
  }
  const hash = digest([items, kind, when, through, [...scope.values()]])
  const { provider, sender } = through
  return { items, excluded, delivery: { provider, sender }, kind, when, scheduled: scheduled === true, hash, through }
}
