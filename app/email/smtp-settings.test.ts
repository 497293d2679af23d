import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { BusinessRecords } from '../shared/records.ts'
import { smtp } from './smtp-settings.ts'

const records = () =>
  ({
    smtp: { host: 'mail.example.com', port: 465, user: 'ann', from: 'ann@example.com', password: 'saved', secure: true },
  }) as BusinessRecords

test('the saved password never goes to another server or account', () => {
  const business = records()
  const save = (more: object) => smtp(business, { ...business.smtp, password: '', ...more })
  for (const other of [{ host: 'evil.example.com' }, { user: 'bob' }])
    assert.throws(() => save(other), /^Error: Enter the app password again/)
  save({ port: '587', from: 'office@example.com' })
  assert.deepEqual(business.smtp, {
    host: 'mail.example.com',
    port: 587,
    secure: false,
    from: 'office@example.com',
    user: 'ann',
    password: 'saved',
  })
})

test('refuses what no mail server would take', () => {
  const save = (more: object) => () => smtp(records(), { ...records().smtp, ...more })
  for (const wrong of [{ host: 'mail example' }, { host: '' }, { port: 25 }, { from: 'Ann <ann@example.com>' }, { from: '' }]) {
    assert.throws(save(wrong), /^Error: Use a valid SMTP host, port 465 or 587 and sender address\.$/, JSON.stringify(wrong))
  }
})

test('Gmail takes an app password of 16 letters, typed with or without blanks', () => {
  const business = records()
  const save = (password: string) => smtp(business, { ...business.smtp, host: 'SMTP.gmail.com', password })
  for (const password of ['my real password', 'abcdefghijklmno1'])
    assert.throws(() => save(password), /^Error: Gmail requires the 16-letter/)
  save('abcd efgh\u00a0ijkl mnop')
  assert.equal(business.smtp.password, 'abcdefghijklmnop')
})
