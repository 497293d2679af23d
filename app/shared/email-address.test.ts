import assert from 'node:assert/strict'
import { test } from 'node:test'
import { input, valid } from './email-address.ts'

test('only one plain mailbox is an address', () => {
  const good = ["o'neil+vat@mail.example.co.uk", `${'a'.repeat(64)}@example.com`, 'a_b@x-1.io']
  for (const address of good) assert.equal(valid(address), true, address)
  const bad = [
    '',
    'a@localhost',
    'a@b@example.com',
    'Ann <ann@example.com>',
    'a@example.com,b@example.com',
    'a@example.com\nBcc: b@example.com',
    'a@example.com\n',
    '.a@example.com',
    'a..b@example.com',
    'a@-example.com',
    'a@example-.com',
    'ä@example.com',
    `${'a'.repeat(65)}@example.com`,
    `a@${'b'.repeat(64)}.com`,
    `a@${'b.'.repeat(126)}com`,
    7,
  ]
  for (const address of bad) assert.equal(valid(address), false, String(address))
  assert.equal(input(' a@example.com '), 'a@example.com')
  assert.equal(input(undefined), '')
})
