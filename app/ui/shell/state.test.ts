import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createState, forgetBusiness } from './state.ts'

test('after a lock nothing of the business is left in memory, but the lists keep their order', () => {
  const page = createState()
  const filters = { documentOrder: 'oldest', docFilter: 'overdue', listPages: { client: 3 } } as const
  const secret = { name: 'Harbour & Vale' }
  const secrets: Partial<Record<keyof typeof page, unknown>> = {
    state: secret,
    modal: secret,
    editor: secret,
    editorBaseline: 'Harbour & Vale',
    searches: { client: 'Harbour' },
    ticked: { doc: new Set(['Harbour']) },
    migrationPending: { password: 'Harbour' },
  }
  Object.assign(page, filters, secrets)
  forgetBusiness(page)
  const left = JSON.stringify(page, (_key, value) => (value instanceof Set ? [...value] : value))
  assert.doesNotMatch(left, /Harbour/)
  assert.deepEqual({ ...page, ...filters }, page)
})
