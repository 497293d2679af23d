import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import type { ActionName } from '../../shared/operations/actions.ts'
import { apply } from './view-settings.ts'

function start() {
  const records = rules.migrate(rules.initial())
  return {
    records,
    preferences: records.preferences,
    change: (action: ActionName, input: object = {}) => apply(records, action, { ...input }),
  }
}

test('business figures stand in the order chosen, and in their own where two have the same place', () => {
  const { preferences, change } = start()
  const boxes = { count: 'on', received: true, overdue: 'on', vat: 'on', jobs: false }
  change('kpi-settings', { preset: 'year', visible: 'on', ...boxes, 'order-vat': '1', 'order-received': '', 'order-overdue': '1.5' })
  assert.deepEqual(preferences.kpi, { preset: 'year', visible: true, pinned: false, metrics: ['received', 'count', 'vat', 'overdue'] })
  assert.throws(() => change('kpi-settings', { preset: 'week' }), /^Error: Choose a metric period\.$/)
})

test('preferences read older names, and take a safe value for a wrong one', () => {
  const { records, preferences, change } = start()
  for (const [input, expected] of [
    [{ mode: 'advanced', lockMinutes: '240' }, ['full', 'advanced', 240, 'en']],
    [{ mode: 'pink', lockMinutes: '241', language: 'cy' }, ['full', 'advanced', 15, 'cy']],
    [{ mode: 'easy', lockMinutes: '5' }, ['simple', 'easy', 5, 'cy']],
    [{ lockMinutes: '0', language: 'fr' }, ['simple', 'easy', 15, 'en']],
  ] as const) {
    change('preferences', input)
    assert.deepEqual([preferences.uiMode, records.mode, records.lockMinutes, records.language], expected)
  }
})

test('a reset of the form sections can be undone once', () => {
  const { preferences, change } = start()
  change('ui-sections', { mode: 'easy', notes: 'closed', vat: 'hidden' })
  change('ui-section', { mode: 'easy', section: 'vat', state: 'default' })
  for (const wrong of [{ section: 'other' }, { state: 'ajar' }, { mode: 'none' }]) {
    const input = { mode: 'easy', section: 'vat', state: 'open', ...wrong }
    assert.throws(() => change('ui-section', input), /^Error: Invalid section preference\.$/)
  }
  change('ui-layout-reset', { mode: 'easy' })
  assert.deepEqual(preferences.sections?.['easy'], {})
  change('ui-layout-undo')
  assert.deepEqual(preferences.sections?.['easy'], { notes: 'closed' })
  assert.throws(() => change('ui-layout-undo'), /^Error: No layout reset to undo\.$/)
})
