import assert from 'node:assert/strict'
import { before, test } from 'node:test'
import { rows } from '../../shared/texts/translator.ts'
import { missingKeys, translate } from './languages.ts'
import { translator } from '../common/translator.ts'

before(async () => {
  assert.equal(translate('de', 'Save'), 'Speichern', 'common words need no table')
  Object.assign(globalThis, { document: {} })
  await import('./translations.ts')
  await import('../../shared/error-messages.ts')
})

test('the scripts of the page bring all texts together, English included', () => {
  const table = globalThis.ZRNTranslations ?? {}
  assert.deepEqual(Object.keys(table).toSorted(), Object.keys(rows).toSorted())
  assert.deepEqual(
    Object.entries(table).filter(([english, entry]) => entry.en !== english || !entry.cy),
    [],
  )
})

test('the texts of release 67 stand in all languages, in the order that they had', async () => {
  await import('./release-67.ts')
  const rows = globalThis.ZRNR67Labels
  assert.deepEqual([rows.length, rows[0]?.[0]], [87, 'Preview → queue → send one at a time. Accepted is not delivered.'])
  assert.deepEqual(
    rows.filter(row => row.length !== 6 || !row.every(Boolean)),
    [],
  )
  assert.deepEqual(
    rows.find(([english]) => english === 'Day'),
    ['Day', 'День', 'День', 'Dzień', 'Tag', 'Diwrnod'],
  )
})

test('a text without translation is shown in English and remembered once for each language', () => {
  const table = { Ledger: { ru: '', de: 'Hauptbuch' } }
  Object.assign(globalThis.ZRNTranslations ?? {}, table)
  const shown = [translate('de', 'Ledger'), translate('ru', 'Ledger', 'Книга'), translate('ru', 'Ledger'), translate('cy', 'Ledger')]
  assert.deepEqual(shown, ['Hauptbuch', 'Книга', 'Ledger', 'Ledger'])
  translate('cy', 'Ledger')
  translate('en', 'No such text')
  assert.deepEqual(missingKeys(), ['ru:Ledger', 'cy:Ledger'])
})

test('the page’s texts follow the language on screen', () => {
  let language: 'en' | 'pl' = 'en'
  const T = translator(() => language)
  assert.equal(T('{shown} of {total}', { shown: 1, total: 2 }), '1 of 2')
  language = 'pl'
  assert.equal(T('{shown} of {total}', { shown: 1, total: 2 }), '1 z 2')
})
