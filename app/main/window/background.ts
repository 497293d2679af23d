import { join } from 'node:path'
import type { AppWindow, Host, Refusable } from '../../host/host.ts'
import { action } from '../../records/company/background-policy.ts'
import type { Language, Preferences } from '../../shared/records.ts'
import { translator } from '../../shared/texts/translator.ts'
import { showWindow, singleFlight } from './lifecycle.ts'
import type { ProcessState } from '../process.ts'
import type { Quitting } from '../quit.ts'

interface Doors extends Pick<Quitting, 'requestQuit' | 'closeChoice'> {
  lock(): Promise<void>
}

/** What keeps the program alive without its window: the tray icon, the window's close button, the start with Windows. */
export function createBackground(host: Host, state: ProcessState, { lock, requestQuit, closeChoice }: Doors) {
  let tray: { destroy(): void } | undefined
  let trayLanguage: Language | undefined
  let startsWithWindows: boolean | undefined
  const open = () => void showWindow(state.window)

  function ensureTray(): void {
    const { locale = 'en' } = state.meta
    if (!host.supports.tray || (tray && trayLanguage === locale)) return
    const T = translator(locale)
    tray?.destroy()
    trayLanguage = locale
    tray = host.tray({
      icon: join(import.meta.dirname, '../../ui/brand-icon.png'),
      tooltip: T('ZRN Pane — unlock required for scheduled email'),
      menu: [
        { label: T('Open ZRN Pane'), click: open },
        { label: T('Lock records'), click: () => void (state.session && lock()) },
        { label: T('Quit ZRN Pane'), click: () => void requestQuit() },
      ],
      doubleClick: open,
    })
  }

  function hide(window: AppWindow) {
    ensureTray()
    window.hide()
  }

  /** Without a tray nobody would find a hidden window again. */
  const closeAction = (preferences: Preferences) => (host.supports.tray ? action(preferences) : 'exit')

  /** Two clicks on the close button get one question. */
  const prompt = singleFlight(async () => {
    const { window } = state
    if (!window) return
    const { response } = await closeChoice(window, 'close')
    if (state.window !== window || !window.alive || state.quitting) return
    if (response === 1) hide(window)
    if (response === 2) void requestQuit()
  })

  function apply(preferences: Preferences) {
    state.lockedCloseAction = closeAction(preferences)
    const { startWithWindows: wanted } = preferences
    if (state.workspace.startupAvailable && startsWithWindows !== wanted) {
      host.setLoginItem({ openAtLogin: wanted, args: ['--background'] })
      startsWithWindows = wanted
    }
    if (preferences.background) ensureTray()
    else {
      tray?.destroy()
      tray = undefined
    }
  }

  return {
    ensureTray,

    /** The user presses the close button of the main window. */
    close(window: AppWindow, request: Refusable): void {
      if (state.quitting) return
      request.refuse()
      const chosen = state.session ? closeAction(state.session.db.preferences) : state.lockedCloseAction
      if (chosen === 'tray') hide(window)
      else if (chosen === 'ask') {
        ensureTray()
        prompt().catch((error: Error) => console.error(`Close prompt failed: ${error.message}`))
      } else void requestQuit()
    },

    /** Brings tray, close button and login item in line with the preferences of the open business. Never fails: a save stands. */
    syncBackground(): void {
      if (state.erasureRecoveryPending || !state.session) return
      try {
        apply(state.session.db.preferences)
      } catch {
        console.error('Tray and start settings could not be applied.')
      }
    },
  }
}
