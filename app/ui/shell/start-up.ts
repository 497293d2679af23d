import { html } from '../../shared/markup.ts'
import type { Theme } from '../../shared/records.ts'
import type { PublicState } from '../../shared/state.ts'
import { paint } from '../common/paint.ts'
import { systemTheme } from '../appearance/appearance.ts'
import { unfinishedDeletion } from './login/locked-screen.ts'
import { standAgain } from './renewal.ts'
import { takeBoot, takeState, type Shell } from './shell.ts'

const KEY = 'zrn-startup-theme'
const isKnown = (theme: unknown) => theme === 'dark' || theme === 'light' || theme === 'auto'

let remembered: string | null = null

/** The colours of the last time, so that the first picture doesn't flash. Nothing else is kept: this storage isn't encrypted. */
export function applyStartupTheme() {
  try {
    remembered = localStorage.getItem(KEY)
  } catch {}
  if (!isKnown(remembered)) remembered = null
  // New businesses are dark, so the way to the first one is too.
  document.body.dataset['theme'] ??= remembered === 'auto' ? systemTheme() : (remembered ?? 'dark')
}

export function rememberStartupTheme(theme: Theme) {
  const next = isKnown(theme) ? theme : null
  if (next === remembered) return
  remembered = next
  try {
    if (next) localStorage.setItem(KEY, next)
    else localStorage.removeItem(KEY)
  } catch {}
}

interface Occasion {
  /** The business that was just locked. If it has a local login, its password form is shown again. */
  left?: PublicState | null
  /** A workspace was opened that this page didn't ask for. */
  opened?: boolean
}

/** Reads how things stand and shows the open business or the locked screen. Without an answer there is nothing to show but why. */
export async function showScreen(shell: Shell, { left, opened = false }: Occasion = {}) {
  const { page } = shell
  try {
    const boot = await shell.call('boot-state')
    // A failure is looked up there in English too.
    if (boot.locale !== 'en' || boot.metadataError) await import('../texts/translations.ts')
    const state = boot.sessionOpen ? await shell.call('public-state') : null
    if (opened ? !state : page.state) return
    // Whatever dialog stands there belongs to the screen before.
    if (opened) shell.clearLockedWorkspace()
    const before = page.boot ? undefined : boot.page
    takeBoot(page, boot)
    if (state) takeState(shell, state)
    else if (before) standAgain(page, before)
    else page.localLogin = left?.authMode === 'local' && boot.authMode === 'local' && left.business.id === boot.activeBusinessId
    shell.render()
  } catch (error) {
    const isDeleting = (error as { code?: string }).code === 'INSTALLER_ERASURE_PENDING'
    const box = isDeleting
      ? unfinishedDeletion(shell)
      : html`<div class="startup-failure card" role="alert"><h1>ZRN Pane</h1><p>${shell.inWords(error)}</p></div>`
    if (!page.state) paint(document.querySelector('#app'), box)
  }
}
