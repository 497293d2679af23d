import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHost } from '../../host/fake.ts'
import type { Rectangle } from '../../host/host.ts'
import { fit, initial, watch } from './place.ts'

const at = (x: number, y: number, width: number, height: number): Rectangle => ({ x, y, width, height })

for (const [screen, area, expected] of [
  ['a wide screen', at(0, 0, 1920, 1040), [300, 70, 1320, 900, 640, 480]],
  ['a laptop', at(0, 0, 1366, 728), [24, 24, 1318, 680, 640, 480]],
  ['a screen smaller than the smallest window', at(0, 0, 600, 400), [24, 24, 552, 352, 552, 352]],
  ['a screen left of the main one', at(-1920, 40, 1920, 1040), [-1620, 110, 1320, 900, 640, 480]],
  ['no screen that could be asked', undefined, [24, 24, 1232, 752, 640, 480]],
] as const) {
  test(`the first window on ${screen}`, async () => {
    const { displays } = fakeHost({ areas: area ? [area] : [] })
    assert.deepEqual(Object.values(await initial(displays, { width: 1320, height: 900 })), expected)
  })
}

test('bounds with half pixels stay whole and inside', () => {
  const { x, y, width, height } = fit(at(0, 0, 1000.9, 800), { x: 100.5, y: -3, width: 700.5, height: 600 })
  assert.deepEqual([x, y, width, height], [101, 0, 701, 600])
})

for (const [state, expected] of [
  [
    'normal',
    [
      ['setMinimum', { width: 640, height: 480 }],
      ['setBounds', at(480, 0, 800, 600)],
    ],
  ],
  ['maximised', [['setMinimum', { width: 640, height: 480 }]]],
  ['fullScreen', []],
] as const) {
  test(`a display goes under a window that is ${state}`, async () => {
    const host = fakeHost({ areas: [at(0, 0, 1280, 600)] })
    const window = host.window({ kind: 'main', bounds: at(1500, 100, 800, 900) })
    const [shown] = host.windows
    if (state !== 'normal' && shown) shown.state[state] = true
    watch(host.displays, window)
    host.displays.tell('changed')
    await new Promise(setImmediate)
    assert.deepEqual(shown?.calls, expected)

    window.destroy()
    host.displays.tell('changed')
    await new Promise(setImmediate)
  })
}
