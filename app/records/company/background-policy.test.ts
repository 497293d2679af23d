import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Preferences } from '../../shared/records.ts'
import { settings } from './background-policy.ts'

const before = { theme: 'dark', background: false, closeAction: 'exit', startWithWindows: false } as unknown as Preferences

test('a business runs on without its window only if that is allowed', () => {
  const choices: [input: Record<string, unknown>, ...expected: [background: boolean, closeAction: string, startWithWindows: boolean]][] = [
    [{ closeAction: 'tray' }, true, 'tray', false],
    [{ closeAction: 'ask', startWithWindows: true }, true, 'ask', true],
    [{ closeAction: 'exit', startWithWindows: true }, false, 'exit', false],
    [{ closeAction: 'tray', background: false, startWithWindows: true }, false, 'exit', false],
    [{ closeAction: 'exit', background: true }, true, 'tray', false],
  ]
  for (const [input, ...expected] of choices) {
    const { background, closeAction, startWithWindows, theme, autoLock } = settings(before, input)
    assert.deepEqual([background, closeAction, startWithWindows], expected, JSON.stringify(input))
    assert.deepEqual([theme, autoLock], ['dark', true])
  }
  assert.throws(() => settings(before, {}), /Choose a close action/)
  assert.throws(() => settings(before, { closeAction: 'tray', background: 'true' }), /Choose whether background mode/)
})
