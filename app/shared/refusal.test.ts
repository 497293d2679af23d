import assert from 'node:assert/strict'
import { test } from 'node:test'
import { refusal } from './refusal.ts'

test('a refusal reads as a finished English sentence and keeps what its translation needs', () => {
  const error = refusal('{shown} of {total}', { shown: '{total}', total: '$& 5' }, 'SOME_CODE')
  assert.equal(error.message, '{total} of $& 5')
  assert.deepEqual({ ...error }, { template: '{shown} of {total}', values: { shown: '{total}', total: '$& 5' }, code: 'SOME_CODE' })
  assert.deepEqual({ ...refusal('Save') }, {})
})
