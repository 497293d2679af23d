// The end of the program, in an order that counts:
// 1 nothing that was typed is lost without a question, and all that was accepted is saved; nothing new is accepted meanwhile
// 2 subjects end what they have begun outside, such as a letter that is leaving, and save what came of it
// 3 no export is under way; otherwise the program stays, and works on
// 4 the business is closed as by a lock, but nobody is waited for
// 5 the USB drive that the program runs from is free for others

import { setTimeout as wait } from 'node:timers/promises'
import type { Leaving } from '../carrier.ts'
import type { AppWindow, Host, MessageBoxOptions } from '../host/host.ts'
import { message } from '../shared/error-messages.ts'
import { codedRefusal, type Refusal } from '../shared/refusal.ts'
import { attempt } from './attempt.ts'
import { liveWindow, showWindow, singleFlight } from './window/lifecycle.ts'
import type { ProcessState } from './process.ts'

/** So long may subjects take to end what they have begun. */
const PATIENCE = 15_000

type Kind = 'unsaved' | 'close'

interface ExitStatus {
  /** Something that was typed isn't saved. */
  dirty: boolean
  /** An operation that the page started is under way. */
  busy: boolean
}

/** For a page that can't ask by itself. */
const QUESTIONS: Readonly<Record<Kind, MessageBoxOptions>> = {
  unsaved: {
    title: 'Unsaved changes',
    message: 'Save your changes before exiting?',
    buttons: ['Save and exit', 'Discard and exit', 'Cancel'],
    defaultId: 2,
    cancelId: 2,
  },
  close: {
    message: 'Close ZRN Pane?',
    detail: 'Reminders and scheduled emails need the app running and unlocked. Missed reminders remain saved for next launch.',
    buttons: ['Cancel', 'Keep in tray', 'Exit completely'],
    defaultId: 0,
    cancelId: 0,
  },
}

export type Quitting = ReturnType<typeof createQuitting>

export function createQuitting(host: Host, state: ProcessState, close: () => unknown) {
  const { writes, readableExportFiles, readableExportTemps } = state
  const ends: (() => unknown)[] = []

  const ask = (window: AppWindow, question: string) => window.evaluate(`globalThis.ZRNExit?.${question}`)
  const status = async (window: AppWindow, question: string) =>
    ((await ask(window, question)) ?? { dirty: false, busy: false }) as ExitStatus

  /** The number of the button that the user chose. */
  async function closeChoice(window: AppWindow, kind: Kind): Promise<{ response: number }> {
    const response = await ask(window, `choose?.(${JSON.stringify(kind)})`)
    if (response === 0 || response === 1 || response === 2) return { response }
    return host.dialogs.showMessageBox(window, QUESTIONS[kind])
  }

  /** Nothing that was typed is lost without a question, and nothing that is under way is cut off. */
  async function approveExit(): Promise<boolean> {
    const { window } = state
    if (!liveWindow(window)) return true
    let { dirty, busy } = await status(window, 'inspect?.()')
    if (busy && writes.pending) {
      await writes.drain()
      ;({ dirty, busy } = await status(window, 'settled?.()'))
    }
    if (busy) {
      showWindow(window)
      return false
    }
    if (!dirty) return true
    showWindow(window)
    const { response } = await closeChoice(window, 'unsaved')
    return response === 0 ? (await ask(window, 'save()')) === true : response === 1
  }

  /**
   * Ends the program, unless the user or unfinished work keeps it. However many ask for that, there is one question and one
   * outcome. Never fails.
   */
  const requestQuit = singleFlight(() => end(approveExit))

  async function end(mayEnd: () => Promise<boolean>): Promise<boolean> {
    try {
      if (!(await mayEnd())) return false
      state.closing = true
      const ended = Promise.all(ends.map(end => attempt(end, 'Something under way could not be ended')))
      await Promise.race([ended, wait(PATIENCE, undefined, { ref: false })])
      // What was accepted before may go on to an export, and an export ends with a save.
      while (writes.pending || readableExportFiles.pending) await Promise.all([writes.drain(), readableExportFiles.drain()])
      readableExportTemps.retry()
      state.quitting = true
      host.quit()
      if (!state.quitting) throw new Error('The end was refused.')
      return true
    } catch (error) {
      state.closing = false
      const known = (error as Refusal).code === 'EXPORT_TEMP_CLEANUP_REQUIRED'
      const text = known ? message(error as Refusal, state.meta.locale) : UNFINISHED
      const box = { type: 'error', title: UNSAFE, message: text, buttons: ['Close'] } as const
      host.dialogs.showMessageBox(state.window, box).catch(() => console.error(`${UNSAFE}: ${text}`))
      return false
    }
  }

  /** An installer may start only when nothing could be lost. It asks from inside its own transaction. */
  async function requireUpdateExitReady(): Promise<void> {
    const { window } = state
    if (!liveWindow(window)) {
      throw codedRefusal('UPDATE_EXIT_CHECK_FAILED', 'Keep ZRN Pane open and save your work before installing an update.')
    }
    const found = (await ask(window, 'inspect?.()').catch(() => undefined)) as Partial<ExitStatus> | undefined
    if (typeof found?.dirty !== 'boolean') {
      throw codedRefusal(
        'UPDATE_EXIT_CHECK_FAILED',
        'Could not check unsaved changes. Keep ZRN Pane open and save your work before retrying the update.',
      )
    }
    if (found.dirty) throw codedRefusal('UPDATE_UNSAVED_CHANGES')
    if (writes.pending !== 1 || readableExportFiles.pending || state.besides) throw codedRefusal('UPDATE_PENDING_WORK')
    readableExportTemps.retry()
  }

  const leaving: Leaving = {
    requireReady: requireUpdateExitReady,
    closing: isClosing => void (state.closing = isClosing),
    quit() {
      // The page counts as busy until it has its answer, and the question about typed things was asked before.
      void writes.drain().then(() => setImmediate(() => void end(async () => true)))
    },
  }

  host.on('all-windows-closed', () => void requestQuit())
  host.on('quit', quit => {
    const isOpen = state.session !== undefined || writes.pending > 0
    if ((!state.quitting && isOpen) || readableExportFiles.pending || readableExportTemps.pending) {
      quit.refuse()
      state.quitting = false
      void requestQuit()
      return
    }
    state.quitting = true
    close()
    state.drive?.release()
  })

  return { requestQuit, closeChoice, leaving, onExit: (end: () => unknown) => void ends.push(end) }
}

const UNSAFE = 'ZRN Pane could not close safely'
const UNFINISHED =
  'A pending operation could not finish. Your saved records were kept. Return to the application and save an encrypted backup.'
