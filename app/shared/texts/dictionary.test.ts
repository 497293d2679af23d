import assert from 'node:assert/strict'
import { test } from 'node:test'
import { addIfAbsent, addRows, type Entry, keepExisting, keepTranslated, overrideGiven, type Policy, replaceRow } from './dictionary.ts'

test('a script that adds a text keeps, completes or replaces the entry that stands there', () => {
  const before: Entry = { en: 'Pay', ru: 'Оплата', pl: 'Pay', de: '' }
  const added: Entry = { ru: 'Платёж', pl: 'Zapłać', de: 'Zahlen' }
  const cases: [policy: Policy, result: Entry][] = [
    [replaceRow, { en: 'Pay', ru: 'Платёж', pl: 'Zapłać', de: 'Zahlen' }],
    [addIfAbsent, { en: 'Pay', ru: 'Оплата', pl: 'Pay', de: '' }],
    [keepExisting, { en: 'Pay', ru: 'Оплата', pl: 'Pay', de: 'Zahlen' }],
    [keepTranslated, { en: 'Pay', ru: 'Оплата', pl: 'Zapłać', de: 'Zahlen' }],
    [overrideGiven, { en: 'Pay', ru: 'Платёж', pl: 'Zapłać', de: 'Zahlen' }],
  ]
  for (const [policy, result] of cases) {
    globalThis.ZRNTranslations = { Pay: before }
    addRows({ Pay: added, toString: added }, policy)
    assert.deepEqual(globalThis.ZRNTranslations, { Pay: result, toString: { en: 'toString', ...added } }, policy.name)
  }
})
