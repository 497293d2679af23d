import { pill, type Tone } from '../../shared/builders.ts'
import { now } from '../../shared/business-date.ts'
import { isDropped } from '../../shared/email.ts'
import type { Email, EmailMessage } from '../../shared/records.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { UxContext } from '../context.ts'

type Shown = readonly [label: Text, tone: Tone]

const MESSAGE: { readonly [S in EmailMessage['status']]?: Shown } = {
  sending: ['Sending', 'neutral'],
  failed: ['Failed', 'red'],
  'retry-scheduled': ['Retry scheduled', 'amber'],
  uncertain: ['Outcome unknown', 'amber'],
}

const key = (...parts: unknown[]) => JSON.stringify(parts)

/** How documents went to their clients, or didn't. */
export function sending(email: Email | undefined) {
  const messages = new Map<string, EmailMessage>()
  // An accepted payment reminder is noted on its document too, and must not read as the document's own sending.
  const reminders = new Set<string>()
  for (const message of email?.messages ?? []) {
    const { kind, documentId, status, acceptedAt, providerMessageId, messageId, resolvedAt } = message
    if (kind === 'document') messages.set(documentId, message)
    else if (status === 'accepted') {
      if (acceptedAt) reminders.add(key('sent', documentId, acceptedAt, providerMessageId ?? messageId))
      if (resolvedAt) reminders.add(key('marked', documentId, resolvedAt))
    }
  }

  function shown({ id, issued, sentAt, sentProvider, messageId, manualSentAt, emailSchedule }: VisibleDocument): Shown {
    const message = messages.get(id)
    const remindedOnly = Boolean(sentAt) && reminders.has(key('sent', id, sentAt, messageId))
    if (!issued) return ['Draft', 'neutral']
    if (message?.status === 'queued') return [Date.parse(message.notBefore) > now().getTime() ? 'Scheduled' : 'Queued', 'neutral']
    const underWay = message && MESSAGE[message.status]
    if (underWay) return underWay
    if (sentAt && !remindedOnly) return [sentProvider === 'gmail' ? 'Gmail accepted' : 'SMTP accepted', 'green']
    if (manualSentAt && !reminders.has(key('marked', id, manualSentAt))) return ['Sent manually', 'green']
    if (remindedOnly && message?.status === 'accepted') return ['Check sending result', 'amber']
    if (message && isDropped(message)) return ['Not sent', 'amber']
    if (message?.status === 'cancelled') return ['Cancelled @action', 'neutral']
    if (emailSchedule?.status === 'pending') return ['Scheduled', 'neutral']
    if (emailSchedule?.status === 'sending') return ['Sending', 'neutral']
    if (emailSchedule?.status === 'uncertain' || emailSchedule?.status === 'failed') return ['Check sending result', 'red']
    return ['Not sent', 'amber']
  }

  return ({ T, dayAndTime }: Pick<UxContext, 'T' | 'dayAndTime'>, document: VisibleDocument) => {
    const [label, tone] = shown(document)
    const { sentAt, manualSentAt, emailSchedule } = document
    const when = messages.get(document.id)?.log.at(-1)?.at || sentAt || manualSentAt || emailSchedule?.when || ''
    return pill(T(label), tone, { title: Date.parse(when) ? dayAndTime(when) : undefined })
  }
}
