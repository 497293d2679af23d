import type { Dialogs, Host } from '../host/host.ts'
import { context } from '../request.ts'
import type { OperationName } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { captureSession, isIdle, isLeaving, permit, requireOpen } from './session/gates.ts'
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
    if (writes.owns() || !writes.pending || writes.waitingOnFileDialog) {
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
    const answer = await (writes.owns() ? writes.waitForFileDialog(show) : show())
    check()
    return answer
  }

  return {
    showOpenDialog: options => nativeFileDialog(() => host.dialogs.showOpenDialog(state.window, options)),
    showSaveDialog: options => nativeFileDialog(() => host.dialogs.showSaveDialog(state.window, options)),
  }
}
