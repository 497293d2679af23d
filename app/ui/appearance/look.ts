// The look of the workspace: preferences become attributes of the page, the style sheets do the rest.
import { html, type Markup } from '../../shared/markup.ts'
import type { Preferences } from '../../shared/records.ts'

export const systemTheme = () => (matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light')

const isPinned = ({ headerPinned }: Preferences) => headerPinned !== false

/** The top bar, with the counters in the same box if both stay in view while the page scrolls. */
export function workspaceHeader(topBar: Markup, strip: Markup, preferences: Preferences): Markup {
  const pinned = isPinned(preferences)
  const together = pinned && preferences.kpi?.pinned === true
  return html`<div class="workspace-header" data-header-pinned="${String(pinned)}">${topBar}${together && strip}</div>${!together && strip}`
}

const moveStrip = (header: Element, strip: Element, inside: boolean) => (inside ? header.append(strip) : header.after(strip))

/** Where the counters were drawn, while a preview has them elsewhere. */
let drawnInside: boolean | null = null

/** Moves the counters to where `workspaceHeader` would draw them. */
function placeStrip(pinned: boolean) {
  const header = document.querySelector<HTMLElement>('.workspace-header')
  if (!header) return
  header.dataset['headerPinned'] = String(pinned)
  const strip = document.querySelector('.kpi-strip')
  const together = pinned && strip?.classList.contains('pinned') === true
  if (!strip || header.contains(strip) === together) return
  drawnInside ??= !together
  moveStrip(header, strip, together)
}

/** Shows a look that isn't saved, or the saved one again. */
export function paint(preferences: Preferences): void {
  placeStrip(isPinned(preferences))
  apply(preferences)
}

/** Before the workspace is drawn: the new drawing must find the counters where the last one had put them. */
export function prepare(preferences: Preferences): void {
  const [header, strip] = ['.workspace-header', '.kpi-strip'].map(part => document.querySelector(part))
  if (drawnInside !== null && header && strip && header.contains(strip) !== drawnInside) moveStrip(header, strip, drawnInside)
  drawnInside = null
  apply(preferences)
}

function apply({ theme, comfort, reduceMotion, density, visualStyle, modeAccents, font, fontSize }: Preferences) {
  Object.assign(document.body.dataset, {
    theme: theme === 'auto' ? systemTheme() : theme,
    comfort: String(comfort === true),
    reduceMotion: String(reduceMotion || matchMedia('(prefers-reduced-motion: reduce)').matches),
    density: density ?? 'comfortable',
    visualStyle: visualStyle ?? 'classic',
    modeAccents: String(modeAccents !== false),
    font,
  })
  document.documentElement.style.setProperty('--user-font-size', `${fontSize}px`)
}
