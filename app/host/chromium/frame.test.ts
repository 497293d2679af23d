import assert from 'node:assert/strict'
import { test } from 'node:test'
import { windowFrame } from './frame.ts'
import type { Session } from './pipe.ts'
import type { NativeWindow } from './windows/desktop.ts'

test('a hidden window leaves the task bar once it is minimised, and is back there before it opens', async () => {
  const done: string[] = []
  const answers: Record<string, unknown> = {
    'Browser.getWindowForTarget': { windowId: 1, bounds: { windowState: 'maximized', left: 0, top: 0, width: 800, height: 600 } },
    'Emulation.getScreenInfos': { screenInfos: [{ availLeft: 0, availTop: 0, availWidth: 800, availHeight: 600, isPrimary: true }] },
  }
  const session = {
    async send(method: string, params: { bounds?: { windowState?: string } } = {}) {
      if (params.bounds?.windowState) done.push(params.bounds.windowState)
      return answers[method]
    },
  } as unknown as Session
  const native = { hide: async () => done.push('out of sight'), show: async () => done.push('in sight') } as unknown as NativeWindow
  let steps: Promise<unknown> = Promise.resolve()
  const { frame, settle } = windowFrame({
    options: { kind: 'main', outOfSight: true },
    inOrder: step => void (steps = steps.then(() => step(session))),
    shown() {},
    alive: () => true,
    native: Promise.resolve(native),
  })

  await settle(session)
  frame.show()
  await steps
  assert.deepEqual(done.splice(0), ['minimized', 'out of sight', 'in sight', 'normal'])
  frame.minimise()
  await steps
  frame.hide()
  await steps
  assert.deepEqual(done.splice(0), ['minimized', 'out of sight'])
  frame.restore()
  frame.show()
  await steps
  assert.deepEqual(done, ['in sight', 'normal'])
})

test('a dialog that the browser has moved before anybody saw it is put back', async () => {
  const place = { left: 200, top: 100, width: 880, height: 600 }
  const found = { windowState: 'normal', left: 10, top: 20, width: 1050, height: 775 }
  const session = {
    async send(method: string, { bounds }: { bounds?: object } = {}) {
      if (bounds) Object.assign(found, bounds)
      return method === 'Browser.getWindowForTarget' ? { windowId: 1, bounds: { ...found } } : undefined
    },
  } as unknown as Session
  let steps: Promise<unknown> = Promise.resolve()
  const { frame, settle, look } = windowFrame({
    options: { kind: 'dialog', bounds: { x: 200, y: 100, width: 880, height: 600 } },
    inOrder: step => void (steps = steps.then(() => step(session))),
    shown() {},
    alive: () => true,
    native: Promise.resolve(undefined),
  })
  await settle(session)
  assert.deepEqual(found, { windowState: 'normal', ...place })
  Object.assign(found, { left: 10, top: 20, width: 1050, height: 775 })
  look(() => {})
  frame.show()
  await steps
  assert.deepEqual(found, { windowState: 'normal', ...place })
})
