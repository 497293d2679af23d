// The page alone, with a main side that only pretends. Tests reach that as `fake`.
import { after, before } from 'node:test'
import { type Browser, chromium, type Page } from 'playwright-core'
import { switches } from '../app/host/chromium/browser.ts'
import { findBrowser } from '../app/host/chromium/find.ts'
import type { InvoiceReadinessReview } from '../app/shared/readiness.ts'
import type { FakeDesktop } from '../app/ui/desktop.fake.ts'
import { servePreview } from '../tools/preview.ts'

declare global {
  /** In the page. */
  var fake: FakeDesktop
}

/** Presses the first button with that name. */
export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click()

/** What the main side was given each time that an operation was asked for. */
export const asked = <T = unknown>(page: Page, operation: string) =>
  page.evaluate(operation => fake.calls.filter(([name]) => name === operation).map(([, input]) => input), operation) as Promise<T[]>

/** Tells the page of an event that a pretended answer waits for, and lets it take in what comes of that. */
export const happens = (page: Page, event: string) =>
  page.evaluate(async event => {
    dispatchEvent(new Event(event))
    await new Promise(done => setTimeout(done, 20))
  }, event)

/** Presses a button with that action, wherever the page would have it. */
export const runAction = (page: Page, action: string, data: Record<string, string> = {}) =>
  page.evaluate(
    ([action, data]) => {
      const button = document.createElement('button')
      Object.assign(button.dataset, { action, ...data })
      document.querySelector('main')?.append(button)
      button.click()
      button.remove()
    },
    [action, data] as const,
  )

/** What the pretended main side says of a document before it is issued: nothing is missing, but for what is given. */
export const answerReview = (page: Page, review: Partial<InvoiceReadinessReview> = {}) =>
  page.evaluate(review => {
    fake.answers['document-readiness'] = ({ id }) => ({
      documentId: id,
      documentKind: 'invoice',
      required: [],
      optional: [],
      canContinue: !review.required,
      issued: false,
      vatInvoice: true,
      reviewHash: 'h',
      sourceChanged: false,
      warningsSuppressed: false,
      ...review,
    })
  }, review)

/**
 * A browser for pages alone, without what the program's own does without, too: each new tab would start two processes for its address bar,
 * and cost twice as much. Dates begin with the day, as in the program.
 */
export const startPages = () =>
  chromium.launch({
    executablePath: findBrowser() ?? '',
    // Playwright's own switch of that name no longer counts. Of what stands there, this one would hold back the first clicks on a new page.
    args: [`--disable-features=${switches.get('disable-features')},PaintHolding`],
    env: { ...process.env, LANGUAGE: 'en_GB' },
  })

/**
 * For a file of tests: answers a function that opens the page anew. What stands after the `?` changes the sample.
 * It is the same tab each time, since a new one costs more than most tests; `beside` leaves the last one open.
 */
export function preview() {
  let browser: Browser
  let served: Awaited<ReturnType<typeof servePreview>>
  let last: Page | undefined
  before(async () => {
    served = await servePreview()
    browser = await startPages()
  })
  after(async () => {
    await browser.close()
    served.server.close()
  })
  return async (sample = '', { beside = false } = {}): Promise<Page> => {
    const page = beside || !last ? await browser.newPage() : last
    if (page === last) await page.evaluate(() => localStorage.clear())
    last = page
    await page.setViewportSize({ width: 1320, height: 868 })
    await page.goto(served.address + sample)
    await page.waitForSelector('#app:not(:has(.startup-shell))')
    return page
  }
}
