import type { AppWindow } from '../../host/host.ts'
import type { EventName, Events } from '../../shared/operations/events.ts'

export const liveWindow = (window: AppWindow | undefined): window is AppWindow => window?.alive === true

/** Tells the page of something. False when there is no page; nothing is kept for a later one. */
export const notify = <E extends EventName>(
  window: AppWindow | undefined,
  event: E,
  ...value: Events[E] extends undefined ? [] : [Events[E]]
): boolean => liveWindow(window) && window.push(event, ...value)

/** Brings a window before the user's eyes. */
export function showWindow(window: AppWindow | undefined, { maximise = false } = {}): boolean {
  if (!liveWindow(window)) return false
  if (window.minimised) window.restore()
  if (maximise) window.maximise()
  window.show()
  window.focus()
  return true
}

/** Who calls while the work is under way gets its result too; the next call after it starts anew. */
export function singleFlight<T>(work: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined
  return () => {
    running ??= Promise.resolve()
      .then(work)
      .finally(() => {
        running = undefined
      })
    return running
  }
}

/** A page that has nothing to show by then is shown as it is. */
const PATIENCE = 2_300
/** Windows first shows what the hidden window held before: until the new picture is painted, it is transparent. */
const REVEAL = 300

/** Shows the hidden window as soon as its page has a first screen, unless somebody has shown it before. */
export function presentOnFirstScreen(window: AppWindow, platform: string): void {
  let ready = false
  let screen = false
  let due = false

  const timer = setTimeout(() => {
    due = true
    present()
  }, PATIENCE)
  const ends = [
    window.on('first-screen', () => {
      screen = true
      present()
    }),
    window.on('ready-to-show', () => {
      ready = true
      present()
    }),
    window.on('shown', finish),
    window.on('closed', finish),
  ]

  function finish() {
    clearTimeout(timer)
    for (const end of ends) end()
  }
  function present() {
    if (!ready || !(screen || due)) return
    finish()
    if (!window.alive || window.visible || window.minimised) return
    if (screen && platform === 'win32') revealOncePainted(window)
    showWindow(window, { maximise: true })
  }
}

function revealOncePainted(window: AppWindow) {
  if (!window.setOpacity) return
  window.setOpacity(0)
  const reveal = () => {
    clearTimeout(timer)
    for (const end of ends) end()
    if (window.alive) window.setOpacity?.(1)
  }
  const timer = setTimeout(reveal, REVEAL)
  const ends = [window.on('first-paint', reveal), window.on('closed', reveal)]
}
