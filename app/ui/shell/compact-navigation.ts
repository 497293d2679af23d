// In a small window the navigation is a drawer over the page, and the counters fold. The style sheet of the same name draws it.
import { keepInside, topQuestion } from '../common/layers.ts'

/** Whether a window holds only the page. Larger text needs more room. */
export function isSmall(width: number, height: number, textSize: number): boolean {
  const scale = Math.max(1, textSize / 16)
  return width <= 1100 * scale || height <= 650 * scale
}

const COMPACT = 'small-window'
const OPEN = 'nav117-open'
const COUNTERS = 'kpi117-expanded'

const root = () => document.documentElement
const isCompact = () => root().classList.contains(COMPACT)
const isOpen = () => isCompact() && root().classList.contains(OPEN)

const find = (selector: string) => document.querySelector<HTMLElement>(selector)
const drawer = () => find('#workspaceNav117')
const menuButton = () => find('[data-action="nav117-toggle"]')
const closeButton = () => find('#workspaceNav117 [data-action="nav117-close"]')
const focusPage = () => find('#workspaceMain')?.focus({ preventScroll: true })

/** Brings the page in line with the drawer, after it was drawn anew or the window has changed. */
export function sync(): void {
  const navigation = drawer()
  if (!navigation) return
  const open = isOpen()
  navigation.inert = isCompact() && !open
  for (const [name, value] of [['role', 'dialog'], ['aria-modal', 'true']] as const) // biome-ignore format: one line reads better
    if (open) navigation.setAttribute(name, value)
    else navigation.removeAttribute(name)
  const content = find('.workspace-content')
  if (content) content.inert = open
  menuButton()?.setAttribute('aria-expanded', String(open))
  const expanded = String(root().classList.contains(COUNTERS))
  for (const toggle of document.querySelectorAll('[data-action="kpi117-toggle"]')) toggle.setAttribute('aria-expanded', expanded)
  if (open && document.activeElement === document.body) closeButton()?.focus()
}

/** Whether there was an open drawer to close. */
export function close(restoreFocus = true): boolean {
  const wasOpen = isOpen()
  root().classList.remove(OPEN)
  sync()
  if (wasOpen && restoreFocus) menuButton()?.focus()
  return wasOpen
}

function open() {
  if (!isCompact()) return
  root().classList.add(OPEN)
  sync()
  closeButton()?.focus()
}

function foldCounters() {
  root().classList.toggle(COUNTERS)
  sync()
}

const ACTIONS: Readonly<Record<string, () => unknown>> = {
  'nav117-toggle': () => close() || open(),
  'nav117-close': () => close(),
  'kpi117-toggle': foldCounters,
}

function clicked(event: MouseEvent) {
  const target = event.target as Element
  if (target.closest('.skip-main')) {
    event.preventDefault()
    close(false)
    focusPage()
    return
  }
  const name = target.closest<HTMLElement>('[data-action]')?.dataset['action'] ?? ''
  if (Object.hasOwn(ACTIONS, name)) {
    event.stopPropagation()
    ACTIONS[name]?.()
  } else if (name && name !== 'nav' && isOpen() && drawer()?.contains(target)) {
    // Once the press has done its work, which may have moved the focus already.
    setTimeout(() => close(drawer()?.contains(document.activeElement)))
  }
}

function pressed(event: KeyboardEvent) {
  const navigation = drawer()
  if (!navigation || !isOpen() || topQuestion()) return
  if (event.key === 'Escape') {
    event.preventDefault()
    event.stopPropagation()
    close()
  } else if (event.key === 'Tab') {
    keepInside(navigation, event)
  }
}

/** Looks again how much fits into the window, once its size or that of the text has changed. */
function fit() {
  const small = isSmall(innerWidth, innerHeight, Number.parseFloat(getComputedStyle(root()).fontSize))
  if (small === isCompact()) return
  const focused = document.activeElement
  const inDrawer = drawer()?.contains(focused)
  const onToggle = focused !== null && (focused === menuButton() || focused === closeButton())
  root().classList.toggle(COMPACT, small)
  close(false)
  if (small) {
    if (inDrawer) menuButton()?.focus()
  } else if (onToggle) {
    find('#workspaceNav117 [aria-current="page"]')?.focus()
  }
}

/** Ahead of the shell, which would take these clicks and keys for its own. */
export function start() {
  document.addEventListener('click', clicked, true)
  document.addEventListener('keydown', pressed, true)
  fit()
  addEventListener('resize', fit)
  // The text's size stands there.
  new MutationObserver(fit).observe(root(), { attributeFilter: ['style'] })
}
