import type { Main } from '../contract.ts'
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
import { notify } from './window/lifecycle.ts'
import { createLock } from './session/lock.ts'
import { createMaintenance } from './maintenance.ts'
import { changeOnlyMeta } from './saving/metadata.ts'
import { activeProfile, currentUser, type ProcessState, vault } from './process.ts'
import { publicStates } from './page/public-state.ts'
import { createQuitting } from './quit.ts'
import { readableExports } from './saving/readable-exports.ts'

/** What the program itself does, and what it lets its subjects do. */
export function createMainSide(host: Host, state: ProcessState) {
  const { close, lock, onLock } = createLock(state)
  const { onExit, ...quitting } = createQuitting(host, state, close)
  const background = createBackground(host, state, { lock, ...quitting })
  const { every, ...maintenance } = createMaintenance(state)
  const { publicState, share, forgetProjection } = publicStates(state)
  onLock(forgetProjection)
  const { syncBackground } = background
  const opened: (() => unknown)[] = []
  const network: ((now: 'offline' | 'online') => void)[] = []
  const { copy, commit } = createCommit(state, {
    syncBackground,
    publicState,
    networkChanged: now => network.forEach(change => void attempt(() => change(now), `Something could not follow the switch to ${now}`)),
    stateChanged: () => notify(state.window, 'state-changed'),
  })
  const { showOpenDialog, showSaveDialog } = fileDialogs(host, state, lock)
  const { reauthenticateExport, auditedExport, auditTransfer } = readableExports(state, { copy, commit })

  const open = () => {
    if (!state.session) throw refusal('Unlock the app first.')
    return state.session
  }

  const main: Main = {
    requireOpen: options => requireOpen(state, options),
    requireWrite: options => requireWrite(state, options),

    get records() {
      return open().db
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
      return { file: vault(state), key: open().key }
    },
    transaction: work => state.writes.run(work),

    onOpen: work => void opened.push(work),
    onLock,
    onExit,
    every,
    onNetwork: change => void network.push(change),
    share,
    canWrite: () => canWrite(state),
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
    get window() {
      return state.window
    },

    openFile: ({ folder = false, createFolder = false, ...options }) =>
      showOpenDialog({ ...options, directory: folder, createDirectory: createFolder }),
    saveFile: showSaveDialog,
    ask: async box => (await host.dialogs.showMessageBox(state.window, box)).response,
    notify: (event, ...value) => void notify(state.window, event, ...value),

    reauthenticate: reauthenticateExport,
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
    forgetProjection,
    ...maintenance,
    ...quitting,
    ...background,
  }
}

export type MainSide = ReturnType<typeof createMainSide>
