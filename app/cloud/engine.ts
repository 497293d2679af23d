// Keeps an open company in step with the service, which has its records version by version. Nothing is merged but payments of old
// invoices, and what has become of letters: whoever changes an outdated copy has a conflict, and somebody decides.
//
// 1 What is to be sent is saved with the records before it leaves. After a lost answer, a lock or a crash the same upload is sent again, and
//   the service answers as before.
// 2 Nobody waits for the network: each step that saves is a transaction of its own, reads the records anew and gives up where they aren't
//   those any more that it was about.
// 3 Records of others take the place of the local ones only after a proven copy of these.
//
// A sync:  heartbeat → an upload waits? ──yes──────────────────────→ push → saved: note it
//                      └─no→ head → nothing new, nothing changed: done   └→ conflict: payments alone? merge, push once more
//                                 → only the service has changed: fetch                └→ somebody decides
//                                 → only this computer has: keep an upload, push
//                                 → both, and alike: note it; else as after a conflict

import { randomUUID } from 'node:crypto'
import { claimed, isClaimed, noteClaim } from '../email/claims.ts'
import { hindrance } from '../email/queue.ts'
import { afterForgottenClaims } from '../email/recovery.ts'
import { failed } from '../google/diagnostics.ts'
import { freeze } from '../records/lasting.ts'
import { context, run } from '../request.ts'
import { now as time } from '../shared/business-date.ts'
import type { SyncStatus } from '../shared/cloud.ts'
import type { BusinessRecords, EmailMessage } from '../shared/records.ts'
import { mergeLetters } from './letters.ts'
import { createSnapshots, digestOf, measure, positionIn, project, setPosition } from './snapshot.ts'
import type {
  BusinessSnapshot,
  ConflictConfirmed,
  EngineOptions,
  Head,
  PendingUpload,
  Pulled,
  Pushed,
  SyncEngine,
  SyncPosition,
} from './sync-types.ts'
import { codeOf } from '../shared/refusal.ts'

const FIRST_PAUSE = 20_000
const LONGEST_PAUSE = 300_000
const READ_ONLY = 'SYNC_READ_ONLY'
/** There is no room for it, or an original is missing, damaged or not safe. */
const HOPELESS = /_(QUOTA|INTEGRITY|QUARANTINED)$/

interface Outcome {
  status: SyncStatus['status']
  error?: string
  recordsChanged?: boolean
}
const CONFLICT: Outcome = { status: 'conflict', error: 'SYNC_CONFLICT' }

/** How the records stood when something was asked of the service. */
interface Captured {
  digest: string
  position: SyncPosition | undefined
  records: BusinessRecords
}

/** Some failures say it in their message alone. */
const reasonOf = (error: unknown): string => codeOf(error) || ((error as Error | undefined)?.message ?? '')

const isSameHead = (one: Head, other: Head) => one.revision === other.revision && one.digest === other.digest

export function createEngine(options: EngineOptions): SyncEngine {
  const { main, carrier, accountId, company, requests, keepCopy, changed, now = () => time().getTime() } = options
  const snapshots = createSnapshots(carrier.rules)
  const epoch = context()?.epoch
  let isClosed = false
  let isBusy = false
  /** The service knows this computer, as far as anybody has heard. */
  let isConnected = true
  let last: Outcome = { status: 'connected' }
  let { lastSync = null } = options
  let pause = 0
  let providerPause = 0
  let nextAttempt = 0
  /** The next upload may have the service look for an original. */
  let mayReview = false
  let pulled: Pulled | undefined
  /** The last version of the service that is known here as a whole. */
  let base: BusinessSnapshot | undefined

  const isOffline = () => main.records.preferences.offline

  function guard() {
    if (isClosed) throw failed('SYNC_CONTEXT_CHANGED')
    if (isOffline()) throw failed('SYNC_OFFLINE')
  }

  /** Before anything that ends with a save: archived, or away on a USB drive, the business stays as it is. */
  function requireWritable() {
    guard()
    if (!main.canWrite()) throw failed(READ_ONLY)
  }

  function positionOf(records: BusinessRecords): SyncPosition | undefined {
    const position = positionIn(records)
    if (position && (position.accountId !== accountId || position.company !== company)) throw failed('SYNC_DIFFERENT_ACCOUNT')
    return position
  }

  function capture(): Captured {
    guard()
    const { records } = main
    return { records, digest: digestOf(records), position: positionOf(records) }
  }

  /** A step that may save: until it has ended, nobody else does. */
  const step = <T>(work: (captured: Captured) => T | Promise<T>) =>
    main.transaction(() => {
      requireWritable()
      return work(capture())
    })

  /** What others have done isn't the work of whoever sits here. */
  const asProgram = <T>(work: () => T): T => (epoch === undefined ? work() : run(undefined, epoch, work))

  const at = ({ revision, digest }: Head, pending: PendingUpload | null = null): SyncPosition => ({
    version: 1,
    accountId,
    company,
    revision,
    digest,
    pending,
  })

  /** `common`: what the service has by then. `about`: the document of the last letter. */
  function save(records: BusinessRecords, position: SyncPosition, common?: BusinessSnapshot, about = positionIn(main.records)?.letter?.id) {
    const letter = common?.fields.documents?.find(({ id }) => id === about)
    setPosition(records, { ...position, ...(letter && { letter }) })
    main.commit(records, { cloud: true })
  }

  /** To be sent as the next version after `head`. Whatever copies the records shares it. */
  function uploadAfter({ revision, digest }: Head, next: BusinessSnapshot): PendingUpload {
    const snapshot = freeze(carrier.resolving(() => snapshots.validate(next)))
    return { operationId: randomUUID(), baseRevision: revision, baseDigest: digest, snapshot, digest: measure(snapshot).digest }
  }

  async function fetch(head: Head): Promise<Pulled> {
    requireWritable()
    if (pulled && isSameHead(pulled, head)) return pulled
    pulled?.release()
    pulled = undefined
    const found = await requests.pull()
    pulled = found
    guard()
    if (found.revision < head.revision || (found.revision === head.revision && found.digest !== head.digest)) throw failed('SYNC_RESPONSE')
    return found
  }

  function withShared(snapshot: BusinessSnapshot, how?: { isDecided: boolean }): BusinessRecords {
    const next = main.copy()
    snapshots.apply(next, snapshot, how)
    return next
  }

  /** Saves records that came from the service, with their originals, after a copy of those here. */
  async function replace(before: BusinessRecords, next: BusinessRecords, position: SyncPosition, why: 'newer' | 'conflict') {
    await keepCopy(why)
    if (pulled?.originals) {
      const missing = await carrier.fetchOriginals(next, pulled.originals)
      if (missing.length) throw failed('SYNC_OBJECT_INTEGRITY')
    }
    guard()
    if (main.records !== before) throw failed('SYNC_LOCAL_CHANGED')
    afterForgottenClaims(before, next)
    asProgram(() => save(next, position, pulled?.snapshot))
  }

  // ---- What a sync may come to

  /** This computer and the service have come to the same records. */
  async function takePosition(head: Head, { digest }: Captured): Promise<Outcome> {
    await step(({ digest: current }) => {
      if (current !== digest) throw failed('SYNC_LOCAL_CHANGED')
      save(main.copy(), at(head))
    })
    return { status: 'synced' }
  }

  async function takeServer(head: Head, captured: Captured, review: ConflictConfirmed | undefined): Promise<Outcome> {
    const theirs = await fetch(head)
    if (review && !isSameHead(theirs, review)) throw failed('SYNC_REVIEW_CHANGED')
    await step(async ({ records, digest }) => {
      if (digest !== captured.digest) throw failed('SYNC_LOCAL_CHANGED')
      const next = withShared(theirs.snapshot, { isDecided: review !== undefined })
      await replace(records, next, at(theirs), review ? 'conflict' : 'newer')
    })
    return { status: 'synced', recordsChanged: true }
  }

  /** The version that the records go on from. After a start it is known if nothing has gone on but the last letter. */
  function lastCommon(records: BusinessRecords, { digest, letter }: SyncPosition): BusinessSnapshot | undefined {
    const { fields, ...shared } = project(records)
    const documents = records.documents.map(document => (document.id === letter?.id ? letter : document))
    return [base, { ...shared, fields: { ...fields, documents } }].find(known => known && measure(known).digest === digest)
  }

  /** Nothing but letters has gone on here, or nothing else there: their marks go into the version of the others. */
  async function carryLetters(head: Head): Promise<Outcome | undefined> {
    const { records, digest, position } = capture()
    if (!position || head.revision <= position.revision) return undefined
    const common = lastCommon(records, position)
    if (!common) return undefined
    const theirs = await fetch(head)
    const merged = mergeLetters(common, project(records), theirs.snapshot)
    if (!merged) return undefined
    await step(async ({ records: current, digest: now }) => {
      if (now !== digest) throw failed('SYNC_LOCAL_CHANGED')
      await replace(current, withShared(merged), at(theirs), 'newer')
    })
    base = theirs.snapshot
    return remaining(theirs, true)
  }

  /** Payments of old invoices that two computers have noted are kept from both. Nothing: somebody has to decide. */
  async function reconcile(head: Head): Promise<{ upload: PendingUpload | null; recordsChanged: boolean } | undefined> {
    const { position, digest, records: before } = capture()
    if (!position?.revision || head.revision <= position.revision || before.version === 1) return undefined
    const { pending } = position
    if (pending && (pending.applyOnReceipt || !pending.conflictConfirmed || !isSameHead(position, baseOf(pending)))) return undefined
    const theirs = await fetch(head)
    return step(async ({ records, position: current, digest: now }) => {
      const isSame = current && isSameHead(current, position) && current.pending?.operationId === pending?.operationId && now === digest
      if (!isSame) throw failed('SYNC_LOCAL_CHANGED')
      const merged = merge(records, theirs)
      if (!merged) return undefined
      const { digest: together } = measure(merged)
      const upload = together === theirs.digest ? null : uploadAfter(theirs, merged)
      const recordsChanged = together !== digest
      const next = main.copy()
      // The payments of this computer now come after the others, which is no loss.
      next.historicalReceivables = [...(merged.fields.historicalReceivables ?? [])]
      snapshots.apply(next, merged)
      if (recordsChanged) await replace(records, next, at(theirs, upload), 'newer')
      else save(next, at(theirs, upload))
      return { upload, recordsChanged }
    })
  }

  function merge(records: BusinessRecords, { snapshot }: Pulled): BusinessSnapshot | undefined {
    try {
      const merged = snapshots.reconcile(project(records), snapshot)
      return merged && carrier.resolving(() => snapshots.validate(merged))
    } catch (error) {
      if (['SYNC_INVALID_BUSINESS_DATA', 'SYNC_BUSINESS_TOO_LARGE'].includes(reasonOf(error))) return undefined
      throw error
    }
  }

  const baseOf = ({ baseRevision, baseDigest }: PendingUpload): Head => ({ revision: baseRevision, digest: baseDigest })

  /**
   * What the service refuses for good gives way: otherwise it would hold up every sync, also once the receipt that it is about is deleted.
   * And as long as an invoice waits for its number, nobody can work here.
   */
  const giveUp = ({ operationId }: PendingUpload) =>
    step(({ position }) => {
      if (position?.pending?.operationId === operationId) save(main.copy(), { ...position, pending: null })
    })

  /** Sends an upload that is saved already. */
  async function send(first: PendingUpload, isReconciled: boolean): Promise<Outcome> {
    requireWritable()
    const reviews = mayReview
    mayReview = false
    const answer = await requests.push(first, undefined, reviews).catch(async (error: unknown) => {
      if (HOPELESS.test(reasonOf(error))) await giveUp(first)
      throw error
    })
    guard()
    if (answer.status === 'saved') return received(first, answer)
    // An invoice without its number, a letter that hasn't gone out: the records here are without them.
    const isApart = first.applyOnReceipt || first.letter
    const isAlike = answer.digest === first.digest && !isApart
    await step(async ({ position }) => {
      if (position?.pending?.operationId !== first.operationId) throw failed('SYNC_LOCAL_CHANGED')
      if (first.applyOnReceipt) await keepCopy('newer')
      const { revision, digest } = answer
      if (isAlike) save(main.copy(), at(answer))
      else save(main.copy(), { ...position, pending: isApart ? null : { ...first, conflictConfirmed: { revision, digest } } })
    })
    if (isAlike) return remaining(answer)
    // Nothing here differs from what the service had: what somebody else has saved since comes in.
    if (isApart) return exchange(undefined)
    if (answer.revision <= first.baseRevision) return CONFLICT
    if (isReconciled) return { status: 'pending' }
    return settled(answer)
  }

  /** Both sides have gone on. */
  async function settled(head: Head): Promise<Outcome> {
    const captured = capture()
    // Two computers have opened a new company at once, and here nobody has given it more than its name.
    const isNew = captured.position?.revision === 0 && snapshots.isEmpty(captured.records, { isNamed: true })
    if (isNew) return takeServer(head, captured, undefined)
    return (await carryLetters(head)) ?? (await merged(head)) ?? CONFLICT
  }

  async function merged(head: Head): Promise<Outcome | undefined> {
    const found = await reconcile(head)
    if (!found) return undefined
    const { upload, recordsChanged } = found
    if (!upload) return { status: 'synced', recordsChanged }
    tell(recordsChanged)
    return send(upload, true)
  }

  const remaining = ({ digest }: Head, recordsChanged = false): Outcome => ({
    status: digestOf(main.records) === digest ? 'synced' : 'pending',
    recordsChanged,
  })

  /** The service has an upload. What was saved since stays, and goes with the next one. */
  async function received(upload: PendingUpload, answer: Pushed): Promise<Outcome> {
    const isIssue = upload.applyOnReceipt === true
    await step(async ({ position, digest }) => {
      const isSame = position?.pending?.operationId === upload.operationId && (!isIssue || digest === upload.sourceDigest)
      if (!isSame) throw failed('SYNC_LOCAL_CHANGED')
      if (isIssue) await keepCopy('newer')
      guard()
      const next = isIssue ? withShared(upload.snapshot) : main.copy()
      if (upload.letter) noteClaim(next, upload.letter)
      save(next, at(answer), upload.snapshot, upload.letter?.documentId)
    })
    base = upload.snapshot
    return remaining(answer, isIssue)
  }

  async function exchange(review: ConflictConfirmed | undefined): Promise<Outcome> {
    await requests.heartbeat()
    const captured = capture()
    const { position, digest, records } = captured
    const pending = position?.pending
    if (pending) freeze(pending.snapshot)
    if (pending && !review) return send(pending, false)
    if (pending && !pending.conflictConfirmed) throw failed('SYNC_PENDING_REVIEW')

    const head = await requests.head()
    guard()
    const isReviewed = !review || (review.localDigest === digest && isSameHead(head, review))
    if (!isReviewed) throw failed('SYNC_REVIEW_CHANGED')
    const isNewer = head.revision > 0 && head.revision !== position?.revision
    const isBack = position && (head.revision < position.revision || (!isNewer && head.digest !== position.digest))
    if (isBack) return { status: 'conflict', error: 'SYNC_SERVER_ROLLBACK' }
    if (review) return takeServer(head, captured, review)
    if (isNewer && head.digest === digest) return takePosition(head, captured)
    const isDirty = position ? digest !== position.digest : !snapshots.isEmpty(records)
    if (isNewer) return isDirty ? settled(head) : takeServer(head, captured, undefined)
    if (position && !isDirty) return { status: 'synced' }

    const upload = await step(({ records, position }) => {
      if (position?.pending) return position.pending
      const next = uploadAfter(head, project(records))
      save(main.copy(), { ...(position ?? at({ revision: head.revision, digest: null })), pending: next })
      return next
    })
    return send(upload, false)
  }

  // ---- How it went

  function failure(error: unknown): Outcome {
    const told = reasonOf(error)
    if (told === 'HISTORICAL_RECEIVABLES_CONFLICT') return CONFLICT
    const code = told.startsWith('ACCOUNT114_BACKUP_') ? told.replace('ACCOUNT114_', 'SYNC_') : told
    const own = /^SYNC_[A-Z_]+$/.test(code) || code === 'LOCAL_OBJECT_INTEGRITY' ? code : 'SYNC_LOCAL_SAVE_FAILED'
    if (own !== code) console.error('A sync could not be finished', error)
    if (/SESSION_REPLACED|SESSION_REQUIRED|FORBIDDEN/.test(own)) isConnected = false
    if (own === 'SYNC_RATE_LIMIT') {
      const { retryAfterMs = 60_000 } = error as { retryAfterMs?: number }
      providerPause = Math.min(60_000, Math.max(1000, retryAfterMs))
    }
    const status = own === 'SYNC_OFFLINE' ? 'offline' : own === 'SYNC_LOCAL_CHANGED' ? 'pending' : 'paused'
    return { status, error: own }
  }

  /** After failures it waits longer each time. */
  function rest({ status }: Outcome) {
    if (status === 'paused') {
      pause = Math.min(LONGEST_PAUSE, Math.max(providerPause, pause ? pause * 2 : FIRST_PAUSE))
      nextAttempt = now() + pause
    } else if (status === 'synced' || status === 'pending') {
      pause = nextAttempt = 0
    }
    providerPause = 0
  }

  /** Something was saved since, and waits for the next sync. */
  function isBehind(): boolean {
    if (isClosed || last.status !== 'synced') return false
    try {
      return digestOf(main.records) !== positionIn(main.records)?.digest
    } catch {
      // What can't be sent waits as well; the next sync says why.
      return true
    }
  }

  const status = (): SyncStatus => ({
    status: isBehind() ? 'pending' : last.status,
    error: last.error ?? null,
    lastSync,
    connected: isConnected && !isClosed,
    busy: isBusy,
    company,
    accountId,
  })

  function tell(recordsChanged = false) {
    if (isClosed) return
    try {
      changed(status(), recordsChanged)
    } catch {
      // The page asks again anyway.
    }
  }

  function isResting(): boolean {
    if (last.error === READ_ONLY) return !main.canWrite()
    if (last.status === 'conflict' || now() < nextAttempt) return true
    return last.status === 'offline' && isOffline()
  }

  const sync: SyncEngine['sync'] = async ({ background = false, useServer, ...how } = {}) => {
    if (isBusy || (background && (isClosed || isResting()))) return status()
    isBusy = true
    mayReview = how.mayReview === true && !background && !useServer
    try {
      guard()
      if (!isConnected) throw failed('SYNC_SESSION_REQUIRED')
      last = { status: 'syncing' }
      tell()
      last = await exchange(useServer)
      if (last.status === 'synced' && !isBehind()) {
        base = project(main.records)
        requests.has(main.records)
      }
      if (last.status === 'synced' || (last.status === 'pending' && !last.error)) lastSync = new Date(now()).toISOString()
    } catch (error) {
      last = failure(isClosed ? failed('SYNC_CONTEXT_CHANGED') : error)
    } finally {
      pulled?.release()
      pulled = undefined
      rest(last)
      isBusy = false
    }
    tell(last.recordsChanged)
    return status()
  }

  // ---- Letters

  /** The version in which a letter goes out from here. It is noted in the records once the service has it; until then nothing leaves. */
  function claimLetter({ kind, documentId, id, offset }: EmailMessage) {
    return step(({ records, position, digest }) => {
      if (!position || position.pending || digest !== position.digest) return
      const letter = { kind, documentId, id, at: new Date(now()).toISOString(), ...(offset !== undefined && { offset }) }
      const { fields, ...shared } = project(records)
      const documents = records.documents.map(document => claimed(document, letter))
      const upload = uploadAfter(position, { ...shared, fields: { ...fields, documents } })
      save(main.copy(), { ...position, pending: { ...upload, letter } })
    })
  }

  positionOf(main.records)

  return {
    status,
    sync,

    async claimLetter(id) {
      if ((await sync({ background: true })).status !== 'synced') return false
      const message = main.records.email.messages.find(message => message.id === id)
      // Whoever starts it then finds why it can't go.
      if (!message || hindrance(main.records, message)) return true
      if (!isClaimed(main.records, message)) {
        await claimLetter(message)
        await sync({ background: true })
      }
      return isClaimed(main.records, message)
    },

    queueIssued(candidate, documentId) {
      if (isBusy || !isConnected || isClosed) throw failed('SYNC_BUSY')
      const { position, digest } = capture()
      if (!position || position.pending) throw failed('SYNC_PENDING_REVIEW')
      if (digest !== position.digest) throw failed('SYNC_LOCAL_CHANGED')
      const upload: PendingUpload = {
        ...uploadAfter(position, project(candidate)),
        applyOnReceipt: true,
        sourceDigest: digest,
        documentId,
      }
      const next = main.copy()
      next.preferences = structuredClone(candidate.preferences)
      save(next, { ...position, pending: upload })
      last = { status: 'pending' }
      tell()
      return status()
    },

    close() {
      isClosed = true
      base = undefined
      requests.close()
    },
  }
}
