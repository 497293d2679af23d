import assert from 'node:assert/strict'
import { test } from 'node:test'
import { shade } from './window-chrome.ts'

test('the title is a little darker than the column below it; colours in other notations stay', () => {
  const shaded = ['#182235', '#fff', 'rgb(159, 10, 10)', 'rgb(160, 10, 10)', 'color(srgb 1 0 0)'].map(shade)
  assert.deepEqual(shaded, ['#151e2f', '#f7f7f7', '#8c0909', '#9b0a0a', 'color(srgb 1 0 0)'])
})
