import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import { dueReminders } from './reminders.ts'

test('the last reminder whose day has come is due, and none where no day will ever come', () => {
  const records = business()
  const invoice = issue(records, draft(records).id)
  const due = dueReminders({ messages: [], reminders: { enabled: true, offsets: [-3, 0, 7, 14], disabledClients: [] } }, '2026-10-15')
  const cases = { '2026-10-19': undefined, '2026-10-18': -3, '2026-10-15': 0, '2026-10-09': 0, '2026-10-08': 7, '9999-12-31': undefined }
  for (const [day, offset] of Object.entries(cases)) assert.equal(due({ ...invoice, due: day }), offset, day)
})
