import { portion, ratio, workAmount } from '../shared/money-math.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { Pence, TaxSettings, Worker } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { BELOW_MINIMUM, type PayrollEstimate } from '../shared/staff-figures.ts'
import { fill } from '../shared/texts/fill.ts'
import { decimal, numeric, today } from '../records/helpers.ts'
import { at, incomeTaxPounds, livingWageAt, payrollContributions, yearOf } from '../records/figures/tax-rules.ts'
import { checkPayrollRegion } from './worker-profile.ts'

/** Tax codes that say all there is to know: the standard allowance, none, or the basic rate on everything. */
const TAX_CODES = ['1257L', 'S1257L', 'C1257L', 'BR', 'SBR', 'CBR', '0T', 'S0T', 'C0T']

/** What is paid for holidays together with the work: 5.6 weeks for 46.4 weeks, where they are paid in this way. */
export const rolledUp = ({ holidayType, holidayPay }: Pick<Worker, 'holidayType' | 'holidayPay'>, base: Pence): Pence =>
  holidayType === 'irregular' && holidayPay === 'rolled' ? portion(base, 1207, 10_000) : 0

const HOURS_OF_A_MONTH = 744

/**
 * What an employee's pay of one whole week or month comes to. Each period is taxed by itself, as if all of the year were like it:
 * that plans pay, it is no payslip.
 */
export function payroll(
  input: Fields<'date' | 'hours' | 'rate' | 'bonus'>,
  worker: Worker,
  { country }: Pick<TaxSettings, 'country'> = { country: 'GB' },
): PayrollEstimate {
  if (country !== 'GB') throw refusal('Automatic tax rules are available for UK only.')
  const date = (input.date || today()) as string
  const rules = at(date)
  if (worker.status !== 'employee') {
    throw refusal('Contractor payments are recorded separately; PAYE employee deductions do not apply automatically.')
  }
  const { taxCode, region, pension } = worker
  if (!TAX_CODES.includes(taxCode)) {
    throw refusal('Tax code is outside the supported planning calculator. Use payroll software for the actual deductions.')
  }
  checkPayrollRegion(worker)

  const hours = numeric(input.hours, HOURS_OF_A_MONTH)
  const rate = input.rate === undefined ? worker.rate : decimal(input.rate)
  const base = workAmount(input.hours || 0, rate)
  const holiday = rolledUp(worker, base)
  const gross = base + holiday + decimal(input.bonus || 0)

  const [period, periods] = worker.payPeriod === 'monthly' ? (['monthly', 12] as const) : (['weekly', 52] as const)
  const year = yearOf(date)
  const incomeTax = taxCode.endsWith('BR')
    ? portion(gross, 20, 100)
    : ratio(incomeTaxPounds((gross * periods) / 100, region, taxCode.endsWith('0T') ? 0 : null, year), periods)
  const contributions = payrollContributions({ gross, category: worker.niCategory || 'A', period, year, pension })
  const { employeeNI, employerNI, pensionEmployee, pensionRelief, pensionEmployer } = contributions

  const wage = livingWageAt(date)
  let minimumWage: PayrollEstimate['minimumWage']
  const warnings = [
    'Planning estimate: annualised non-cumulative tax. Not a PAYE payslip or HMRC RTI submission.',
    'Use total earnings for the complete pay period, not one job. Other jobs, prior pay/tax, student loans, attachment orders, statutory pay and directors are not modelled.',
    'Employer NI is a company cost, not deducted from the employee. Employment Allowance is not applied.',
  ]
  if (pension) {
    warnings.push(
      'Pension assumes relief at source: 4% employee cash, 1% provider tax relief, 3% employer of qualifying earnings. Actual scheme may differ.',
    )
  }
  if ('unsupported' in wage) {
    warnings.push('Minimum-wage guidance is not verified for this date. Review the applicable pay-reference-period rate separately.')
  } else if (hours > 0 && rate < decimal(wage.rate)) {
    minimumWage = { rate: wage.rate.toFixed(2), from: wage.from }
    warnings.push(fill(BELOW_MINIMUM, minimumWage))
  }
  return {
    rules,
    estimate: true,
    base,
    holiday,
    gross,
    incomeTax,
    employeeNI,
    employerNI,
    pensionEmployee,
    pensionRelief,
    pensionEmployer,
    net: Math.max(0, gross - incomeTax - employeeNI - pensionEmployee),
    employerCost: gross + employerNI + pensionEmployer,
    warnings,
    ...(minimumWage && { minimumWage }),
  }
}
