import assert from 'node:assert/strict'
import { test } from 'node:test'
import { sampleState } from '../ui/sample.fake.ts'
import { type ListsSent, pack, type SentState, unpack } from './state-changes.ts'

const state = (services: readonly string[]) => {
  const whole = sampleState()
  const saved = services.map(description => ({ id: description, description, price: 1, pricePence: 100, vat: 0 as const }))
  // Lists inside a part, as the messages of the e-mail, are no other.
  const preferences = { ...whole.data.preferences, paths: saved }
  return { ...whole, data: { ...whole.data, services: saved, preferences } }
}

test('the page has the records as they are after every change, though only that was sent', () => {
  const versions = ['', 'a', 'a b c', 'a x c', 'x c', 'c x', 'c c c', 'c c', 'new c c', 'new c c old', 'd c b a', 'f e d c', 'g', '']
  let main: ListsSent | undefined
  let page: ListsSent | null = null
  for (const [number, services] of versions.entries()) {
    const now = state(services.split(' ').filter(Boolean))
    const packed: ReturnType<typeof pack> = pack(now, number, main)
    const arrived: ReturnType<typeof unpack> = unpack(JSON.parse(JSON.stringify(packed.sent)) as SentState, page)
    assert.deepEqual(arrived.state, JSON.parse(JSON.stringify(now)), services)
    if (number > 0) {
      assert.deepEqual(packed.sent.changes?.['documents']?.between, [])
      assert.deepEqual(packed.sent.changes['preferences.paths'], packed.sent.changes['services'])
    }
    if (services === 'f e d c') assert.equal(packed.sent.changes?.['services']?.between.length, 2)
    main = packed.lists
    page = arrived.lists
  }
})
