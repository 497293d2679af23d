// A worker's figures for trying screens and for their tests, as the main side works them out on 15 October 2026.
import type { Contribution, HolidaySummary, PayrollEstimate, WorkerMonthReport } from '../../shared/staff-figures.ts'

export const sampleWork = (more: Partial<Contribution> = {}): Contribution => ({
  revenue: 4_310_500,
  received: 3_868_000,
  earned: 1_717_650,
  hours: 1041,
  actualNet: 1_265_604,
  actualCost: 1_975_923,
  cost: 1_975_923,
  contribution: 2_334_577,
  legacy: false,
  overlap: 0,
  needsReview: 0,
  warnings: [],
  ...more,
})

export const sampleHoliday = (more: Partial<HolidaySummary> = {}): HolidaySummary => ({
  uncappedEntitlement: 210,
  reviewedCapHours: null,
  periods: [],
  reviewReasons: [],
  asOf: '2026-10-15',
  periodBasis: 'Saved worker pay-period settings',
  status: 'estimated',
  needsReview: false,
  rulesYear: '2026/27',
  from: '2026-04-06',
  to: '2027-04-06',
  entitlement: 210,
  taken: 45,
  booked: 15,
  accruedToDate: 122.5,
  available: 77.5,
  provisional: 0,
  availabilityBasis:
    'First employment year: first month prorated, then 1/12 on each calendar month start. Schedule changes require review.',
  remaining: 150,
  fixedHourlyPayEstimate: 346_500,
  payWarning: '',
  warnings: [],
  ...more,
})

export const samplePay = (more: Partial<PayrollEstimate> = {}): PayrollEstimate => ({
  rules: {} as PayrollEstimate['rules'],
  estimate: true,
  base: 264_000,
  holiday: 0,
  gross: 264_000,
  incomeTax: 31_850,
  employeeNI: 12_736,
  employerNI: 33_345,
  pensionEmployee: 8480,
  pensionRelief: 2120,
  pensionEmployer: 6360,
  net: 210_934,
  employerCost: 303_705,
  warnings: [
    'Planning estimate: annualised non-cumulative tax. Not a PAYE payslip or HMRC RTI submission.',
    'Employer NI is a company cost, not deducted from the employee. Employment Allowance is not applied.',
  ],
  ...more,
})

const MONTHS = ['2025-10', '2025-11', '2025-12', ...Array.from({ length: 9 }, (_, i) => `2026-0${i + 1}`)]
const HOURS = [0, 0, 0, 0, 0, 0, 142.5, 168, 160, 176, 144.5, 160]

export const sampleMonth = (month: string, more: Partial<WorkerMonthReport> = {}): WorkerMonthReport => {
  const { warnings: _, ...work } = sampleWork({ hours: 160, earned: 264_000, actualNet: 210_934, revenue: 742_000, cost: 303_705 })
  const row = { source: 'timesheet', workEntryId: 'w', originId: 'o', needsReview: false, earned: 66_000, location: '' } as const
  return {
    month,
    from: `${month}-01`,
    to: `${month}-30`,
    ...work,
    contribution: 438_295,
    planning: samplePay(),
    planningError: '',
    planningReasons: [],
    planningPeriods: [{ from: `${month}-01`, to: `${month}-30`, hours: 160, base: 264_000, reasons: [] }],
    planningBasis: 'Saved worker pay-period settings',
    work: [
      {
        ...row,
        id: 'INV-00130',
        number: 'INV-00130',
        client: 'Harbour & Vale Property Ltd',
        location: '14 Orchard Close, York',
        date: `${month}-01`,
        description: 'Fitted base units and worktop',
        hours: 40,
      },
      { ...row, id: 'w', number: '', client: 'Priya Nair', date: `${month}-08`, description: 'Hung six internal doors', hours: 38.5 },
    ],
    rows: [],
    warnings: [],
    graph: MONTHS.map((label, i) => ({
      ...sampleWork({ hours: HOURS[i] ?? 0, revenue: (HOURS[i] ?? 0) * 4600 }),
      month: label,
      paid: (HOURS[i] ?? 0) * 1300,
    })),
    warning: '',
    ...more,
  }
}
