import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { commandLine } from './command-line.ts'
import { configure } from './window/cursor-policy.ts'

test('the program can be started out of sight and with a folder of its own, if it is clear which', () => {
  const usual = { background: false, mini: false }
  assert.deepEqual(commandLine([]), usual)
  assert.deepEqual(commandLine(['--background', '--user-data-dir', '/data/b']), { ...usual, folder: '/data/b', background: true })
  assert.deepEqual(commandLine(['--user-data-dir=/data/b', '--background=no']), { ...usual, folder: '/data/b' })
  assert.deepEqual([commandLine(['--mini-preview=1']).mini, commandLine(['--mini-preview', 'true']).mini], [true, false])
  assert.deepEqual(commandLine(['--portable-root', '/media/stick']), { ...usual, drive: '/media/stick' })
  for (const folder of ['--user-data-dir', '--portable-root']) assert.match(commandLine([folder, 'b']).fault ?? '', /must be absolute/)
})

test('on Windows the pointer stays visible while somebody types, and other switches stay as they are', () => {
  const { switches } = fakeHost()
  switches.set('disable-features', 'One, ,Two')
  assert.equal(configure({ switches }, 'linux'), false)
  assert.deepEqual([configure({ switches }, 'win32'), configure({ switches }, 'win32')], [true, false])
  assert.equal(switches.get('disable-features'), 'One,Two,HideCursorWhileTyping')
})
