// Recorded figures as the rows of a chart.
import { events as incomeEvents } from '../records/figures/ledger.ts'
import { summary } from '../records/figures/overview.ts'
import { date, decimal, oneOf } from '../records/helpers.ts'
import { canonical, entries } from '../records/work/work.ts'
import { monthBounds } from '../records/work/work-period.ts'
import { add } from '../shared/business-date.ts'
import { type Chart, type ChartData, CHARTS } from '../shared/charts.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessDocument, BusinessRecords, Period } from '../shared/records.ts'
import type { PeriodSummary } from '../shared/state.ts'
import type { TaxEstimate } from '../shared/tax-figures.ts'
import type { Text } from '../shared/texts/index.ts'
import { refusal } from '../shared/refusal.ts'
import { byWorker, chartContributions } from '../staff/contribution.ts'
import { missesOldVat, taxEstimate, vat } from './estimate.ts'
import { plan } from './sole-claims.ts'
import { yearOf } from '../records/figures/tax-rules.ts'

export type ChartInput = Fields<'type' | 'from' | 'to' | 'basis' | 'expectedProfit' | 'adjustment' | 'associated'>

/** Every figure that is drawn month by month, with the member of the period's summary that it is. */
const MONTHLY = {
  'monthly-profit': ['Monthly profit before tax', 'profit'],
  revenue: ['Monthly revenue ex VAT', 'revenue'],
  received: ['Monthly received revenue ex VAT', 'revenue'],
  expenses: ['Monthly business expenses', 'expenses'],
} as const satisfies { readonly [C in Chart]?: readonly [title: Text, figure: keyof PeriodSummary] }
const isMonthly = (type: Chart): type is keyof typeof MONTHLY => Object.hasOwn(MONTHLY, type)
const MOST_MONTHS = 120

const row = (label: Text, value: number) => ({ label, value })
const data = (title: Text, rows: ChartData['rows'], note: Text) => ({ title, rows, note })

export function chart(records: BusinessRecords, input: ChartInput): ChartData {
  const { from, to } = input
  if (!date(from) || !date(to) || from > to) throw refusal('Choose a valid period.')
  const basis = typeof input.basis === 'string' && input.basis ? input.basis : 'invoiced'
  const type = oneOf(CHARTS, input.type, 'profit')
  if (isMonthly(type)) return byMonth(records, { from, to }, type, basis)
  switch (type) {
    case 'hours':
      return hours(records, { from, to })
    case 'worker':
      return data(
        'Worker contribution estimate — before shared overhead and company tax',
        chartContributions(records, from, to),
        'Invoice row revenue ex VAT is shared by recorded worker hours. Legacy rows without hours use equal shares. Labour cost uses the higher of accrued gross wages and recorded company cost for the period; shared overhead, unrecorded employer costs and company tax are excluded.',
      )
    case 'vat': {
      const { output, input, balance } = vat(records, from, to)
      const notes: Text[] = ['Selected VAT basis; recorded tax points and eligible receipts only. Not a filed VAT return.']
      if (missesOldVat(records, from, to)) {
        notes.push('VAT on imported invoices is not included. Open an original PDF to check the VAT shown.')
      }
      const rows = [row('Output VAT', output), row('Eligible input VAT', input), row('VAT balance (+pay / -credit)', balance)]
      return { title: 'VAT working estimate', rows, note: notes.join(' '), notes }
    }
    case 'forecast':
      return taxRows(
        'Annual tax forecast — your expected taxable profit',
        'Expected annual taxable profit',
        taxEstimate(scenario(records, from, input.expectedProfit), { ...input, fullYear: true }),
        'Scenario only: based on your entered full-year profit, not an automatic income prediction.',
      )
    case 'tax':
      return taxRows(
        'Annual business tax planning — recorded data',
        'Taxable profit estimate',
        taxEstimate(records, { ...input, fullYear: true }),
        'Full 12-month period required. Future income is not forecast.',
      )
    case 'profit': {
      const { revenue, expenses, labour, profit } = summary(records, { from, to }, basis)
      return data(
        'Business profit before tax — recorded data',
        [
          row('Revenue ex VAT', revenue),
          row('Business costs', expenses),
          row('Labour company cost', labour),
          row('Profit before tax', profit),
        ],
        'Recorded revenue less business expenses and worker company cost. Unrecorded costs are excluded.',
      )
    }
    default:
      // None is left: a chart without a case is a type error here.
      return type
  }
}

function byMonth(records: BusinessRecords, { from, to }: Period, type: keyof typeof MONTHLY, basis: string): ChartData {
  const [title, figure] = MONTHLY[type]
  const events = incomeEvents(records)
  const rows: { label: string; value: number }[] = []
  for (let start = from; start <= to; ) {
    if (rows.length === MOST_MONTHS) throw refusal('Choose a chart period of at most 120 months.')
    const label = start.slice(0, 7)
    const month = monthBounds(label)
    const end = month.to < to ? month.to : to
    const figures = summary(records, { from: start, to: end }, type === 'received' ? 'received' : basis, events)
    rows.push({ label, value: figures[figure] })
    if (end === to) break
    start = add(month.to, 1)
  }
  const note: Text =
    'Recorded data only. Profit subtracts eligible net business expenses and recorded labour company cost. Received revenue follows payments ex VAT; unrecorded transactions are excluded.'
  return { title, unit: 'GBP', rows, note }
}

function hours(records: BusinessRecords, { from, to }: Period): ChartData {
  const own = byWorker(canonical(records))
  const title: Text = 'Worker hours — recorded work'
  const note: Text =
    'Private issued-invoice hours and manual timesheets. Shared work origins count once; unrelated work on one date remains included. Review possible legacy duplicates in worker profiles.'
  const rows = records.workers.map(({ id, name }) => ({ label: name, value: entries(records, id, from, to, own(id)).totalHours }))
  return { title, unit: 'hours', rows, note }
}

function taxRows(title: Text, first: Text, { profit, incomeOrCorporationTax, class4, warnings }: TaxEstimate, note: Text): ChartData {
  const rows = [row(first, profit), row('Income / Corporation Tax estimate', incomeOrCorporationTax), row('Class 4 NI estimate', class4)]
  const notes = [note, ...warnings]
  return { title, rows, note: notes.join(' '), notes }
}

/** The business as it would be with nothing but one profit. */
function scenario(records: BusinessRecords, from: BusinessDate, expected: unknown): BusinessRecords {
  if (!(Number(expected) >= 0 && Number(expected) <= 100_000_000)) throw refusal('Enter expected annual taxable profit in GBP.')
  const net = decimal(expected)
  const invoice = { id: 'forecast', kind: 'invoice', issued: true, date: from, supply: from, net, vat: 0, total: net, payments: [] }
  const year = yearOf(from)
  return {
    ...records,
    documents: [invoice as unknown as BusinessDocument],
    bankIncome: [],
    expenses: [],
    workerPayments: [],
    historicalReceivables: [],
    sole: {
      ...records.sole,
      basis: 'traditional',
      entries: [],
      plans: { [year]: { ...plan(records, year), method: 'expenses', adjustment: 0 } },
    },
  }
}
