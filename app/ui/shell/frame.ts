// The frame around a page: sidebar, top bar, footer.
import { B, dot, icon, notice, pill } from '../../shared/builders.ts'
import { attributes, html, type Markup, nothing } from '../../shared/markup.ts'
import { mode, modes } from '../../shared/presentation.ts'
import type { View } from '../context.ts'
import * as contacts from '../help/contacts.ts'
import { counters } from '../scripts/modes-counters-documents.ts'
import { workspaceHeader } from '../appearance/appearance.ts'
import { onlyIf } from '../common/only-if.ts'
import { workersShown } from '../common/workers-shown.ts'
import { connectionSwitch } from './connection.ts'
import { identityLabel } from './identity-label.ts'
import { mainViews, utilityViews } from './navigation.ts'
import type { Shell } from './shell.ts'

const MODE_LABELS = { simple: 'Simple', full: 'Full', custom: 'Custom' } as const

function entry({ T, page, registry }: Shell, view: View, short = false) {
  const { entry } = registry.page(view) ?? {}
  if (!entry) return nothing
  const label = T(entry.label)
  const shown = short && entry.short ? T(entry.short) : label
  const marks = { 'data-action': 'nav', 'data-view': view, 'aria-current': page.view === view && 'page', title: shown !== label && label }
  return html`<button type="button" class="nav"${attributes(marks)}>${icon(view)}${shown}</button>`
}

function sidebar(shell: Shell): Markup {
  const { T, page, registry } = shell
  const utilities = utilityViews(shell).map(view => entry(shell, view, true))
  // Others find it in the settings.
  if (!shell.allowed('settings.manage') && page.state?.authMode !== 'google')
    utilities.unshift(html`<button type="button" class="nav" data-action="x-password">${icon('access')}${T('Change password')}</button>`)
  const aboutPage = { 'data-view': 'about', 'aria-label': T('About ZRN Pane'), title: T('About ZRN Pane') } as const
  return html`<aside class="sidebar" id="workspaceNav117" aria-label="${T('Main navigation')}">
    ${B('nav117-close', `${T('Close menu')} ×`, { class: 'small' })}
    <a class="skip-main" href="#workspaceMain">${T('Skip to main content')}</a>
    <div class="brand"><img src="brand-icon.png" alt="" width="37" height="37"><div>ZRN Pane.<small>${T('Invoices and accounts')}</small></div></div>
    <nav class="navgroup">${mainViews(shell).map(view => entry(shell, view))}</nav>
    <nav class="utility" aria-label="${T('Settings and help')}">${registry.screens.map(({ module, context }) => module.menu?.(context()))}${utilities}</nav>
    <div class="leaving">
      ${B('lock', T('Switch user / Lock'), { class: 'small' })}${B('x-quit', T('Exit'), { class: 'small' })}
      ${B('nav', '', { class: 'small', icon: 'about', 'aria-current': page.view === 'about' && 'page', ...aboutPage })}
    </div>
  </aside>`
}

/** What somebody has to know of where the records are, and whether they are safe there. */
const urgent = ({ T, page: { state } }: Shell) =>
  state?.workspace.mode === 'usb'
    ? dot(T('USB workspace · Exit before unplugging'), 'amber')
    : state?.storageSafety.backup?.errors.length
      ? // There stands which copy failed, and why.
        B('nav', dot(T('Saved locally · backup needs review'), 'amber'), {
          class: 'small plain',
          'data-view': 'settings',
          'data-tab': 'security',
        })
      : undefined

function topBar(shell: Shell): Markup {
  const { T, D, page, allowed, businessSelect, registry } = shell
  const { clients, workers, preferences } = D()
  const { name = '', role = '' } = page.state?.currentUser ?? {}
  const current = mode(D())
  const own = registry.screens.map(({ module, context }) => module.topBar?.(context()) ?? {})
  const warning = urgent(shell)
  const modeButton = (choice: (typeof modes)[number]) =>
    html`<button type="button"${attributes({
      'data-action': 'mode',
      'data-mode': choice,
      'aria-pressed': String(choice === current),
      ...onlyIf(allowed('settings.manage'), T),
    })}>${T(MODE_LABELS[choice])}</button>`
  return html`<div class="topbar">
    <div class="row">
      ${B('nav117-toggle', T('Menu'), { class: 'small', icon: 'menu', 'aria-controls': 'workspaceNav117', 'aria-expanded': 'false' })}
      ${businessSelect()}
      ${pill([name !== role && [identityLabel(shell, name, 'name'), ' · '], identityLabel(shell, role, 'role')])}
      ${warning && html`<span role="status">${warning}</span>`}
      ${preferences.background && pill(T('Background mode · use Exit to quit'), 'blue')}
      ${own.map(({ start }) => start)}
      <div class="facts">
        ${allowed('clients.view') && html`<span>${T('Clients')}: ${clients.length}</span>`}
        ${registry.exists('workers') && workersShown(shell) && html`<span>${T('Workers')}: ${workers.length}</span>`}
        ${!warning && html`<span class="muted" role="status">${T('Saved locally')}</span>`}
      </div>
    </div>
    <div class="row">
      ${own.map(({ end }) => end)}${connectionSwitch(shell)}<div class="modepick">${modes.map(modeButton)}</div>
    </div>
  </div>`
}

export const recoveryNotice = ({ T, page }: Shell) =>
  page.state?.recoveryPending &&
  notice(
    [
      T('Save your recovery key before entering real data.'),
      html`<small>${T(
        page.state.authMode === 'google'
          ? 'The spare key, for the day you can’t get in with Google. Keep it on paper or on a USB stick, away from this computer.'
          : 'The spare key, for the day you forget the password. Keep it on paper or on a USB stick, away from this computer.',
      )}</small>`,
    ],
    { warm: true, buttons: B('x-recovery-export', T('Save recovery key'), { class: 'small' }) },
  )

/** Whose workspace is drawn, in which language. Another one is drawn from scratch. */
export const workspaceIdentity = ({ page: { state, boot } }: Shell) =>
  state ? [state.business.id, state.currentUser.id, state.currentUser.role, boot?.locale].join('|') : ''

export function workspace(shell: Shell): Markup {
  const { T, page, D, ux, registry } = shell
  const { entry, context } = registry.page(page.view) ?? {}
  return html`<div class="shell" data-help-scope="${workspaceIdentity(shell)}" data-workspace-mode="${mode(D())}">
    ${sidebar(shell)}
    <div class="workspace-content">
      ${workspaceHeader(topBar(shell), counters.strip(ux()), D().preferences)}
      <main class="content" id="workspaceMain" tabindex="-1"${attributes({ 'aria-label': entry && T(entry.label) })}>${recoveryNotice(shell)}${registry.screens.map(({ module, context }) => module.notice?.(context()))}${entry && context && entry.draw(context())}</main>
      <footer class="app-clock has-product-contacts"><span><span id="liveClock"></span> · Europe/London${registry.screens.map(({ module, context }) => module.footer?.(context()))}</span>${contacts.render({ lang: page.lang, offline: D().preferences.offline })}</footer>
    </div>
    <button type="button" class="nav117-backdrop" data-action="nav117-close" aria-hidden="true" tabindex="-1"></button>
  </div>`
}
