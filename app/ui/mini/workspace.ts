// The frame of the small edition: three pages, the way out, and the two papers that nobody should have to look for.
import { B, icon, pageHead } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import { legal } from '../scripts/email-updates-legal.ts'
import { mainViews } from '../shell/navigation.ts'
import { recoveryNotice } from '../shell/frame.ts'
import { mayReplaceRecords } from '../settings/security.ts'
import type { Shell } from '../shell/shell.ts'

function sidebar(shell: Shell): Markup {
  const { T, page, registry } = shell
  const entry = (content: string, sign: Parameters<typeof icon>[0], marks: Parameters<typeof attributes>[0]) =>
    html`<button type="button" class="nav"${attributes(marks)}>${icon(sign)}${content}</button>`
  return html`<aside class="sidebar" id="workspaceNav117" aria-label="${T('Main navigation')}">
    ${B('nav117-close', `${T('Close menu')} ×`, { class: 'small' })}
    <a class="skip-main" href="#workspaceMain">${T('Skip to main content')}</a>
    <div class="brand"><img src="brand-icon.png" alt="" width="37" height="37">ZRN Pane MINI</div>
    <nav class="navgroup">${mainViews(shell).map(view => {
      const { label = 'Invoices' } = registry.page(view)?.entry ?? {}
      return entry(T(label), view, { 'data-action': 'nav', 'data-view': view, 'aria-current': page.view === view && 'page' })
    })}</nav>
    <div class="utility">
      ${mayReplaceRecords(shell) && entry(T('Recovery key'), 'access', { 'data-action': 'x-recovery-export' })}
      ${entry(T('Product terms'), 'privacy', { 'data-action': 'x5-legal' })}
    </div>
    <div class="leaving">${B('lock', T('Lock'), { class: 'small' })}${B('x-quit', T('Exit'), { class: 'small' })}</div>
  </aside>`
}

export function workspace(shell: Shell): Markup {
  const { T, D, page, registry, ux } = shell
  const { entry, context } = (mainViews(shell).length > 0 && registry.page(page.view)) || {}
  return html`<div class="shell mini-workspace">
    ${sidebar(shell)}
    <div class="workspace-content">
      <header class="workspace-header" data-header-pinned="true"><div class="topbar"><div class="row">
        ${B('nav117-toggle', T('Menu'), { class: 'small', icon: 'menu', 'aria-controls': 'workspaceNav117', 'aria-expanded': 'false' })}
        <b>${D().company.name || page.state?.business.label}</b>
      </div></div></header>
      <main class="content" id="workspaceMain" tabindex="-1">
        ${recoveryNotice(shell)}${legal.notice(ux())}
        ${entry && context ? entry.draw(context()) : pageHead(T('No records available'), '')}
      </main>
    </div>
    <button type="button" class="nav117-backdrop" data-action="nav117-close" aria-hidden="true" tabindex="-1"></button>
  </div>`
}
