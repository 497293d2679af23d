// Sends what is due, one message at a time. The order is the promise that nobody gets a letter twice:
// 1. the message is saved as being sent, 2. what it says is checked once more, 3. the provider gets it, 4. the outcome is saved.
// Where the program ends between 1 and 4, the message is found as being sent, becomes uncertain, and stays until somebody
// has asked the provider. In a company on several computers, the others know before 1 from where it goes out.

import { networkInterfaces } from 'node:os'
import type { Main } from '../contract.ts'
import { pdfBuffer } from '../documents/pdf.ts'
import type { Host } from '../host/host.ts'
import { append, transfer } from '../records/activity/audit.ts'
import { can } from '../records/users/users.ts'
import { waits } from '../shared/email.ts'
import type { BusinessDocument, BusinessRecords, Email, EmailMessage, Instant, Smtp } from '../shared/records.ts'
import { isReady, type Providers, way } from './accounts.ts'
import { compose } from './compose.ts'
import { isTaken } from './claims.ts'
import { cancel, documentOf, type Event, STARTED } from './messages.ts'
import { EMAILED, fingerprint } from './preview.ts'
import { ELSEWHERE, finish, next, type Outcome, start } from './queue.ts'
import { afterRestore, needsRecovery, recover } from './recovery.ts'
import * as smtp from './smtp.ts'
import { UNLESS_LEAVING } from './submission.ts'

const hasNetwork = () =>
  Object.values(networkInterfaces())
    .flat()
    .some(network => network?.internal === false)

/** A mail server on this computer needs no network. */
const isReachable = ({ host }: Smtp) => /^(localhost|127\.[\d.]+)$/i.test(host) || hasNetwork()

/**
 * Records that don't know of the last attempt are an older copy: restored, or put in the place of the newest file. The times
 * are only compared for being the same, since the clock may have been wrong at any of them.
 */
const knowsOf = ({ lastAttemptAt, messages }: Email, attempt: Instant) =>
  lastAttemptAt === attempt || messages.some(({ log }) => log.some(({ at, event }) => at === attempt && event === STARTED))

const OTHER_ACCOUNT = 'Email settings changed before submission.' satisfies Event
const CHANGED: Outcome = { status: 'cancelled', reason: 'Document changed' }

export function createDelivery(main: Main, host: Host, submit = smtp.submit, providers: Providers = {}) {
  /** Ends the delivery that is under way. */
  let current: AbortController | undefined
  let delivered: Promise<void> | undefined
  /** What became of messages, by their ids, until it is saved: while the business is closed it can't be. */
  const outcomes = new Map<string, Outcome>()

  /** Saves a change that nobody asked for. */
  function save(change: (records: BusinessRecords) => void) {
    const copy = main.copy()
    change(copy)
    main.commit(copy)
    main.notify('state-changed')
  }

  /** Notes what became of messages. Of all others that may have gone out without these records knowing of it, nobody can tell. */
  function settle() {
    if (!main.canWrite()) return
    const { email } = main.records
    const known = email.messages.filter(({ id }) => outcomes.has(id))
    if (known.length) {
      save(copy => {
        for (const message of known) record(copy, message, outcomes.get(message.id)!)
      })
      for (const { id } of known) outcomes.delete(id)
    }
    if (current) return
    const { emailAttemptAt } = main.profile
    if (emailAttemptAt && !knowsOf(email, emailAttemptAt)) {
      save(copy => {
        afterRestore(copy)
        copy.email.lastAttemptAt = emailAttemptAt
      })
    }
    if (needsRecovery(main.records)) save(recover)
  }

  function maySend() {
    if (!main.canWrite()) return false
    const { email, preferences } = main.records
    return can(main.user, 'invoices.edit') && !preferences.offline && !email.paused && isReady(main.records, providers)
  }

  /** Nobody has approved that letters go out through another account. All of them at once, so that they are reviewed together. */
  function dropOutdated() {
    const outdated = (records: BusinessRecords) =>
      records.email.messages.filter(message => waits(message) && way(message, records, providers) === 'gone')
    if (!outdated(main.records).length) return
    save(copy => {
      for (const message of outdated(copy)) cancel(copy, message, OTHER_ACCOUNT)
    })
  }

  /** The message that is due now. `only`: that one, or none. */
  function nextDue(only?: string): EmailMessage | undefined {
    settle()
    if (current || !maySend()) return undefined
    dropOutdated()
    const { records } = main
    const mayGo = (message: EmailMessage) =>
      (only === undefined || message.id === only) &&
      way(message, records, providers) === 'open' &&
      (message.delivery?.provider === 'gmail' ? hasNetwork() : isReachable(records.smtp))
    return next(records, undefined, mayGo)
  }

  /** Starts the next message that is due. */
  function startNext(only?: string): EmailMessage | undefined {
    const due = nextDue(only)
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

  async function send(only?: string, isWanted = () => true): Promise<boolean> {
    const message = await main.transaction(() => (isWanted() ? startNext(only) : undefined))
    if (message) delivered = main.beside(() => deliver(message))
    return message !== undefined
  }

  /** While others are being told of a letter. Whatever ends a delivery takes it back. */
  let claiming: object | undefined

  /** The next letter of a company on several computers. Answers whether it has been started. */
  async function processSharedInvoiceMail(claimLetter: NonNullable<Providers['claimLetter']>): Promise<boolean> {
    if (claiming) return false
    const own = (claiming = {})
    try {
      const due = await main.transaction(() => nextDue())
      return due !== undefined && (await claimLetter(due.id)) && (await send(due.id, () => claiming === own))
    } finally {
      if (claiming === own) claiming = undefined
    }
  }

  async function step() {
    const { claimLetter } = providers
    if (!main.records.cloud114 || !claimLetter) await send()
    else {
      // That waits for the network, which no other work has to.
      void processSharedInvoiceMail(claimLetter).catch((error: Error) =>
        console.error(`The next email could not be started: ${error.message}`),
      )
    }
  }

  /** What has happened to a started message in the meantime, if it may not go out any more. */
  function withdrawn(message: EmailMessage, document: BusinessDocument | undefined): Outcome | undefined {
    if (!maySend()) return { status: 'queued', paused: true }
    const account = way(message, main.records, providers)
    if (account === 'gone') return { status: 'cancelled', reason: OTHER_ACCOUNT }
    if (account === 'waits') return { status: 'queued', paused: false }
    if (isTaken(main.records, message)) return { status: 'cancelled', reason: ELSEWHERE }
    const isSame = document && fingerprint(document, message.kind, document.client.email.trim()) === message.fingerprint
    return isSame && !document.deletedAt && !document.purgedAt ? undefined : CHANGED
  }

  /** Never fails. What can't be saved now is saved with the next step, or when the business is opened again. */
  async function deliver(message: EmailMessage): Promise<void> {
    current = new AbortController()
    outcomes.set(message.id, await attempt(message, current.signal))
    current = undefined
    await main.transaction(settle).catch((error: Error) => console.error(`The outcome of an email could not be saved: ${error.message}`))
  }

  async function attempt(message: EmailMessage, signal: AbortSignal): Promise<Outcome> {
    try {
      const unchanged = main.session()
      /** Looks once more whether the message may go out, and takes what it needs for that. */
      const check = () =>
        main.transaction(() => {
          unchanged()
          const document = documentOf(main.records, message)
          return { document: structuredClone(document), account: main.records.smtp, outcome: withdrawn(message, document) }
        })
      const { document, outcome } = await check()
      const { delivery: through, recipient } = message
      if (outcome || !document || !through) return outcome ?? CHANGED
      const { provider, sender } = through
      const content = await pdfBuffer(main, host, document.id, document)
        .then(pdf => compose(message, document, sender, pdf))
        .catch(() => undefined)
      if (!content) return { status: 'failed', error: { code: 'DOCUMENT', command: '', responseCode: null } }
      // Printing takes a moment, in which the user may have changed everything.
      const later = await check()
      if (later.outcome) return later.outcome
      const letter = { sender, recipient, message: content }
      let withdrawal: Outcome | undefined
      const mayLeave = () => {
        unchanged()
        withdrawal = withdrawn(message, documentOf(main.records, message))
        return !withdrawal
      }
      const result =
        provider === 'gmail' && providers.gmail
          ? await providers.gmail.submit(letter, through, signal, mayLeave)
          : await submit(later.account, letter, signal)
      if (result.status === 'stopped') return withdrawal ?? { status: 'queued', paused: false }
      return result.status === 'accepted' ? { ...result, provider } : result
    } catch {
      // The business was closed before anything had left.
      return { status: 'queued', paused: false }
    }
  }

  main.onOpen(settle)
  main.every(step, 'Background maintenance paused.')
  main.onNetwork(now => now === 'offline' && current?.abort())
  function stop() {
    claiming = undefined
    current?.abort(UNLESS_LEAVING)
  }
  main.onLock(stop)
  main.onExit(async () => {
    // One that is being started belongs to them.
    await main.transaction(() => {})
    stop()
    await delivered
  })
  return { stop }
}

/** Notes in the records what became of a message. */
function record(records: BusinessRecords, message: EmailMessage, outcome: Outcome): void {
  finish(records, message.id, outcome)
  const { documentId: entityId, recipient: destination, kind: scope } = message
  const details = { entityType: 'document', entityId, outcome: outcome.status }
  append(records, 'Email provider result recorded', details)
  if (outcome.status !== 'accepted') return
  const sent = [{ id: entityId, number: documentOf(records, message)?.number }]
  transfer(records, EMAILED, { ...details, destination, format: 'Email', count: 1, scope, records: sent })
}
