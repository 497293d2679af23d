import { B, card, field, submit, topic } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { UxContext } from '../context.ts'
import { DIALOG } from './document-style.ts'

/** What the settings of the business say about the counters and about customer documents. */
export function settings({ T, D }: UxContext): Markup {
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
      B(DIALOG, T('Document appearance')),
      html`<form data-form="x6-company-fy">
        ${field(T('Financial-year start date'), 'from', { type: 'date', value: yearStart, required: true })}
        ${submit(T('Save financial year'), { class: '' })}
      </form>`,
    ),
  )}`
}
