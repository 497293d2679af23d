import assert from 'node:assert/strict'
import { test } from 'node:test'
import { user } from '../main/fake.ts'
import { business, changed, draft, last } from '../main/sample.fake.ts'
import { search } from './search.ts'

test('one text finds clients by their people, and documents newest first', () => {
  const records = business()
  last(records.clients).contacts = [{ id: 'c', name: 'Zoë Hart', role: '', email: '', phone: '' }]
  for (let i = 0; i < 12; i++) draft(records, { reference: `PO-${i}` })
  Object.assign(last(records.documents), { deletedAt: '2026-10-15T12:00:00.000Z' })
  const all = (text: string, who = user()) => search(records, who, text)
  assert.deepEqual(
    all('  zoe\u0308 ').map(({ title }) => title),
    ['Acme Ltd'],
  )
  assert.deepEqual(
    all('po-1').map(({ id }) => records.documents.findIndex(document => document.id === id)),
    [10, 1],
  )
  assert.equal(all('acme').length, 9)
  assert.deepEqual(
    all('acme', user('Staff')).map(({ type }) => type),
    ['client'],
  )
  assert.deepEqual(all('   '), [])
})

test('a telephone number and an apostrophe are found however they were typed', () => {
  const records = business()
  Object.assign(last(records.clients), { name: 'Pat O’Brien', phone: '07700 900123' })
  for (const typed of ['07700900123', '+44 7700 900123', '7700 900', "o'brien", 'O’Brien', 'O`Brien']) {
    assert.equal(search(records, user(), typed).length, 1, typed)
  }
  assert.deepEqual(search(records, user(), '07700900124'), [])
})

test('what begins with the text comes before what only has it', () => {
  let records = changed(business(), 'job-save', { name: 'Roof, Mill Lane' })
  records = changed(records, 'job-save', { name: 'Mill Lane kitchen' })
  records = changed(records, 'job-save', { name: 'Windows, Mill Lane' })
  assert.deepEqual(
    search(records, user(), 'mill').map(({ title }) => title),
    ['Mill Lane kitchen', 'Windows, Mill Lane', 'Roof, Mill Lane'],
  )
})

test('an invoice is found by its work, and by an amount with its pence', () => {
  const records = business()
  draft(records, { lines: [{ description: 'Hedge trimming', quantity: 1, price: 1784.4, vat: 0 }] })
  for (const typed of ['hedge', '£1,784.40', '1784.40']) assert.equal(search(records, user(), typed).length, 1, typed)
  for (const typed of ['1784.41', '784.40', '1784']) assert.equal(search(records, user(), typed).length, 0, typed)
})
