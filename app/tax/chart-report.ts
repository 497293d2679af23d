import { reportPage } from '../documents/report-page.ts'
import { type ChartData, colors, format, render } from '../shared/charts.ts'
import { html } from '../shared/markup.ts'
import type { BusinessRecords } from '../shared/records.ts'

/** A chart on paper, with its exact values. */
export function chartPage(
  { company }: BusinessRecords,
  { from, to, layout, metric }: { from: string; to: string; layout: string; metric: string },
  data: ChartData,
): string {
  const { positive, negative } = colors(metric)
  const largest = Math.max(1, ...data.rows.map(({ value }) => Math.abs(value)))
  return reportPage(
    `${company.name} · ${data.title}`,
    html`<h2>${from} — ${to}</h2>
${render(data, layout, { metric })}
<table>${data.rows.map(
      ({ label, value }) =>
        html`<tr><th scope="row">${label}</th><td>${format(value, data.unit)}</td><td class="share"><div class="portions"><i style="width: ${(Math.abs(value) / largest) * 100}%; background: ${value < 0 ? negative : positive}"></i></div></td></tr>`,
    )}</table>
<p>${data.note}</p>
<footer>ZRN Pane · Recorded figures and estimates, not a tax return.</footer>`,
  )
}
