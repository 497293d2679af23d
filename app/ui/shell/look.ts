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

/** Moves the counters to where `workspaceHeader` would draw them. */
function placeStrip(pinned: boolean) {
  const header = document.querySelector<HTMLElement>('.workspace-header')
  if (!header) return
  header.dataset['headerPinned'] = String(pinned)
  const strip = document.querySelector('.kpi-strip')
  const together = pinned && strip?.classList.contains('pinned') === true
  if (!strip || header.contains(strip) === together) return
  if (together) header.append(strip)
  else header.after(strip)
}

export function paint(preferences: Preferences): void {
  const { theme, comfort, reduceMotion, density, visualStyle, modeAccents, font, fontSize } = preferences
  placeStrip(isPinned(preferences))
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
