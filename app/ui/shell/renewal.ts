import type { Shell } from './shell.ts'
import { kept } from './state.ts'

/** Seconds. The message that came with a lock can be read meanwhile. */
const QUIET = 10
/** Somebody has begun to log in, and may be looking for his recovery key. */
const USED = 600

/** Someone is at the computer. Dictated text comes without a key. */
export function onActivity(listener: () => void) {
  for (const sign of ['pointerdown', 'keydown', 'input', 'wheel']) addEventListener(sign, listener, { capture: true, passive: true })
}

/**
 * What a page has read can be found in memory for as long as the browser keeps its process. Once nobody is at the locked screen, the page
 * asks for a new one.
 */
export function renewOnceLeft({ page, call }: Shell) {
  // Counted, not measured: a computer that wakes up has somebody before it.
  let quiet = 0
  let isUsed = false
  onActivity(() => {
    quiet = 0
    isUsed = page.state === null
  })
  setInterval(() => {
    quiet++
    if (page.state || page.busy || !page.hasRead) {
      quiet = 0
      isUsed = false
    } else if (quiet > (isUsed ? USED : QUIET)) {
      quiet = 0
      call('page-renew', kept(page)).catch(() => {})
    }
  }, 1000)
}
