import assert from 'node:assert/strict'
import { test } from 'node:test'
import { placePopover } from './popover-place.ts'

const window = { width: 1320, height: 800 }
const help = { width: 320, height: 300, content: 280 }

/** A button 36 pixels high, with its lower edge there. */
const button = (bottom: number, right = 1200) => ({ left: right - 100, right, top: bottom - 36, bottom })

test('a panel stands where there is room beside its button, and inside the window', () => {
  for (const [name, height, anchor, top, maxHeight] of [
    ['below, even with more room above', 800, button(430), 438, 300],
    ['above', 580, button(360), 36, 300],
    ['over everything where neither side is enough', 400, button(230), 12, 300],
    ['over everything in a very low window', 200, button(100), 12, 176],
  ] as const) {
    const found = placePopover(anchor, { ...window, height }, 12, help)
    assert.deepEqual({ name, ...found }, { name, width: 320, left: 880, top, maxHeight })
  }
  assert.equal(placePopover(button(430, 200), window, 12, help)?.left, 12, 'never over the left edge')
  assert.equal(placePopover(button(430, 500), window, 12, { ...help, isRight: true })?.left, 400, 'not over the menu beside the page')
  assert.equal(placePopover(button(430, 1300), window, 12, { ...help, isRight: true })?.left, 988, 'nor over the right edge')
  assert.deepEqual(placePopover(button(430), { width: 300, height: 800 }, 12, help)?.width, 276)
})

test('a button that has left the window takes its panel along', () => {
  assert.equal(placePopover(button(12), window, 12, help), null)
  assert.equal(placePopover(button(836), window, 12, help), null)
  assert.notEqual(placePopover(button(13), window, 12, help), null)
})
