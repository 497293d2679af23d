import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeMain } from '../fake.ts'
import { readinessHandlers } from './invoice-readiness.ts'
import { business, draft } from '../sample.fake.ts'

test('a user sees put-away warnings again after a reset, others keep theirs', async () => {
  const records = business()
  const { id } = draft(records)
  records.preferences.invoiceWarnings115 = { version: 1, users: { owner: true, other: true } }
  const main = fakeMain({ records })
  const handlers = readinessHandlers(main)
  const suppressed = async () => (await main.call(handlers, 'document-readiness', { id })).warningsSuppressed
  assert.equal(await suppressed(), true)
  await main.call(handlers, 'invoice-warnings-reset')
  assert.equal(await suppressed(), false)
  assert.deepEqual(main.records.preferences.invoiceWarnings115?.users, { other: true })
  for (const input of [id, { id, more: 1 }, {}]) {
    await assert.rejects(main.call(handlers, 'document-readiness', input), /^Error: Choose a document to review\.$/)
  }
})
