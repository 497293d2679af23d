// What the accountant gets: one readable archive of a period.
import { card, check, field, grid, notice, select, submit } from '../../shared/builders.ts'
import { taxPeriod, today, yearStart } from '../../shared/business-date.ts'
import { KNOWN } from '../../shared/tax-year.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { isAdmin } from '../common/is-admin.ts'
import { isSole } from '../common/is-sole.ts'
import type { Forms, Pages, UxContext } from '../context.ts'

/** Who may not export is told before they type their password for it. */
function exportButton({ T, state }: UxContext): Markup {
  const disabled = !isAdmin(state)
  const why = T('Permission denied: only Owner/Admin may perform this sensitive operation.')
  return html`<div class="row">${submit(T('Export accountant pack'), { disabled })}${disabled && html`<small>${why}</small>`}</div>`
}

function page(ux: UxContext): Markup {
  const { T, D, head } = ux
  const { sole, company } = D()
  // A sole trader's pack holds whole tax years, and so ends with the last known one.
  const to = isSole(ux) && today() > KNOWN.to ? KNOWN.to : today()
  const from = isSole(ux) ? taxPeriod(to).from : yearStart(company.financialYearStart || '2000-01-01')
  return html`${head(T('For accountant'), T('A complete export for the chosen period, with a VAT working paper. No tax filing is performed.'))}
    ${card(html`<form data-form="x-accountant">
      ${grid(
        field(T('Period start'), 'from', { type: 'date', value: from, required: true }),
        field(T('Period end'), 'to', { type: 'date', value: to, required: true }),
        select(
          T('Report basis'),
          'basis',
          [
            ['invoiced', T('Invoiced · invoice dates')],
            ['received', T('Received · payment dates')],
          ],
          isSole(ux) && sole.basis === 'cash' ? 'received' : 'invoiced',
          { wide: true },
        ),
      )}
      <small>${T('The pack includes exact-pence controls for this period. VAT keeps its own selected method. Forecasts and deleted invoices are excluded.')}</small>
      ${check(T('Include private invoice worker allocation and sole-trader UTR'), 'includePrivate')}
      ${check(T('Include full forensic audit · private snapshots and attachments may make this export large'), 'rawAudit')}
      ${check(T('Include original receipt images and PDFs'), 'receipts', { hint: T('Uses document date; upload date is used when it is blank.') })}
      ${check(T('I understand this export is unencrypted and contains business and worker data.'), 'understood', { required: true })}
      ${exportButton(ux)}
    </form>`)}
    ${notice(T('Includes invoices, item lines, received payments, expenses, worker hours and payments, and the VAT working paper. Unknown VAT boxes remain blank for the accountant to complete. CT600, PAYE/RTI, MTD connection and HMRC submission are not implemented.'))}`
}

export const pages = { accountant: { label: 'For accountant', right: 'accountant.export', draw: page } } satisfies Pages

export const forms = {
  'x-accountant': {
    draft: false,
    async send({ call, notify, T }, { from, to, basis, ...ticked }) {
      const [includePrivate, rawAudit, receipts] = ['includePrivate', 'rawAudit', 'receipts'].map(name => name in ticked)
      if (await call('accountant-pack-export', { from, to, basis, includePrivate, rawAudit, receipts })) notify(T('Accountant pack saved'))
    },
  },
} satisfies Forms
