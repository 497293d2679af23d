import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft } from '../main/sample.fake.ts'
import { cancelInvoice } from '../records/documents/corrections.ts'
import { issue } from '../records/documents/issuing.ts'
import { payment } from '../records/payments/payments.ts'
import { translator } from './texts/translator.ts'
import { deedOf } from './activity-words.ts'

test('what happened to an invoice is told in the language of the page, with its number', () => {
  const records = business()
  for (const price of [100, 200]) issue(records, draft(records, { lines: [{ description: 'Work', quantity: 1, price, vat: 0 }] }).id)
  const [paid, cancelled] = records.documents.map(({ id }) => id)
  payment(records, paid ?? '', { amount: '100', date: '2026-10-15' })
  cancelInvoice(records, { id: cancelled, reason: 'Ordered twice', confirm: true })
  assert.deepEqual(
    records.activity.map(({ action }) => deedOf(translator('de'), action)),
    [
      'Dokument · storniert · INV-00002',
      'Zahlung · erfasst · INV-00001',
      'Dokument · ausgestellt · INV-00002',
      'Dokument · ausgestellt · INV-00001',
    ],
  )
})

test('a rise of the rates is told by how much, and what only an older version knows in its own words', () => {
  const rise = 'Hourly rate increase 5.00%: 3 workers, 2 clients; 0 clients without hourly rates skipped.'
  const told = [rise, 'Updated worker-hours', 'Saved C:\\Invoices'].map(action => deedOf(translator('de'), action))
  assert.deepEqual(told, ['Stundensätze · geändert · 5.00%', 'Arbeitsstunden · geändert', 'Saved C:\\Invoices'])
})
