import { B, card, field, submit, topic } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { Forms, UxContext } from '../context.ts'
import * as trash from '../trash/trash.ts'

/** What the settings of the business say about the counters and about customer documents. */
export function settings(ux: UxContext): Markup {
  const { T, D, state } = ux
  const yearStart = D().company.financialYearStart || `${today().slice(0, 4)}-01-01`
  return html`${card(
    topic(
      T('Dashboard / Home'),
      T('Show KPI summary, select metrics, reorder and pin. Hidden counters can always be restored here.'),
      B('x6-kpi-settings', T('Show KPI summary / configure')),
    ),
  )}${card(
    topic(
      T('Invoices & documents'),
      T('Form sections and customer PDFs have separate settings. Issued documents keep their saved appearance.'),
      html`<div class="row">${B('x6-document-settings', T('Document appearance'))}${
        isAdmin(state) && [B('x6-profile-export', T('Export business setup')), B('x6-profile-import', T('Import business setup'))]
      }${trash.link(ux)}</div>`,
      html`<form data-form="x6-company-fy">
        ${field(T('Financial-year start date'), 'from', { type: 'date', value: yearStart, required: true })}
        ${submit(T('Save financial year'), { class: '' })}
      </form>`,
    ),
  )}`
}

export const forms = {
  async 'x6-company-fy'({ mutate, notify, T }, { from = '' }) {
    await mutate('company-fy', { from })
    notify(T('Preferences saved'))
  },
} satisfies Forms
