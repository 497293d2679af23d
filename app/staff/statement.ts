import type { Main } from '../contract.ts'
import { money, reportPage } from '../documents/report-page.ts'
import { type Host, inHiddenWindow } from '../host/host.ts'
import { today } from '../records/helpers.ts'
import { canonical } from '../records/work/work.ts'
import { attributes, html } from '../shared/markup.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { contribution } from './contribution.ts'
import { workerOf } from './files.ts'
import { estimate } from './holiday.ts'

/** All that is known of a worker's work, pay and holiday up to a day. */
export function workerSummary(records: BusinessRecords, id: unknown, asOf = today()) {
  const worker = workerOf(records, id)
  const view = canonical(records)
  const figures = contribution(records, worker.id, '0000-01-01', asOf, view)
  const holidaySummary = estimate(records, worker, asOf, view)
  return {
    worker,
    ...figures,
    paid: figures.actualNet,
    holidaySummary,
    holidayHours: holidaySummary.entitlement,
    leaveTaken: holidaySummary.taken,
    leaveBooked: holidaySummary.booked,
    leaveAvailable: holidaySummary.available,
    leaveRemaining: holidaySummary.remaining,
    leaveYearEnd: holidaySummary.to,
  }
}

/** The statement as a page to print. Lines end a part where a dark rule stands below them. */
function statementPage({ company }: BusinessRecords, summary: ReturnType<typeof workerSummary>): string {
  const { worker, holidaySummary } = summary
  const hours = (value: number | null) => value ?? 'Needs review'
  const rows: [label: string, value: string | number, kind?: 'end' | 'main end'][] = [
    ['Hours', summary.hours],
    ['Work value', money(summary.earned)],
    ['Actual net payments', money(summary.paid), 'end'],
    ['Attributed invoiced revenue ex VAT', money(summary.revenue)],
    ['Attributed revenue received ex VAT', money(summary.received)],
    ['Estimated labour cost', money(summary.cost)],
    ['Contribution before shared overhead and company tax', money(summary.contribution), 'main end'],
    ['Leave-year entitlement (hours)', hours(summary.holidayHours)],
    ['Leave taken', summary.leaveTaken],
    ['Leave booked', summary.leaveBooked],
    ['Leave available now', hours(summary.leaveAvailable)],
    ['Leave remaining after bookings', hours(summary.leaveRemaining), 'end'],
    ['Holiday status', holidaySummary.status],
  ]
  return reportPage(
    `${company.name} · Worker statement`,
    html`<h2>${worker.name}</h2>
<p>Internal business record — not a PAYE payslip or contractor invoice.</p>
<p>All records up to ${today()}.</p>
<table>${rows.map(([label, value, kind]) => html`<tr${attributes({ class: kind })}><th scope="row">${label}</th><td>${value}</td></tr>`)}</table>
<p>Labour estimate uses the higher of accrued gross wages and recorded company labour cost for the selected period. Shared overhead, unrecorded employer costs and company tax are excluded. This is a contribution estimate.</p>
<p>${holidaySummary.warnings.join('\n')}</p>
<p>${holidaySummary.payWarning}</p>`,
  )
}

export async function exportStatement(main: Main, host: Host, id: unknown): Promise<boolean> {
  main.requireOpen()
  const summary = workerSummary(main.records, id)
  const unchanged = main.session()
  const pdf = await inHiddenWindow(host, { html: statementPage(main.records, summary) }, window => window.pdf({ ownPageSize: true }))
  unchanged()
  const { canceled, filePath } = await main.saveFile({ defaultPath: `Worker-${summary.worker.name.replace(/[^\w-]/g, '_')}.pdf` })
  if (canceled || !filePath) return false
  await main.exportFile(filePath, pdf)
  return true
}
