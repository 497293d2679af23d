// Two periods side by side, for a spreadsheet or on paper.
import { reportPage } from '../documents/report-page.ts'
import { compare } from '../records/figures/metrics.ts'
import { fields, oneOf } from '../records/helpers.ts'
import { pounds } from '../shared/builders.ts'
import { html } from '../shared/markup.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

const METRICS = ['count', 'invoiced', 'received', 'outstanding', 'overdue', 'average', 'credits', 'quotes', 'vat'] as const

export function comparison(records: BusinessRecords, sent: unknown) {
  const input = fields(sent)
  const metric = oneOf(METRICS, input['metric'])
  const format = oneOf(['csv', 'pdf', 'print'], input['format'])
  if (!metric || !format) throw refusal('Choose comparison metric and export format.')
  const { current, previous } = compare(records, input)
  const isCount = metric === 'count' || metric === 'quotes'
  const row = (name: string, period: typeof current) => {
    const value = period[metric]
    return [name, period.from, period.to, metric, isCount ? String(value) : pounds(value)]
  }
  const heads = ['Period', 'Start', 'End', 'Metric', `Value ${isCount ? 'count' : 'GBP'}`]
  return { format, name: `ZRN-comparison-${metric}-${current.from}`, rows: [heads, row('previous', previous), row('current', current)] }
}

export const comparisonPage = ({ company }: BusinessRecords, [heads = [], ...rows]: readonly string[][]) =>
  reportPage(
    `${company.name} · Period comparison`,
    html`<table class="plain"><tr>${heads.map(head => html`<th scope="col">${head}</th>`)}</tr>${rows.map(cells => html`<tr>${cells.map(cell => html`<td>${cell}</td>`)}</tr>`)}</table>
<p>Recorded data only. Gross invoice/payment values. This is not a filed tax return.</p>`,
  )
