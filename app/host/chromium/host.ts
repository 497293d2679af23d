import { homedir, release } from 'node:os'
import { join, resolve } from 'node:path'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Answer, AppWindow, Dialogs, Host, HostNotices, Responder, WindowOptions } from '../host.ts'
import { noticeBoard, permitted } from '../notices.ts'
import { type Browser, startBrowser, switches } from './browser.ts'
import { browserDisplays } from './displays.ts'
import { errorBox } from './error-box.ts'
import { isTooOld, nameOf } from './find.ts'
import { hiddenPlaces } from './hidden.ts'
import { claim } from './instance.ts'
import { blankPage, openPlaces, type Place, type Places } from './places.ts'
import { printPdf } from './printing.ts'
import { openAddress, openFolder } from './system.ts'
import { bestWay, forgetBestWay, forgetBrowser } from './ways.ts'
import { openWindow } from './window.ts'
import { commandLine, ownDesktop } from './windows/desktop.ts'
import { drawPages } from './windows/pages.ts'
import { windowsStrings } from './windows/protected-strings.ts'

interface ChromiumOptions {
  /** File choosers and message boxes, drawn in this host's dialog windows. */
  dialogs(host: Host): Dialogs
  packaged?: boolean
}

/**
 * A browser that hangs answers none of several questions. One isn't enough: while this side saves a large business, it hears no
 * answer either.
 */
const QUESTIONS = 3
const PATIENCE = 2_000

const NO_WINDOW: Text =
  'ZRN Pane could not open its window. Check that Chrome, Chromium or Edge starts and that the drive is not full, then try again.'

async function answers({ browser }: Browser): Promise<boolean> {
  for (let question = 0; question < QUESTIONS; question++) {
    const answered = await browser.send('Browser.getVersion', {}, PATIENCE).then(
      () => true,
      () => false,
    )
    if (answered) return true
  }
  return false
}

const unavailable = () => {
  throw new Error('This computer offers no protected storage.')
}

/** Starts the browser with its first window, by another way when that doesn't open, or another one when it is too old. */
async function openFirst(look?: { background: string }): Promise<{ browser: Browser; places: Places; first: Place }> {
  const { key, address } = blankPage(look)
  let browser: Browser | undefined
  try {
    browser = await startBrowser({ page: address })
    if (!isTooOld(browser.version)) {
      const places = openPlaces(browser)
      return { browser, places, first: await places.first(key) }
    }
  } catch (error) {
    browser?.kill()
    if (forgetBestWay()) return openFirst(look)
    throw bestWay() ? Object.assign(refusal(NO_WINDOW), { cause: error }) : error
  }
  browser.kill()
  const name = nameOf(bestWay()?.program ?? '')
  forgetBrowser()
  if (bestWay()) return openFirst(look)
  throw refusal('This version of {browser} is too old for ZRN Pane. Update {browser}, then start ZRN Pane again.', { browser: name })
}

/** The desktop on the Chromium-based browser of the computer. */
export function chromiumHost({ dialogs, packaged = false }: ChromiumOptions): Host {
  const { on, tell } = noticeBoard<HostNotices>()
  const windows = new Set<AppWindow>()
  const hidden = hiddenPlaces()
  const windowsDesktop = ownDesktop()
  let answer: Answer = async () => undefined
  let respond: Responder = () => ({ status: 404, body: 'Not found' })
  let version = ''
  let quitting = false

  const desktop = Promise.withResolvers<Awaited<ReturnType<typeof openDesktop>>>()
  desktop.promise.catch(() => {})
  let started = false
  let firstTaken = false

  async function openDesktop(look?: { background: string }) {
    const helped = windowsDesktop?.start()
    const opened = await openFirst(look)
    version = opened.browser.version
    await helped
    return opened
  }

  async function open({ kind, title, background, bounds }: WindowOptions): Promise<Place> {
    const blank = { title, background, width: bounds?.width, height: bounds?.height }
    if (kind === 'hidden') return hidden.open(blank)
    const { places, first } = await desktop.promise
    if (firstTaken) return places.open(blank)
    firstTaken = true
    return first
  }

  const appData = process.env['APPDATA'] ?? process.env['XDG_CONFIG_HOME'] ?? join(homedir(), '.config')
  const executable = packaged ? [process.execPath] : [process.execPath, resolve(process.argv[1] ?? '')]
  const printing = windowsDesktop && {
    printers: windowsDesktop.printers,
    print: async (printer: string, pdf: Uint8Array) =>
      windowsDesktop.print(printer, await drawPages(await hidden.open({}), request => respond(request), pdf)),
  }
  const screens = browserDisplays(async () => (await desktop.promise).first.session)

  const host: Host = {
    platform: process.platform,
    versions: {
      get host() {
        return version
      },
      runtime: process.version,
      system: release(),
    },
    launch: { args: process.argv.slice(2), executable: process.execPath, packaged },
    folders: { appData, userData: join(appData, process.platform === 'win32' ? 'fernlight-desktop' : 'zrn-pane') },
    switches,
    get supports() {
      const isHelped = windowsDesktop?.ready ?? false
      return { tray: isHelped, notices: isHelped, loginItem: isHelped }
    },
    on,

    singleInstance: folder =>
      claim(folder, async () => {
        tell('second-launch')
        const { browser } = await desktop.promise
        if (await answers(browser)) return
        // Without its browser the program ends, as after the last window, and the new start takes its place.
        browser.kill()
        throw new Error('The browser hangs.')
      }),
    async start(look) {
      if (!started) openDesktop(look).then(desktop.resolve, desktop.reject)
      started = true
      await desktop.promise
    },
    quit() {
      if (quitting || !permitted(request => tell('quit', request))) return
      quitting = true
      const ends = async () => {
        await windowsDesktop?.leave()
        await Promise.allSettled([desktop.promise.then(({ browser }) => browser.end()), hidden.end()])
        process.exit()
      }
      void ends()
    },

    window(options) {
      const window = openWindow(options, {
        open,
        respond: request => respond(request),
        answer: call => answer(call),
        mail: address => void host.openAddress(address).catch(() => {}),
        displaysChanged: screens.changed,
        print: (pdf, isWanted) => printPdf(pdf, host.dialogs, isWanted, windowsDesktop?.ready ? printing : undefined),
        native: windowsDesktop && (async parent => windowsDesktop.window((await desktop.promise).browser.process, parent)),
        command: commandLine(...executable),
      })
      if (options.kind === 'hidden') return window
      windows.add(window)
      window.on('closed', () => {
        windows.delete(window)
        if (!windows.size && !quitting) tell('all-windows-closed')
      })
      return window
    },
    serve(responder) {
      respond = responder
    },
    requests(given) {
      answer = given
    },

    get dialogs() {
      return boxes
    },
    errorBox: (title, text) => errorBox(host, title, text),
    openAddress: address => openAddress(address, windowsDesktop),
    openFolder: path => openFolder(path, windowsDesktop),

    prefersDark: async () => {
      const { first } = await desktop.promise
      const { result } = await first.session.send<{ result: { value: boolean } }>('Runtime.evaluate', {
        expression: "matchMedia('(prefers-color-scheme: dark)').matches",
        returnByValue: true,
      })
      return result.value
    },
    displays: screens.displays,
    protectedStrings:
      process.platform === 'win32' ? windowsStrings() : { available: () => false, encrypt: unavailable, decrypt: unavailable },

    tray: options => windowsDesktop?.tray(options) ?? { destroy() {} },
    notify: notice => windowsDesktop?.notify(notice),
    setLoginItem: ({ openAtLogin, args }) => windowsDesktop?.startWithWindows(openAtLogin ? commandLine(...executable, ...args) : ''),
  }
  const boxes = dialogs(host)
  // The terminal may be gone. Without a listener each line would be a failure, and printing that the next one.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => host.quit())
  return host
}
