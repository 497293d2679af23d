import assert from 'node:assert/strict'
import { test } from 'node:test'
import { features, included, initialise, mode, modules, navigation, utilityLabel, validate } from './presentation.ts'
import type { BusinessRecords } from './records.ts'

const records = (preferences: Record<string, unknown> = {}, more: { mode?: string; sole?: boolean } = {}) =>
  ({
    mode: more.mode ?? 'easy',
    preferences,
    tax: { businessType: more.sole ? 'sole' : 'limited' },
  }) as unknown as BusinessRecords

const basics = ['dashboard', 'documents', 'clients', 'workers']

test('records from before there were three modes keep the view that they had', () => {
  for (const [older, newer] of [
    ['advanced', 'full'],
    ['easy', 'simple'],
  ] as const) {
    const before = records({}, { mode: older })
    assert.equal(mode(before), newer)
    assert.equal(initialise(before).preferences.uiMode, newer)
    assert.ok(validate(before))
    assert.deepEqual(Object.keys(before.preferences.moduleVisibility ?? {}), [...modules])
  }
})

test('what is stored stays, also when it is wrong, and validation finds it', () => {
  for (const wrong of [{ uiMode: 'advanced' }, { visualStyle: 'dark' }, { moduleVisibility: { bank: true } }, { moduleVisibility: [] }]) {
    assert.throws(() => validate(initialise(records(wrong))), /^Error: Invalid presentation preferences\.$/, JSON.stringify(wrong))
  }
  assert.ok(validate(initialise(records({ density: 'dense', modeAccents: false }))))
})

test('the main pages follow mode and kind of business', () => {
  const full = navigation(records({ uiMode: 'full' }))
  assert.deepEqual(
    full.join(),
    `${basics.join()},unpaid,expenses,bank,jobs,quotes,recurring,reports,services,accountant,taxTools,calculators,email,notebook`,
  )
  assert.equal(navigation(records({ uiMode: 'full' }, { sole: true })).join(), full.join().replace(',email', ',sole,email'))
  assert.deepEqual(navigation(records({ uiMode: 'simple' }, { sole: true })), [...basics, 'unpaid', 'expenses', 'reports'])
  const hidden = Object.fromEntries(modules.map(name => [name, false]))
  assert.deepEqual(navigation(records({ uiMode: 'custom', moduleVisibility: { ...hidden, sole: true } })), basics.slice(0, 3))
  assert.ok(included(records({ uiMode: 'custom', moduleVisibility: {} }), 'bank'), 'a module without an entry is shown')
})

test('a custom view keeps the switches that no module stands for', () => {
  const stored = { workers: true, jobs: false, quotes: true, supplierCredit: true, advanced: false, other: true }
  assert.deepEqual(features(records({ uiMode: 'custom', moduleVisibility: { workers: false }, features: stored })), {
    workers: false,
    jobs: true,
    quotes: true,
    supplierCredit: true,
    advanced: true,
    other: true,
  })
  assert.deepEqual(features(records({ uiMode: 'simple', features: stored })), {
    workers: true,
    jobs: false,
    quotes: false,
    supplierCredit: false,
    advanced: false,
  })
})

test('two pages have a short label, English where the language is unknown', () => {
  assert.deepEqual(
    [utilityLabel('users', 'cy'), utilityLabel('users', 'xx'), utilityLabel('background', 'en'), utilityLabel('settings', 'en')],
    ['Defnyddwyr', 'Users', 'Background', null],
  )
})
