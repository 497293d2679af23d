import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../main/record-modules.ts'
import type { Expense } from '../shared/records.ts'

const day = { date: '2026-05-04' } as const
const journey = { id: '1', kind: 'mileage', ...day, vehicle: 'AB12 CDE', vehicleType: 'car', miles: 12.5, eligible: true }
const month = { id: '2', kind: 'home', ...day, hours: 40 }
const income = { id: '3', kind: 'income', ...day, amount: 1200, vat: 200 }
const plan = {
  otherIncome: 0,
  otherTradingProfit: 0,
  taxWithheld: 0,
  adjustment: -5,
  paymentsPaid: 0,
  method: 'expenses',
  voluntaryWeeks: 0,
}

test('records of a sole trader are refused where tax could not be reckoned from them', () => {
  const base = rules.migrate(rules.initial())
  const check = (sole: object, expense: object = {}) => {
    const records = structuredClone(base)
    Object.assign(records.sole, { entries: [journey, month, income], plans: { 2026: plan }, mtd: { 2025: null } }, sole)
    records.expenses = [{ ...expense } as Expense]
    return () => rules.validate(records)
  }
  check({})()
  const faults: [RegExp, object, object?][] = [
    [/settings/, { utr: '123' }],
    [/MTD/, { mtd: { 2023: 1 } }],
    [/sole-trader record/, { entries: [income, income] }],
    [/sole-trader record/, { entries: [{ ...income, kind: 'constructor' }] }],
    [/sole-trader record/, { entries: [null] }],
    [/monthly home claim/, { entries: [month, { ...month, id: '9' }] }],
    [/vehicle type/, { entries: [journey, { ...journey, id: '9', vehicleType: 'motorcycle' }] }],
    [/cash record/, { entries: [{ ...income, vat: 1201 }] }],
    [/mileage record/, { entries: [{ ...journey, miles: 0 }] }],
    [/home record/, { entries: [{ ...month, hours: 7.5 }] }],
    [/verified tax years/, { plans: { 2019: plan } }],
    [/tax plan/, { plans: { 2026: { ...plan, method: 'allowance' } } }],
    [/business percentage/, {}, { businessPercent: 101 }],
    [/treatment/, {}, { taxTreatment: 'maybe' }],
    [/payment date/, {}, { taxPaid: true, paidDate: '' }],
  ]
  for (const [message, sole, expense] of faults) assert.throws(check(sole, expense), message)
})
