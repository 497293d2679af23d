// The desktop for tests: it records what it is asked and answers as told.

import { release } from 'node:os'
import {
  type Answer,
  type AppWindow,
  type Dialogs,
  type Displays,
  type Host,
  type HostNotices,
  type Page,
  type PageCall,
  type PdfOptions,
  type PrintResult,
  type ProtectedStrings,
  type Rectangle,
  type Responder,
  type SchemeResponse,
  START_PAGE,
  type WindowNotices,
  type WindowOptions,
} from './host.ts'
import { noticeBoard, permitted } from './notices.ts'

/** What was asked: the operation's name, then what it was given. */
type Recorded = [name: string, ...given: unknown[]]

export interface FakeWindow extends AppWindow {
  readonly options: WindowOptions
  readonly calls: Recorded[]
  /** Events that reached the page, with their value. */
  readonly pushed: [event: string, ...value: unknown[]][]
  readonly page: Page | undefined
  /** The page's answers to scripts. A thrown error is an error in the page. */
  evaluated: (script: string) => unknown
  printed: PrintResult
  state: { visible: boolean; minimised: boolean; maximised: boolean; fullScreen: boolean }
  tell: ReturnType<typeof noticeBoard<WindowNotices>>['tell']
  /** The user presses the close button; answers whether the window has gone. */
  userCloses(): boolean
  /** The page calls a function of its bridge; `sender` says what is unusual about the caller. */
  request(name: string, args?: unknown[], sender?: Partial<Pick<PageCall, 'topFrame' | 'address'>>): Promise<unknown>
}

type DialogAnswers = { [K in keyof Dialogs]: Awaited<ReturnType<Dialogs[K]>> }

export interface FakeHost extends Host {
  readonly calls: Recorded[]
  readonly windows: FakeWindow[]
  window(options: WindowOptions): FakeWindow
  dialogs: Dialogs
  /** Tells the next dialog of this kind what the user does. Without a word, the user cancels. */
  next<K extends keyof Dialogs>(dialog: K, answer: DialogAnswers[K] | (() => DialogAnswers[K] | Promise<DialogAnswers[K]>)): void
  tell: ReturnType<typeof noticeBoard<HostNotices>>['tell']
  /** The browser asks for an address of the program's own scheme. */
  fetch(address: string, method?: string): Promise<SchemeResponse>
  displays: Displays & { areas: Rectangle[]; tell(notice: 'changed'): void }
  /** True once the program has quit. */
  ended: boolean
}

export interface FakeOptions {
  platform?: string
  args?: readonly string[]
  packaged?: boolean
  /** Another process holds the folder. */
  taken?: boolean
  supports?: Partial<Host['supports']>
  protectedStrings?: ProtectedStrings
  areas?: Rectangle[]
  dark?: boolean
}

const noStrings: ProtectedStrings = {
  available: () => false,
  encrypt: () => {
    throw new Error('Protected strings are not available.')
  },
  decrypt: () => {
    throw new Error('Protected strings are not available.')
  },
}

const unanswered = async () => undefined
const nothingThere = () => ({ status: 404, body: 'Not found' })

export function fakeHost(options: FakeOptions = {}): FakeHost {
  const { on, tell } = noticeBoard<HostNotices>()
  const calls: Recorded[] = []
  const windows: FakeWindow[] = []
  const waiting: { [K in keyof Dialogs]: unknown[] } = { showOpenDialog: [], showSaveDialog: [], showMessageBox: [] }
  let answer: Answer = unanswered
  let respond: Responder = nothingThere

  const record = (...call: Recorded) => void calls.push(call)

  const dialog = async <K extends keyof Dialogs>(name: K, given: unknown, otherwise: DialogAnswers[K]): Promise<DialogAnswers[K]> => {
    record(name, given)
    const next = waiting[name].length ? waiting[name].shift() : otherwise
    return (typeof next === 'function' ? await next() : next) as DialogAnswers[K]
  }

  const displayBoard = noticeBoard<{ changed: [] }>()
  const areas = options.areas ?? [{ x: 0, y: 0, width: 1920, height: 1040 }]
  const display = async () => {
    if (!areas[0]) throw new Error('No display found.')
    return areas[0]
  }

  const host: FakeHost = {
    platform: options.platform ?? 'linux',
    versions: { host: '156.0', runtime: process.version, system: release() },
    launch: { args: options.args ?? [], executable: '/opt/zrn-pane/zrn-pane', packaged: options.packaged ?? false },
    folders: {
      appData: '/home/user/.config',
      userData: '/home/user/.config/zrn-pane',
    },
    switches: new Map(),
    supports: { tray: true, notices: true, loginItem: true, ...options.supports },
    calls,
    windows,
    ended: false,
    on,
    tell,
    singleInstance: async folder => {
      record('singleInstance', folder)
      return !options.taken
    },
    start: async () => record('start'),
    quit() {
      record('quit')
      if (!permitted(request => tell('quit', request))) return
      for (const window of windows) window.destroy()
      host.ended = true
    },
    window(wanted) {
      const window = fakeWindow(wanted, call => (wanted.answer ?? answer)(call))
      windows.push(window)
      window.on('closed', () => {
        if (!host.ended && windows.every(other => !other.alive)) tell('all-windows-closed')
      })
      return window
    },
    serve(responder) {
      respond = responder
    },
    fetch: async (address, method = 'GET') => respond({ address, method }),
    requests(given) {
      answer = given
    },
    dialogs: {
      showOpenDialog: (_, given) => dialog('showOpenDialog', given, { canceled: true, filePaths: [] }),
      showSaveDialog: (_, given) => dialog('showSaveDialog', given, { canceled: true }),
      showMessageBox: (_, given) =>
        dialog('showMessageBox', given, {
          response: given.cancelId ?? Math.max(0, (given.buttons?.length ?? 1) - 1),
          checkboxChecked: false,
        }),
    },
    next(name, given) {
      waiting[name].push(given)
    },
    errorBox: async (title, text) => record('errorBox', title, text),
    openAddress: async address => record('openAddress', address),
    openFolder: async path => {
      record('openFolder', path)
      return ''
    },
    prefersDark: async () => options.dark ?? false,
    displays: { areas, nearestPointer: display, matching: display, on: displayBoard.on, tell: displayBoard.tell },
    protectedStrings: options.protectedStrings ?? noStrings,
    tray(given) {
      record('tray', given)
      return { destroy: () => record('tray-destroy') }
    },
    notify: notice => record('notify', notice),
    setLoginItem: item => record('setLoginItem', item),
  }
  return host
}

function fakeWindow(options: WindowOptions, answer: Answer): FakeWindow {
  const { on, tell } = noticeBoard<WindowNotices>()
  const calls: Recorded[] = []
  const state = { visible: false, minimised: false, maximised: false, fullScreen: false }
  let alive = true
  let page: Page | undefined
  let bounds: Rectangle = { x: 0, y: 0, width: 800, height: 600, ...options.bounds }

  const asked =
    <A extends unknown[]>(name: string, effect: (...args: A) => void = () => {}) =>
    (...args: A) => {
      if (!alive) return
      calls.push([name, ...args])
      effect(...args)
    }
  const living = (name: string, ...given: unknown[]) => {
    if (!alive) throw new Error('The window is closed.')
    calls.push([name, ...given])
  }

  const window: FakeWindow = {
    kind: options.kind,
    options,
    calls,
    pushed: [],
    state,
    printed: { accepted: true },
    evaluated: () => undefined,
    get page() {
      return page
    },
    get alive() {
      return alive
    },
    get visible() {
      return state.visible
    },
    get minimised() {
      return state.minimised
    },
    get maximised() {
      return state.maximised
    },
    get fullScreen() {
      return state.fullScreen
    },
    get bounds() {
      return bounds
    },
    on,
    tell,
    async load(given) {
      living('load', given)
      page = given
      tell('ready-to-show')
    },
    renew: async () => living('renew'),
    show: asked('show', () => {
      const before = state.visible
      state.visible = true
      if (!before) tell('shown')
    }),
    hide: asked('hide', () => {
      state.visible = false
    }),
    minimise: asked('minimise', () => {
      state.minimised = true
    }),
    restore: asked('restore', () => {
      if (state.minimised) state.minimised = false
      else state.maximised = false
    }),
    maximise: asked('maximise', () => {
      state.minimised = false
      state.maximised = true
    }),
    focus: asked('focus'),
    setBounds: asked('setBounds', (given: Rectangle) => {
      bounds = given
    }),
    setMinimum: asked('setMinimum'),
    setOpacity: asked('setOpacity'),
    setOverlay: asked('setOverlay'),
    setTaskbarDetails: asked('setTaskbarDetails'),
    popupMenu: asked('popupMenu'),
    destroy: asked('destroy', () => {
      alive = false
      tell('closed')
    }),
    async evaluate(script) {
      living('evaluate', script)
      return structuredClone(await window.evaluated(script))
    },
    push(event, ...value) {
      if (alive) window.pushed.push([event, ...value])
      return alive
    },
    pdf: async (given?: PdfOptions) => {
      living('pdf', given)
      return new TextEncoder().encode(`%PDF-1.4\n% ${JSON.stringify(page)}\n%%EOF\n`)
    },
    print: async () => {
      living('print')
      return window.printed
    },
    userCloses() {
      if (alive && permitted(request => tell('close', request))) window.destroy()
      return !alive
    },
    request: async (name, args = [], sender = {}) =>
      structuredClone(
        await answer({
          window,
          topFrame: true,
          address: typeof page === 'string' ? page : START_PAGE,
          name,
          args: structuredClone(args),
          ...sender,
        }),
      ),
  }
  return window
}
