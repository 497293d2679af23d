import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHost } from '../../host/fake.ts'
import { colour, set } from './title-bar.ts'

test('colours of the page become colours of the title bar', () => {
  for (const [given, expected] of [
    ['rgb(24, 34, 53)', '#182235'],
    ['rgb( 0 ,0,  255 )', '#0000ff'],
    ['#EDF3FD', '#EDF3FD'],
  ])
    assert.equal(colour(given), expected)
  for (const wrong of ['rgb(256,0,0)', 'rgb(1,2)', 'rgb(1,2,3,4)', '#fff', 'red', `rgb(${' '.repeat(60)}1,2,3)`, 255, null])
    assert.throws(() => colour(wrong), { message: 'Invalid window theme colour.' }, String(wrong))
})

test('only a title bar that can be coloured takes the theme', () => {
  const theme = { color: 'rgb(24, 34, 53)', symbolColor: '#EDF3FD' }
  const host = fakeHost()
  const window = host.window({ kind: 'main' })
  assert.deepEqual(set(window, theme, 'linux'), { supported: false, height: 0 })
  assert.deepEqual(set(window, theme, 'win32'), { supported: true, height: 32 })
  assert.deepEqual(host.windows[0]?.calls, [['setOverlay', { color: '#182235', symbolColor: '#EDF3FD', height: 32 }]])

  assert.throws(() => set(window, { ...theme, color: 'rgb(256,0,0)' }, 'linux'), { message: 'Invalid window theme colour.' })
  window.destroy()
  assert.throws(() => set(window, theme, 'win32'), { message: 'Application window is unavailable.' })
})
