// What the accountant of a sole trader gets beside the general files.
import { pounds } from '../shared/builders.ts'
import type { BusinessDate, BusinessRecords, Period } from '../shared/records.ts'
import type { SoleReport } from '../shared/tax-figures.ts'
import { csv } from '../tables/csv.ts'
import { oldVatRemark, vat } from './estimate.ts'
import { period, summary } from './sole-summary.ts'
import { CHECKED, SOURCES, YEARS } from '../shared/tax-year.ts'

interface PackPeriod extends Period {
  includePrivate: boolean
}

/** The official pages that the figures were checked against. */
export const sources = [`HMRC sources checked ${CHECKED}`, ...Object.values(SOURCES)].map(line => `${line}\n`).join('')

/** Files by their names; one that the general pack has too takes its place. */
export function soleFiles(records: BusinessRecords, { from, to, includePrivate }: PackPeriod): Record<string, string> {
  const { sole, expenses } = records
  const isInside = ({ date }: { date: BusinessDate }) => from <= date && date <= to
  const selected = period(records, from, to)
  // Whole years: the miles before the period use up the higher rate too.
  const reports = Object.entries(YEARS)
    .filter(([, year]) => year.from <= to && year.to >= from)
    .map(([year]) => summary(records, Number(year)))

  const files: Record<string, string> = {}
  files['sole-cash-records.csv'] = csv([
    ['Date', 'Type', 'Description', 'Gross GBP', 'VAT GBP', 'Business income ex VAT GBP', 'Reference', 'Note'],
    ...sole.entries.filter(isInside).flatMap(entry => {
      if (entry.kind === 'mileage' || entry.kind === 'home') return []
      const { date, kind, description, amount, vat, reference, note } = entry
      return [[date, kind, description, pounds(amount), pounds(vat), pounds(kind === 'income' ? amount - vat : 0), reference, note]]
    }),
  ])
  files['sole-expense-treatment.csv'] = csv([
    [
      'Expense ID',
      'Expense date',
      'Paid',
      'Paid date',
      'Description',
      'Category',
      'Business %',
      'Income Tax treatment',
      'Gross GBP',
      'VAT GBP',
      'Note',
    ],
    ...expenses
      .filter(expense => isInside(expense) || isInside({ date: expense.paidDate || expense.date }))
      .map(expense => [
        expense.id,
        expense.date,
        expense.taxPaid === false ? 'No' : 'Yes / review legacy',
        expense.paidDate || expense.date,
        expense.description,
        expense.taxCategory ?? 'other',
        expense.businessPercent ?? 100,
        expense.taxTreatment ?? 'review',
        pounds(expense.amount),
        pounds(expense.vat),
        expense.taxNote ?? '',
      ]),
  ])
  for (const report of reports) {
    files[`SOLE-working-paper-${report.year}-${report.year + 1}.csv`] = csv(workingPaper(records, report, includePrivate))
  }
  files['sole-mileage.csv'] = csv([
    ['Date', 'Vehicle', 'Type', 'Business miles', 'Deduction GBP', 'Purpose', 'Reference'],
    ...reports
      .flatMap(({ mileage }) => mileage)
      .filter(isInside)
      .map(({ date, vehicle, vehicleType, miles, amount, note, reference }) => [
        date,
        vehicle,
        vehicleType,
        miles,
        pounds(amount),
        note,
        reference,
      ]),
  ])
  files['sole-home-working.csv'] = csv([
    ['Claim date', 'Month', 'Eligible whole hours', 'Flat-rate deduction GBP', 'Note'],
    ...reports
      .flatMap(({ home }) => home)
      .filter(isInside)
      .map(({ date, hours, amount, note }) => [date, date.slice(0, 7), hours, pounds(amount), note]),
  ])
  files['GOVUK-SOURCES.txt'] = sources
  files['VAT-working-paper.csv'] = csv(vatPaper(records, from, to))
  files['SOLE-SELECTED-PERIOD.csv'] = csv([
    ['Selected record period, not an annual tax return', 'Value GBP / text'],
    ['From', from],
    ['To', to],
    ['Income-tax record basis', sole.basis],
    ['Turnover ex VAT', pounds(selected.turnover)],
    ['Reviewed recorded costs including staff', pounds(selected.costs)],
    ['Profit before annual tax adjustments', pounds(selected.profit)],
  ])
  files['READ-ME-SOLE.txt'] = readMe(from, to)
  return files
}

function workingPaper({ company, sole }: BusinessRecords, report: SoleReport, includePrivate: boolean) {
  const { plan } = report
  return [
    ['FULL TAX YEAR working paper — not a return', 'Value GBP / text'],
    ['Legal sole trader name', company.soleTraderName ?? ''],
    ['Trading name', company.name],
    ['Private UTR', includePrivate ? sole.utr : 'Omitted'],
    ['Tax year start', report.from],
    ['Tax year end', report.to],
    ['Income Tax accounting method', report.basis],
    ['UK region', report.region],
    ['Turnover excluding charged VAT', pounds(report.turnover)],
    ['Reviewed ordinary expenses', pounds(report.ordinary)],
    ['Recorded staff costs', pounds(report.staff)],
    ['Mileage claims', pounds(report.mileageTotal)],
    ['Home flat-rate claims', pounds(report.homeTotal)],
    ['Expense records awaiting review', report.reviewCount],
    ['Deduction method', plan.method],
    ['Selected deduction', pounds(report.deduction)],
    ['Manual accountant adjustment', pounds(plan.adjustment)],
    ['Adjusted profit / loss', pounds(report.adjustedProfit)],
    ['Taxable profit used; no loss relief', pounds(report.taxableProfit)],
    ['Other entered income', pounds(plan.otherIncome)],
    ['Other trading profit', pounds(plan.otherTradingProfit)],
    ['Personal allowance', pounds(report.personalAllowance)],
    ['Estimated personal Income Tax', pounds(report.incomeTax)],
    ['Estimated Class 4', pounds(report.class4)],
    ['Optional voluntary Class 2', pounds(report.class2)],
    ['Tax already deducted / entered credits', pounds(plan.taxWithheld)],
    ['SA payments recorded for this tax year', pounds(plan.paymentsPaid)],
    ['Estimated balance', pounds(report.balance)],
    ['Illustrative January payment including advance', pounds(report.january)],
    ['Payments on account deducted', 'Recorded ones only; the program’s own pages also take as paid what was due and is not recorded'],
    ['Illustrative July advance', pounds(report.july)],
    ['Drawings; not expense', pounds(report.drawings)],
    ['Owner funding; not turnover', pounds(report.capital)],
    ['MTD / HMRC submission', 'NONE — not connected/approved filing software'],
  ]
}

function vatPaper(records: BusinessRecords, from: BusinessDate, to: BusinessDate) {
  const { output, input } = vat(records, from, to)
  return [
    ['UK VAT box', 'Description', 'Recorded estimate GBP', 'Status'],
    [
      1,
      'Recorded sales output VAT including manual business sales',
      pounds(output),
      `Review actual tax points/eligibility${oldVatRemark(records, from, to)}`,
    ],
    [2, 'Qualifying NI/EU acquisition VAT', '', 'Not modelled'],
    [3, 'Boxes 1+2', '', 'Not complete'],
    [4, 'Recorded eligible input VAT, business percentage applied', pounds(input), 'Review evidence and scheme'],
    [5, 'VAT balance', '', 'Not complete without missing boxes'],
    [6, 'Sales ex VAT', '', 'Accountant review; not complete'],
    [7, 'Purchases ex VAT', '', 'Accountant review; not complete'],
    [8, 'Qualifying NI/EU goods supplies', '', 'Not modelled'],
    [9, 'Qualifying NI/EU goods acquisitions', '', 'Not modelled'],
  ]
}

const readMe = (from: BusinessDate, to: BusinessDate) => `ZRN Pane — SOLE TRADER ACCOUNTANT HANDOVER
Selected CSV record period: ${from} to ${to}
SOLE-working-paper files cover the FULL named tax year, even when selected records cover a shorter period.
How the figures are made. Cash basis: income is the invoice payments received and the separate manual sales. Traditional basis: income is the invoices on the dates on which they were first issued, later corrections on their own dates, and the manual sales. A manual sale must not repeat an invoice payment. Charged VAT is never income. Expenses that nobody has reviewed are not deducted; the business percentage applies to the cost and to its input VAT. Staff costs follow the recorded worker payments, without accrual. Mileage tiers count all earlier journeys of the same tax year, cars and vans together, also where this export covers only part of it. Home claims belong to their entered claim date.
What to review. The £1,000 trading allowance replaces expenses and flat-rate claims and needs eligibility. Drawings and the owner's own money are outside profit. Losses are shown without loss relief. Other entered income is included; savings, dividends, property, student loans, pension relief and annual National Insurance maxima are not modelled. Review the income of all trades of this person. Payments on account are illustrative. VAT boxes that are not supported stay blank. The UTR is omitted unless it was asked for, and is never printed on customer invoices.
This pack is not a Self Assessment return, SA103, MTD submission or HMRC filing, and nothing has been submitted. File with approved software or through an accountant. Exports and receipts are unencrypted: keep the records for as long as the law requires, and transfer them securely.
`
