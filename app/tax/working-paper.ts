import { money, reportPage } from '../documents/report-page.ts'
import { render } from '../shared/charts.ts'
import { attributes, html } from '../shared/markup.ts'
import type { BusinessRecords, Pence } from '../shared/records.ts'
import type { SoleReport } from '../shared/tax-figures.ts'
import { CHECKED } from '../shared/tax-year.ts'
import { oldInvoicesRemark } from './estimate.ts'
import { summary } from './sole-summary.ts'

/** What a sole trader's year came to, as bars or columns. */
export const results = ({ turnover, costs, profit }: SoleReport) => ({
  title: 'Recorded business results',
  unit: 'GBP' as const,
  rows: [
    { label: 'Income', value: turnover },
    { label: 'Costs', value: costs },
    { label: 'Profit / loss', value: profit },
  ],
  note: '',
})

/** A tax year on one page, for the trader and the accountant. */
export function workingPaper(records: BusinessRecords, year: number, version: string): string {
  const report = summary(records, year)
  const { company } = records
  const old = oldInvoicesRemark(records, report)
  const rows: [label: string, amount: Pence, kind?: 'main' | 'end'][] = [
    ['Business income ex VAT', report.turnover],
    ['Reviewed costs including staff/mileage/home', report.costs, 'end'],
    ['Recorded profit / loss', report.profit, 'main'],
    ['Adjusted profit / loss', report.adjustedProfit],
    ['Personal Income Tax — all entered non-savings income', report.incomeTax],
    ['Class 4 National Insurance', report.class4],
    ['Optional voluntary Class 2', report.class2, 'end'],
    ['Estimated balance after entered credits/payments', report.balance, 'main'],
    ['Drawings; not a deduction', report.drawings],
    ['Owner funding; not turnover', report.capital],
  ]
  return reportPage(
    `Sole-trader working paper ${year}`,
    html`<h2>${company.name}</h2>
<p>Legal trader: ${company.soleTraderName}
Tax year ${report.from} to ${report.to} · ${report.basis} basis · ${report.region} · GBP</p>
${render(results(report), 'columns', { metric: 'profit' })}
<table>${rows.map(([label, amount, kind]) => html`<tr${attributes({ class: kind })}><th scope="row">${label}</th><td>${money(amount)}</td></tr>`)}</table>
<p>Expense records awaiting review and excluded from deduction: ${report.reviewCount}. Deduction method: ${report.plan.method}.</p>
${old && html`<p>${old}</p>`}
<p>This is a planning estimate, not a Self Assessment return and not an HMRC or MTD submission. Recorded profit is no forecast of the rest of the year. Review other personal income and other trades. Loss relief, savings, dividends, property, pensions, student loans and combined National Insurance maxima are not calculated. Payments on account are illustrative. Mileage and home claims need eligibility, and no actual costs may be claimed for the same thing. The UTR is not printed.</p>
<p>Online return / balancing payment date: <span class="date">${report.deadlines.online}</span>. Illustrative January total: ${money(report.january)}; July advance: ${money(report.july)} on <span class="date">${report.deadlines.july}</span>. Only recorded payments on account are deducted; the program’s own pages also take as paid what was due and is not recorded.</p>
<footer>ZRN Pane · ${version} · Sources checked ${CHECKED} · Unencrypted export: keep secure.</footer>`,
    'Sole trader — working paper',
  )
}
