import assert from 'node:assert/strict'
import { beforeEach, describe, mock, test } from 'node:test'
import { type FakeWindow, fakeHost } from '../../host/fake.ts'
import { presentOnFirstScreen, singleFlight } from './lifecycle.ts'

describe('the window is shown', () => {
  let window: FakeWindow
  beforeEach(() => {
    mock.timers.reset()
    mock.timers.enable({ apis: ['setTimeout'] })
    window = fakeHost().window({ kind: 'main' })
  })
  const shown = () => [window.visible, window.maximised]

  test('as soon as its page has something to show', () => {
    presentOnFirstScreen(window, 'linux')
    window.tell('ready-to-show')
    assert.deepEqual(shown(), [false, false])
    window.tell('first-screen')
    assert.deepEqual(shown(), [true, true])
  })

  test('after a while also without that, but never before it can be', () => {
    presentOnFirstScreen(window, 'linux')
    mock.timers.tick(2300)
    assert.deepEqual(shown(), [false, false])
    window.tell('ready-to-show')
    assert.deepEqual(shown(), [true, true])
  })

  test('once: who has opened it from the tray keeps its size, and who minimised it keeps it down', () => {
    presentOnFirstScreen(window, 'linux')
    window.tell('ready-to-show')
    window.show()
    window.minimise()
    window.tell('first-screen')
    mock.timers.tick(5000)
    assert.deepEqual([window.minimised, window.maximised], [true, false])
  })

  test('on Windows only with its new picture', () => {
    const opacities = () => window.calls.filter(([name]) => name === 'setOpacity').map(([, opacity]) => opacity)
    presentOnFirstScreen(window, 'win32')
    window.tell('ready-to-show')
    window.tell('first-screen')
    assert.deepEqual(opacities(), [0])
    mock.timers.tick(300)
    window.tell('first-paint')
    assert.deepEqual(opacities(), [0, 1])
  })
})

test('calls during a run share it', async () => {
  let runs = 0
  const run = singleFlight(async () => ++runs)
  assert.equal(runs, 0)
  assert.deepEqual(await Promise.all([run(), run()]), [1, 1])
  assert.equal(await run(), 2)
})
