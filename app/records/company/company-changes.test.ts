import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { business, changed } from '../../main/sample.fake.ts'
import { setClock } from '../../shared/business-date.ts'
import { apply } from './company-changes.ts'

afterEach(() => setClock())

test('the look of documents changes back and forth, also to that of a business which never chose one', () => {
  const records = business({ vatRegistered: true })
  const look = () => [records.company.documentStyle, records.company.logoWidth, records.company.color].join()
  apply(records, 'document-style', { documentStyle: 'bold', logoWidth: 200, color: '#112233' })
  assert.equal(look(), 'bold,200,#112233')
  assert.throws(() => apply(records, 'document-style-reset', { undo: true }), /^Error: Confirm document appearance reset\.$/)
  const undo = () => apply(records, 'document-style-reset', { confirm: true, undo: true })
  undo()
  assert.equal(look(), 'classic,130,#2652df')
  undo()
  assert.equal(look(), 'bold,200,#112233')
  apply(records, 'document-style-reset', { confirm: true })
  assert.equal(look(), 'classic,130,#2652df')
  assert.ok(records.company.vatRegistered)
  assert.equal(records.company.name, 'Hill Plumbing Ltd')
})

test('the company form carries the tax type and the first payment option with it', () => {
  const records = business({ bank: 'Old account' })
  apply(records, 'company', { ...records.company, businessType: 'sole', bank: 'New account' })
  assert.equal(records.tax.businessType, 'sole')
  assert.equal(records.company.paymentMethods?.[0]?.text, 'New account')
  assert.throws(() => apply(records, 'company-fy', { from: '2026-02-30' }), /^Error: Choose a valid financial-year start date\.$/)
})

test('whoever becomes VAT registered charges VAT for saved services, too, and may then set another rate', () => {
  const rates = ({ services }: ReturnType<typeof business>) => services.map(({ vat }) => vat)
  const before = changed(business(), 'service', { description: 'Boiler', price: '100', vat: 0 })
  const registered = changed(before, 'company', { ...before.company, vatRegistered: true })
  assert.deepEqual([rates(before), rates(registered)], [[0], [20]])
  assert.deepEqual(rates(changed(before, 'features', { vatRegistered: true })), [20])
  const zero = changed(registered, 'service', { ...registered.services[0], price: '100', vat: 0 })
  assert.deepEqual(rates(changed(zero, 'company', { ...zero.company, phone: '01904 555 123' })), [0])
})
