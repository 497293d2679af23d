// One figure of the business in a period, beside the period before it.
import { B, field, grid, M, select, submit, sums } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { PeriodComparison } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Field, Forms, FormValues, UxContext } from '../context.ts'
import { paint } from '../common/paint.ts'
import { LABELS } from '../figures/counters.ts'

const METRICS = ['count', 'invoiced', 'received', 'outstanding', 'overdue', 'average', 'credits', 'jobs', 'quotes', 'vat'] as const
type Metric = (typeof METRICS)[number]
const isCount = (metric: Metric) => metric === 'count' || metric === 'jobs' || metric === 'quotes'

const JOBS: Text =
  'Jobs use planned start. Older records use their saved date, planned date or creation date. Undated jobs are excluded; each job is counted once.'

/** The form, and below it what comes of it. It stands on the page of reports. */
export function graph({ T }: UxContext): Markup {
  const day = today()
  const save = (format: string, label: Text) => B('x6-comparison-export', T(label), { class: 'small', id: format })
  return html`<small>${T(JOBS)}</small>
    <form class="stack" data-form="x6-comparison">
      ${grid(
        select(
          T('Metric'),
          'metric',
          METRICS.map(metric => [metric, T(LABELS[metric])]),
          'invoiced',
          { wide: true },
        ),
        select(
          T('Period'),
          'preset',
          [
            ['month', T('Month')],
            ['quarter', T('Quarter')],
            ['year', T('Year')],
            ['financial', T('Financial year')],
            ['custom', T('Custom @period')],
          ],
          'month',
        ),
        select(
          T('Compare with'),
          'compare',
          [
            ['previous', T('Previous period')],
            ['year', T('Previous year')],
          ],
          'previous',
          { wide: true },
        ),
        field(T('Custom start'), 'from', { id: 'comparisonFrom', type: 'date', value: `${day.slice(0, 7)}-01` }),
        field(T('Custom end'), 'to', { id: 'comparisonTo', type: 'date', value: day }),
      )}
      <div class="row">${submit(T('Show comparison'), { class: '' })}</div>
    </form>
    <div class="stack tight" id="metricComparison" data-keep="metricComparison" role="status"></div>
    <div class="stack tight" data-keep="comparisonExport">
      <div class="row">${save('csv', 'Export CSV')}${save('pdf', 'Save PDF')}${save('print', 'Print comparison')}</div>
      <small id="jobComparisonExportHint" hidden>${T('Job comparison is available on screen. Export supports invoice metrics.')}</small>
    </div>`
}

function result({ T, day }: UxContext, { current, previous, changes }: PeriodComparison, metric: Metric): Markup {
  const show = (value: number) => (isCount(metric) ? String(value) : M(value))
  const { absolute, percent } = changes[metric] ?? { absolute: 0, percent: null }
  const change = percent === null ? T('No percentage baseline') : `${percent.toFixed(1)}%`
  const largest = Math.max(1, Math.abs(current[metric]), Math.abs(previous[metric]))
  const period = (label: Text, { from, to, [metric]: value }: typeof current) =>
    html`${sums([[`${T(label)}: ${day(from)} — ${day(to)}`, show(value)]])}<div class="portions"><i style="width: ${(100 * Math.abs(value)) / largest}%; background: var(--chart-revenue)"></i></div>`
  return html`<p><b>${T('Change')}: ${show(absolute)} · ${change}</b></p>
    ${period('Previous @period', previous)}${period('Current', current)}
    <small>${T(metric === 'jobs' ? JOBS : 'Gross invoice amounts. Outstanding is cumulative at period end. Credits use correction dates.')}</small>`
}

/** What nobody can export isn't offered. */
function chooseMetric(_ux: UxContext, { value }: Field) {
  for (const button of document.querySelectorAll<HTMLButtonElement>('[data-action="x6-comparison-export"]'))
    button.disabled = value === 'jobs'
  const hint = document.querySelector<HTMLElement>('#jobComparisonExportHint')
  if (hint) hint.hidden = value !== 'jobs'
}

export const forms = {
  'x6-comparison': {
    draft: false,
    async send(ux, values) {
      const figures = await ux.call('business-figures', values)
      paint(document.querySelector('#metricComparison'), result(ux, figures, values['metric'] as Metric))
    },
    change: { metric: chooseMetric },
  },
} satisfies Forms

export const actions = {
  async 'x6-comparison-export'({ T, call, notify }, format) {
    const form = document.querySelector<HTMLFormElement>('[data-form="x6-comparison"]')
    const values = form && (Object.fromEntries(new FormData(form)) as FormValues)
    if (!values || values['metric'] === 'jobs') return
    if ((await call('comparison-export', { ...values, format })) && format !== 'print')
      notify(T(format === 'csv' ? 'CSV exported' : 'PDF saved'))
  },
} satisfies Actions
