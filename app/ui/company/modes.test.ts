import assert from 'node:assert/strict'
import { test } from 'node:test'
import { source } from '../../shared/markup.ts'
import { modules } from '../../shared/presentation.ts'
import { translator } from '../../shared/texts/translator.ts'
import type { UxContext } from '../context.ts'
import { emptyRecords } from '../sample.fake.ts'
import { pages } from './modes.ts'

test('only a sole trader can choose the records of one, and only the own choice can be changed', () => {
  const open = (uiMode: 'simple' | 'full' | 'custom', businessType: 'limited' | 'sole', seesTax = true) => {
    const records = emptyRecords()
    Object.assign(records.company, { businessType })
    Object.assign(records.preferences, { uiMode })
    if (seesTax) Object.assign(records.tax, { businessType })
    const ux = { T: translator('en'), D: () => records, head: () => null, exists: () => true } as unknown as UxContext
    const boxes = source(pages.features.draw(ux)).match(/<input type="checkbox"[^>]*>/g) ?? []
    return modules.filter((name, i) => boxes[i]?.includes(`name="${name}"`) && !boxes[i].includes('disabled')).join()
  }
  assert.equal(open('custom', 'sole'), modules.join())
  assert.equal(open('custom', 'sole', false), modules.join(), 'a box that is left out takes the page from everybody')
  assert.equal(open('custom', 'limited'), modules.filter(name => name !== 'sole').join())
  assert.deepEqual([open('simple', 'sole'), open('full', 'sole')], ['', ''])
})
