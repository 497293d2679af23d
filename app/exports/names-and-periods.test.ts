import assert from 'node:assert/strict'
import { test } from 'node:test'
import { unique } from './pdf-names.ts'
import { range } from './periods.ts'

test('no file of an archive writes over another, also where names differ only in their letters', () => {
  const names = (...wanted: string[]) => {
    const taken = new Set<string>()
    return wanted.map(name => unique(name, taken))
  }
  assert.deepEqual(names('invoice.pdf', 'invoice.pdf', 'Invoice.PDF'), ['invoice.pdf', 'invoice-2.pdf', 'Invoice-3.pdf'])
  assert.deepEqual(names('INV-00001.pdf', 'inv-00001.pdf'), ['INV-00001.pdf', 'inv-00001-2.pdf'])
  assert.deepEqual(names('', '.pdf', '../a\\b\n.pdf'), ['Invoice.pdf', 'Invoice-2.pdf', '.._a_b_.pdf'])
  assert.deepEqual(names('a.pdf.missing.txt', 'a.pdf.missing.txt', 'a.txt'), ['a.pdf.missing.txt', 'a.pdf.missing-2.txt', 'a.txt.pdf'])
})

test('previous periods are complete calendar periods', () => {
  const cases: [preset: string, day: string, from: string, to: string][] = [
    ['week', '2026-03-02', '2026-02-23', '2026-03-01'],
    ['week', '2026-03-08', '2026-02-23', '2026-03-01'],
    ['month', '2024-03-31', '2024-02-01', '2024-02-29'],
    ['month', '2026-01-15', '2025-12-01', '2025-12-31'],
    ['year', '2026-12-31', '2025-01-01', '2025-12-31'],
  ]
  for (const [preset, day, from, to] of cases) assert.deepEqual(range(preset, day), { from, to }, `${preset} ${day}`)
  assert.throws(() => range('day'), /^Error: Unknown date preset\.$/)
})
