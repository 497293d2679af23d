import { randomUUID } from 'node:crypto'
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

  const expect = async (key: string) => {
    const place = expected.get(key) ?? Promise.withResolvers<Place>()
    expected.set(key, place)
    const timer = setTimeout(() => place.reject(new Error("The window doesn't open.")), OPEN_LIMIT)
    void browser.closed.then(() => place.reject(new Error('The browser has ended.')))
    return place.promise.finally(() => {
      clearTimeout(timer)
      expected.delete(key)
    })
  }

  const refuse = async (session: Session, targetId: string) => {
    // Closing it while it still waits would hang the page that opened it, and it may load nothing meanwhile.
    session.send('Fetch.enable').catch(() => {})
    await session.send('Runtime.runIfWaitingForDebugger').catch(() => {})
    await browser.browser.send('Target.closeTarget', { targetId })
  }

  browser.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo, waitingForDebugger }: Attached) => {
    const session = browser.session(sessionId)
    const { targetId, type, url } = targetInfo
    const place = expected.get(url.split('#')[1] ?? url)
    if (!place && type === 'page' && waitingForDebugger) {
      refuse(session, targetId).catch(() => {})
      return
    }
    const { promise: closed, resolve } = Promise.withResolvers<void>()
    closings.set(sessionId, resolve)
    const close = () => void browser.browser.send('Target.closeTarget', { targetId }).catch(() => {})
    place?.resolve({ session, mainFrame: targetId, closed, close })
    session.send('Runtime.runIfWaitingForDebugger').catch(() => {})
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
    /** Takes the window that the browser was started with. */
    first: (address: string) => expect(address),
    watch: () => browser.browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }),
    /** Opens one more, blank in the given colour until its page is there. */
    async open({ title = 'ZRN Pane', background = 'Canvas', width, height }: Blank) {
      const key = randomUUID()
      const style = encodeURIComponent(`color-scheme:light dark;background:${background}`)
      const address = `data:text/html,<title>${encodeURIComponent(title)}</title><body%20style="${style}">#${key}`
      const place = expect(key)
      if (!browser.headless) browser.openWindow(address, { width, height })
      else {
        // Otherwise what stands on the page would be written to the profile.
        privately ??= browser.browser.send('Target.createBrowserContext', { disposeOnDetach: true })
        await browser.browser.send('Target.createTarget', { url: address, ...(await privately), newWindow: true, width, height })
      }
      return place
    },
  }
}

export type Places = ReturnType<typeof openPlaces>
