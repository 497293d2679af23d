// In a small window the navigation is a drawer over the page, and the counters fold. The style sheet of the same name draws it.
import { keepInside, topQuestion } from '../common/layers.ts'

const COMPACT = '(max-width: 1100px), (max-height: 650px)'
const OPEN = 'nav117-open'
const COUNTERS = 'kpi117-expanded'

const root = () => document.documentElement
const isCompact = () => matchMedia(COMPACT).matches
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

/** What lost the focus because a new window size hid it. The browser takes it away before it tells of the size. */
let hidden: Element | null = null

function blurred({ target }: FocusEvent) {
  hidden = target instanceof Element && !target.checkVisibility() ? target : null
}

function resized() {
  const focused = document.activeElement === document.body ? hidden : document.activeElement
  hidden = null
  const inDrawer = focused !== null && drawer()?.contains(focused)
  const onToggle = focused !== null && (focused === menuButton() || focused === closeButton())
  close(false)
  if (isCompact()) {
    if (inDrawer) menuButton()?.focus()
  } else if (onToggle) {
    find('#workspaceNav117 [aria-current="page"]')?.focus()
  }
}

/** Ahead of the shell, which would take these clicks and keys for its own. */
export function start() {
  document.addEventListener('click', clicked, true)
  document.addEventListener('keydown', pressed, true)
  document.addEventListener('focusout', blurred)
  matchMedia(COMPACT).addEventListener('change', resized)
}
