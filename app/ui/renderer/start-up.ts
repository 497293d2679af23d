import { html } from '../../shared/markup.ts'
import type { Theme } from '../../shared/records.ts'
import { paint } from '../paint.ts'
import { takeBoot, type Shell } from './shell.ts'

const KEY = 'zrn-startup-theme'
const isColour = (theme: unknown) => theme === 'dark' || theme === 'light'

export const systemTheme = () => (matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light')

let remembered: string | null = null

/** The colours of the last time, so that the first picture doesn't flash. Nothing else is kept: this storage isn't encrypted. */
export function applyStartupTheme() {
  try {
    remembered = localStorage.getItem(KEY)
  } catch {}
  if (!isColour(remembered)) remembered = null
  document.body.dataset['theme'] ??= remembered ?? systemTheme()
}

export function rememberStartupTheme(theme: Theme) {
  const next = isColour(theme) ? theme : null
  if (next === remembered) return
  remembered = next
  try {
    if (next) localStorage.setItem(KEY, next)
    else localStorage.removeItem(KEY)
  } catch {}
}

/** Shows the open business, or the locked screen. */
export async function showFirstScreen(shell: Shell) {
  const { page } = shell
  try {
    takeBoot(page, await shell.call('boot-state'))
    if (page.boot?.sessionOpen) page.state = await shell.call('public-state')
    shell.render()
  } catch (error) {
    paint(
      document.querySelector('#app'),
      html`<div class="startup-failure card" role="alert"><h1>ZRN Pane</h1><p>${(error as Error).message}</p></div>`,
    )
  }
}
