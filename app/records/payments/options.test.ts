import assert from 'node:assert/strict'
import { test } from 'node:test'
import { source } from '../../shared/markup.ts'
import type { BusinessDocument, BusinessRecords, Company, PaymentOption } from '../../shared/records.ts'
import { apply, followBankText, migrate, paymentHTML, paymentInput, paymentSnapshot, validate } from './options.ts'

const bank = (more: object = {}) => paymentInput({ label: 'Main account', type: 'bank', ...more })
const records = (company: Partial<Company> = {}) =>
  ({ company: { bank: '', ...company }, workers: [], documents: [] }) as unknown as BusinessRecords

test('the payment text of older records becomes the default option, once', () => {
  const old = migrate(records({ bank: 'Sort code 00-00-00' }))
  const [option] = old.company.paymentMethods ?? []
  assert.deepEqual([option?.id, option?.label, option?.type, option?.text], ['legacy-bank', 'Bank transfer', 'bank', 'Sort code 00-00-00'])
  assert.equal(old.company.defaultPaymentMethodId, 'legacy-bank')
  const before = JSON.stringify(old)
  assert.equal(JSON.stringify(migrate(old)), before)

  old.company.paymentMethods = []
  assert.deepEqual(migrate(old).company.paymentMethods, [], 'a deleted option stays deleted')
  old.company.bank = 'New text'
  followBankText(old.company, 'Sort code 00-00-00')
  assert.equal(migrate(old).company.paymentMethods?.[0]?.text, 'New text')
  old.company.bank = ''
  followBankText(old.company, 'New text')
  assert.equal(old.company.paymentMethods?.[0]?.text, '')
})

test('bank numbers have the British form; other ways to pay take any text', () => {
  for (const sortCode of ['12-34-56', '12 34 56', '123456', '12-3456', '']) assert.equal(bank({ sortCode }).sortCode, sortCode)
  for (const sortCode of ['12345', '12/34/56', '1234567']) assert.throws(() => bank({ sortCode }), /^Error: Use a 6-digit UK sort code\./)
  assert.throws(() => bank({ accountNumber: '1234567' }), /^Error: Use an 8-digit UK account number\./)
  const abroad = paymentInput({ label: 'IBAN', type: 'wire', sortCode: '12/34/56', accountNumber: 'DE0212' })
  assert.deepEqual([abroad.type, abroad.accountNumber], ['other', 'DE0212'])
  assert.throws(() => paymentInput({ label: '  ', type: 'cash' }), /^Error: Name this payment option\.$/)
})

test('a document keeps a copy of its option, and tells "none chosen" from "nothing chosen"', () => {
  const option = bank()
  const company = { paymentMethods: [option], defaultPaymentMethodId: option.id }
  const copy = paymentSnapshot(company, {})
  option.label = 'Renamed'
  assert.equal(copy?.label, 'Main account')
  assert.equal(paymentSnapshot(company, { paymentMethodId: '' }), null)
  assert.equal(paymentSnapshot({ paymentMethods: [option] }, {}), undefined)
  assert.throws(() => paymentSnapshot(company, { paymentMethodId: 'gone' }), /^Error: Choose an existing payment option\.$/)
})

test('customers read the option line by line, and nothing of it becomes markup', () => {
  const printed = (paymentInstructions?: PaymentOption | null) =>
    source(
      paymentHTML({ company: { bank: 'Pay <us>' }, ...(paymentInstructions !== undefined && { paymentInstructions }) } as BusinessDocument),
    )
  assert.equal(printed(), '<p>Pay &lt;us&gt;</p>')
  assert.equal(printed(null), '')
  assert.equal(
    printed(bank({ label: 'A & B', accountName: "O'Neill", sortCode: '12-34-56', accountNumber: '12345678', text: 'Quote the number' })),
    '<p><strong>A &amp; B</strong><br>Account name: O&#39;Neill<br>Sort code: 12-34-56<br>Account number: 12345678<br>Quote the number</p>',
  )
  assert.equal(printed(paymentInput({ label: 'Cash', type: 'cash', bankName: 'Kept, not shown' })), '<p><strong>Cash</strong></p>')
})

test('records with broken options are not saved', () => {
  const option = bank()
  const check = (paymentMethods: unknown) => () => validate(records({ paymentMethods: paymentMethods as PaymentOption[] }))
  assert.doesNotThrow(check([option]))
  assert.throws(check([option, option]), /^Error: Invalid payment option identifier\.$/)
  assert.throws(check([{ ...option, id: '' }]), /^Error: Invalid payment option identifier\.$/)
  assert.throws(check(Array.from({ length: 31 }, () => bank())), /^Error: Invalid saved payment options\.$/)
  assert.throws(check([{ ...option, sortCode: '1' }]), /^Error: Use a 6-digit UK sort code\./)
})

test('there is a default as long as there are options', () => {
  const business = migrate(records())
  const { company } = business
  const change = (name: string, input: object) => apply(business, `payment-method-${name}` as 'payment-method-save', { ...input })
  const ids = () => company.paymentMethods?.map(option => option.label + (option.id === company.defaultPaymentMethodId ? '*' : '')).join()
  const idOf = (label: string) => company.paymentMethods?.find(option => option.label === label)?.id

  for (const label of ['Bank', 'Cash', 'Card']) assert.ok(change('save', { label }))
  assert.equal(ids(), 'Bank*,Cash,Card')
  change('save', { id: idOf('Cash'), label: 'Cash in hand', default: 'on' })
  assert.equal(ids(), 'Bank,Cash in hand*,Card')
  assert.throws(() => change('delete', { id: idOf('Bank') }), /^Error: Confirm removal\.$/)
  change('delete', { id: idOf('Cash in hand'), confirm: true })
  assert.equal(ids(), 'Bank*,Card')
  assert.throws(() => change('default', { id: 'gone' }), /^Error: Payment option not found\.$/)
  for (const label of ['Bank', 'Card']) change('delete', { id: idOf(label), confirm: true })
  assert.equal(company.defaultPaymentMethodId, '')

  for (let i = 0; i < 30; i++) change('save', { label: `Option ${i}` })
  assert.throws(() => change('save', { label: 'One more' }), /^Error: Maximum 30 saved payment options\.$/)
  assert.ok(change('save', { id: company.defaultPaymentMethodId, label: 'Changed' }))
  assert.equal(change('other', {}), false)
})
