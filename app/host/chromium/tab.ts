import { randomUUID } from 'node:crypto'
import { type Bridge, type Page, type PageCall, type PageStorage, type Responder, START_PAGE } from '../host.ts'
import { ELSEWHERE, toBrowser } from './addresses.ts'
import { LONGEST, openChannel } from './channel.ts'
import { type BindingCall, trackFrames } from './frames.ts'
import { intercept } from './interception.ts'
import type { GuardFunctions, GuardMessage } from './messages.ts'
import { bridge as bridgeFunction, guard as guardFunction, script } from './page-functions.ts'
import type { Session } from './pipe.ts'
import { keepStorage } from './storage.ts'

const LOAD_LIMIT = 30_000
/** A navigation and the browser's question about it come within this time. */
const QUESTION_FOLLOWS = 1_000

interface TabOptions {
  /** The page belongs to the program: it may run scripts and load the program's files. */
  program: boolean
  bridge?: Bridge | undefined
  storage?: PageStorage | undefined
  title?: string | undefined
  fixedTitle?: boolean | undefined
  respond: Responder
  answer?(call: Omit<PageCall, 'window'>): Promise<unknown>
  said?(message: GuardMessage, addresses: { page: string; frame: string }): void
  /** The user wants to close the window; the browser keeps it open. */
  closing?(): void
  crashed?(): void
}

let texts = 0

/** One page of a browser: what it shows, what it is asked and what it says. */
export function openTab(session: Session, mainFrame: string, options: TabOptions) {
  const { bridge } = options
  const secret = randomUUID()
  const binding = `call-${secret}`
  const inbox = `inbox-${secret}`
  const tell = `tell-${secret}`
  const guardName = `guard-${secret}`
  const frames = trackFrames(session)
  let page: { address: string; html?: string } = { address: '' }
  let loading: PromiseWithResolvers<void> | undefined
  let leaving: { reload: boolean; until: number } | undefined

  const command = (method: string, params?: object) => void session.send(method, params).catch(() => {})

  const { offer } = intercept(session, {
    mainFrame,
    page: () => page,
    program: options.program,
    respond: options.respond,
    failed: reason => loading?.reject(new Error(reason || "The page can't be loaded.")),
  })
  const channel = openChannel(session, {
    bridge,
    binding,
    inbox,
    mainFrame,
    frames,
    offer,
    answer: call => options.answer?.(call) ?? Promise.resolve(),
  })

  const guardScript = script(guardFunction, {
    binding: tell,
    name: guardName,
    startPage: options.program ? toBrowser(START_PAGE) : null,
    title: options.title ?? null,
    fixedTitle: options.fixedTitle ?? false,
  })
  const prepared = Promise.all([
    session.send('Fetch.enable'),
    session.send('Page.enable'),
    session.send('Inspector.enable'),
    session.send('Runtime.enable'),
    session.send('Runtime.addBinding', { name: tell, executionContextName: 'guard' }),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: guardScript, worldName: 'guard' }),
    bridge && session.send('Runtime.addBinding', { name: binding }),
    bridge &&
      session.send('Page.addScriptToEvaluateOnNewDocument', {
        source: script(bridgeFunction, { binding, inbox, longest: LONGEST, bridge }),
      }),
    options.storage && keepStorage(session, options.storage),
  ])
  prepared.catch(() => {})

  session.on('Runtime.bindingCalled', (event: BindingCall) => {
    const sender = event.name === tell && frames.context(event.executionContextId)
    if (!sender) return
    const message = JSON.parse(event.payload) as GuardMessage
    if ('loaded' in message) {
      if (message.loaded !== toBrowser(page.address)) return
      // Closing can only be refused in a page that counts as used.
      void session.send('Runtime.evaluate', { expression: '0', userGesture: true }).then(() => loading?.resolve(), loading?.reject)
    } else if ('role' in message) {
      command('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [message.role] })
    } else options.said?.(message, { page: frames.address(mainFrame), frame: sender.address })
  })

  // The browser asks the same question for a closed window, a link and a reload. Only the last two announce themselves.
  session.on('Page.frameRequestedNavigation', ({ frameId, reason }: { frameId: string; reason: string }) => {
    if (frameId === mainFrame) leaving = { reload: reason === 'reload', until: Date.now() + QUESTION_FOLLOWS }
  })
  session.on('Page.frameStartedNavigating', ({ frameId, url }: { frameId: string; url: string }) => {
    // A page that was too busy to hear that it may go asks as well. Refused, the window would stay empty.
    if (frameId === mainFrame) leaving ??= { reload: url === toBrowser(page.address), until: Date.now() + QUESTION_FOLLOWS }
  })
  session.on('Page.frameNavigated', ({ frame }: { frame: { id: string } }) => {
    if (frame.id === mainFrame) leaving = undefined
  })
  session.on('Page.javascriptDialogOpening', ({ type }: { type: string }) => {
    const goes = leaving && leaving.until > Date.now() ? leaving : undefined
    leaving = undefined
    const answered = session.send('Page.handleJavaScriptDialog', { accept: goes?.reload ?? false }).catch(() => {})
    if (type === 'beforeunload' && !goes) void answered.then(options.closing)
  })

  const go = async () => {
    loading?.reject(new Error('Another page was loaded.'))
    const now = Promise.withResolvers<void>()
    loading = now
    const timer = setTimeout(() => now.reject(new Error("The page doesn't load.")), LOAD_LIMIT)
    prepared.then(() => session.send('Page.navigate', { url: toBrowser(page.address) }, LOAD_LIMIT)).catch(now.reject)
    try {
      await now.promise
    } finally {
      clearTimeout(timer)
    }
  }

  /** The browser doesn't tell of a page that dies while it loads. */
  const comeBack = () => go().catch(go)

  const guard = <K extends keyof GuardFunctions>(name: K, ...given: Parameters<GuardFunctions[K]>) => {
    const uniqueContextId = frames.guard(mainFrame)?.uniqueId
    const expression = `globalThis['${guardName}'].${name}(${JSON.stringify(given).slice(1, -1)})`
    return uniqueContextId ? session.send('Runtime.evaluate', { expression, uniqueContextId }).catch(() => {}) : undefined
  }

  session.on('Inspector.targetCrashed', () => {
    // Until a page is loaded again, no command is answered any more.
    session.abandon('The page has died.')
    loading?.reject(new Error('The page has died.'))
    options.crashed?.()
  })

  return {
    load(wanted: Page) {
      page = typeof wanted === 'string' ? { address: wanted } : { address: `fernlight://page/${++texts}`, html: wanted.html }
      return go()
    },
    reload: comeBack,
    async renew() {
      const own = page
      const colour = await channel.evaluate('getComputedStyle(document.body).backgroundColor')
      // Until the new page is drawn, nothing flashes.
      const style = `body:not([data-theme]) { background: ${String(colour)} !important } .startup-shell { visibility: hidden }`
      const source = `const sheet = new CSSStyleSheet(); sheet.replaceSync('${style}'); document.adoptedStyleSheets = [sheet]`
      const plain = await session.send<{ identifier: string }>('Page.addScriptToEvaluateOnNewDocument', { source, worldName: 'guard' })
      try {
        await guard('leave')
        page = { address: ELSEWHERE, html: '' }
        await go()
        await guard('leave')
      } finally {
        page = own
        await comeBack().finally(() => command('Page.removeScriptToEvaluateOnNewDocument', plain))
      }
    },
    evaluate: channel.evaluate,
    push: channel.push,
    guard: (...[name, ...given]: Parameters<typeof guard>) => void guard(name, ...given),
  }
}

export type Tab = ReturnType<typeof openTab>
