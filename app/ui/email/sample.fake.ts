// Messages in every state, for looking at the e-mail centre and for its tests. Their day is 15 October 2026.
import type { EmailPreview } from '../../shared/email.ts'
import { wire } from '../../shared/messages/failure.ts'
import type { Email, EmailMessage } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { PublicState, VisibleDocument } from '../../shared/state.ts'
import { sampleClient, sampleDocument, sampleState } from '../sample.fake.ts'

const DELIVERY = { provider: 'smtp', sender: 'office@rowan.example', host: '', port: 465, user: '' } as const

function sampleMessage({ id, number, client }: VisibleDocument, more: Partial<EmailMessage> = {}): EmailMessage {
  const at = '2026-10-14T17:01:00.000Z'
  return {
    id: `message-${id}`,
    kind: 'document',
    documentId: id,
    status: 'queued',
    notBefore: at,
    attempts: 0,
    subject: `Invoice ${number ?? ''} from Rowan Garden Care Ltd`,
    text: '',
    fingerprint: '',
    log: [{ at, event: 'Queued' }],
    recipient: client.email,
    delivery: DELIVERY,
    ...more,
  }
}

/** A business that can send, with some messages under way and some documents that nobody has sent yet. */
export function mailState({ email = {}, ...more }: Partial<Omit<PublicState, 'data'>> & { email?: Partial<Email> } = {}): PublicState {
  const names = [
    'Dorota Nowak',
    'Bilal Shaw',
    'Shaw Homes Ltd',
    'Carys Evans',
    'Price Lettings Ltd',
    'Farah Ahmed',
    'Begum Estates Ltd',
    'Ivan Turner',
  ]
  const documents = names.map((name, i) => {
    const client = sampleClient(name, { email: i === 7 ? '' : `client${i}@post.example` })
    return sampleDocument(`INV-000${50 + i}`, client, `2026-10-0${i + 1}`, 46_000 + 70_150 * i)
  })
  const [unknown, refused, first, second, later, accepted, cancelled] = documents as [
    VisibleDocument,
    VisibleDocument,
    VisibleDocument,
    VisibleDocument,
    VisibleDocument,
    VisibleDocument,
    VisibleDocument,
  ]
  const started = { at: '2026-10-14T17:02:00.000Z', event: 'Sending started' }
  accepted.sentAt = '2026-10-12T16:20:00.000Z'
  const messages = [
    sampleMessage(accepted, {
      status: 'accepted',
      acceptedAt: accepted.sentAt,
      log: [{ at: accepted.sentAt, event: 'Accepted by provider' }],
    }),
    sampleMessage(unknown, {
      status: 'uncertain',
      messageId: '<0d9b2f61@mail.zrn-pane.invalid>',
      log: [started, { at: started.at, event: 'Outcome uncertain. Check the provider before sending again.' }],
    }),
    sampleMessage(refused, {
      status: 'failed',
      safeRetry: true,
      providerError: { code: 'REJECTED', command: 'RCPT TO', responseCode: 550 },
      log: [started, { at: started.at, event: 'Provider rejected the message before accepting it.' }],
    }),
    sampleMessage(first),
    sampleMessage(second),
    sampleMessage(later, { notBefore: '2026-10-16T07:00:00.000Z' }),
    sampleMessage(cancelled, {
      status: 'cancelled',
      cancelledAt: started.at,
      log: [{ at: started.at, event: 'Email settings changed before submission.' }],
    }),
  ]
  const state = sampleState({ emailDelivery: DELIVERY, ...more })
  const { data } = state
  const { preferences } = data
  return {
    ...state,
    data: {
      ...data,
      documents,
      clients: documents.map(({ client }) => ({ ...sampleClient(client.name), ...client })),
      preferences: { ...preferences, offline: false, uiMode: 'full' },
      smtp: { host: 'mail.rowan.example', port: 465, user: 'office', from: DELIVERY.sender, password: '', secure: true, hasPassword: true },
      email: {
        version: 1,
        paused: true,
        intervalSeconds: 60,
        lastAttemptAt: null,
        messages,
        suppression: [{ id: '1', address: 'old@post.example', reason: 'bounce', note: '', at: started.at }],
        reminders: { enabled: true, offsets: [-3, 0, 7, 14, 30], disabledClients: [] },
        templates: {
          invoice: {
            subject: 'Invoice {number} from {company}',
            text: 'Dear {client},\n\nPlease find invoice {number} for {total} attached. Payment is due by {due}.\n\nKind regards\n{company}',
          },
        },
        ...email,
      },
    },
  }
}

/** What the main side answers when these documents shall go out; those without an address can't. */
export function samplePreview(documents: readonly VisibleDocument[], more: Partial<EmailPreview> = {}): EmailPreview {
  const [reachable, others] = [documents.filter(({ client }) => client.email), documents.filter(({ client }) => !client.email)]
  const reason = wire(refusal('Add the recipient email to send by email. You can still save the invoice and export its PDF.'))
  return {
    items: reachable.map(({ id, number, client, total, due, sentAt }) => ({
      id,
      number: number ?? '',
      client: client.name,
      recipient: client.email,
      subject: `Invoice ${number} from Rowan Garden Care Ltd`,
      text: `Dear ${client.name},\n\nPlease find invoice ${number} attached. Payment is due by ${due}.\n\nKind regards\nRowan Garden Care Ltd`,
      attachment: `${number}.pdf`,
      total,
      balance: total,
      due,
      offset: null,
      sentBefore: Boolean(sentAt),
      fingerprint: '',
    })),
    excluded: others.map(({ id, number, client }) => ({ id, number: number ?? '', client: client.name, reason })),
    delivery: DELIVERY,
    kind: 'document',
    when: null,
    scheduled: false,
    hash: 'a'.repeat(64),
    ...more,
  }
}
