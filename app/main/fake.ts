// The main side for tests: a business in memory under the real rules, and a user who answers as told.

import type {
  Admission,
  Deleted,
  ExportDetails,
  FileContent,
  Identity,
  Lock,
  Main,
  Network,
  MessageBox,
  OpenDialog,
  SaveDialog,
} from '../contract.ts'
import { recordChanges, transfer } from '../records/activity/audit.ts'
import { workingCopy } from '../records/copy.ts'
import { advanceMarks, counters, raiseCounters } from '../records/documents/number-marks.ts'
import { run } from '../request.ts'
import type { BusinessProfile, Metadata } from '../shared/installation.ts'
import { confirmation, type Handlers, type OperationName, type Signatures, rule } from '../shared/operations/index.ts'
import type { BusinessRecords, Language, User } from '../shared/records.ts'
import type { Role } from '../shared/rights.ts'
import type { PublicState, ServiceState, WorkspaceState } from '../shared/state.ts'
import * as storageQueue from '../vault/storage-queue.ts'
import { exportEntry } from './saving/readable-exports.ts'
import { rules } from './record-modules.ts'

interface Answers {
  openFile: { canceled: boolean; filePaths: string[] }
  saveFile: { canceled: boolean; filePath?: string }
  /** The number of the pressed button. */
  ask: number
}

export interface FakeMain extends Main {
  /** What handlers asked of the user and told others: the name, then what was given. */
  readonly calls: [name: string, ...given: unknown[]][]
  /** What `exportFile` wrote, by path. */
  readonly files: Map<string, string | Uint8Array>
  /** How often records were saved. */
  readonly saves: number
  /** Set it to have every change refused, as for an archived business. */
  writeRefusal: Error | undefined
  /** Set it while another operation of the page runs. */
  busy: boolean
  /** What the user types to confirm something sensitive. */
  password: string
  /** Asks for it. */
  confirm(typed: { password: unknown }): Promise<void>

  /** Tells the next dialog what the user does, perhaps after something else has happened. Without a word, the user cancels. */
  next<K extends keyof Answers>(dialog: K, answer: Answers[K] | (() => Answers[K] | Promise<Answers[K]>)): void

  /** Calls a handler as the page does: with copied arguments, as the signed-in user and in the queue if it belongs there. */
  call<N extends OperationName>(handlers: Pick<Handlers, N>, name: N, ...args: unknown[]): Promise<ReturnType<Signatures[N]>>

  /** The program ends. */
  exit(): Promise<void>
  /** Everybody is logged out. */
  lock(how?: Partial<Lock>): void
  /** Somebody logs in; other records or another profile make it another business. */
  login(session?: Partial<Session>): void
  /** Does what follows when somebody has got into the business. */
  open(): Promise<void>
  /** A business is gone for good. */
  forgetDeleted(business: Deleted): Promise<void>
  /** Does the work of the program itself that is due each 15 seconds. What fails stands in `calls` as `failed`. */
  tick(): Promise<void>
  /** The user switches to Offline, or back. */
  setOffline(offline: boolean): Promise<void>
}

interface Session {
  records: BusinessRecords
  user: User
  profile: BusinessProfile
}

export const user = (role: Role = 'Owner', more: Partial<User> = {}): User => ({
  id: role.toLowerCase(),
  name: `${role} Example`,
  role,
  active: true,
  permissions: [],
  ...more,
})

export function fakeMain(
  given: Partial<Session> & {
    language?: Language
    metadata?: Partial<Metadata>
    vaultFile?: string
    workspace?: Partial<WorkspaceState>
  } = {},
): FakeMain {
  const queue = storageQueue.create()
  const waiting: { [K in keyof Answers]: unknown[] } = { openFile: [], saveFile: [], ask: [] }
  const copies = new WeakMap<BusinessRecords, BusinessRecords>()
  const held: ((how: Lock) => unknown)[] = []
  const ends: (() => unknown)[] = []
  const opened: (() => unknown)[] = []
  const deletions: ((business: Deleted) => unknown)[] = []
  const jobs: [work: () => unknown, failure: string][] = []
  const network: ((now: Network) => void)[] = []
  const identities: Identity[] = []
  const admissions: Admission[] = []
  const shared: Partial<Record<keyof ServiceState, () => unknown>> = {}
  const profile = given.profile ?? { id: 'legacy', label: 'Example Ltd', vaultCreated: true, status: 'active' }
  const metadata: Metadata = { profiles: [profile], activeBusinessId: profile.id, ...given.metadata }

  let epoch = 1
  let besides = 0
  let saves = 0
  let last: Session = {
    records: frozen(rules.migrate(structuredClone(given.records ?? rules.initial()))),
    user: given.user ?? user(),
    profile,
  }
  let session: Session | undefined = last
  const open = () => {
    if (!session) throw new Error('Unlock the app first.')
    return session
  }

  async function dialog<K extends keyof Answers>(name: K, options: unknown, otherwise: Answers[K]): Promise<Answers[K]> {
    main.calls.push([name, options])
    const unchanged = main.session('Session changed while choosing a file. Unlock and choose the file again.')
    const next = waiting[name].length ? waiting[name].shift() : otherwise
    const answer = (typeof next === 'function' ? await next() : await next) as Answers[K]
    unchanged()
    return answer
  }

  const main: FakeMain = {
    calls: [],
    files: new Map(),
    writeRefusal: undefined,
    busy: false,
    password: 'correct horse',
    metadata,
    get saves() {
      return saves
    },
    get records() {
      return open().records
    },
    get user() {
      return open().user
    },
    get profile() {
      return open().profile
    },
    get language() {
      return given.language ?? 'en'
    },
    workspace: {
      mode: 'installed',
      travel: false,
      code: null,
      startupAvailable: true,
      trayAvailable: true,
      accountsAvailable: true,
      isInstalled: false,
      ...given.workspace,
    },

    requireOpen: () => void open(),
    requireWrite() {
      open()
      if (main.writeRefusal) throw main.writeRefusal
    },

    copy() {
      const { records } = open()
      const copy = workingCopy(records)
      raiseCounters(copy, counters(metadata, open().profile.id))
      copies.set(copy, records)
      return copy
    },
    commit(changed, origin) {
      if (!queue.owns()) throw new Error('Records cannot be saved outside the active storage transaction.')
      const { records } = open()
      if (copies.get(changed) !== records) throw new Error('These records were saved meanwhile: this copy would undo that.')
      rules.guard(records, changed, origin)
      rules.migrate(changed)
      recordChanges(records, changed)
      rules.validateDatabase(changed)
      rules.validate(changed)
      const marks = counters(metadata, open().profile.id)
      raiseCounters(changed, marks)
      last = session = { ...open(), records: frozen(changed) }
      advanceMarks(marks, changed)
      saves++
      const { offline } = changed.preferences
      if (offline !== records.preferences.offline) for (const change of network) change(offline ? 'offline' : 'online')
      return main.publicState()
    },
    // Whole: leaving out what a user may not see is the real main side's work.
    publicState() {
      const { records, profile, user } = open()
      const services = Object.fromEntries(Object.entries(shared).map(([name, read]) => [name, read()]))
      return structuredClone({ data: records, business: profile, currentUser: user, ...services }) as unknown as PublicState
    },

    session(message = 'Session changed. Retry after login.') {
      const { user, profile } = open()
      const accepted = epoch
      return () => {
        if (epoch !== accepted || session?.user !== user || session.profile !== profile) throw new Error(message)
      }
    },
    exportSession() {
      const unchanged = main.session('Session changed during export. Unlock and try again.')
      const { records } = open()
      return () => {
        unchanged()
        if (session?.records !== records) throw new Error('Session changed during export. Unlock and try again.')
      }
    },
    get vault() {
      open()
      return { file: given.vaultFile ?? '/nowhere/business.flvault', key: Buffer.alloc(32, 7) }
    },
    transaction: (work, options) => queue.run(work, options),

    onOpen: work => void opened.push(work),
    onLock: forget => void held.push(forget),
    onExit: end => void ends.push(end),
    onDeletion: forget => void deletions.push(forget),
    every: (work, failure) => void jobs.push([work, failure]),
    soon: () => void main.calls.push(['soon']),
    onNetwork: change => void network.push(change),
    share: (name, read) => void Object.assign(shared, { [name]: read }),
    identity: account => void identities.push(account),
    admit: gate => void admissions.push(gate),
    canWrite: ({ newest = false } = {}) =>
      session !== undefined && !main.writeRefusal && (!newest || admissions.every(({ isNewest = () => true }) => isNewest())),
    idle: () => !main.busy && !besides,
    async beside(work) {
      besides++
      try {
        return await work()
      } finally {
        besides--
      }
    },
    notice: (title, text) => void main.calls.push(['notice', title, text]),
    toFront: () => void main.calls.push(['toFront']),
    window: undefined,

    openFile: (options: OpenDialog) => dialog('openFile', options, { canceled: true, filePaths: [] }),
    saveFile: (options: SaveDialog) => dialog('saveFile', options, { canceled: true }),
    ask: (box: MessageBox) => dialog('ask', box, box.cancelId ?? box.buttons.length - 1),
    asking: work => work(),
    notify: (event, ...value) => void main.calls.push(['notify', event, ...value]),
    next: (name, answer) => void waiting[name].push(answer),

    async confirm({ password }) {
      const unchanged = main.session('Password verification failed or session changed.')
      const account = !main.records.preferences.offline && identities.find(identity => identity.owns())
      if (account) {
        await account.confirm()
        unchanged()
        return
      }
      await Promise.resolve()
      unchanged()
      if (password !== main.password) throw new Error('Password verification failed or session changed.')
    },
    async exportFile(file: string, content: FileContent, details: ExportDetails = {}, check = () => {}) {
      main.requireOpen()
      check()
      const whole = typeof content === 'string' || content instanceof Uint8Array ? content : Buffer.concat([...content])
      check()
      main.files.set(file, whole)
      const note = () => main.auditTransfer(...exportEntry(file, details))
      await (queue.owns() ? note() : queue.run(note))
    },
    auditTransfer(action, details) {
      const copy = main.copy()
      transfer(copy, action, details)
      main.commit(copy)
    },
    changeMetadata(change) {
      change(metadata)
      main.calls.push(['changeMetadata'])
    },

    async call(handlers, name, ...args) {
      const asked = rule(name).public ? [] : admissions
      for (const { renew } of asked) await renew(name, args).catch(() => {})
      for (const { check } of asked) check(name, args)
      const typed = confirmation(name, args)
      const handle = async () => {
        if (typed) await main.confirm(typed)
        return handlers[name](...(structuredClone(typed?.args ?? args) as never))
      }
      const work = () => run(session?.user, epoch, handle, { channel: name, args })
      return structuredClone(await (rule(name).class === 'queued' ? queue.run(work) : work()))
    },

    lock({ staysSignedIn = false } = {}) {
      for (const forget of held) forget({ staysSignedIn })
      session = undefined
      epoch++
    },
    async exit() {
      await Promise.all(ends.map(end => end()))
      main.lock()
    },
    login(next = {}) {
      last = session = { ...last, ...next, records: next.records ? frozen(rules.migrate(structuredClone(next.records))) : last.records }
      epoch++
    },
    open: () =>
      queue.run(async () => {
        for (const work of opened) await run(undefined, epoch, () => attempt(work))
      }),
    async forgetDeleted(business) {
      for (const forget of deletions) await forget(business)
    },
    async tick() {
      for (const [work, failure] of jobs) if (session) await run(session.user, epoch, () => attempt(work, failure))
    },
    async setOffline(offline) {
      if (offline) for (const change of network) change('leaving')
      await main.transaction(() => {
        const copy = main.copy()
        copy.preferences.offline = offline
        main.commit(copy)
      })
    },
  }

  async function attempt(work: () => unknown, failure?: string) {
    try {
      await work()
    } catch (error) {
      main.calls.push(['failed', failure, error])
    }
  }
  return main
}

/** Committed records are never changed in place: in a test, trying throws. */
function frozen<T>(value: T): T {
  if (typeof value === 'object' && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value)
    Object.values(value).forEach(frozen)
  }
  return value
}
