import type { Deleted, Main, Network } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { context, run } from '../request.ts'
import { languageOf } from '../shared/languages.ts'
import { refusal } from '../shared/refusal.ts'
import { attempt } from './attempt.ts'
import { desktopNotice } from './window/notice.ts'
import { createBackground } from './window/background.ts'
import { createCommit } from './saving/commit.ts'
import { fileDialogs } from './file-dialogs.ts'
import { canWrite, captureSession, exportSession, isWorking, requireOpen, requireWrite } from './session/gates.ts'
import { notify, showWindow } from './window/lifecycle.ts'
import { createLock } from './session/lock.ts'
import { createMaintenance, lockFromOutside } from './maintenance.ts'
import { changeOnlyMeta } from './saving/metadata.ts'
import { activeProfile, currentUser, type ProcessState, requireSession, vault } from './process.ts'
import { publicStates } from './page/public-state.ts'
import { createQuitting } from './quit.ts'
import { readableExports } from './saving/readable-exports.ts'

/** What the program itself does, and what it lets its subjects do. */
export function createMainSide(host: Host, state: ProcessState) {
  const { close, lock, onLock } = createLock(state)
  const { onExit, ...quitting } = createQuitting(host, state, close)
  // What waits for its turn is refused at once. The page may still save what is being written there.
  const lockFromTray = () => (state.writes.pending ? lock() : lockFromOutside(state, lock))
  const background = createBackground(host, state, { lock: lockFromTray, ...quitting })
  const { every, ...maintenance } = createMaintenance(state)
  const { publicState, share, forgetProjection } = publicStates(state)
  onLock(forgetProjection)
  const { syncBackground } = background
  const opened: (() => unknown)[] = []
  const deletions: ((business: Deleted) => unknown)[] = []
  const network: ((now: Network) => void)[] = []
  const networkChanged = (now: Network) =>
    network.forEach(change => void attempt(() => change(now), `Something could not follow the switch to ${now}`))
  const { copy, commit } = createCommit(state, {
    syncBackground,
    publicState,
    networkChanged,
    stateChanged: () => notify(state.window, 'state-changed'),
  })
  const { showOpenDialog, showSaveDialog } = fileDialogs(host, state, lock)
  const { reauthenticateExport, auditedExport, auditTransfer } = readableExports(state, { copy, commit })

  const asking = <T>(work: () => Promise<T>): Promise<T> => (state.writes.owns() ? state.writes.waitForUser(work) : work())

  const main: Main = {
    requireOpen: options => requireOpen(state, options),
    requireWrite: options => requireWrite(state, options),

    get records() {
      return requireSession(state).db
    },
    get user() {
      const user = currentUser(state)
      if (!user) throw refusal('Unlock the app first.')
      return user
    },
    get profile() {
      return activeProfile(state)
    },
    get language() {
      return languageOf(state.meta.locale)
    },
    get workspace() {
      return state.workspace
    },

    copy,
    commit,
    publicState,

    session(message = 'Session changed. Retry after login.') {
      requireOpen(state, { activity: false })
      const isSame = captureSession(state)
      return () => {
        if (!isSame()) throw refusal(message)
      }
    },
    exportSession: () => exportSession(state),
    get vault() {
      return { file: vault(state), key: requireSession(state).key }
    },
    transaction: (work, options) => state.writes.run(work, options),

    onOpen: work => void opened.push(work),
    onLock,
    onExit,
    onDeletion: forget => void deletions.push(forget),
    every,
    soon: () => void maintenance.tickWhenFree(),
    onNetwork: change => void network.push(change),
    share,
    identity: account => void state.identities.push(account),
    admit: gate => void state.admissions.push(gate),
    canWrite: options => canWrite(state, options),
    // An operation that asks knows of itself.
    idle: () => !isWorking(state, context()?.request ? 1 : 0),
    async beside(work) {
      state.besides++
      try {
        return await work()
      } finally {
        state.besides--
      }
    },
    notice: (title, text) => desktopNotice(host, state, title, text),
    toFront() {
      if (!state.quitting) showWindow(state.window)
    },
    get window() {
      return state.window
    },

    openFile: ({ folder = false, createFolder = false, ...options }) =>
      showOpenDialog({ ...options, directory: folder, createDirectory: createFolder }),
    saveFile: showSaveDialog,
    ask: async box => (await asking(() => host.dialogs.showMessageBox(state.window, box))).response,
    asking,
    notify: (event, ...value) => void notify(state.window, event, ...value),

    exportFile: auditedExport,
    auditTransfer,

    get metadata() {
      return state.meta
    },
    changeMetadata: change => changeOnlyMeta(state, change),
  }
  return {
    main,
    lock,
    /** Does what subjects do when a business was opened: as the program, not as whoever opened it. */
    async opened() {
      for (const work of opened) {
        await run(undefined, state.sessionEpoch, () => attempt(work, 'Something failed while the business was opened'))
      }
    },
    /** Has subjects forget a business that is gone for good. One that fails keeps none of the others from it. */
    async forgetDeleted(business: Deleted) {
      const failures: unknown[] = []
      for (const forget of deletions) {
        try {
          await forget(business)
        } catch (error) {
          failures.push(error)
        }
      }
      if (failures.length) throw failures[0]
    },
    forgetProjection,
    networkChanged,
    confirm: reauthenticateExport,
    ...maintenance,
    ...quitting,
    ...background,
  }
}

export type MainSide = ReturnType<typeof createMainSide>
