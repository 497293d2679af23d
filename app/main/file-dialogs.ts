import { statSync } from 'node:fs'
import type { Dialogs, Host } from '../host/host.ts'
import { context } from '../request.ts'
import type { OperationName } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { captureSession, isIdle, isLeaving, permit, requireOpen } from './session/gates.ts'
import { isOwnFile } from './own-files.ts'
import type { ProcessState } from './process.ts'

type LastOf<A extends unknown[]> = A extends [...unknown[], infer L] ? L : never
type Chooser<K extends keyof Dialogs> = (options: LastOf<Parameters<Dialogs[K]>>) => ReturnType<Dialogs[K]>

/** File choosers for handlers. Whoever chooses a file may take hours: afterwards it must be the same person at the same work. */
export function fileDialogs(
  host: Host,
  state: ProcessState,
  lock: () => Promise<void>,
): { showOpenDialog: Chooser<'showOpenDialog'>; showSaveDialog: Chooser<'showSaveDialog'> } {
  const { writes } = state

  /** Locks now if that disturbs nobody, else when the queue gets to it. */
  function lockIdle(isSame: () => boolean) {
    if (writes.owns() || !writes.pending || writes.waitsForUser) {
      void lock()
      return
    }
    const later = () => {
      if (!state.closing && !state.quitting && isSame()) void lock()
    }
    writes.run(later).catch(() => {})
  }

  async function nativeFileDialog<T>(show: () => Promise<T>): Promise<T> {
    const wasOpen = state.session !== undefined
    const isSame = captureSession(state)
    const isUnchanged = captureSession(state, { records: true })
    const running = context()?.request

    function check() {
      if (isLeaving(state) || !isUnchanged()) {
        throw refusal('Session changed while choosing a file. Unlock and choose the file again.')
      }
      if (!wasOpen) return
      if (isIdle(state)) {
        lockIdle(isSame)
        throw refusal('Session changed after inactivity. Unlock and choose the file again.')
      }
      requireOpen(state, { activity: false })
      if (running) permit(state, running.channel as OperationName, running.args)
    }

    check()
    const answer = await (writes.owns() ? writes.waitForUser(show) : show())
    check()
    return answer
  }

  return {
    async showOpenDialog(options) {
      const answer = await nativeFileDialog(() => host.dialogs.showOpenDialog(state.window, options))
      if (!options.directory) answer.filePaths.forEach(requireOrdinary)
      return answer
    },
    async showSaveDialog(options) {
      const answer = await nativeFileDialog(() => host.dialogs.showSaveDialog(state.window, options))
      if (answer.filePath !== undefined) {
        if (isOwnFile(state, answer.filePath)) throw refusal('ZRN Pane keeps its own files there. Choose another name or another folder.')
        requireOrdinary(answer.filePath)
      }
      return answer
    },
  }
}

/** Reading a pipe or a device may never end, and writing to one may do anything. */
function requireOrdinary(path: string): void {
  const found = statSync(path, { throwIfNoEntry: false })
  if (found?.isFile() === false && !found.isDirectory()) {
    throw refusal('This is not an ordinary file, so ZRN Pane cannot read it. Choose another one.')
  }
}
