// On Windows the page goes on behind the window's buttons: it draws the title, and the main side colours the buttons to match.
import { html } from '../../shared/markup.ts'
import type { WindowTheme } from '../../shared/state.ts'
import { element } from '../common/paint.ts'

const CAPTION = 'ZRN Pane — Invoices and books'

/** The colours that the window has taken. Refused ones are offered again. */
let accepted = ''
let running = false
let again = false

const channels = (colour: string) => {
  const hex = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(colour)?.[1]
  if (!hex) return /^rgb\((\d+), ?(\d+), ?(\d+)\)$/.exec(colour)?.slice(1).map(Number)
  const size = hex.length / 3
  return [0, 1, 2].map(i => Number.parseInt(hex.slice(i * size, (i + 1) * size).repeat(3 - size), 16))
}

/** A little darker than the column below, so that the title stands apart. */
export function shade(colour: string): string {
  const parts = channels(colour)
  if (!parts) return colour
  const factor = Math.max(...parts) < 160 ? 0.88 : 0.97
  return `#${parts
    .map(part =>
      Math.round(part * factor)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`
}

function pageColours(): WindowTheme {
  const column = document.querySelector('.sidebar') ?? document.body
  const { backgroundColor, color } = getComputedStyle(column)
  const clear = backgroundColor === 'rgba(0, 0, 0, 0)' || backgroundColor === 'transparent'
  const surface = () => getComputedStyle(document.body).getPropertyValue('--surface') || '#182235'
  return { color: shade(clear ? surface() : backgroundColor), symbolColor: color || '#edf3fd' }
}

function drawTitle(height: number, { color, symbolColor }: WindowTheme) {
  const { body, documentElement: root } = document
  if (!document.querySelector('#windowChrome')) {
    body.prepend(
      element(html`<header id="windowChrome">${CAPTION}</header>`),
      element(html`<div id="windowChromeBoundary" aria-hidden="true"></div>`),
    )
    root.style.setProperty('--window-chrome-height', `${height}px`)
    body.dataset['windowChrome'] = 'true'
  }
  root.style.setProperty('--window-chrome-background', color)
  root.style.setProperty('--window-chrome-text', symbolColor)
}

export async function sync(): Promise<void> {
  if (running) {
    again = true
    return
  }
  const theme = pageColours()
  // Where the browser draws the title bar, it takes this colour.
  document.querySelector('meta[name="theme-color"]')?.setAttribute('content', theme.color)
  const pair = JSON.stringify(theme)
  if (pair === accepted) return
  running = true
  const reply = await desktop.windowThemeSet(theme)
  if (reply.ok && reply.value.supported) {
    drawTitle(reply.value.height, theme)
    accepted = pair
  }
  running = false
  if (again) {
    again = false
    await sync()
  }
}

export function start() {
  const follow = () => void sync()
  follow()
  new MutationObserver(follow).observe(document.body, { attributeFilter: ['data-theme', 'data-comfort', 'data-visual-style'] })
}
