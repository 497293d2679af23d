// The open company and the service: when they meet, what of it the page is told, and what somebody decides about it.
//
// There is one engine at most, for the business that is open. It is made when a company opens or has found its account again, and gone with
// the lock, with Offline, and when its Owner wants no sync on this computer. The work of the program itself drives it: the first sync
// comes as soon as nobody waits for a save, so no save ever waits for the network.

import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { failed } from '../google/diagnostics.ts'
import { openUser } from '../google/gate.ts'
import { issueReviewed } from '../records/documents/changes.ts'
import { fields, isMembers, text } from '../records/helpers.ts'
import { can, isOwner, isOwnerOrAdmin, user } from '../records/users/users.ts'
import { context, run } from '../request.ts'
import { now } from '../shared/business-date.ts'
import type { CloudCompany, SyncStatus } from '../shared/cloud.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessRecords, CloudLink } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { CloudAccount } from './account.ts'
import { createCompanyRequests } from './company-requests.ts'
import { differences } from './differences.ts'
import { createEngine } from './engine.ts'
import { wayOf } from './publication.ts'
import { awaitsNumber } from './rules.ts'
import { counts, digestOf, historyConflicts, positionIn, project, wasSent } from './snapshot.ts'
import type { CompanyRequests, ConflictConfirmed, KeepCopy, SyncEngine, Transfers } from './sync-types.ts'

const PERIOD = 20_000
/** Somebody who saves once often saves again. */
const AFTER_SAVE = 2000
/** So often it looks by itself whether the account can be reached again. */
const RETRY = 60_000

/** An Admin's access to somebody else's company, which has to be renewed before each sync. */
export interface TeamAccess {
  isRequired(): boolean
  refresh(): Promise<unknown>
}

export interface WorkspaceOptions {
  main: Main
  carrier: Carrier
  transfers: Transfers
  keepCopy: KeepCopy
  team: TeamAccess
  /** Refuses where this release has no account for the open business. */
  requireOffered(): void
  isLive(): boolean
  /** The service is the maker's own test server. */
  isStaging?(): boolean
  account(): Promise<CloudAccount>
}

interface Running {
  engine: SyncEngine
  account: CloudAccount
  requests: CompanyRequests
  /** What is under way with the service, or was last. */
  last?: Promise<unknown>
  clock?: NodeJS.Timeout
  woken?: NodeJS.Timeout | undefined
}

const NONE = { connected: false, busy: false, lastSync: null } as const

export type Workspace = ReturnType<typeof createWorkspace>

export function createWorkspace(options: WorkspaceOptions) {
  const { main, carrier, transfers, keepCopy, team, requireOffered, isLive, account } = options
  let running: Running | undefined
  /** Of the open company, however often its sync begins anew. */
  const held = new Set<string>()
  /** How the company opened: a day without internet changes little of it. */
  let opened: BusinessRecords | undefined
  /** The session of the open business, in which the program itself saves. */
  let epoch: number | undefined
  let restoring: Promise<void> | undefined
  let attempt: { identity: string; at: number } | undefined
  let failure: { identity: string; error: string } | undefined

  const company = (): CloudLink | undefined => (openUser(main) ? main.records.cloud114 : undefined)
  const syncMode = () => (company() && main.profile.syncMode !== 'local' ? 'cloud' : 'local')
  const identity = () => {
    const { accountId, company: id } = company() ?? {}
    return JSON.stringify([epoch, main.profile.id, main.records.installationId, accountId, id, main.user.id])
  }

  function stop() {
    const own = running
    running = undefined
    clearInterval(own?.clock)
    clearTimeout(own?.woken)
    own?.engine.close()
  }

  // ---- Starting

  /** The open company has its account. Only inside the running transaction. */
  async function startSync(controller: CloudAccount, { id, role }: CloudCompany): Promise<void> {
    requireOffered()
    const link = company()
    if (syncMode() === 'local' || !link?.accountId) return Promise.resolve()
    stop()
    const { accountId } = link
    const own = { account: controller } as Running
    const check = () => {
      const now = company()
      const { account: who, cloudSync, companies } = controller.status()
      const isSame =
        running === own && syncMode() === 'cloud' && now?.accountId === accountId && now.company === id && who?.id === accountId
      const isConfirmed = !isLive() || (cloudSync && companies.some(other => other.id === id && other.role === role))
      if (!isSame || !isConfirmed) throw failed('SYNC_CONTEXT_CHANGED')
    }
    own.requests = createCompanyRequests({ account: controller, accountId, company: { id, role }, transfers, carrier, check, held })
    if (opened && wasSent(opened)) own.requests.has(opened)
    opened = undefined
    const make = () =>
      createEngine({
        main,
        carrier,
        accountId,
        company: id,
        requests: own.requests,
        keepCopy,
        lastSync: main.profile.lastSync ?? null,
        changed(status, recordsChanged) {
          if (running !== own) return
          // It is written with the next save, or when the business closes.
          if (status.lastSync) main.profile.lastSync = status.lastSync
          main.notify('cloud-sync-changed', status)
          if (recordsChanged) main.notify('state-changed')
        },
      })
    // What it saves is nobody's work here.
    own.engine = epoch === undefined ? make() : run(undefined, epoch, make)
    running = own
    failure = undefined
    main.soon()
    return Promise.resolve()
  }

  /** Whoever breaks off another sign-in stays signed in. The live service only has to show its companies once more. */
  async function reconnect({ account: own }: Running) {
    const { cloudSync, busy } = own.status()
    if (isLive() && !cloudSync && !busy) await own.refreshContext().catch(() => {})
  }

  /** One after another: whoever asks meanwhile gets a sync of his own after the one that runs. */
  function inTurn<T>(own: Running, work: () => Promise<T>): Promise<T> {
    const before = own.last
    const turn = (async () => {
      await before
      await reconnect(own)
      return work()
    })()
    own.last = turn.catch(() => {})
    return turn
  }
  const sync = (own: Running, how?: Parameters<SyncEngine['sync']>[0]) => inTurn(own, () => own.engine.sync(how))

  /** Before the program does something by itself in somebody else's company. */
  async function mayAsk(own: Running): Promise<boolean> {
    if (team.isRequired()) {
      try {
        await reconnect(own)
        await team.refresh()
      } catch {
        return false
      }
    }
    return running === own
  }

  async function inBackground(own: Running) {
    if (running !== own || !main.idle()) return
    if ((await mayAsk(own)) && !own.engine.status().busy) await sync(own, { background: true })
  }

  /** Whether the account of the open company is connected in this session, or may be looked for. */
  function mayConnect(): boolean {
    const link = company()
    if (!link || syncMode() === 'local' || main.workspace.mode === 'usb') return false
    return running !== undefined || (main.user.id === link.userId && isOwnerOrAdmin(main.user))
  }

  /**
   * Invoices get their numbers from the service: whoever writes them here with a password of his own goes on doing so with the account that
   * is signed in on this computer.
   */
  const mayUseAccount = () => mayConnect() || (syncMode() === 'cloud' && main.workspace.mode !== 'usb' && can(main.user, 'invoices.edit'))

  /**
   * Where the others can never be told, this computer goes on alone: without the sync, on a USB drive, from which nothing reaches the cloud
   * before it comes home, and while somebody works here who isn't the one with the account, and can't use it.
   */
  async function claimLetter(id: string): Promise<boolean> {
    // Right after the login of somebody else the account isn't found yet.
    if (!running) await restore()
    if (!mayConnect()) return true
    const own = running
    if (!own || !(await mayAsk(own))) return false
    // A save that failed, or a business that was closed: the letter waits for the next time.
    return inTurn(own, () => own.engine.claimLetter(id)).catch(() => false)
  }

  /** The account of the open company is looked for, without asking anybody. */
  function restore(): Promise<void> {
    restoring ??= findAccount().finally(() => (restoring = undefined))
    return restoring
  }
  async function findAccount() {
    const link = company()
    if (!link || !mayUseAccount() || main.records.preferences.offline) return
    const own = identity()
    const at = now().getTime()
    if (attempt?.identity === own && at - attempt.at < RETRY && at >= attempt.at) return
    attempt = { identity: own, at }
    const isCurrent = () => openUser(main) !== undefined && identity() === own && !running && !main.records.preferences.offline
    const role = user(main.records, link.userId ?? '')?.role === 'Owner' ? 'owner' : 'admin'
    try {
      requireOffered()
      const controller = await account()
      if (controller.status().account?.id !== link.accountId) throw failed('SYNC_SESSION_REQUIRED')
      const { errorCode, companies, account: who } = await controller.refreshContext()
      if (errorCode) throw failed(errorCode)
      const found = companies.find(other => other.id === link.company && other.role === role)
      if (!found || who?.id !== link.accountId) throw failed('SYNC_FORBIDDEN')
      if (team.isRequired()) await team.refresh()
      await main.transaction(async () => {
        if (isCurrent()) await startSync(controller, found)
      })
    } catch (error) {
      if (!isCurrent()) return
      const { code = '' } = error as { code?: string }
      const told = code.replace(/^ACCOUNT114_/, 'SYNC_')
      failure = { identity: own, error: told.startsWith('SYNC_') ? told : 'SYNC_SESSION_REQUIRED' }
      main.notify('cloud-sync-changed', { status: 'paused', error: failure.error, ...NONE })
    }
  }

  main.onOpen(() => {
    epoch = context()?.epoch
    attempt = undefined
    opened = company() && main.records
  })
  main.onLock(() => {
    const hasSynced = running !== undefined
    stop()
    epoch = undefined
    attempt = undefined
    failure = undefined
    opened = undefined
    held.clear()
    // With the time of the last sync.
    if (hasSynced) main.changeMetadata(() => {})
  })
  main.onNetwork(change => {
    if (change === 'offline') stop()
    if (change !== 'online') return
    attempt = undefined
    main.soon()
  })
  main.every(() => {
    const own = running
    if (!own) {
      void restore()
      return
    }
    if (own.clock) return
    own.clock = setInterval(() => void inBackground(own).catch(() => {}), PERIOD)
    own.clock.unref()
    void mayAsk(own).then(async may => {
      if (may) await sync(own)
    })
  }, 'The company could not be synchronised')

  // ---- What the page is told

  function status(): SyncStatus | null {
    if (!company()) {
      const way = wayOf(main.records)
      return way ? { status: way, error: null, ...NONE } : null
    }
    if (syncMode() === 'local') return { status: 'local-only', error: null, ...NONE }
    const own = running
    if (!own) {
      const error = failure?.identity === identity() ? failure.error : null
      const stands = error ? 'paused' : main.records.preferences.offline ? 'offline' : !mayConnect() && 'pending'
      // Whoever was away for a week wants to know since when.
      return stands ? { status: stands, error, ...NONE, lastSync: main.profile.lastSync ?? null } : null
    }
    const found = own.engine.status()
    if (found.status === 'pending' && !found.busy && own.clock) {
      own.woken ??= setTimeout(() => {
        own.woken = undefined
        void inBackground(own).catch(() => {})
      }, AFTER_SAVE)
      own.woken.unref()
    }
    return found
  }
  main.share('cloudStatus', status)

  // ---- What somebody asks for

  function connected(): Running {
    if (!company() || !running) throw failed('CLOUD116_SIGN_IN')
    return running
  }

  function requireSync() {
    if (company() && syncMode() === 'local') {
      throw refusal('Cloud sync is off for this business on this computer. Turn it on in “Storage” in the side menu.')
    }
  }

  /** Right after a login the account isn't found yet, and after a failure it may be there again: whoever issues an invoice waits for it. */
  async function found(): Promise<Running> {
    requireOffered()
    requireSync()
    // No account is on a drive: only the office can ask for a number.
    if (main.workspace.mode === 'usb') throw codedRefusal('SYNC_ISSUE_REVIEW')
    if (main.records.preferences.offline) throw failed('SYNC_OFFLINE')
    if (!running) {
      if (!restoring) attempt = undefined
      await restore()
    }
    if (!running && failure?.identity === identity()) throw failed(failure.error)
    return connected()
  }

  const handlers = {
    async 'cloud-sync-now'(...given: unknown[]) {
      requireOffered()
      main.requireOpen()
      requireSync()
      if (!running || !company()) throw refusal('Sign in with Google to synchronise this cloud company.')
      if (isMembers(given[0]) && Object.keys(given[0]).length)
        throw refusal('Cloud conflict replacement requires a separate reviewed action.')
      return sync(running, { mayReview: options.isStaging?.() === true && isOwner(main.user) })
    },

    /** The number comes from the service, so that no two computers give the same one. */
    async 'cloud-invoice-issue'(input) {
      main.requireWrite()
      const unchanged = main.session('Session changed. Retry after login.')
      const own = await found()
      unchanged()
      const id = text(fields(input)['id'])
      const isIssued = () => main.records.documents.some(document => document.id === id && document.issued)
      async function exchange() {
        let answer = await own.engine.sync()
        // What was brought together with the work of others still has to reach them.
        if (answer.status === 'pending' && !answer.error) answer = await own.engine.sync()
        unchanged()
        if (running !== own) throw refusal('Session changed. Retry after login.')
        return answer
      }
      // In one turn: a letter that goes out in between would be the next version itself.
      await inTurn(own, async () => {
        let { status, error } = await exchange()
        // Whoever was quicker has the number: it is tried with the next one, on what he has saved.
        for (let times = 0; times < 3 && status === 'synced' && !isIssued(); times++) {
          await main.transaction(() => {
            unchanged()
            main.requireWrite()
            const candidate = main.copy()
            issueReviewed(candidate, fields(input))
            own.engine.queueIssued(candidate, id)
          })
          ;({ status, error } = await exchange())
        }
        if (!isIssued()) throw failed(error ?? 'SYNC_ISSUE_PENDING')
      })
      return main.publicState()
    },

    async 'cloud-conflict-preview'() {
      main.requireOpen()
      const { requests } = connected()
      const { records } = main
      const pending = positionIn(records)?.pending
      if (pending && !pending.conflictConfirmed) throw failed('SYNC_PENDING_REVIEW')
      const unchanged = main.session()
      const pulled = await requests.pull()
      try {
        unchanged()
        if (main.records !== records) throw failed('SYNC_REVIEW_CHANGED')
        const { revision, digest, snapshot } = pulled
        const local = project(records)
        return {
          localDigest: digestOf(records),
          revision,
          digest,
          local: counts(local),
          server: counts(snapshot),
          // Names of everything, for whoever may see everything.
          differences: isOwnerOrAdmin(main.user) ? differences(local, snapshot) : [],
          ...(historyConflicts(records, snapshot.fields) && { historicalConflict: true as const }),
        }
      } finally {
        pulled.release()
      }
    },

    async 'cloud-conflict-resolve'(input) {
      main.requireWrite()
      const { confirm, review } = fields(input)
      const { localDigest, revision, digest } = fields(review)
      const isReview = typeof localDigest === 'string' && Number.isSafeInteger(revision) && typeof digest === 'string'
      if (confirm !== true || !isReview || !running) throw failed('SYNC_CONFIRM_REQUIRED')
      return sync(running, { useServer: { localDigest, revision, digest } as ConflictConfirmed })
    },
  } satisfies Partial<Handlers>

  return {
    handlers,
    startSync,
    /** The service has these records of the open company. */
    has: (records: object) => running?.requests.has(records),
    claimLetter,
    stop,
    syncMode,
    /** One that the service has turned away stays so: its user signs in again, and another one begins. */
    syncs: () => running?.engine.status().connected === true,
    /** Of a running sync. */
    engineStatus: () => running?.engine.status(),
    /** This computer has what the others have: the program may change records by itself. */
    isNewest: () => syncMode() === 'local' || running?.engine.status().status === 'synced',
    /** An invoice waits for its number, or something is on its way. */
    isBusy: () => running?.engine.status().busy === true || (company() !== undefined && awaitsNumber(main.records)),
  }
}
