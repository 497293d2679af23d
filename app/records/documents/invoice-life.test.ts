import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { business, changed, setDay } from '../../main/sample.fake.ts'
import type { BusinessDocument, BusinessRecords } from '../../shared/records.ts'
import type { Refusal } from '../../shared/refusal.ts'
import { apply, plan } from '../../trash/documents.ts'
import { events } from '../figures/ledger.ts'

/** Random numbers between 0 and 1 that a seed repeats. */
function sequence(seed: number) {
  let last = seed
  return () => (last = (last * 48_271) % 2_147_483_647) / 2_147_483_647
}

function income(documents: BusinessDocument[], until = '9999') {
  const posted = events({ documents }).filter(({ date }) => date <= until)
  const sum = (amount: 'net' | 'vat' | 'total') => posted.reduce((sum, event) => sum + event[amount], 0)
  return [sum('net'), sum('vat'), sum('total')]
}

/** Something that can be done with an invoice, whether it may be or not. */
function step(records: BusinessRecords, day: string, random: () => number): BusinessRecords {
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]
  const document = pick(records.documents)
  const { id, payments, total } = document ?? { id: '', payments: [], total: 0 }
  const paid = payments.find(({ amount }) => amount > 0)
  const lines = () => [
    {
      description: 'Work',
      quantity: (random() * 5 + 0.01).toFixed(2),
      price: (random() * 900).toFixed(2),
      vat: pick([0, 5, 20]),
      unit: 'h',
    },
  ]
  const dates = { date: day, due: day, supply: day }
  const sure = { id, reason: 'Agreed', confirm: true }
  const due = total - payments.reduce((sum, { amount }) => sum + amount, 0)
  const pounds = (pence = 0) => (pence / 100).toFixed(2)
  const actions = {
    document: { clientId: records.clients[0]?.id, ...dates, lines: lines() },
    issue: { id },
    payment: { id, amount: pounds(pick([due, due / 2])), date: day, method: 'Cash' },
    'payment-adjust': {
      ...sure,
      paymentId: paid?.id,
      kind: pick(['reversal', 'refund']),
      amount: pounds(paid?.amount),
      date: day,
    },
    'correct-document': { ...sure, notes: day },
    'financial-edit': { ...document, ...sure, ...pick([{ lines: lines() }, { due: '2026-12-31' }]) },
    'cancel-invoice': sure,
  }
  const action = pick([...(Object.keys(actions) as (keyof typeof actions)[]), undefined])
  if (action) return changed(records, action, actions[action])
  const copy = structuredClone(records)
  const reviewed = plan(copy, [id], pick(['trash', 'restore', 'purge']))
  apply(copy, { ...reviewed, confirm: true })
  return copy
}

test('whatever becomes of invoices, earlier days keep their income, and it adds up to what the invoices say', () => {
  let done = 0
  for (let seed = 1; seed <= 25; seed++) {
    const random = sequence(seed * 7919)
    let records = business({ vatRegistered: true, vatNumber: '123456789' })
    for (let day = 1; day <= 60; day++) {
      const [yesterday, today] = [day, day + 1].map(count => new Date(Date.UTC(2026, 0, count)).toISOString().slice(0, 10)) as [
        string,
        string,
      ]
      setDay(today)
      let next: BusinessRecords
      try {
        next = step(records, today, random)
      } catch (error) {
        assert.ok((error as Refusal).message.length > 0 && !(error instanceof TypeError), String(error))
        continue
      }
      done++
      rules.migrate(next)
      rules.validateDatabase(next)
      rules.validate(next)
      const where = `seed ${seed}, ${today}`
      const before = records.documents.filter(({ issued }) => issued).map(({ id }) => id)
      assert.deepEqual(
        income(
          next.documents.filter(({ id }) => before.includes(id)),
          yesterday,
        ),
        income(records.documents, yesterday),
        where,
      )
      for (const document of next.documents.filter(({ issued }) => issued)) {
        const { archived, net, vat, total } = document
        assert.deepEqual(income([document]), archived ? [0, 0, 0] : [net, vat, total], `${where}, ${document.number}`)
      }
      records = next
    }
  }
  assert.ok(done > 300, `${done} steps`)
})
