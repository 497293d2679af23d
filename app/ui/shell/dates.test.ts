import assert from 'node:assert/strict'
import { after, test } from 'node:test'
import { setClock } from '../../shared/business-date.ts'
import { typedDate } from './dates.ts'

after(() => setClock())

test('a written date is read with the day first, and its year is one of ours', () => {
  setClock(() => Date.parse('2026-10-15T12:00:00Z'))
  const typed = {
    '1/12/2026': '2026-12-01',
    '1.2.26': '2026-02-01',
    '05-06-07': '2007-06-05',
    '3/4/71': '1971-04-03',
    '2026-1-9': '2026-01-09',
    '31/2/2026': '2026-02-31',
    '15102026': undefined,
    '1/12': undefined,
    '1/2/202': undefined,
  }
  assert.deepEqual(Object.fromEntries(Object.keys(typed).map(text => [text, typedDate(text)])), typed)
})
