// What is worked out of the records for tax. None of it is stored, and all of it is an estimate.
import type { BusinessDate, BusinessRecords, HomeMonth, Journey, Pence, SoleEntry, SolePlan } from './records.ts'
import type { TaxYear } from './tax-year.ts'

/** An expense as the tax return sees it. */
export interface ClaimRow {
  id: string
  date: BusinessDate
  paidDate: BusinessDate
  description: string
  category: string
  treatment: 'allowable' | 'disallowed' | 'review'
  percent: number
  gross: Pence
  vat: Pence
  claim: Pence
  notes: string
}

export interface InvoiceRow {
  id: string
  number: string
  date: BusinessDate
  net: Pence
  vat: Pence
}

/** What a sole trader earned and spent in a tax year, or in a part of it. */
export interface SoleFigures {
  /** In which it starts. */
  year: number
  from: BusinessDate
  to: BusinessDate
  basis: BusinessRecords['sole']['basis']
  turnover: Pence
  invoiceIncome: Pence
  manualIncome: Pence
  invoiceRows: InvoiceRow[]
  expenseRows: ClaimRow[]
  categories: Record<string, Pence>
  ordinary: Pence
  staff: Pence
  mileage: (Journey & { amount: Pence; rateFirst: number })[]
  home: (HomeMonth & { amount: Pence })[]
  mileageTotal: Pence
  homeTotal: Pence
  costs: Pence
  profit: Pence
  reviewCount: number
  drawings: Pence
  capital: Pence
  entries: SoleEntry[]
}

export interface Deadlines {
  from: BusinessDate
  to: BusinessDate
  register: BusinessDate
  paper: BusinessDate
  online: BusinessDate
  july: BusinessDate
  retain: BusinessDate
  quarters: { from: BusinessDate; to: BusinessDate; due: BusinessDate }[]
}

/** From when on digital records may be required. */
export interface MtdCheck {
  start: number | null
  complete: boolean
  thresholds: readonly { year: number; gross: Pence; start: number }[]
}

/** A tax year with the person's tax on it. */
export interface SoleReport extends Omit<TaxYear, keyof SoleFigures | 'class4' | 'class2'>, SoleFigures {
  plan: SolePlan
  deduction: Pence
  adjustedProfit: Pence
  taxableProfit: Pence
  totalTradingProfit: Pence
  totalIncome: Pence
  personalAllowance: Pence
  incomeTax: Pence
  class4: Pence
  class2: Pence
  class2Credited: boolean
  totalTax: Pence
  /** Below 0 it may come back. */
  balance: Pence
  january: Pence
  july: Pence
  advance: Pence
  monthlyReserve: Pence
  deadlines: Deadlines
  mtd: MtdCheck
  region: string
  estimate: true
  checked: BusinessDate
  rulesVersion: string
}

/**
 * By the calendar year in which each tax year starts. Of a year whose rules the program doesn't know yet there are only the
 * figures that need no rate: no tax, and no claims for miles and for work at home.
 */
export type SoleReports = Record<number, SoleReport | SoleFigures>

export const hasTax = (report: SoleReport | SoleFigures): report is SoleReport => 'totalTax' in report

interface Estimate {
  revenue: Pence
  costs: Pence
  payrollCost: Pence
  adjustment: Pence
  profit: Pence
  outputVAT: Pence
  inputVAT: Pence
  vatBalance: Pence
  incomeOrCorporationTax: Pence
  class4: Pence
  estimate: true
  warnings: string[]
}

export interface CompanyEstimate extends Estimate {
  earnedRevenue: Pence
  cashRevenue: Pence
  corporationTaxBasis: 'earned'
  vatBasis: 'standard' | 'cash'
  rules: TaxYear
  rulesYear: string
}

export interface SoleEstimate extends Estimate {
  rulesYear: string
  incomeTaxBasis: BusinessRecords['sole']['basis']
  class2: Pence
}

export type TaxEstimate = CompanyEstimate | SoleEstimate

export interface VatEstimate {
  output: Pence
  input: Pence
  balance: Pence
}
