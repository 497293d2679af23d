import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { BusinessDocument, BusinessRecords, Payment } from '../../shared/records.ts'
import { events, received } from './ledger.ts'

const invoice = (more: object = {}) =>
  ({
    id: 'i',
    number: 'INV-00001',
    kind: 'invoice',
    issued: true,
    date: '2026-03-01',
    supply: '2026-02-27',
    net: 1000,
    vat: 200,
    total: 1200,
    payments: [],
    ...more,
  }) as unknown as BusinessDocument
const adjustment = { id: 'a', number: 'INV-00001-ADJ-1', date: '2026-04-10', net: -250, vat: -50, total: -300, reason: 'Less work' }
const paid = (amount: number, date = '2026-03-01') => ({ amount, date }) as Payment

test('an invoice counts as it was issued, and each change on its own day', () => {
  const corrected = invoice({
    net: 750,
    vat: 150,
    total: 900,
    issuedSnapshot: invoice({ workerIds: ['w'] }),
    financialAdjustments: [adjustment],
  })
  const legacy = invoice({ id: 'j', total: 1, revisions: [{ document: invoice({ total: 7 }) }] })
  const none = [{ issued: false }, { kind: 'quote' }, { deletedAt: 'x' }, { purgedAt: 'x' }].map(invoice)
  const bankIncome = [
    { id: '12345678-9', date: '2026-03-05', amount: 120, net: 100, vat: 20, state: 'posted' },
    { id: 'undone', date: '2026-03-05', amount: 5, net: 5, vat: 0, state: 'reversed' },
  ] as BusinessRecords['bankIncome']
  const list = events({ documents: [corrected, ...none, legacy], bankIncome })
  assert.deepEqual(
    list.map(({ number, date, supply, total, workerIds }) => [number, date, supply, total, workerIds.join()]),
    [
      ['BANK-12345678', '2026-03-05', '2026-03-05', 120, ''],
      ['INV-00001', '2026-03-01', '2026-02-27', 1200, 'w'],
      ['INV-00001-ADJ-1', '2026-04-10', '2026-04-10', -300, 'w'],
      ['INV-00001', '2026-03-01', '2026-02-27', 7, ''],
    ],
  )
  assert.deepEqual(
    list.map(event => 'cashTotal' in event && [event.cashNet, event.cashVAT, event.cashTotal]),
    [false, [750, 150, 900], false, [1000, 200, 1]],
  )
  assert.equal(events({ documents: [corrected] }).length, 2)
})

test('the VAT shares of payments add up to the penny, in whatever order and period they are asked for', () => {
  const thirds = { vat: 167, total: 1000, payments: [paid(334, '2026-05-01'), paid(333, '2026-03-01'), paid(333, '2026-04-01')] }
  const months = ['2026-03', '2026-04', '2026-05'].map(month => received(thirds, `${month}-01`, `${month}-31`))
  assert.deepEqual(months, [
    { net: 277, vat: 56 },
    { net: 278, vat: 55 },
    { net: 278, vat: 56 },
  ])
  assert.deepEqual(received({ vat: 0, total: 0, payments: [paid(5)] }, '2026-03-01', '2026-03-31'), { net: 5, vat: 0 })

  let seed = 5
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  for (let run = 0; run < 500; run++) {
    const total = 1 + random(500_000)
    const event = { vat: random(Math.ceil(total / 6)), total, payments: [] as Payment[] }
    let open = total
    while (open > 0 && event.payments.length < 12) {
      const amount = event.payments.length === 11 ? open : 1 + random(open)
      event.payments.push(paid(amount, `2026-${String(1 + random(12)).padStart(2, '0')}-15`))
      open -= amount
      if (random(4) === 0) {
        const back = 1 + random(amount)
        event.payments.push(paid(-back, '2026-12-31'))
        open += back
      }
    }
    const whole = received(event, '2026-01-01', '2026-12-31')
    const parts = Array.from({ length: 12 }, (_, i) => String(i + 1).padStart(2, '0')).map(m =>
      received(event, `2026-${m}-01`, `2026-${m}-31`),
    )
    const sum = (member: 'net' | 'vat') => parts.reduce((all, part) => all + part[member], 0)
    assert.deepEqual({ net: sum('net'), vat: sum('vat') }, whole)
    assert.equal(whole.net + whole.vat, total - open)
    if (open === 0) assert.equal(whole.vat, event.vat, 'who paid all has paid the VAT')
  }
})
