import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft } from '../../main/sample.fake.ts'
import { source } from '../../shared/markup.ts'
import type { Company } from '../../shared/records.ts'
import { assertComplete, banner, review, sellerName, vatNumber } from './readiness.ts'
import { issue } from './issuing.ts'

const gaps = (company: Partial<Company>, more = {}) => {
  const records = business(company)
  const { required, optional } = review(records, draft(records, more).id, 'ann')
  return [required, optional].map(list => list.map(gap => gap.code).join(' '))
}

test('an invoice names both sides; what a quotation lacks only warns', () => {
  const [nobody, warnings] = gaps({ name: '', address: '', phone: '1', logo: 'data:' })
  assert.deepEqual([nobody, warnings], ['companyName companyAddress', 'email website paymentDetails'])
  assert.equal(gaps({ name: '', businessType: 'sole', soleTraderName: 'Ann Hill' })[0], '')
  assert.equal(gaps({ businessType: 'sole' })[0], 'soleTraderName')
  assert.equal(gaps({ vatRegistered: true })[0], 'vatNumber')
  assert.equal(gaps({ vatRegistered: true, vatNumber: 'DE123456789' })[0], 'vatNumberFormat')
  assert.deepEqual(gaps({ name: '', vatRegistered: true }, { kind: 'quote' }), ['', 'logo phone email website paymentDetails companyName'])
})

test('only the British forms of a VAT number pass', () => {
  for (const good of ['GB 123 4567 89', '123456789012', 'xi123456789', 'GD123', 'GBHA999']) assert.equal(vatNumber(good), true, good)
  for (const bad of ['GB12345678', 'DE123456789', 'XIGD123', 'GB123456789A']) assert.equal(vatNumber(bad), false, bad)
})

test('the review tells when something else would be issued than what was looked at', () => {
  const records = business()
  const { id } = draft(records)
  const first = review(records, id, 'ann')
  assert.equal(first.sourceChanged, false)
  records.clients.forEach(client => (client.name = 'Renamed'))
  const second = review(records, id, 'ann')
  assert.notEqual(second.reviewHash, first.reviewHash)
  assert.equal(second.sourceChanged, true)
  records.company.vatRegistered = true
  records.company.vatNumber = '123456789'
  assert.deepEqual(
    review(records, id, 'ann').required.map(gap => gap.code),
    ['vatSettingsChanged'],
  )
})

test('a document that is no valid invoice says so on top of its page', () => {
  const records = business({ vatRegistered: true, vatNumber: '123456789' })
  const document = draft(records)
  const shown = () => source(banner(document)).replace(/<[^>]*>/g, '')
  assert.equal(shown(), 'DRAFT — NOT A VALID VAT INVOICE')
  issue(records, document.id)
  assert.equal(shown(), '')
  assertComplete(document)
  document.client.address = ''
  assert.equal(shown(), 'INCOMPLETE VAT RECORD — NOT A VALID VAT INVOICE')
  assert.throws(() => assertComplete(document), { code: 'INVOICE_DETAILS_REQUIRED', message: /details: clientAddress\. Your draft/ })
  document.company.vatRegistered = false
  assert.equal(shown(), 'INCOMPLETE INVOICE RECORD — REQUIRED DETAILS MISSING')
})

test('a sole trader without a trading name sells under the own name', () => {
  assert.equal(sellerName({ name: ' ', businessType: 'sole', soleTraderName: 'Ann Hill' }), 'Ann Hill')
  assert.equal(sellerName({ name: '', businessType: 'limited', soleTraderName: 'Ann Hill' }), '')
})
