// The main side for tests, on real files: opening, saving and recovering as they are, and a user who answers as told.

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Main } from '../contract.ts'
import { enforce } from '../records/business-lifecycle.ts'
import { context, run } from '../request.ts'
import { rule, type Signatures } from '../shared/operations/index.ts'
import type { User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { PublicState } from '../shared/state.ts'
import { authorize } from '../vault/authorize.ts'
import { reauthenticate } from '../vault/login.ts'
import { accountHandlers } from './accounts.ts'
import { backupHandlers } from './backups.ts'
import { bootState } from './boot-state.ts'
import { businessHandlers } from './businesses.ts'
import { createCommit } from './commit.ts'
import { loadMeta, saveOnlyMeta } from './metadata.ts'
import { activeProfile, closeSession, createProcess, currentUser, type ProcessState } from './process.ts'
import { recoveryHandlers } from './recovery-key.ts'
import { storageRecoveryHandlers } from './storage-recovery.ts'
import { unlockHandlers } from './unlock.ts'
import { storageSafety } from './vault-file.ts'

interface Answers {
  openFile: string
  saveFile: string
  /** The number of the pressed button. */
  ask: number
}

export interface DiskMain extends Main {
  readonly state: ProcessState
  /** What was asked of the user and told others. */
  readonly calls: [name: string, given: unknown][]
  /** Tells the next dialog what the user does. Without a word, the user cancels. */
  next<K extends keyof Answers>(dialog: K, answer: Answers[K] | (() => Answers[K])): void
  /** Logs the first Owner in, or makes the business. */
  unlock(password?: string): Promise<PublicState>
  lock(): void
  /** Calls an operation as the page does. */
  call<N extends keyof Operations>(name: N, ...args: unknown[]): Promise<Awaited<ReturnType<Signatures[N]>>>
}

function operations(main: DiskMain) {
  const { state } = main
  const opened = () => main.calls.push(['opened', undefined])
  return {
    ...unlockHandlers(main, state, opened),
    ...accountHandlers(main, state),
    ...recoveryHandlers(main, state, opened),
    ...backupHandlers(main, state),
    ...storageRecoveryHandlers(main, state, opened),
    ...businessHandlers(main, state, { lock: () => closeSession(state), bootState: () => bootState(state) }),
  }
}
type Operations = ReturnType<typeof operations>

/** A folder that goes when the test ends. */
export function temporaryFolder(t: { after(work: () => void): void }): string {
  const folder = mkdtempSync(join(tmpdir(), 'business-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

export const PASSWORD = 'correct horse'

/** Starts the program on a folder, as often as a test wants to. */
export function startOn(folder: string): DiskMain {
  const state = createProcess({ folder })
  loadMeta(state)
  const answers: { [K in keyof Answers]: unknown[] } = { openFile: [], saveFile: [], ask: [] }
  const open = () => {
    if (!state.session) throw refusal('Unlock the app first.')
    return state.session
  }

  function answer<K extends keyof Answers>(dialog: K, given: unknown): Answers[K] | undefined {
    main.calls.push([dialog, given])
    const next = answers[dialog].shift()
    return (typeof next === 'function' ? next() : next) as Answers[K] | undefined
  }

  const { copy, commit } = createCommit(state, {
    syncBackground: () => {},
    publicState: () => main.publicState(),
    stateChanged: () => main.notify('state-changed'),
  })

  const main: DiskMain = {
    state,
    calls: [],
    next: (dialog, given) => void answers[dialog].push(given),
    requireOpen() {
      open()
      if (context() && context()?.epoch !== state.sessionEpoch) throw refusal('Session changed. Retry after login.')
    },
    requireWrite: () => main.requireOpen(),
    get records() {
      return open().db
    },
    get user() {
      return currentUser(state) as User
    },
    get profile() {
      return activeProfile(state)
    },
    language: 'en',
    copy,
    commit,
    publicState: () =>
      ({
        data: open().db,
        currentUser: currentUser(state),
        storageSafety: storageSafety(state),
        recoveryPending: Boolean(open().pendingRecovery || activeProfile(state).recoveryExportRequired),
      }) as unknown as PublicState,
    session(message = 'Session changed. Retry after login.') {
      const epoch = state.sessionEpoch
      return () => {
        if (epoch !== state.sessionEpoch) throw new Error(message)
      }
    },
    exportSession: () => main.session('Session changed during export. Unlock and try again.'),
    onLock: () => {},
    transaction: work => state.writes.run(work),
    openFile: async options => {
      const file = answer('openFile', options)
      return file === undefined ? { canceled: true, filePaths: [] } : { canceled: false, filePaths: [file] }
    },
    saveFile: async options => {
      const filePath = answer('saveFile', options)
      return filePath === undefined ? { canceled: true } : { canceled: false, filePath }
    },
    ask: async box => answer('ask', box) ?? box.cancelId ?? box.buttons.length - 1,
    notify: (event, ...value) => void main.calls.push([event, value[0]]),
    async reauthenticate({ password }) {
      const { db, key } = open()
      await reauthenticate(db, currentUser(state), password, key)
    },
    exportFile: () => Promise.reject(new Error('Not for these tests.')),
    auditTransfer() {
      throw new Error('Not for these tests.')
    },
    get metadata() {
      return state.meta
    },
    saveMetadata: () => saveOnlyMeta(state),

    unlock: (password = PASSWORD) => main.call('vault-unlock', { password }) as Promise<PublicState>,
    lock: () => closeSession(state),
    async call(name, ...args) {
      const work = async () => {
        const user = currentUser(state)
        authorize(state.session?.db, user, name, args)
        enforce(state.session?.db, activeProfile(state), name, args)
        const handle = () => (handlers[name] as (...args: unknown[]) => unknown)(...structuredClone(args))
        return rule(name).public ? handle() : run(user, state.sessionEpoch, handle, { channel: name, args })
      }
      state.pendingOperations++
      try {
        return structuredClone(await (rule(name).class === 'queued' ? state.writes.run(work) : work())) as never
      } finally {
        state.pendingOperations--
      }
    },
  }
  const handlers = operations(main)
  return main
}
