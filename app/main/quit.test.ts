import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { TrayOptions } from '../host/host.ts'
import { type Program, program } from './program.fake.ts'
import { createQuitting } from './quit.ts'

/** What the page says when it is asked, and what it was asked. */
function page({ window }: Program, answers: Record<string, unknown>) {
  const asked: string[] = []
  window.evaluated = script => {
    // The program also waits for the page to have drawn; that is no question.
    if (script.startsWith('new Promise')) return undefined
    const question = /(\w+)(\?\.)?\(/.exec(script)?.[1] ?? ''
    asked.push(question)
    const answer = answers[question]
    return typeof answer === 'function' ? answer() : answer
  }
  return asked
}

const settled = async () => {
  for (let turn = 0; turn < 5; turn++) await nextTurn()
}

async function opened(t: TestContext) {
  const running = await program(t)
  await running.open()
  return running
}

test('however many ways out are taken at once, there is one question and one end', async t => {
  const running = await opened(t)
  const { host, window, ask, tray } = running
  const { promise: choice, resolve: choose } = Promise.withResolvers<number>()
  const asked = page(running, { inspect: { dirty: true, busy: false }, choose: () => choice })
  await ask('quit-request')
  tray('Quit ZRN Pane')
  host.quit()
  window.userCloses()
  await settled()
  assert.deepEqual(asked, ['inspect', 'choose'])
  assert.ok(window.visible, 'nobody answers a question in a hidden window')
  choose(2)
  await settled()
  assert.equal(host.ended, false)

  choose(2)
  page(running, { inspect: { dirty: true, busy: false }, choose: 0, save: false })
  tray('Quit ZRN Pane')
  await settled()
  assert.equal(host.ended, false, 'a form could not be saved')

  page(running, { inspect: { dirty: true, busy: false }, choose: 0, save: true })
  tray('Quit ZRN Pane')
  await settled()
  assert.equal(host.ended, true)
})

test('the end waits for all that was accepted, and accepts nothing more', async t => {
  const running = await opened(t)
  const { host, state, ask, tray } = running
  const { key } = state.session!
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  const { promise: writing, resolve: written } = Promise.withResolvers<void>()
  void state.writes.run(() => busy)
  void state.readableExportFiles.run(() => writing)
  const change = ask('record-change', 'company', { name: 'Hill Plumbing Ltd' })
  tray('Quit ZRN Pane')
  await settled()
  await assert.rejects(ask('record-change', 'company', {}), /finishing pending work/)
  done()
  assert.equal((await change).data.company.name, 'Hill Plumbing Ltd')
  await settled()
  assert.equal(host.ended, false)
  written()
  await settled()
  assert.equal(host.ended, true)
  assert.ok(key.every(byte => byte === 0))
})

test('a subject may end what is under way, and save what came of it', async t => {
  const { host, state } = await opened(t)
  const { requestQuit, onExit } = createQuitting(host, state, () => {})
  const { promise: leaving, resolve: arrived } = Promise.withResolvers<void>()
  let saved = false
  onExit(async () => {
    await leaving
    await state.writes.run(() => (saved = state.session !== undefined))
  })
  void requestQuit()
  await settled()
  assert.equal(host.ended, false)
  arrived()
  await settled()
  assert.deepEqual([saved, host.ended], [true, true])
})

test('an export that begins with the last save is waited for too', async t => {
  const { host, state, tray } = await opened(t)
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  const { promise: writing, resolve: written } = Promise.withResolvers<void>()
  const saving = state.writes.run(() => busy)
  void saving.then(() => state.readableExportFiles.run(() => writing))
  tray('Quit ZRN Pane')
  await settled()
  done()
  await settled()
  assert.deepEqual([host.ended, state.quitting], [false, false])
  written()
  await settled()
  assert.equal(host.ended, true)
})

test('a page that is at work is waited for, and one that doesn’t end it keeps the program open', async t => {
  const running = await opened(t)
  const { host, state, tray } = running
  const asked = page(running, { inspect: { dirty: false, busy: true }, settled: { dirty: false, busy: false } })
  tray('Quit ZRN Pane')
  await settled()
  assert.equal(host.ended, false, 'no save is under way that could end it')
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  void state.writes.run(() => busy)
  tray('Quit ZRN Pane')
  await settled()
  done()
  await settled()
  assert.deepEqual(asked, ['inspect', 'inspect', 'settled'])
  assert.equal(host.ended, true)
})

test('without a business or work the program just ends', async t => {
  const { host } = await program(t)
  host.quit()
  assert.equal(host.ended, true)
})

test('an end that fails says so and leaves the program as it was', async t => {
  const running = await opened(t)
  const { host, state, ask, tray } = running
  page(running, {
    inspect() {
      throw new Error('ReferenceError')
    },
  })
  tray('Quit ZRN Pane')
  tray('Quit ZRN Pane')
  await settled()
  const boxes = host.calls.filter(([name]) => name === 'showMessageBox')
  assert.equal(boxes.length, 1)
  const [, box] = boxes[0] as [string, { title: string; message: string }]
  assert.equal(box.title, 'ZRN Pane could not close safely')
  assert.match(box.message, /^A pending operation could not finish\./)

  page(running, {})
  const file = join(state.folder, 'report.csv')
  const { promise: writing, resolve: written } = Promise.withResolvers<void>()
  // An export outside of every queue holds its temporary file open.
  const saving = state.readableExportTemps.save(file, () => writing)
  while (!state.readableExportTemps.pending) await nextTurn()
  tray('Quit ZRN Pane')
  await settled()
  assert.deepEqual([host.ended, state.closing, state.quitting], [false, false, false])
  written()
  await saving
  await ask('record-change', 'company', { name: 'Still here' })
})

test('the close button does what the business wants, and goes on doing so while it is locked', async t => {
  const running = await opened(t)
  const { host, window, ask } = running
  page(running, { inspect: { dirty: false, busy: false }, choose: 1 })
  window.show()
  await ask('background-settings-save', { closeAction: 'ask', background: true, lockMinutes: '20' })
  window.userCloses()
  window.userCloses()
  await settled()
  assert.deepEqual([window.alive, window.visible], [true, false])

  const { data } = await ask('background-settings-save', { closeAction: 'tray', lockMinutes: 20 })
  assert.deepEqual([data.preferences.background, data.lockMinutes], [true, 20])
  await ask('session-lock')
  window.show()
  window.userCloses()
  assert.deepEqual([window.alive, window.visible, host.ended], [true, false, false])

  await running.open()
  await ask('background-settings-save', { closeAction: 'exit', startWithWindows: true, lockMinutes: 20 })
  assert.equal(host.calls.at(-1)?.[0], 'tray-destroy')
  window.userCloses()
  await settled()
  assert.equal(host.ended, true)
})

test('where there is no tray, a window that is closed is never just hidden', async t => {
  const { state, open, ask, lock } = await program(t)
  await open()
  await ask('background-settings-save', { closeAction: 'tray', lockMinutes: 20 })
  // Else both would write the same backups.
  await lock()
  const moved = await program(t, { folder: state.folder, supports: { tray: false } })
  assert.equal((await moved.open()).data.preferences.closeAction, 'tray', 'it is still wanted elsewhere')
  moved.window.userCloses()
  await settled()
  assert.deepEqual([moved.host.ended, moved.host.calls.some(([name]) => name === 'tray')], [true, false])
})

test('the program starts with Windows where that is wanted and can be', async t => {
  const started = async (supports: { loginItem: boolean }) => {
    const { host, open, ask } = await program(t, { supports })
    await open()
    for (const [closeAction, lockMinutes] of [
      ['tray', 20],
      ['tray', 30],
      ['exit', 30],
    ] as const)
      await ask('background-settings-save', { closeAction, startWithWindows: true, lockMinutes })
    return host.calls.filter(([name]) => name === 'setLoginItem').map(([, item]) => item)
  }
  const item = (openAtLogin: boolean) => ({ openAtLogin, args: ['--background'] })
  assert.deepEqual(await started({ loginItem: true }), [item(false), item(true), item(false)])
  assert.deepEqual(await started({ loginItem: false }), [])
})

test('the tray speaks the language of the program', async t => {
  const { host, open, ask } = await program(t)
  await open()
  await ask('background-settings-save', { closeAction: 'tray', lockMinutes: 20 })
  await ask('locale-set', 'de')
  const trays = host.calls.flatMap(([name, tray]) => (name === 'tray' ? [(tray as TrayOptions).menu[0]?.label] : [name]))
  assert.deepEqual(trays.slice(-2), ['tray-destroy', 'ZRN Pane öffnen'])
})

test('an installer starts only when nothing can be lost', async t => {
  const running = await program(t)
  const { host, state, window } = running
  const { leaving } = createQuitting(host, state, () => {})
  const ask = () => state.writes.run(leaving.requireReady)
  page(running, { inspect: { dirty: false, busy: true } })
  await ask()
  await assert.rejects(Promise.all([ask(), state.writes.run(() => {})]), { code: 'UPDATE_PENDING_WORK' })
  page(running, { inspect: { dirty: true, busy: false } })
  await assert.rejects(ask(), { code: 'UPDATE_UNSAVED_CHANGES' })
  page(running, {})
  await assert.rejects(ask(), { code: 'UPDATE_EXIT_CHECK_FAILED' })
  window.destroy()
  await assert.rejects(ask(), { code: 'UPDATE_EXIT_CHECK_FAILED' })
})

test('for an installer the program ends when its request is answered, without another question, and ends what is under way', async t => {
  const running = await opened(t)
  const { host, state } = running
  const asked = page(running, { inspect: { dirty: true, busy: true } })
  const { leaving, onExit } = createQuitting(host, state, () => {})
  let letter = 'leaving'
  onExit(() => {
    letter = 'sent'
  })
  const answer = await state.writes.run(async () => {
    leaving.closing(true)
    leaving.quit()
    await nextTurn()
    return host.ended
  })
  assert.deepEqual([answer, host.ended], [false, false])
  await settled()
  assert.deepEqual([host.ended, letter, asked], [true, 'sent', []])
})
