// The strip "Business totals": figures of a period, above every page.
import { B, M, choices, select } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { type Content, html, type Markup, nothing, source } from '../../shared/markup.ts'
import { mode } from '../../shared/presentation.ts'
import type { Figure } from '../../shared/records.ts'
import { FIGURES } from '../../shared/records/preferences.ts'
import type { Permission } from '../../shared/rights.ts'
import type { MetricSummary, PublicState, VisibleRecords } from '../../shared/state.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'
import type { Field, Fields, UxContext } from '../context.ts'
import { paint } from '../common/paint.ts'

export const LABELS: Readonly<Record<Figure, Text>> = {
  count: 'Invoices issued',
  invoiced: 'Invoiced · gross',
  received: 'Received · gross',
  outstanding: 'Outstanding at period end',
  overdue: 'Overdue at period end',
  average: 'Average invoice',
  credits: 'Credit impact',
  clients: 'Clients',
  workers: 'Workers',
  expenses: 'Expenses · gross',
  jobs: 'Jobs',
  quotes: 'Quotes',
  vat: 'Invoice VAT · sales',
  expenseVat: 'VAT in recorded expenses',
  payroll: 'Payroll cost',
}

const COUNTS: ReadonlySet<Figure> = new Set(['count', 'clients', 'workers', 'jobs', 'quotes'])
const RIGHTS: { readonly [F in Figure]?: Permission } = { expenseVat: 'expenses.view', payroll: 'workers.view' }
const PERIODS: readonly (readonly [preset: string, label: Text])[] = [
  ['month', 'This month'],
  ['quarter', 'This quarter'],
  ['year', 'This year'],
  ['financial', 'Financial year'],
  ['all', 'All time'],
]

/** The figures that a user may see, in their first order. */
export const offered = ({ allowed }: UxContext): Figure[] => FIGURES.filter(figure => !RIGHTS[figure] || allowed(RIGHTS[figure]))

/** The counters that a business shows, in its order. */
export const chosen = (records: VisibleRecords): Figure[] =>
  records.preferences.kpi?.metrics ?? [
    ...(mode(records) === 'simple' ? [] : (['clients', 'workers'] as const)),
    ...(['count', 'invoiced', 'received', 'outstanding'] as const),
  ]

/** The period chosen in the strip holds for this user and business, until the page is loaded again. */
let choice: { scope: string; period?: string } = { scope: '' }

function period({ currentAccessScope, D }: UxContext) {
  const scope = currentAccessScope()
  if (scope !== choice.scope) choice = { scope }
  return choice.period ?? D().preferences.kpi?.preset ?? 'month'
}

export function strip(ux: UxContext): Markup {
  const { T, D, allowed, state } = ux
  if (state.businessLifecycle.archived || !allowed('reports.view') || !allowed('invoices.view')) return nothing
  const { kpi } = D().preferences
  const periods = choices(
    PERIODS.map(([preset, label]) => [preset, T(label)]),
    period(ux),
  )
  return html`<section class="kpi-strip${kpi?.pinned === true && ' pinned'}" aria-label="${T('Business totals')}"${kpi?.visible === false && html` hidden`}>
    ${B('kpi117-toggle', T('Business totals'), { class: 'small plain', icon: 'down', 'aria-expanded': 'false' })}
    <div class="row"><small>${T('Business totals')}</small><select name="kpiPeriod" aria-label="${T('Period')}">${periods}</select></div>
    <div id="kpiValues"></div>
    ${allowed('settings.manage') && B('x6-kpi-settings', T('Choose counters'), { class: 'small plain push' })}
  </section>`
}

interface Chip {
  label: string
  value: string | number
  note?: string | false | undefined
}

/** Invoices from before the program was used count here, though they are no part of its own figures. */
export function chips(figure: Figure, figures: MetricSummary, T: Translate): Chip[] {
  const { hasHistoricalInvoices: old, historicalInvoiceGrossPence, historicalPaymentsPence, historicalOutstandingPence } = figures
  const amount = figures[figure] ?? 0
  const label = T(LABELS[figure])
  if (COUNTS.has(figure)) {
    const note =
      figure === 'jobs' &&
      T(
        'Jobs use planned start. Older records use their saved date, planned date or creation date. Undated jobs are excluded; each job is counted once.',
      )
    return [{ label, value: amount, note }]
  }
  if (!old) return [{ label, value: M(amount) }]
  const { unknownHistoricalBalances: unknown } = figures
  switch (figure) {
    case 'invoiced':
      return [
        { label: T('Total invoiced · gross'), value: M(amount + historicalInvoiceGrossPence) },
        { label: T('Imported invoices'), value: M(historicalInvoiceGrossPence) },
      ]
    case 'received':
      return [{ label, value: M(amount + historicalPaymentsPence) }]
    case 'outstanding':
      return [
        {
          label,
          value: M(amount + historicalOutstandingPence),
          note: unknown > 0 && `${T('Old invoices with unknown payment status')} · ${unknown}`,
        },
      ]
    case 'vat':
      return [{ label, value: M(amount), note: T('VAT on imported invoices is excluded.') }]
    default:
      return [{ label, value: M(amount) }]
  }
}

/** The notes stand below all counters: beside them they would tear the line apart. */
const drawing = (all: readonly Chip[]): Content => [
  all.map(({ label, value }) => html`<span class="kpi">${label}<b>${value}</b></span>`),
  all.map(({ note }) => note && html`<small>${note}</small>`),
]

let newest: symbol | undefined
/** The figures that came last, and for which records. */
let known: { state: PublicState; basis: string; current: MetricSummary } | undefined

export const reset = () => {
  known = undefined
}

const drawn = new WeakMap<Element, string>()

/** Fills the strip, by the saved settings or by others that are being tried. */
export async function showCounters(ux: UxContext, kpi = ux.D().preferences.kpi): Promise<void> {
  const place = document.querySelector<HTMLElement>('.kpi-strip')
  if (!place) return
  place.hidden = kpi?.visible === false
  place.classList.toggle('pinned', kpi?.pinned === true)
  const scope = ux.currentAccessScope()
  const records = { ...ux.D(), preferences: { ...ux.D().preferences, ...(kpi && { kpi }) } }
  try {
    await counters(ux, records)
  } catch (error) {
    if (ux.currentAccessScope() === scope) ux.notify((error as Error).message)
  }
}

/** Loads the figures into the strip. Of several requests under way only the newest counts, and only for the period then shown. */
async function counters({ T, state, allowed, call }: UxContext, records: VisibleRecords): Promise<void> {
  const box = document.querySelector('#kpiValues')
  const field = document.querySelector<HTMLSelectElement>('.kpi-strip [name="kpiPeriod"]')
  if (!box || !field) return
  const preset = field.value
  // Another page shows the same figures: they are asked for again once the records or the day have changed.
  const basis = [preset, today()].join()
  if (known?.state !== state || known.basis !== basis) {
    const request = Symbol('request')
    newest = request
    const { current } = await call('business-figures', { preset })
    if (!box.isConnected || newest !== request || field.value !== preset) return
    known = { state, basis, current }
  }
  const { current } = known
  const shown = chosen(records).filter(figure => {
    const right = RIGHTS[figure]
    return !right || (allowed(right) && Number.isFinite(current[figure]))
  })
  const next = html`${drawing(shown.flatMap(figure => chips(figure, current, T)))}`
  if (drawn.get(box) === source(next)) return
  drawn.set(box, source(next))
  paint(box, next)
}

/** Another period was chosen in the strip. */
function choosePeriod(ux: UxContext, { value }: Field) {
  period(ux)
  choice.period = value
  // What is shown stays, should the figures not come.
  counters(ux, ux.D()).catch(() => {})
}

export const change = { kpiPeriod: choosePeriod } satisfies Fields

export const presetField = ({ T, D }: UxContext) =>
  select(
    T('Default period'),
    'preset',
    [
      ['month', T('Month')],
      ['quarter', T('Quarter')],
      ['year', T('Year')],
      ['financial', T('Financial year')],
      ['all', T('All time')],
    ],
    D().preferences.kpi?.preset ?? 'month',
  )
