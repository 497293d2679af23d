// A business of this computer becomes a company at the account service: the same vault, key, users and records. Its Owner sees first what
// will be uploaded.
//
// 1 the records as they were confirmed are kept in the vault, under a name of their own, after a copy of the whole
// 2 the company is made, its originals and records are uploaded
// 3 the business is linked to it, and syncs
// A failure or a crash in between leaves the business as it is, and the next attempt goes on where this one stood: the same name makes no
// second company, and what the service has isn't sent again. Its Owner may also end that, and stay on this computer.

import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { isPersonal } from '../google/bound-account.ts'
import { failed } from '../google/diagnostics.ts'
import { requireConnections } from '../google/gate.ts'
import { lookFirst } from '../look-first.ts'
import { append } from '../records/activity/chain.ts'
import { candidate } from '../records/attachment-context.ts'
import { digest } from '../records/digest.ts'
import { leaveNumbers, nextNumbers } from '../records/documents/numbering.ts'
import { fields } from '../records/helpers.ts'
import { freeze } from '../records/lasting.ts'
import { isOwner } from '../records/users/users.ts'
import type { CloudCompany, PublicationReview } from '../shared/cloud.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { slots } from '../vault/originals/slots.ts'
import { freeName } from '../vault/profiles.ts'
import type { CacheBinding, DataRequest } from './account.ts'
import { createCompanyRequests } from './company-requests.ts'
import { counts, createSnapshots, MAX_BYTES, measure, project, setPosition } from './snapshot.ts'
import { requireOldInvoices } from './support.ts'
import type { BusinessSnapshot, CompanyRequests, Head, Publication, PublicationOptions, SyncPosition, Upload } from './sync-types.ts'

/** The record member `cloudPublish116`: what was confirmed and isn't linked yet. */
interface Pending {
  version: 1
  accountId: string
  /** Of the company that is asked for, and of its first version, unless that has a name of its own. */
  requestId: string
  operationId?: string
  name: string
  snapshot: BusinessSnapshot
  /** Another computer may have it by now, and give the next invoice its number: here nobody does until it is linked. */
  isSent?: boolean
}

const INCLUDES = [
  'company details and logo',
  'clients and services',
  'jobs and working hours',
  'invoices, quotes, payments and financial corrections',
  'expenses and linked originals',
  'staff details, photos and documents',
  'bank records and tax settings',
]
const EXCLUDES = [
  'local passwords, recovery keys and device protection',
  'Google tokens and SMTP credentials',
  'device activity log',
  'local notes and tasks',
  'local appearance and warning preferences',
]
/** They may move records before the business is linked. */
const ROUTES = ['head', 'push', 'storage-reserve', 'storage-chunk', 'storage-complete', 'storage-cancel']
const LONGEST_NAME = 80
/** Where the service doesn't answer, nobody waits long to be told so. */
const PATIENCE = 10_000
const MINUTES = 15

/** The service itself has said no, and not a server on the way that may have passed the request on. */
function isRefusal(error: unknown): boolean {
  const { httpStatus = 0 } = error as { httpStatus?: number }
  return (httpStatus >= 400 && httpStatus < 500) || httpStatus === 507
}

const pendingIn = ({ cloudPublish116 }: BusinessRecords) => cloudPublish116 as unknown as Pending | undefined

/** How far a business has come that is no company yet; nothing where nobody has tried. */
export function wayOf(records: BusinessRecords): 'unfinished' | 'on-its-way' | undefined {
  const pending = pendingIn(records)
  return pending && (pending.isSent ? 'on-its-way' : 'unfinished')
}

const uploadOf = ({ requestId, operationId = requestId, snapshot }: Pending): Upload => ({
  operationId,
  baseRevision: 0,
  baseDigest: null,
  snapshot,
  digest: measure(snapshot).digest,
})

export function createPublication(main: Main, carrier: Carrier, options: PublicationOptions): Publication {
  const { account, transfers, keepCopy, startSync, isLive } = options
  const { validate, isEmpty } = createSnapshots(carrier.rules)
  let current: { accountId: string; company?: string; check(): void } | undefined
  const changed = () => codedRefusal('CLOUD116_REVIEW_CHANGED')
  const ending = lookFirst(main, { minutes: MINUTES, changed })

  const isUnlinked = ({ cloud114, sync99, travelContext, travelState }: BusinessRecords) =>
    !cloud114 && !sync99 && !travelContext && !travelState?.active

  function requireOwner() {
    main.requireWrite()
    if (!isOwner(main.user) || !isUnlinked(main.records)) throw codedRefusal('CLOUD116_OWNER_REQUIRED')
  }

  /** Whose company it will be, and a check that all is still so. */
  async function capture() {
    requireConnections(main)
    const unchanged = main.session()
    const own = await account()
    const { account: person, needsRefresh, canCreate } = own.status()
    if (!person || needsRefresh) throw codedRefusal('CLOUD116_SIGN_IN')
    if (!canCreate) throw codedRefusal('ACCOUNT114_CREATION_DISABLED')
    const { id } = person
    const check = () => {
      try {
        unchanged()
        // It counts as work: locked after some minutes, a business with years of receipts would never get there.
        main.requireWrite()
      } catch {
        throw failed('SYNC_CONTEXT_CHANGED')
      }
      const isSame = own.status().account?.id === id && isOwner(main.user) && isUnlinked(main.records) && !main.records.preferences.offline
      if (!isSame) throw failed('SYNC_CONTEXT_CHANGED')
    }
    check()
    return { own, accountId: id, check }
  }
  type Captured = Awaited<ReturnType<typeof capture>>

  /** Every company keeps its originals apart, so the service has to take them so. */
  async function requireSupport({ own, accountId, check }: Captured) {
    const reply = await own.rpc('context', {}, { check })
    check()
    if (reply['accountId'] !== accountId) throw failed('SYNC_CONTEXT_CHANGED')
    if (reply['objectSnapshotVersion'] !== 2) throw codedRefusal('SYNC_OBJECT_UPGRADE_REQUIRED')
    requireOldInvoices(main.records, reply)
  }

  function review({ own, accountId }: Pick<Captured, 'own' | 'accountId'>): PublicationReview {
    const { records } = main
    const pending = pendingIn(records)
    if (pending && pending.accountId !== accountId) throw codedRefusal('CLOUD116_OTHER_ACCOUNT')
    const { name: trading, soleTraderName = '' } = records.company
    const name = (trading.trim() || soleTraderName).trim()
    if (!name || name.length > LONGEST_NAME) throw codedRefusal('CLOUD116_COMPANY_NAME')
    const snapshot = carrier.resolving(() => validate(project(records)))
    const { digest: snapshotDigest, bytes } = measure(snapshot)
    const originals = slots({ ...records, cloudPublish116: {} }).map(({ item: { data } }) => data as unknown)
    return {
      reviewHash: digest([accountId, snapshotDigest, pending?.requestId ?? null]),
      snapshotDigest,
      // A company that an earlier attempt has left there is called so too, and nobody shall take it for this one.
      name: pending?.name ?? freeName(name, other => own.status().companies.some(({ name }) => name === other)),
      counts: counts(snapshot),
      workers: records.workers.length,
      jobs: records.jobs.length,
      bytes,
      maxBytes: MAX_BYTES,
      embeddedFiles: originals.length,
      embeddedBytes: originals.reduce<number>(
        (sum, data) => sum + (candidate(data) ? data.bytes : Buffer.byteLength(String(data), 'base64')),
        0,
      ),
      retry: pending !== undefined,
      includes: INCLUDES,
      excludes: EXCLUDES,
    }
  }

  const snapshotNow = () => freeze(carrier.resolving(() => validate(project(main.records))))

  /** Keeps in the vault what was confirmed. An earlier attempt goes on with what it had. */
  const prepare = ({ own, accountId, check }: Captured, reviewHash: unknown) =>
    main.transaction(async (): Promise<Pending> => {
      check()
      const { reviewHash: now, name } = review({ own, accountId })
      if (now !== reviewHash) throw changed()
      await keepCopy('newer')
      await carrier.moveOriginals()
      check()
      const known = pendingIn(main.records)
      if (known) return known
      const pending: Pending = { version: 1, accountId, requestId: randomUUID(), name, snapshot: snapshotNow() }
      const next = main.copy()
      next.cloudPublish116 = pending as unknown as Record<string, unknown>
      main.commit(next)
      return pending
    })

  /** What the store keeps of the company: its key as soon as it is linked, and before that only whose records it will have. */
  function bindingOf(accountId: string, { id }: CloudCompany, ready: boolean): CacheBinding {
    const { profile, records, user, vault } = main
    return {
      accountId,
      company: id,
      profileId: profile.id,
      key: (ready ? Buffer.from(vault.key) : Buffer.alloc(vault.key.length)).toString('base64'),
      userId: user.id,
      installationId: records.installationId,
      ready,
      ...(isLive() && { environment: 'live' as const }),
      publishedLocal: true,
    }
  }

  function note(pending: Pending) {
    const next = main.copy()
    next.cloudPublish116 = { ...pending }
    main.commit(next)
    return pending
  }

  /** The service has nothing of the records: nobody else gives their next number. */
  const noteMissing = (check: () => void) =>
    main.transaction(() => {
      check()
      const pending = pendingIn(main.records)
      if (pending?.isSent) note({ ...pending, isSent: false })
    })

  /**
   * From here on another computer may give the next number, and here nobody does. The originals may have been on their way for hours: whoever
   * has issued an invoice since has his records of now go, so that its number is known there.
   */
  const leave = (check: () => void) =>
    main.transaction(() => {
      check()
      const pending = pendingIn(main.records)
      if (!pending || pending.isSent) return undefined
      const isKnown = isDeepStrictEqual(nextNumbers(main.records), nextNumbers(pending.snapshot.fields as BusinessRecords))
      const newer = isKnown ? undefined : { operationId: randomUUID(), snapshot: snapshotNow() }
      const sent = note({ ...pending, ...newer, isSent: true })
      return newer && uploadOf(sent)
    })

  /** The records as they go on here. `mayHaveArrived`: somebody may go on with them there, too. */
  function withoutCloud(mayHaveArrived = false): BusinessRecords {
    const next = main.copy()
    if (mayHaveArrived) {
      leaveNumbers(next)
      append(next, 'Saved numbering')
    }
    delete next.cloudPublish116
    return next
  }

  /** Somebody has gone on in the company while its records were on their way: they get one of their own, once they were looked at again. */
  async function beginAnew(check: () => void, { isSent }: Pending): Promise<never> {
    await main.transaction(() => {
      check()
      main.commit(withoutCloud(isSent))
    })
    throw changed()
  }

  function onlyName(name: string): BusinessSnapshot {
    const records = carrier.newRecords()
    records.company.name = name
    return validate(project(records))
  }
  const isUnfilled = ({ revision, digest }: Head, name: string) => revision === 0 || digest === measure(onlyName(name)).digest

  /**
   * What the service was sent and hasn't answered may still be under way: a busy one takes its time. So a version with nothing but the name goes
   * there, and what comes after it is refused. Answers whether the service has nothing else.
   */
  async function shutOut(requests: CompanyRequests, name: string, head: Head): Promise<boolean> {
    if (!isUnfilled(head, name)) return false
    await requests.heartbeat()
    const { revision: baseRevision, digest: baseDigest } = head
    const snapshot = onlyName(name)
    const { digest } = measure(snapshot)
    return (await requests.push({ operationId: randomUUID(), baseRevision, baseDigest, snapshot, digest })).status === 'saved'
  }

  /** Makes the company and its first version, unless an earlier attempt has. */
  async function upload({ own, accountId, check }: Captured, pending: Pending) {
    const { name, requestId } = pending
    const company = await own.createCompanyOnly(name, requestId, { check })
    check()
    if (company.role !== 'owner') throw codedRefusal('CLOUD116_OWNER_REQUIRED')
    if (current) current.company = company.id
    // It has been opened here since, as an empty one: its copy keeps its key.
    const isTaken = (await own.bindings()).some(
      other => other.accountId === accountId && other.company === company.id && other.profileId !== main.profile.id,
    )
    check()
    if (isTaken) return beginAnew(check, pending)
    // Otherwise it would open on this computer too, with nothing but its name.
    await own.remember(bindingOf(accountId, company, false), { check })
    check()
    const requests = createCompanyRequests({ account: own, accountId, company, transfers, carrier, check })
    try {
      let upload = uploadOf(pending)
      const head = await requests.head()
      if (head.digest === upload.digest) return { company, head }
      let hasNothing = isUnfilled(head, name)
      const refused = async (error: unknown) => {
        // It wants nothing either.
        if (hasNothing && isRefusal(error)) await noteMissing(check)
        throw error
      }
      // What an earlier attempt has sent never arrived. Should this one not get as far, nobody waits for it.
      if (pending.isSent && (await shutOut(requests, name, head).catch(refused))) await noteMissing(check)
      await requests.heartbeat()
      const leaving = async () => {
        const newer = await leave(check)
        if (newer) upload = newer
        return newer
      }
      // Somebody may have gone on with what an earlier attempt has sent: asked again, the service answers as it did then.
      let answer = await requests.push(upload, leaving).catch(refused)
      if (answer.status !== 'saved' && (await hasOnlyName(requests))) {
        hasNothing = true
        const { revision, digest: baseDigest } = answer
        answer = await requests.push({ ...upload, operationId: randomUUID(), baseRevision: revision, baseDigest }).catch(refused)
      }
      if (answer.status !== 'saved') {
        // It belongs to whoever has gone on in it, and opens here like any other.
        await own.forget(bindingOf(accountId, company, false))
        return await beginAnew(check, pending)
      }
      return { company, head: { revision: answer.revision, digest: answer.digest } }
    } finally {
      requests.close()
    }
  }

  /** Somebody has opened the company on another computer, and entered nothing. */
  async function hasOnlyName(requests: CompanyRequests): Promise<boolean> {
    const { snapshot, release } = await requests.pull()
    release()
    return isEmpty({ ...snapshot.fields, version: snapshot.version } as BusinessRecords, { isNamed: true })
  }

  const link = ({ own, accountId, check }: Captured, { company, head }: Awaited<ReturnType<typeof upload>>) =>
    main.transaction(async () => {
      check()
      const { profile, records, user } = main
      const offlineConfigured = !isPersonal(records, profile) || profile.offlineConfigured === true
      const environment = isLive() ? ({ environment: 'live' } as const) : {}
      await own.remember(bindingOf(accountId, company, true), { check })
      check()
      const next = main.copy()
      next.cloud114 = { accountId, company: company.id, userId: user.id, offlineConfigured, ...environment }
      const position: SyncPosition = { version: 1, accountId, company: company.id, ...head, pending: null }
      setPosition(next, position)
      delete next.cloudPublish116
      main.commit(next, { cloud: true })
      main.changeMetadata(({ profiles }) => {
        const own = profiles.find(({ id }) => id === profile.id)
        if (own) Object.assign(own, { authMode: 'google', offlineConfigured, syncMode: 'cloud' })
      })
      await startSync(own, company)
    })

  /** Only the service knows whether the records have arrived, and it may never answer again. */
  async function askWhetherArrived({ accountId, name }: Pending) {
    const check = main.session()
    const own = await account()
    const binding = (await own.bindings()).findLast(other => other.profileId === main.profile.id && other.accountId === accountId)
    if (!binding) return
    // The program ended just before the business was linked.
    if (binding.ready) await own.remember({ ...binding, ready: false }, { check })
    if (current) throw codedRefusal('SYNC_BUSY')
    const { company: id } = binding
    const mine = { accountId, company: id, check }
    current = mine
    const requests = createCompanyRequests({ account: own, accountId, company: { id, role: 'owner' }, transfers, carrier, check })
    try {
      const isMissing = requests.head().then(head => shutOut(requests, name, head))
      if (await Promise.race([isMissing, wait(PATIENCE, false, { ref: false })])) await noteMissing(check)
    } finally {
      requests.close()
      if (current === mine) current = undefined
    }
  }

  return {
    /** The uploads of what was confirmed, and nothing else. */
    isPublishing({ route, accountId, company }: DataRequest) {
      if (!current || current.accountId !== accountId || current.company !== company || !ROUTES.includes(route)) return false
      try {
        current.check()
        return true
      } catch {
        return false
      }
    },

    async 'cloud-publish-preview'() {
      requireOwner()
      const captured = await capture()
      await requireSupport(captured)
      return review(captured)
    },

    async 'cloud-publish'(input) {
      if (current) throw codedRefusal('SYNC_BUSY')
      const { confirm, reviewHash } = fields(input)
      if (confirm !== true) throw codedRefusal('CLOUD116_OWNER_REQUIRED')
      requireOwner()
      const captured = await capture()
      // Somebody may have clicked twice while that was asked.
      if (current) throw codedRefusal('SYNC_BUSY')
      const mine = { accountId: captured.accountId, check: captured.check }
      current = mine
      try {
        await requireSupport(captured)
        await link(captured, await upload(captured, await prepare(captured, reviewHash)))
        return { published: true, state: main.publicState() }
      } catch (error) {
        // The page says how far it has come.
        main.notify('state-changed')
        throw error
      } finally {
        if (current === mine) current = undefined
      }
    },

    async 'cloud-publish-end-preview'() {
      if (current) throw codedRefusal('SYNC_BUSY')
      requireOwner()
      const pending = pendingIn(main.records)
      if (!pending) throw changed()
      if (pending.isSent) await askWhetherArrived(pending).catch(() => {})
      const mayHaveArrived = wayOf(main.records) === 'on-its-way'
      // Whoever cancels issues invoices from now on.
      if (pending.isSent && !mayHaveArrived) main.notify('state-changed')
      const [next = ''] = nextNumbers(withoutCloud(mayHaveArrived))
      return { token: ending.show(undefined), mayHaveArrived, next }
    },

    'cloud-publish-end'(input) {
      if (current) throw codedRefusal('SYNC_BUSY')
      ending.confirmed(fields(input)['token'])
      requireOwner()
      const state = main.commit(withoutCloud(wayOf(main.records) === 'on-its-way'))
      ending.forget()
      return state
    },
  }
}
