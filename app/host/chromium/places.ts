import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import type { Browser } from './browser.ts'
import type { Session } from './pipe.ts'

/** A browser window with its page. */
export interface Place {
  session: Session
  /** The page's top frame. */
  mainFrame: string
  close(): void
  closed: Promise<void>
}

export interface Blank {
  title?: string | undefined
  background?: string | undefined
  width?: number | undefined
  height?: number | undefined
}

/** What a window shows until its own page is there. By the key it is known again. */
export function blankPage({ title = 'ZRN Pane', background = 'Canvas' }: Blank = {}) {
  const key = randomUUID()
  const style = encodeURIComponent(`color-scheme:light dark;background:${background}`)
  return { key, address: `data:text/html,<title>${encodeURIComponent(title)}</title><body%20style="${style}">#${key}` }
}

interface Attached {
  sessionId: string
  targetInfo: { targetId: string; type: string; url: string }
  waitingForDebugger: boolean
}

const OPEN_LIMIT = 20_000

/** Gives out the windows of a browser. One that nobody asked for never gets to show anything. */
export function openPlaces(browser: Browser) {
  const expected = new Map<string, PromiseWithResolvers<Place>>()
  const closings = new Map<string, () => void>()
  let privately: Promise<{ browserContextId: string }> | undefined
  let firstKey = ''

  const expect = (key: string) => {
    const place = Promise.withResolvers<Place>()
    expected.set(key, place)
    const timer = setTimeout(() => place.reject(new Error("The window doesn't open.")), OPEN_LIMIT)
    void browser.closed.then(() => place.reject(new Error('The browser has ended.')))
    const opened = place.promise.finally(() => {
      clearTimeout(timer)
      expected.delete(key)
    })
    // When the browser refuses to open it, nobody waits for the window any more.
    opened.catch(() => {})
    return opened
  }

  /** Only then is the window's first navigation over, and can't take the place of ours any more. */
  const blankIsThere = async (session: Session, key: string) => {
    const expression = 'document.readyState + location.hash'
    const where = () => session.send<{ result: { value: string } }>('Runtime.evaluate', { expression }).catch(() => undefined)
    while (expected.has(key) && (await where())?.result.value !== `complete#${key}`) await wait(5)
  }

  const watch = () => browser.browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })

  const refuse = async (session: Session, targetId: string) => {
    // Closing it while it still waits would hang the page that opened it, and it may load nothing meanwhile.
    session.send('Fetch.enable').catch(() => {})
    await session.send('Runtime.runIfWaitingForDebugger').catch(() => {})
    await browser.browser.send('Target.closeTarget', { targetId })
  }

  browser.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo, waitingForDebugger }: Attached) => {
    const session = browser.session(sessionId)
    const { targetId, type, url } = targetInfo
    const key = waitingForDebugger ? (url.split('#')[1] ?? '') : firstKey
    const place = expected.get(key)
    if (!place && type === 'page' && waitingForDebugger) {
      refuse(session, targetId).catch(() => {})
      return
    }
    const { promise: closed, resolve } = Promise.withResolvers<void>()
    closings.set(sessionId, resolve)
    const close = () => void browser.browser.send('Target.closeTarget', { targetId }).catch(() => {})
    session.send('Runtime.runIfWaitingForDebugger').catch(() => {})
    if (place) void blankIsThere(session, key).then(() => place.resolve({ session, mainFrame: targetId, closed, close }))
  })
  browser.browser.on('Target.detachedFromTarget', ({ sessionId }: { sessionId: string }) => {
    closings.get(sessionId)?.()
    closings.delete(sessionId)
    browser.forget(sessionId)
  })
  void browser.closed.then(() => {
    for (const close of closings.values()) close()
  })

  return {
    watch,
    /** Takes over the window that came with the browser. */
    async first(key: string) {
      firstKey = key
      const place = expect(key)
      await watch()
      return place
    },
    async open({ width, height, ...look }: Blank) {
      const { key, address } = blankPage(look)
      const place = expect(key)
      if (!browser.headless) browser.openWindow(address, { width, height })
      else {
        // Otherwise what stands on the page would be written to the profile.
        privately ??= browser.browser.send('Target.createBrowserContext', { disposeOnDetach: true })
        // Nobody sees it, and what comes next can use the process of an empty page.
        const url = `about:blank#${key}`
        await browser.browser.send('Target.createTarget', { url, ...(await privately), newWindow: true, width, height })
      }
      return place
    },
  }
}

export type Places = ReturnType<typeof openPlaces>
