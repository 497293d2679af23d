// Figures for trying the screens of tax and reports, as the main side works them out.
import type { ChartData } from '../../shared/charts.ts'
import type { SoleEntry } from '../../shared/records.ts'
import type { CompanyEstimate, SoleReport, SoleReports } from '../../shared/tax-figures.ts'
import type { Answers } from '../desktop.fake.ts'

const MONTHS = [
  '2025-11',
  '2025-12',
  '2026-01',
  '2026-02',
  '2026-03',
  '2026-04',
  '2026-05',
  '2026-06',
  '2026-07',
  '2026-08',
  '2026-09',
  '2026-10',
]
const AMOUNTS = [410_200, -86_400, 198_000, 301_500, 520_100, 445_000, 690_300, 602_000, 738_100, 391_000, 655_000, 240_000]

function sampleChart(type: unknown): ChartData {
  const rows = (...all: [label: string, value: number][]) => all.map(([label, value]) => ({ label, value }))
  if (type === 'hours') {
    return { title: 'Worker hours — recorded work', unit: 'hours', rows: rows(['Sam Okafor', 142.5], ['Megan Price', 98.25]), note: '' }
  }
  if (type === 'vat') {
    const values = rows(['Output VAT', 812_300], ['Eligible input VAT', 214_100], ['VAT balance (+pay / -credit)', 598_200])
    return {
      title: 'VAT working estimate',
      rows: values,
      note: 'Selected VAT basis; recorded tax points and eligible receipts only. Not a filed VAT return.',
    }
  }
  return {
    title: 'Monthly profit before tax',
    unit: 'GBP',
    rows: MONTHS.map((label, i) => ({ label, value: AMOUNTS[i] ?? 0 })),
    note: 'Recorded data only. Profit subtracts eligible net business expenses and recorded labour company cost. Received revenue follows payments ex VAT; unrecorded transactions are excluded.',
  }
}

const sampleEstimate = (): CompanyEstimate => ({
  revenue: 11_840_600,
  earnedRevenue: 11_840_600,
  cashRevenue: 11_203_150,
  corporationTaxBasis: 'earned',
  vatBasis: 'standard',
  rules: {} as CompanyEstimate['rules'],
  rulesYear: 'UK-2026-10-15.2',
  costs: 2_890_440,
  payrollCost: 3_412_080,
  adjustment: 0,
  profit: 5_538_080,
  outputVAT: 2_368_120,
  inputVAT: 2_049_880,
  vatBalance: 318_240,
  incomeOrCorporationTax: 1_092_591,
  class4: 0,
  estimate: true,
  warnings: [
    'Taxable profit requires deductible-cost and capital-allowance adjustments. This calculator does not model dividends, other personal income, losses, partial exemption, CIS, reverse charge or Flat Rate VAT.',
  ],
})

const common = { note: '', reference: '', vatRegistered: false, vat: 0 }
const entries: SoleEntry[] = [
  { ...common, id: 's1', kind: 'income', date: '2026-09-12', amount: 22_000, description: 'Sale at the fair' },
  { ...common, id: 's2', kind: 'drawings', date: '2026-09-30', amount: 150_000, description: 'For the household' },
  {
    ...common,
    id: 's3',
    kind: 'mileage',
    date: '2026-10-02',
    vehicle: 'YK19 RGC',
    vehicleType: 'car',
    miles: 38,
    eligible: true,
    note: 'To Harbour & Vale',
  },
  { ...common, id: 's4', kind: 'home', date: '2026-10-01', hours: 26, note: 'Quotes and invoices' },
]

function sampleReport(year: 2025 | 2026): SoleReport {
  const next = year + 1
  return {
    year,
    from: `${year}-04-06`,
    to: `${next}-04-05`,
    basis: 'cash',
    turnover: 3_184_000,
    invoiceIncome: 2_962_000,
    manualIncome: 222_000,
    invoiceRows: [],
    expenseRows: [
      {
        id: 'e1',
        date: '2026-09-02',
        paidDate: '2026-09-02',
        description: 'Hedge trimmer',
        category: 'repairs',
        treatment: 'allowable',
        percent: 100,
        gross: 18_900,
        vat: 0,
        claim: 18_900,
        notes: '',
      },
      {
        id: 'e2',
        date: '2026-09-20',
        paidDate: '2026-09-20',
        description: 'Phone contract',
        category: 'office',
        treatment: 'review',
        percent: 60,
        gross: 3500,
        vat: 0,
        claim: 0,
        notes: '',
      },
      {
        id: 'e3',
        date: '2026-10-04',
        paidDate: '2026-10-04',
        description: 'Lunch',
        category: 'other',
        treatment: 'disallowed',
        percent: 100,
        gross: 1250,
        vat: 0,
        claim: 0,
        notes: '',
      },
    ],
    categories: {},
    ordinary: 491_260,
    staff: 0,
    mileage: [],
    home: [],
    mileageTotal: 193_270,
    homeTotal: 10_800,
    costs: 695_330,
    profit: 2_488_670,
    reviewCount: 1,
    drawings: 1_450_000,
    capital: 0,
    entries,
    plan: {
      otherIncome: 0,
      otherTradingProfit: 0,
      taxWithheld: 0,
      adjustment: 0,
      paymentsPaid: 0,
      method: 'expenses',
      allowanceEligible: false,
      voluntaryWeeks: 0,
    },
    deduction: 695_330,
    adjustedProfit: 2_488_670,
    taxableProfit: 2_488_670,
    totalTradingProfit: 2_488_670,
    totalIncome: 2_488_670,
    personalAllowance: 1_257_000,
    incomeTax: 246_334,
    class4: 73_900,
    class2: 0,
    class2Credited: true,
    totalTax: 320_234,
    balance: 320_234,
    january: 480_351,
    july: 160_117,
    advance: 160_117,
    monthlyReserve: 26_686,
    deadlines: {
      from: `${year}-04-06`,
      to: `${next}-04-05`,
      register: `${next}-10-05`,
      paper: `${next}-10-31`,
      online: `${next + 1}-01-31`,
      july: `${next + 1}-07-31`,
      retain: `${year + 7}-01-31`,
      quarters: [{ from: `${year}-04-06`, to: `${year}-07-05`, due: `${year}-08-07` }],
    },
    mtd: { start: 2026, complete: true, thresholds: [] },
    region: 'England',
    estimate: true,
    checked: '2026-10-15',
    rulesVersion: 'UK-2026-10-15.2',
  } as unknown as SoleReport
}

export const sampleReports = (): SoleReports => ({ 2025: sampleReport(2025), 2026: sampleReport(2026) })

export const taxAnswers = {
  'chart-data': ({ type }) => sampleChart(type),
  'chart-export': () => true,
  'comparison-export': () => true,
  'tax-estimate': () => sampleEstimate(),
  'sole-guide-export': () => true,
  'sole-report-export': () => true,
  'sole-accountant-export': () => true,
  'accountant-pack-export': () => true,
} satisfies Answers
