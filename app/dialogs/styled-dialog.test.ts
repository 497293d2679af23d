import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type FakeWindow, fakeHost } from '../host/fake.ts'
import type { MessageBoxOptions } from '../host/host.ts'
import type { Message } from '../shared/dialog.ts'
import { programDialogs } from './program-dialogs.ts'

const settled = () => new Promise(resolve => setImmediate(resolve))

/** Opens a message box over a window; `shown` is what its page was told. */
async function open(options: MessageBoxOptions, language = 'en') {
  const host = fakeHost()
  const parent = host.window({ kind: 'main' })
  const answer = programDialogs(host, () => language).showMessageBox(parent, options)
  await settled()
  const box = host.windows.at(-1) as FakeWindow
  return { host, parent, box, answer, shown: box.pushed[0]?.[1] as Message }
}

test('the answer is the pressed button, and only this window with this id can give it', async () => {
  const { host, parent, box, answer, shown } = await open({ message: 'Go?', buttons: ['No', 'Yes'], checkboxLabel: 'Always' })
  const yes = { id: shown.id, response: 1, checkboxChecked: true }
  let done = false
  void answer.then(() => {
    done = true
  })
  for (const wrong of [{ ...yes, id: 'other' }, { ...yes, response: 2 }, { ...yes, response: -1 }, { ...yes, response: 0.5 }, null, 'yes'])
    await box.request('choose', [wrong])
  await box.request('choose', [yes], { topFrame: false })
  await parent.request('choose', [yes])
  await settled()
  assert.equal(done, false)

  await box.request('choose', [yes])
  assert.deepEqual(await answer, { response: 1, checkboxChecked: true })
  assert.deepEqual([box.alive, parent.alive, host.windows.length], [false, true, 2])
})

test('whatever closes the window answers as Cancel does', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const ways: Record<string, (opened: Awaited<ReturnType<typeof open>>) => void> = {
    'close button': ({ box }) => box.userCloses(),
    'main window gone': ({ parent }) => parent.destroy(),
    'five minutes': () => t.mock.timers.tick(300_000),
  }
  for (const [way, close] of Object.entries(ways)) {
    const opened = await open({ message: 'Go?', buttons: ['Yes', 'No', 'Perhaps'], cancelId: 1, checkboxChecked: true })
    close(opened)
    assert.deepEqual(await opened.answer, { response: 1, checkboxChecked: false }, way)
    assert.equal(opened.box.alive, false, way)
  }
})

test('texts come in the language of the program, with one button at least', async () => {
  const { shown } = await open({ title: 'ZRN Pane could not close safely', message: 'Disk E: is gone.' }, 'cy')
  const { title, message, buttons, defaultId, cancelId, locale } = shown
  assert.deepEqual(
    { title, message, buttons, defaultId, cancelId, locale },
    { title: "Ni allai ZRN Pane gau'n ddiogel", message: 'Disk E: is gone.', buttons: ['Iawn'], defaultId: 0, cancelId: 0, locale: 'cy' },
  )
})

test('a page that cannot be loaded is an error, and its window goes', async () => {
  const host = fakeHost()
  const window = (options: Parameters<typeof host.window>[0]) =>
    Object.assign(host.window(options), { load: () => Promise.reject(new Error('No page.')) })
  await assert.rejects(programDialogs({ window }, () => 'en').showMessageBox(undefined, { message: 'Hello' }), {
    code: 'DIALOG_LOAD_FAILED',
    message: 'DIALOG_LOAD_FAILED',
  })
  assert.equal(host.windows[0]?.alive, false)
})
