import { takeBoot, type Shell } from './shell.ts'

const PING_EVERY = 15_000

/** Someone is at the computer: that puts off the automatic lock. */
function reportActivity({ page }: Shell) {
  let last = Number.NEGATIVE_INFINITY
  const ping = () => {
    if (!page.state || performance.now() - last <= PING_EVERY) return
    last = performance.now()
    void desktop.activityPing()
  }
  addEventListener('pointerdown', ping, true)
  addEventListener('keydown', ping, true)
}

/**
 * The session has ended. Switching and creating a business end it too, and their reply may come before or after this:
 * whichever comes first clears the page, and the reply draws the locked screen.
 */
async function locked(shell: Shell) {
  const { page } = shell
  let change = page.businessLoginIntent
  if (change && !change.locked && !(change.rendered && page.state)) change.locked = true
  else change = page.businessLoginIntent = null
  if (change?.rendered) {
    page.businessLoginIntent = null
    return
  }
  const local = page.state?.authMode === 'local' ? page.state.business.id : null
  shell.clearLockedWorkspace()
  if (change) return
  const boot = await shell.call('boot-state')
  // Somebody may have logged in meanwhile.
  if (page.state) return
  takeBoot(page, boot)
  page.localLogin = local === boot.activeBusinessId && boot.authMode === 'local'
  shell.login()
}

/** The records were changed without a request of this page. */
async function changed(shell: Shell) {
  const { page } = shell
  const before = page.state
  if (!before) return
  try {
    const next = await shell.call('public-state')
    if (page.state !== before) return
    page.state = next
    shell.render({ preserveDrafts: true })
    if (page.modal?.type === 'document' || page.modal?.type === 'x-profile') shell.renderModal()
  } catch (error) {
    if (page.state === before) shell.toast((error as Error).message)
  }
}

/** What the main side tells by itself. Each subject adds its own event here. */
export function listen(shell: Shell) {
  desktop.sessionLocked(() => void locked(shell).catch(shell.showFailure))
  desktop.stateChanged(() => void changed(shell))
  reportActivity(shell)
}
