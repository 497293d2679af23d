// The chart studio: one question, one chart, drawn again with every change.
import { asides, B, card, field, fold, grid, notice, select, submit } from '../../shared/builders.ts'
import { add, taxPeriod, today } from '../../shared/business-date.ts'
import { type Chart, type ChartData, CHART_RIGHTS, CHARTS, render } from '../../shared/charts.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'
import type { Actions, Forms, FormValues, UxContext } from '../context.ts'
import { fillIn } from '../common/numbers.ts'
import { paint, repaint } from '../common/paint.ts'

const METRICS: Readonly<Record<Chart, Text>> = {
  'monthly-profit': 'Monthly profit',
  revenue: 'Monthly revenue',
  received: 'Received payments ex VAT',
  expenses: 'Business expenses',
  hours: 'Worker hours',
  worker: 'Worker contribution',
  vat: 'VAT to pay / credit',
  profit: 'Profit totals',
  tax: 'Annual tax from records',
  forecast: 'Tax forecast — your scenario',
}
const AS_CARDS = CHARTS.filter(chart => !['profit', 'tax', 'forecast'].includes(chart))
const hasBasis = (type: string | undefined) => ['monthly-profit', 'revenue', 'expenses', 'profit'].includes(type ?? '')
/** They are about a whole tax year. */
const isAnnual = (type: string | undefined) => type === 'tax' || type === 'forecast'
const isOffered = ({ allowed }: UxContext, chart: Chart) => {
  const right = CHART_RIGHTS[chart]
  return !right || allowed(right)
}

const PERIODS = {
  custom: 'Your dates',
  month: 'This month',
  previous: 'Previous month',
  twelve: 'Last 12 months to date',
  calendar: 'This calendar year',
  taxYear: 'UK tax year',
} as const satisfies Record<string, Text>

const periodName = (T: Translate, period: string) => {
  const name = T(PERIODS[period as keyof typeof PERIODS])
  return period === 'taxYear' ? `${name} ${taxPeriod().label}` : name
}

/** The first day of the month so many months back. */
function monthsBack(day: string, months: number): string {
  const month = Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1 - months
  return `${String(Math.floor(month / 12)).padStart(4, '0')}-${String((month % 12) + 1).padStart(2, '0')}-01`
}

function datesOf(period: string): { from: string; to: string } | undefined {
  const day = today()
  if (period === 'month') return { from: monthsBack(day, 0), to: day }
  if (period === 'previous') return { from: monthsBack(day, 1), to: add(monthsBack(day, 0), -1) }
  if (period === 'twelve') return { from: monthsBack(day, 11), to: day }
  if (period === 'calendar') return { from: `${day.slice(0, 4)}-01-01`, to: day }
  return period === 'taxYear' ? taxPeriod(day) : undefined
}

/** What the form holds belongs to one business, until another is opened. */
let choice: { business: string; values: FormValues } = { business: '', values: {} }

function chosen(ux: UxContext): FormValues {
  const { D, state } = ux
  if (choice.business !== state.business.id) choice = { business: state.business.id, values: {} }
  const to = today()
  const first = {
    type: 'monthly-profit',
    layout: 'columns',
    basis: 'invoiced',
    from: monthsBack(to, 11),
    to,
    expectedProfit: '',
  }
  const values: FormValues = { ...first, ...D().preferences.chart, ...choice.values }
  return isOffered(ux, values['type'] as Chart) ? values : { ...values, type: first.type }
}

// ---- The card

export function studio(ux: UxContext): Markup {
  const { T } = ux
  const values = chosen(ux)
  const { type, layout, basis, from, to, expectedProfit, chartPeriod = 'custom' } = values
  const offered = (chart: Chart) => isOffered(ux, chart)
  const cards = AS_CARDS.filter(offered).map(chart =>
    B('x-chart-type', T(METRICS[chart]), { class: 'small', id: chart, 'aria-pressed': String(chart === type) }),
  )
  const periods = Object.keys(PERIODS).map(period => [period, periodName(T, period)] as const)
  const fields = grid(
    select(
      T('Metric'),
      'type',
      CHARTS.filter(offered).map(chart => [chart, T(METRICS[chart])]),
      type,
      { wide: true },
    ),
    select(
      T('Chart appearance'),
      'layout',
      [
        ['columns', T('Columns')],
        ['line', T('Line')],
        ['bars', T('Horizontal bars')],
      ],
      layout,
      { wide: true },
    ),
    html`<div class="wide" data-basis${!hasBasis(type) && html` hidden`}>${select(
      T('Report basis'),
      'basis',
      [
        ['invoiced', T('By invoices')],
        ['received', T('By payments')],
      ],
      basis,
    )}</div>`,
    select(T('Quick period'), 'chartPeriod', periods, chartPeriod, { wide: true }),
    field(T('Start date'), 'from', { type: 'date', value: from, required: true }),
    field(T('End date'), 'to', { type: 'date', value: to, required: true }),
    html`<div class="wide" data-expected${type !== 'forecast' && html` hidden`}>${field(
      T('Expected full-year taxable profit £'),
      'expectedProfit',
      {
        type: 'number',
        value: expectedProfit,
        required: type === 'forecast',
        readonly: type !== 'forecast',
      },
    )}</div>`,
  )
  return card(
    html`<div class="providers">${cards}</div>
      <form class="row" data-form="x-chart">
        ${asides(fold(T('Period and appearance'), fields, { open: type === 'forecast', value: summary(ux, values), 'data-chart-fields': true }))}
        <div class="row push">
          ${submit(T('Show chart & remember my choice'), { class: 'small' })}
          ${B('x-chart-export', T('Save chart PDF'), { class: 'small' })}
          ${B('x-chart-print', T('Print chart'), { class: 'small' })}
        </div>
      </form>
      <div class="stack" id="reportResult" data-keep="reportResult" aria-live="polite"></div>
      <small>${T('Charts use recorded data. Tax is an estimate, not an HMRC submission. Worker contribution excludes shared overhead. Personal tax planning is limited to the supported UK year.')}</small>`,
    { title: T('Choose what you want to see'), eyebrow: T('CHART STUDIO') },
  )
}

/** What the closed fields hold. */
function summary({ T, day }: UxContext, { type, basis, from, to, chartPeriod = 'custom' }: FormValues): string {
  const period = chartPeriod === 'custom' ? `${day(from)} – ${day(to)}` : periodName(T, chartPeriod)
  return hasBasis(type) ? `${period} · ${T(basis === 'received' ? 'By payments' : 'By invoices')}` : period
}

// ---- The chart

const MOST_CHARTS = 30
/** Charts of the present records, by what the form held. */
const known = new Map<string, ChartData>()
/** Only the latest request draws. */
let request = 0
let waiting: ReturnType<typeof setTimeout> | undefined

const place = () => document.querySelector('#reportResult')

async function load(ux: UxContext, values: FormValues): Promise<void> {
  const { T, call } = ux
  const own = ++request
  const area = place()
  if (!area) return
  if (values['type'] === 'forecast' && !values['expectedProfit']) {
    repaint(area, notice(T('Enter the expected taxable profit for the full year to see the forecast.')))
    return
  }
  if (area.childElementCount === 0) paint(area, html`<p class="muted">${T('Building your chart…')}</p>`)
  const isLatest = () => own === request && area.isConnected
  const { chartPeriod: _period, ...asked } = values
  const key = JSON.stringify(asked)
  try {
    const data = known.get(key) ?? (await call('chart-data', asked))
    known.set(key, data)
    const [oldest] = known.keys()
    if (known.size > MOST_CHARTS && oldest !== undefined) known.delete(oldest)
    if (isLatest()) repaint(area, drawing(ux, data, values))
  } catch (failure) {
    if (isLatest()) repaint(area, notice((failure as Error).message, { warm: true }))
  }
}

/** Names of workers and months stay as they are, even where a text is called the same. */
function drawing({ T, locale }: UxContext, data: ChartData, { type = '', layout }: FormValues): Markup {
  const translated = ['vat', 'profit', 'tax', 'forecast'].includes(type)
  const rows = data.rows.map(({ label, value }) => ({ label: translated ? T(label as Text) : label, value }))
  const title = T(data.title as Text)
  const notes = (data.notes ?? [data.note]).map(note => T(note as Text))
  return html`<h3>${title}</h3>${render({ ...data, title, rows }, layout, { locale: locale(), translate: T, metric: type })}<small>${notes.join(' ')}</small>`
}

/** The page was drawn, perhaps with other records. */
export function painted(ux: UxContext) {
  known.clear()
  clearTimeout(waiting)
  if (place()) void load(ux, chosen(ux))
  else request++
}

export function reset() {
  choice = { business: '', values: {} }
  known.clear()
  request++
}

// ---- The form

const valuesOf = (form: HTMLFormElement) => Object.fromEntries(new FormData(form)) as FormValues
const formOf = () => document.querySelector<HTMLFormElement>('[data-form="x-chart"]')

function changed(ux: UxContext, form: HTMLFormElement, name: string) {
  const control = (name: string) => form.elements.namedItem(name) as HTMLInputElement | HTMLSelectElement
  const { value: type } = control('type')
  if (name === 'type') {
    for (const button of document.querySelectorAll<HTMLElement>('[data-action="x-chart-type"]')) {
      button.setAttribute('aria-pressed', String(button.dataset['id'] === type))
    }
    const [basis, expected] = ['[data-basis]', '[data-expected]'].map(part => form.querySelector<HTMLElement>(part))
    if (basis) basis.hidden = !hasBasis(type)
    if (expected) expected.hidden = type !== 'forecast'
    const profit = control('expectedProfit') as HTMLInputElement
    profit.required = type === 'forecast'
    profit.readOnly = type !== 'forecast'
    if (isAnnual(type)) control('chartPeriod').value = 'taxYear'
    const fold = form.querySelector('details')
    if (type === 'forecast' && fold) fold.open = true
  }
  if (name === 'from' || name === 'to') control('chartPeriod').value = 'custom'
  const dates = name === 'chartPeriod' || (name === 'type' && isAnnual(type)) ? datesOf(control('chartPeriod').value) : undefined
  if (dates) for (const end of ['from', 'to'] as const) fillIn(control(end), dates[end])
  const values = valuesOf(form)
  const line = form.querySelector('summary small')
  if (line) line.textContent = summary(ux, values)
  schedule(ux, values)
}

/** Of a burst of changes only the last one is loaded. */
function schedule(ux: UxContext, values: FormValues) {
  choice = { business: ux.state.business.id, values }
  clearTimeout(waiting)
  request++
  waiting = setTimeout(() => void load(ux, values), 70)
}

async function exportChart({ T, call, notify }: UxContext, print: boolean) {
  const form = formOf()
  if (!form?.reportValidity()) return
  const { chartPeriod: _period, ...values } = valuesOf(form)
  if ((await call('chart-export', { ...values, print })) && !print) notify(T('PDF saved'))
}

export const actions = {
  'x-chart-type': {
    atOnce: true,
    do(ux, id) {
      const form = formOf()
      const metric = form?.elements.namedItem('type')
      if (!form || !(metric instanceof HTMLSelectElement)) return
      metric.value = id
      changed(ux, form, 'type')
    },
  },
  'x-chart-export': ux => exportChart(ux, false),
  'x-chart-print': ux => exportChart(ux, true),
} satisfies Actions

export const forms = {
  'x-chart': {
    draft: false,
    async send(ux, values) {
      choice = { business: ux.state.business.id, values }
      if (ux.allowed('settings.manage')) await ux.mutate('chart-preferences', values)
      else await load(ux, values)
    },
    change: (ux, { form, name }) => form && changed(ux, form, name),
  },
} satisfies Forms
