import { today } from '../../shared/business-date.ts'
import type { ScreenModule } from '../context.ts'
import { EVENTS } from '../../shared/operations/events.ts'
import { functionName } from '../../shared/operations/function-name.ts'
import { noteOvertaken, openRecords } from './overtaken.ts'
import { onActivity, renewOnceLeft } from './renewal.ts'
import { type Shell, takeState } from './shell.ts'
import { showScreen } from './start-up.ts'

const PING_EVERY = 15_000

/** Someone is at the computer: that puts off the automatic lock. */
function reportActivity({ page }: Shell) {
  let last = 0
  const ping = () => {
    // By the clock: others stand still while the computer sleeps.
    if (!page.state || Math.abs(Date.now() - last) <= PING_EVERY) return
    last = Date.now()
    void desktop.activityPing()
  }
  onActivity(ping)
}

/**
 * The session has ended. Switching and creating a business end it too, and their reply may come before or after this:
 * whichever comes first clears the page, and the reply draws the locked screen.
 */
async function locked(shell: Shell) {
  const { page } = shell
  const change = page.businessLoginIntent
  const isItsLock = change !== null && !change.locked && !(change.rendered && page.state)
  if (!isItsLock || change.rendered) page.businessLoginIntent = null
  // The login form of the chosen business stands already, and somebody may be typing into it.
  if (isItsLock && change.rendered) return
  const left = page.state
  shell.clearLockedWorkspace()
  if (isItsLock) change.locked = true
  else await showScreen(shell, { left })
}

let newest = 0

/** The records were changed without a request of this page. */
async function changed(shell: Shell) {
  const { page } = shell
  const before = page.state
  if (!before) return
  const read = ++newest
  try {
    const next = await shell.call('public-state')
    if (read !== newest) return
    // What the page has got meanwhile may be older than this answer, or newer.
    if (page.state !== before) {
      await changed(shell)
      return
    }
    const records = openRecords(shell)
    takeState(shell, next)
    shell.render()
    if (next.workspace.storage.cloudLinked) noteOvertaken(shell, records)
    // A dialog that only shows something shows it as it is now.
    if (!document.querySelector('#modalroot form')) shell.renderModal()
  } catch (error) {
    if (page.state === before) shell.showFailure(error)
  }
}

/** Overnight invoices become late and repeats due, without any change of the records. */
function watchDay(shell: Shell) {
  let day = today()
  setInterval(() => {
    if (day === today()) return
    day = today()
    void changed(shell)
  }, 60_000)
}

export const events: NonNullable<ScreenModule<Shell>['events']> = {
  'session-locked': locked,
  'state-changed': changed,
  'google-start-changed': (shell, { opened }) => opened && showScreen(shell, { opened: true }),
}

/** Passes on what the main side tells. */
export function listen(shell: Shell) {
  for (const event of EVENTS) {
    const subscribe = desktop[functionName(event) as 'stateChanged'] as (listener: (value: never) => void) => unknown
    subscribe(value => {
      for (const { module, context } of shell.registry.screens) {
        const react = module.events?.[event]
        if (react) void (async () => react(context(), value))().catch(shell.showFailure)
      }
    })
  }
  matchMedia('(prefers-color-scheme: dark)').addEventListener('change', () => {
    if (shell.page.state?.data.preferences.theme === 'auto') shell.render()
  })
  reportActivity(shell)
  renewOnceLeft(shell)
  watchDay(shell)
}
