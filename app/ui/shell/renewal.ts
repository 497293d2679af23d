import * as exitChoice from './exit-choice.ts'
import type { Shell } from './shell.ts'
import { kept, type PageState } from './state.ts'

/** Seconds. What is typed while the page is loaded anew is lost: somebody who thinks of a password must have begun by then. */
const QUIET = 60
/** Somebody has begun to log in, and may be looking for his recovery key. */
const USED = 600

/** Someone is at the computer. Dictated text comes without a key. */
export function onActivity(listener: () => void) {
  for (const sign of ['pointerdown', 'keydown', 'input', 'wheel']) addEventListener(sign, listener, { capture: true, passive: true })
}

const SIZE = '--user-font-size'

/** Until somebody logs in, the page looks as the last user wants it. */
const asItStands = (page: PageState) => ({
  state: kept(page),
  look: document.body.dataset,
  size: document.documentElement.style.getPropertyValue(SIZE),
})

/** Brings that back after the page was loaded anew. */
export function standAgain(page: PageState, before: Partial<ReturnType<typeof asItStands>>) {
  Object.assign(page, before.state)
  Object.assign(document.body.dataset, before.look)
  document.documentElement.style.setProperty(SIZE, before.size ?? '')
}

/**
 * What a page has read can be found in memory for as long as the browser keeps its process. Once nobody is at the locked screen, the page
 * asks for a new one.
 */
export function renewOnceLeft({ page, call }: Shell) {
  // Counted, not measured: a computer that wakes up has somebody before it.
  let quiet = 0
  let isUsed = false
  const isThere = () => {
    quiet = 0
  }
  for (const sign of ['pointermove', 'focus']) addEventListener(sign, isThere, { passive: true })
  onActivity(() => {
    isThere()
    isUsed = page.state === null
  })
  setInterval(() => {
    quiet++
    if (page.state) isUsed = false
    // The main side waits for the answer to its question.
    if (page.state || page.busy || !page.hasRead || exitChoice.active()) quiet = 0
    else if (quiet > (isUsed ? USED : QUIET)) {
      isThere()
      call('page-renew', asItStands(page)).catch(() => {})
    }
  }, 1000)
}
