// Sends what is due, one message at a time. The order is the promise that nobody gets a letter twice:
// 1. the message is saved as being sent, 2. what it says is checked once more, 3. the provider gets it, 4. the outcome is saved.
// Where the program ends between 1 and 4, the message is found as being sent, becomes uncertain, and stays until somebody
// has asked the provider.

import { networkInterfaces } from 'node:os'
import { isDeepStrictEqual } from 'node:util'
import type { Main } from '../contract.ts'
import { pdfBuffer } from '../documents/pdf.ts'
import type { Host } from '../host/host.ts'
import { append, transfer } from '../records/activity/audit.ts'
import { can } from '../records/users/users.ts'
import type { BusinessDocument, BusinessRecords, EmailMessage, Smtp } from '../shared/records.ts'
import { delivery, isReady } from './accounts.ts'
import { compose } from './compose.ts'
import { cancel, documentOf } from './messages.ts'
import { EMAILED, fingerprint } from './preview.ts'
import { finish, next, type Outcome, start } from './queue.ts'
import { afterRestore, needsRecovery, recover } from './recovery.ts'
import * as smtp from './smtp.ts'

/** A mail server on this computer needs no network. */
const isReachable = ({ host }: Smtp) =>
  /^(localhost|127\.[\d.]+)$/i.test(host) ||
  Object.values(networkInterfaces())
    .flat()
    .some(network => network?.internal === false)

const CHANGED: Outcome = { status: 'cancelled', reason: 'Document changed' }

/** One message on its way. */
interface Delivery {
  readonly message: EmailMessage
  /** Ends its use of the network. */
  readonly stop: AbortController
  /** Refuses once somebody else is at work. */
  unchanged(): void
  /** What the provider said, until that is saved. */
  outcome?: Outcome
}

export function createDelivery(main: Main, host: Host, submit = smtp.submit) {
  let current: Delivery | undefined

  /** Saves a change that nobody asked for. */
  function save(change: (records: BusinessRecords) => void) {
    const copy = main.copy()
    change(copy)
    main.commit(copy)
    main.notify('state-changed')
  }

  /** Whatever may have gone out without these records knowing of it becomes uncertain. */
  function doubtWhatMayBeSent() {
    if (current || !main.canWrite()) return
    const { email } = main.records
    const { emailAttemptAt = '' } = main.profile
    // Somebody has put an older vault file in the place of the newest, or restored one.
    if ((email.lastAttemptAt ?? '') < emailAttemptAt) {
      save(copy => {
        afterRestore(copy)
        copy.email.lastAttemptAt = emailAttemptAt
      })
    }
    if (needsRecovery(main.records)) save(recover)
  }

  const maySend = () => {
    const { email, smtp, preferences } = main.records
    return main.canWrite() && can(main.user, 'invoices.edit') && !preferences.offline && !email.paused && isReady({ smtp })
  }

  /** Starts the next message that is due. */
  function startNext(): EmailMessage | undefined {
    doubtWhatMayBeSent()
    if (!maySend() || !isReachable(main.records.smtp)) return undefined
    const due = next(main.records)
    if (!due) return undefined
    let started: EmailMessage | undefined
    const { profile } = main
    const { emailAttemptAt } = profile
    try {
      save(copy => {
        try {
          started = start(copy, due.id)
        } catch {
          // It would hold up all others for ever.
          cancel(copy, copy.email.messages.find(({ id }) => id === due.id)!, 'This message could not be sent.')
        }
        // The settings are saved together with the records.
        if (started) profile.emailAttemptAt = copy.email.lastAttemptAt!
      })
    } catch (error) {
      Object.assign(profile, { emailAttemptAt })
      throw error
    }
    return structuredClone(started)
  }

  async function step() {
    if (current?.outcome) await saveOutcome(current)
    if (current) return
    const message = await main.transaction(startNext)
    if (message) void main.beside(() => deliver(message))
  }

  /** What has happened to a started message in the meantime, if it may not go out any more. */
  function withdrawn(message: EmailMessage, document: BusinessDocument | undefined): Outcome | undefined {
    if (!maySend()) return { status: 'queued' }
    if (!isDeepStrictEqual(message.delivery, delivery(main.records))) {
      return { status: 'cancelled', reason: 'Email settings changed before submission.' }
    }
    const isSame = document && fingerprint(document, message.kind, document.client.email.trim()) === message.fingerprint
    return isSame && !document.deletedAt && !document.purgedAt ? undefined : CHANGED
  }

  /** Never fails. What can't be saved is tried again with the next step, or found at the next opening. */
  async function deliver(message: EmailMessage): Promise<void> {
    const delivery: Delivery = { message, stop: new AbortController(), unchanged: main.session() }
    current = delivery
    try {
      delivery.outcome = await attempt(delivery)
      await saveOutcome(delivery)
    } catch (error) {
      // Without its session nobody can save it.
      if (current === delivery) console.error(`The outcome of an email could not be saved: ${(error as Error).message}`)
    }
  }

  /** Looks once more whether a message may go out, and takes what it needs for that. */
  const check = ({ message, unchanged }: Delivery) =>
    main.transaction(() => {
      unchanged()
      const document = documentOf(main.records, message)
      return { document: structuredClone(document), account: main.records.smtp, outcome: withdrawn(message, document) }
    })

  async function attempt(delivery: Delivery): Promise<Outcome> {
    const { message, stop } = delivery
    const { document, account, outcome } = await check(delivery)
    if (outcome || !document) return outcome ?? CHANGED
    let content: Buffer
    try {
      content = await compose(message, document, account.from, await pdfBuffer(main, host, document.id, document))
    } catch {
      return { status: 'failed', error: { code: 'DOCUMENT', command: '', responseCode: null } }
    }
    // Printing takes a moment, in which the user may have changed everything.
    const later = await check(delivery)
    if (later.outcome) return later.outcome
    const letter = { sender: account.from, recipient: message.recipient, message: content }
    const result = await submit(later.account, letter, stop.signal)
    if (result.status === 'stopped') return { status: 'queued' }
    return result.status === 'accepted' ? { ...result, provider: 'smtp' } : result
  }

  async function saveOutcome(delivery: Delivery) {
    const { message, outcome, unchanged } = delivery
    await main.transaction(() => {
      unchanged()
      save(copy => {
        finish(copy, message.id, outcome!)
        const { documentId: entityId, recipient: destination } = message
        const details = { entityType: 'document', entityId, outcome: outcome!.status }
        append(copy, 'Email provider result recorded', details)
        if (outcome!.status === 'accepted') {
          const records = [{ id: entityId, number: documentOf(copy, message)?.number }]
          transfer(copy, EMAILED, { ...details, destination, format: 'Email', count: 1, scope: message.kind, records })
        }
      })
    })
    if (current === delivery) current = undefined
  }

  const stop = () => current?.stop.abort()

  main.onOpen(doubtWhatMayBeSent)
  main.every(step, 'Background maintenance paused.')
  main.onNetwork(now => now === 'offline' && stop())
  main.onLock(() => {
    stop()
    current = undefined
  })
  return { stop }
}
