import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Text } from '../../../shared/texts/index.ts'
import type { Notice, PrintResult, TrayOptions } from '../../host.ts'
import { type Helper, type HelperEvent, startHelper } from './helper.ts'

/** The program doesn't wait longer for what it can do without. */
const PATIENCE = 10_000
/** A new window isn't there at once. */
const LOOKS = 20
/** A helper that ends by itself is started again, but not more often than this. */
const CALM = 60_000

const HELPER = join(import.meta.dirname, '../../../../build/helpers/ZRNDesktop.exe')
const ICON = join(import.meta.dirname, '../../../ui/brand-icon.png')

const NOT_PRINTED: Text = 'Nothing was printed. Check that the printer is switched on and connected, then print again.'
/** Windows' numbers for a print that the user has called off. */
const CANCELLED = [63, 1223]

/** What the task bar shows for a window, and what it starts when somebody pins it there. */
interface Identity {
  appId: string
  name: string
  command: string
  iconResource: string
}

/** A command line as Windows splits it again. */
export const commandLine = (...parts: readonly string[]) => parts.map(part => (/\s/.test(part) ? `"${part}"` : part)).join(' ')

/** The desktop of this computer, where it is one of Windows and the helper has come with the program. */
export const ownDesktop = () => (process.platform === 'win32' && existsSync(HELPER) ? windowsDesktop([HELPER]) : undefined)

/** The desktop of Windows, by way of the program's helper. */
export function windowsDesktop(command: readonly [string, ...string[]]) {
  const known = Promise.withResolvers<void>()
  let helper: Helper | undefined
  let ready = false
  let worked = false
  let icon: TrayOptions | undefined
  let noticeClicked = () => {}
  let identified: number | undefined

  function start() {
    const since = Date.now()
    const ended = () => {
      known.resolve()
      ready = false
      // One that was never ready won't be the next time. One that was may be held by a virus scanner for a while.
      if (worked) setTimeout(start, Math.max(0, since + CALM - Date.now())).unref()
    }
    try {
      helper = startHelper(command, hear)
      void helper.ended.then(ended)
    } catch {
      // Of a damaged or held program Windows says so at once.
      ended()
    }
    setTimeout(known.resolve, PATIENCE).unref()
  }

  function hear(said: HelperEvent) {
    if (said.event === 'ready') {
      ready = worked = true
      known.resolve()
      if (icon) showIcon(icon)
    } else if (said.event === 'open') icon?.doubleClick()
    else if (said.event === 'menu') icon?.menu[said.index]?.click()
    else noticeClicked()
  }

  const ask: Helper['ask'] = async (what, given) => (ready && helper ? helper.ask(what, given) : { ok: false })

  const showIcon = ({ icon, tooltip, menu }: TrayOptions) =>
    // Windows underlines the letter after a single "&".
    void ask('tray', { icon, tip: tooltip, menu: menu.map(({ label }) => label.replaceAll('&', '&&')) })

  const nativeWindow = (window: number): NativeWindow => ({
    id: window,
    hide: () => ask('hide', { window }),
    show: () => ask('show', { window }),
    identify(identity) {
      identified = window
      return ask('identity', { window, ...identity })
    },
  })

  return {
    get ready() {
      return ready
    },
    /** Ends when it is known whether the helper works. */
    async start() {
      if (!helper) start()
      await known.promise
    },

    tray(options: TrayOptions) {
      icon = options
      showIcon(options)
      return {
        destroy() {
          icon = undefined
          void ask('untray')
        },
      }
    },
    notify({ title, text, silent, click }: Notice) {
      noticeClicked = click
      void ask('notice', { title, text, silent, icon: ICON })
    },
    /** What Windows starts when this user signs in; empty for nothing. */
    startWithWindows: (command: string) => void ask('login', { command }),
    /** An address, or a folder: a program file of that name is never started. */
    open: async (what: string, folder: boolean) => (await ask('open', { what, folder })).ok,

    printers: async () => (await ask('printers')).printers ?? [],
    /** Each page is a picture. */
    async print(printer: string, pages: readonly string[]): Promise<PrintResult> {
      const { ok, error = 0 } = await ask('print', { printer, title: 'ZRN Pane', pages })
      return ok ? { accepted: true } : { accepted: false, reason: CANCELLED.includes(error) ? '' : NOT_PRINTED }
    },

    /** The newest window of a process, except its parent. Answers nothing where it isn't found. */
    async window(process: number, parent?: NativeWindow): Promise<NativeWindow | undefined> {
      for (let look = 0; look < LOOKS; look++) {
        const { window } = await ask('find', { pid: process, not: parent?.id ?? 0 })
        if (window !== undefined) {
          if (parent) await ask('owner', { window, parent: parent.id })
          return nativeWindow(window)
        }
        await wait(50)
      }
      return undefined
    },
    /** Windows wants back what a window was called before it goes. */
    leave: () => (identified === undefined ? undefined : Promise.race([ask('identity', { window: identified }), wait(1_000)])),
  }
}

export type WindowsDesktop = ReturnType<typeof windowsDesktop>

/** A window as Windows knows it. */
export interface NativeWindow {
  id: number
  /** Out of sight and out of the task bar. */
  hide(): Promise<unknown>
  show(): Promise<unknown>
  identify(identity: Identity): Promise<unknown>
}
