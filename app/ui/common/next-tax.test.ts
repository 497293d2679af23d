import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { setClock } from '../../shared/business-date.ts'
import type { UxContext } from '../context.ts'
import { nextTax } from './next-tax.ts'

afterEach(() => setClock())

test('what was announced as paid in advance is not asked for again', () => {
  setClock(() => Date.parse('2028-01-10T12:00:00Z'))
  const report = (year: number, paymentsPaid = 0, nonePaid = false) => ({
    year,
    plan: { paymentsPaid, nonePaid },
    from: `${year}-04-06`,
    to: `${year + 1}-04-05`,
    turnover: 3_000_000,
    costs: 0,
    totalTax: 453_180,
    balance: 453_180 - paymentsPaid,
    advance: 226_590,
    january: 679_770 - paymentsPaid,
    july: 226_590,
    deadlines: { online: `${year + 2}-01-31`, july: `${year + 2}-07-31` },
  })
  const due = (...reports: object[]) => {
    const soleReports = Object.fromEntries(reports.map(one => [(one as { year: number }).year, one]))
    const state = { soleReports, business: {}, businessLifecycle: { effectiveDate: null } }
    return nextTax({ state, D: () => ({ taxReminders: [] }) } as unknown as UxContext)?.amount
  }
  assert.equal(due(report(2025), report(2026)), 226_590)
  assert.equal(due(report(2025), report(2026, 100_000)), 579_770, 'what somebody has entered counts')
  assert.equal(due(report(2025), report(2026, 0, true)), 679_770, 'also that nothing was paid')
  assert.equal(due(report(2026)), 679_770, 'nothing was announced in the first year')
})

test('whoever went on in a new business, as for VAT, is reminded of the bill for the year before, though nothing of it is recorded there', () => {
  setClock(() => Date.parse('2027-01-10T12:00:00Z'))
  const report = {
    from: '2025-04-06',
    to: '2026-04-05',
    turnover: 0,
    costs: 0,
    totalTax: 0,
    january: 0,
    july: 0,
    deadlines: { online: '2027-01-31', july: '2027-07-31' },
  }
  const isTold = (business: object, effectiveDate: string | null) => {
    const state = { soleReports: { 2025: report }, business, businessLifecycle: { effectiveDate } }
    return nextTax({ state, D: () => ({ taxReminders: [] }) } as unknown as UxContext)?.traded
  }
  assert.equal(isTold({ company: 'one' }, '2026-10-01'), true)
  assert.equal(isTold({ company: 'one' }, null), false, 'the first one knows its own years')
  assert.equal(isTold({}, '2026-10-01'), false, 'a company went on as a sole trader')
})
