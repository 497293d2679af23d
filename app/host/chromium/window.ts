import type {
  Answer,
  AppWindow,
  ContextMenu,
  MenuItem,
  Page,
  PdfOptions,
  PrintResult,
  Responder,
  WindowNotices,
  WindowOptions,
} from '../host.ts'
import { noticeBoard, permitted } from '../notices.ts'
import { windowFrame } from './frame.ts'
import type { GuardMessage } from './messages.ts'
import type { Session } from './pipe.ts'
import type { Place } from './places.ts'
import { openTab, type Tab } from './tab.ts'
import type { NativeWindow } from './windows/desktop.ts'

interface WindowSurroundings {
  /** Opens a browser window, or gives the one that came with the browser. */
  open(options: WindowOptions): Promise<Place>
  respond: Responder
  answer: Answer
  mail(address: string): void
  displaysChanged(): void
  /** `isWanted`: asked once more when the user has chosen a printer. */
  print(pdf: Uint8Array, isWanted: () => boolean): Promise<PrintResult>
  /** The newest window as Windows knows it. */
  native?: ((parent: NativeWindow | undefined) => Promise<NativeWindow | undefined>) | undefined
  /** What the task bar starts for this program. */
  command: string
}

/** Dialogs that lie over a window, and how to draw that. */
const covers = new WeakMap<AppWindow, { by: Set<AppWindow>; draw(): void; native: Promise<NativeWindow | undefined> }>()

/** After a second crash within this time the page waits this long before it starts again. */
const CALM = 5_000

export function openWindow(options: WindowOptions, surroundings: WindowSurroundings): AppWindow {
  const { on, tell } = noticeBoard<WindowNotices>()
  const { kind, parent } = options
  const { command } = surroundings
  const seen = kind !== 'hidden'
  const by = new Set<AppWindow>()
  let alive = true
  let crashedAt = 0
  let renewed: Promise<unknown> | undefined

  const opened = surroundings.open(options).then(async place => {
    void place.closed.then(gone)
    if (!alive) place.close()
    const tab = openTab(place.session, place.mainFrame, {
      program: kind === 'main' || kind === 'dialog',
      bridge: options.bridge,
      storage: options.storage,
      title: options.title,
      fixedTitle: options.fixedTitle,
      respond: surroundings.respond,
      answer: call => (options.answer ?? surroundings.answer)({ ...call, window }),
      said,
      closing: () => {
        if (permitted(request => tell('close', request))) window.destroy()
      },
      crashed: () => void comeBack(),
    })
    if (seen) await settle(place.session)
    return { place, tab }
  })
  const native = opened
    .then(async () => (seen ? surroundings.native?.(await (parent && covers.get(parent)?.native)) : undefined))
    .catch(() => undefined)
  let steps: Promise<unknown> = opened.catch(() => {})
  const inOrder = (step: (session: Session) => Promise<unknown>) => {
    steps = steps.then(async () => alive && step((await opened).place.session)).catch(() => {})
  }

  const { frame, settle, moved, look } = windowFrame({
    options,
    inOrder,
    shown: () => tell('shown'),
    alive: () => alive,
    parent: parent?.bounds,
    native,
  })
  let tab: Tab | undefined
  opened.then(ready => {
    tab = ready.tab
  }, gone)

  function gone() {
    if (!alive) return
    alive = false
    tab = undefined
    if (parent) covers.get(parent)?.by.delete(window)
    if (parent) covers.get(parent)?.draw()
    tell('closed')
  }

  async function comeBack() {
    tell('crashed')
    const again = Date.now() - crashedAt < CALM
    crashedAt = Date.now()
    if (again) await new Promise(resolve => setTimeout(resolve, CALM))
    await renewed
    await tab?.reload().then(loaded, () => {})
  }

  const loaded = () => {
    draw()
    tell('ready-to-show')
  }

  const draw = () => tab?.guard('cover', by.size > 0)

  function said(message: GuardMessage, addresses: { page: string; frame: string }) {
    if ('moved' in message) moved()
    else if ('displays' in message) look(surroundings.displaysChanged)
    else if ('mail' in message) surroundings.mail(message.mail)
    else if ('signal' in message) tell(message.signal)
    else if ('covered' in message) [...by].at(-1)?.focus()
    else if ('menu' in message) {
      const menu: ContextMenu = { ...message.menu, pageAddress: addresses.page, frameAddress: addresses.frame }
      tell('context-menu', menu)
    }
  }

  const living = async () => {
    if (alive) await opened
    await renewed
    if (!alive || !tab) throw new Error('The window is closed.')
    return tab
  }
  const pdf = async ({ ownPageSize = false }: PdfOptions = {}) => {
    const { place } = await opened
    await (await living()).evaluate('document.fonts.ready.then(() => true)')
    const { data } = await place.session.send<{ data: string }>(
      'Page.printToPDF',
      { paperWidth: 210 / 25.4, paperHeight: 297 / 25.4, printBackground: true, preferCSSPageSize: ownPageSize },
      120_000,
    )
    return Buffer.from(data, 'base64')
  }

  const window: AppWindow = Object.assign(frame, {
    kind,
    on,
    async load(page: Page) {
      await (await living()).load(page)
      loaded()
    },
    async renew() {
      const tab = await living()
      // Somebody is asked something, and the page below may wait for the answer.
      if (by.size) return
      renewed = tab.renew().then(loaded, () => {})
      await renewed
    },
    destroy() {
      opened.then(({ place }) => place.close()).catch(() => {})
      gone()
    },
    evaluate: async (expression: string, { limit }: { limit?: number } = {}) => (await living()).evaluate(expression, limit),
    push(event: string, ...values: unknown[]) {
      tab?.push(event, values)
      return tab !== undefined
    },
    popupMenu: (items: readonly MenuItem[]) => tab?.guard('menu', items),
    pdf,
    print: async () => surroundings.print(await pdf(), () => alive),
    ...(surroundings.native && {
      setTaskbarDetails: ({ id, icon, iconIndex }: Parameters<NonNullable<AppWindow['setTaskbarDetails']>>[0]) =>
        void native.then(own => own?.identify({ appId: id, name: 'ZRN Pane', command, iconResource: `${icon},${iconIndex}` })),
    }),
  })
  covers.set(window, { by, draw, native })
  const below = parent && covers.get(parent)
  below?.by.add(window)
  below?.draw()
  return window
}
