import assert from 'node:assert/strict'
import { test } from 'node:test'
import { dates, dayAndTime, shortDate } from './dates.ts'
import { languages } from './languages.ts'

test('a day has one short form in each language, whoever writes it', () => {
  const days = Array.from({ length: 12 }, (_, month) => `2026-${String(month + 1).padStart(2, '0')}-05`)
  for (const language of languages) {
    const medium = dates(language, { dateStyle: 'medium', timeZone: 'UTC' })
    for (const day of days)
      assert.equal(shortDate(language, day).replaceAll('\u00a0', ' '), medium.format(new Date(day)).replaceAll('\u00a0', ' '))
  }
  assert.equal(shortDate('en', '2026-10-26'), '26\u00a0Oct\u00a02026')
  assert.deepEqual(
    ['', undefined, null, '2026-02-30', 'spring'].map(other => shortDate('de', other)),
    ['', '', '', '2026-02-30', 'spring'],
  )
  assert.equal(dayAndTime('de', '2026-06-30T23:30:00.000Z'), '01.07.2026, 00:30')
})
