// Charts and reports: the profit first, then any question as a chart, then the totals of all time.
import { deedOf } from '../../shared/activity-words.ts'
import { B, card, choices, fold, folds, M, notice, statCards, sums, timeline } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { isIssuedInvoice, totals } from '../../shared/finance.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import { ALL_FIGURES } from '../../shared/rights.ts'
import type { DashboardOverview } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Fields, Pages, UxContext } from '../context.ts'
import { paint } from '../common/paint.ts'
import { comparison } from '../scripts/modes-counters-documents.ts'
import * as studio from './studio.ts'

// ---- The profit of a period

const PERIODS = { month: 'This month', year: 'This year', all: 'All time' } as const satisfies Record<string, Text>
type Period = keyof typeof PERIODS

let period: Period = 'month'

const overviewOf = ({ state }: UxContext) => state.overview as Partial<DashboardOverview>

function dashboard(ux: UxContext): Markup {
  const { T, allowed } = ux
  const { basis } = overviewOf(ux)
  const chosen = choices(
    Object.entries(PERIODS).map(([value, label]) => [value, T(label)]),
    period,
  )
  const by = (value: string, label: Text) => B('x-profit-basis', T(label), { id: value, 'aria-pressed': String(value === basis) })
  const bases = allowed('settings.manage')
    ? html`<div class="segments" role="group" aria-label="${T('Report basis')}">${by('invoiced', 'By invoices')}${by('received', 'By payments')}</div>`
    : html`<small>${T(basis === 'received' ? 'By payments' : 'By invoices')}</small>`
  return html`${ux.head(T('Business income and expenses'), html`<span id="profitDates">${datesOf(ux)}</span>`, [
    html`<select name="profitPeriod" aria-label="${T('Period')}">${chosen}</select>`,
    bases,
  ])}<div class="stack" id="profitValues">${values(ux)}</div>`
}

function figuresOf(ux: UxContext) {
  const overview = overviewOf(ux)
  return overview[period] ?? overview.month
}

function datesOf(ux: UxContext): string {
  const figures = figuresOf(ux)
  return figures ? `${ux.day(figures.from)} – ${ux.day(figures.to)}` : ''
}

function values(ux: UxContext): Content {
  const { T, day, D, allowed } = ux
  const figures = figuresOf(ux)
  if (!figures) return false
  const {
    historicalFrom,
    historicalTo,
    historicalInvoiceGrossPence: invoiced = 0,
    historicalPaymentsPence: paid = 0,
    historicalOverlapPaymentsPence: overlap = 0,
    unsupported,
  } = figures
  const taxable =
    'Your taxable profit can differ: it also deducts mileage and working from home, and of your expenses only those marked “{treatment}”.'
  return [
    statCards(
      [
        [T('Revenue ex VAT'), M(figures.revenue)],
        [T('Expenses'), M(figures.expenses)],
        [T('Payroll cost'), M(figures.labour)],
        [T('Profit before tax'), M(figures.profit)],
      ],
      { sum: true },
    ),
    D().tax.businessType === 'sole' &&
      allowed('tax.view') &&
      html`<small>${T(taxable, { treatment: T('Allowable business expense') })}</small>`,
    unsupported && notice(T('Sole trader figures cover the supported dates shown above.'), { warm: true }),
    (invoiced !== 0 || paid !== 0 || overlap !== 0) &&
      card([
        html`<small>${T('Old invoices are shown separately from profit.')}${historicalFrom && ` ${day(historicalFrom)} – ${day(historicalTo)}`}</small>`,
        sums([
          [T('Total for old invoices'), M(invoiced)],
          [T('Payments recorded on old invoices'), M(paid)],
          ...(overlap === 0 ? [] : [[T('Payments on imported copies to review'), M(overlap)] as const]),
        ]),
      ]),
  ]
}

// ---- All time

function allTime({ T, D, allowed }: UxContext): Markup {
  const { documents, expenses } = D()
  const { net, vat, paid, balance } = totals(documents, today())
  return card(
    html`<p>${T('All-time totals. Drafts and quotations are excluded.')}</p>
      ${statCards([
        [T('Invoiced, excluding VAT'), M(net)],
        [T('VAT invoiced'), M(vat)],
        [T('Payments recorded'), M(paid)],
        [T('Balance due'), M(balance)],
        [T('Expenses entered'), M(sum(expenses, ({ amount }) => amount))],
        [T('Issued invoices'), documents.filter(isIssuedInvoice).length],
      ])}
      <small>${T('These totals are not profit, a tax return, or an MTD submission. Payments are recorded manually; no bank account is connected.')}</small>`,
    {
      title: T('Clear numbers for your records'),
      buttons: ALL_FIGURES.every(allowed) && B('csv', T('Export invoices CSV'), { class: 'small', icon: 'download' }),
    },
  )
}

function activity({ T, dayAndTime, D }: UxContext): Markup {
  const latest = D().activity.slice(0, 30)
  return latest.length === 0
    ? html`<p class="muted">${T('No activity yet')}</p>`
    : timeline(latest.map(({ at, action }) => [dayAndTime(at), deedOf(T, action)]))
}

const page = (ux: UxContext): Markup =>
  html`${dashboard(ux)}${studio.studio(ux)}${allTime(ux)}${folds(
    fold(ux.T('Recent activity'), activity(ux)),
    fold(ux.T('Compare business periods'), comparison.graph(ux)),
  )}`

export const pages = { reports: { label: 'Charts & reports', right: 'reports.view', draw: page } } satisfies Pages

export const actions = {
  ...studio.actions,
  'x-profit-basis': ({ mutate }, basis) => mutate('profit-basis', { basis }),
  async csv({ call, notify, T }) {
    if (await call('invoice-csv-export', {})) notify(T('CSV exported'))
  },
} satisfies Actions

export const { forms, painted } = studio

export const change = {
  profitPeriod(ux, { value }) {
    if (!Object.hasOwn(PERIODS, value)) return
    period = value as Period
    paint(document.querySelector('#profitValues'), html`${values(ux)}`)
    paint(document.querySelector('#profitDates'), html`${datesOf(ux)}`)
  },
} satisfies Fields

export function reset() {
  period = 'month'
  studio.reset()
}
