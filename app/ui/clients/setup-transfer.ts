// Settings and clients taken from one business to another.
import { actions as buttons, B, check, notice, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { BusinessType } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { SETUP_CATEGORIES, type SetupCategory, type SetupSummary } from '../../shared/setup-transfer.ts'
import type { Text } from '../../shared/texts/index.ts'
import { businessType } from '../common/is-sole.ts'
import { servicesToRaise } from '../common/vat-method.ts'
import type { Actions, Dialogs, Forms, Modal, UxContext } from '../context.ts'

const CATEGORIES = {
  company: 'Company details and document style',
  preferences: 'Workspace appearance',
  services: 'Saved services',
  clients: 'Clients',
} as const satisfies Record<SetupCategory, Text>

function exportSetup({ T, D, filteredClients }: UxContext): Markup {
  return html`<form data-form="x6-profile-export">
    ${notice(T('The file contains your business settings, but no invoices or payments. Client contacts are left out unless you add them.'))}
    ${select(
      T('Client contacts'),
      'scope',
      [
        ['none', T('Do not include clients')],
        ['filtered', T('Include current filtered clients')],
        ['all', T('Include all clients')],
      ],
      'none',
      { hint: `${T('Current filtered clients')}: ${filteredClients().length} · ${T('All clients')}: ${D().clients.length}` },
    )}
    ${check(T('I approve this unencrypted export.'), 'confirm', { required: true })}
    ${buttons(submit(T('Verify password and export')), B('close', T('Cancel')))}
  </form>`
}

const TYPES = { limited: 'Limited company', sole: 'Sole trader / self-employed' } as const satisfies Record<BusinessType, Text>
const vatStatus = (registered: boolean): Text => (registered ? 'VAT registered' : 'Not VAT registered')

/** Whoever only wants the look of the old business would otherwise change what the new one is, and bill without VAT. */
function legalChanges(ux: UxContext, summary: SetupSummary): Markup | false {
  const { T, D } = ux
  const changes: readonly (readonly [from: Text, to: Text])[] = [
    [TYPES[businessType(ux)], TYPES[summary.businessType]],
    [vatStatus(D().company.vatRegistered), vatStatus(summary.vatRegistered)],
  ]
  const told = changes.filter(([from, to]) => from !== to).map(([from, to]) => `${T(from)} → ${T(to)}`)
  const raised = summary.vatRegistered && servicesToRaise(ux)
  return told.length > 0 && notice(html`${T(CATEGORIES.company)}: ${told.join(' · ')}${raised && html`<br>${raised}`}`, { warm: true })
}

function importSetup(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const summary = modal['summary'] as SetupSummary
  const { company, clients, services, conflicts: matching } = summary
  return html`<form data-form="x6-profile-apply">
    ${notice(T('Transfer selected setup only. Issued invoices, payments, counters and history stay unchanged. This is separate from restoring a backup.'))}
    <p><strong>${company}</strong><br><small>${T('{clients} clients · {services} services · {matching} matching clients', { clients, services, matching })}</small></p>
    <div class="stack">${SETUP_CATEGORIES.map(category => check(T(CATEGORIES[category]), category))}</div>
    ${legalChanges(ux, summary)}
    ${select(
      T('Matching clients'),
      'duplicates',
      [
        ['skip', T('Skip')],
        ['update', T('Update contact details')],
      ],
      'skip',
    )}
    ${check(T('I reviewed changes to matching clients’ contact details (when Update is selected)'), 'confirmUpdates')}
    ${check(T('I reviewed the categories and replacement of selected settings'), 'confirm')}
    ${buttons(submit(T('Import selected setup')), B('close', T('Cancel')))}
  </form>`
}

function exportClients({ T }: UxContext): Markup {
  return html`<form data-form="x6-client-export">
    ${notice(T('CSV files are not encrypted. Store and share them securely. Internal notes are excluded by default.'))}
    ${select(
      T('Scope'),
      'scope',
      [
        ['all', T('All clients')],
        ['filtered', T('Current filter')],
      ],
      'filtered',
    )}
    ${check(T('Include private notes'), 'notes')}
    ${check(T('Confirm sensitive client export'), 'confirm')}
    ${buttons(submit(T('Export CSV')), B('close', T('Cancel')))}
  </form>`
}

const shown = ({ filteredClients }: UxContext) => filteredClients().map(({ id }) => id)

export const actions = {
  'x6-profile-export': { atOnce: true, do: ({ open }) => open({ type: 'x6-profile-export' }) },
  async 'x6-profile-import'({ call, open }) {
    const summary = await call('setup-open')
    if (summary) open({ type: 'x6-profile-import', summary })
  },
  'x6-client-export': { atOnce: true, do: ({ open }) => open({ type: 'x6-client-export' }) },
} satisfies Actions

export const dialogs = {
  'x6-profile-export': { title: 'Export business setup', draw: exportSetup },
  'x6-profile-import': { title: 'Import business setup', draw: importSetup },
  'x6-client-export': { title: 'Export clients', draw: exportClients },
} satisfies Dialogs

export const forms = {
  'x6-profile-export': {
    draft: false,
    async send(ux, { scope, confirm }) {
      const chosen = { clients: scope !== 'none', ...(scope === 'filtered' && { ids: shown(ux) }) }
      await ux.call('setup-export', { confirm: confirm === 'on', ...chosen })
      ux.close()
    },
  },
  'x6-profile-apply': {
    draft: false,
    async send({ call, receive, close }, values) {
      // What is missing is said before the password is asked for.
      const categories = SETUP_CATEGORIES.filter(category => values[category])
      if (!values['confirm'] || categories.length === 0) throw refusal('Confirm the selected categories.')
      const duplicates = values['duplicates'] === 'update' ? 'update' : 'skip'
      const confirmUpdates = values['confirmUpdates'] === 'on'
      if (categories.includes('clients') && duplicates === 'update' && !confirmUpdates) {
        throw refusal('Review and confirm changes to matching clients.')
      }
      const { state } = await call('setup-apply', { categories, duplicates, confirmUpdates, confirm: true })
      close()
      receive(state)
    },
  },
  'x6-client-export': {
    draft: false,
    async send(ux, { scope, notes, confirm }) {
      if (!confirm) throw refusal('Confirm client export.')
      await ux.call('clients-export', {
        confirm: true,
        notes: notes === 'on',
        ...(scope === 'filtered' && { ids: shown(ux) }),
      })
      ux.close()
    },
  },
} satisfies Forms
