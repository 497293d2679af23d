import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { setImmediate as nextTurn, setTimeout } from 'node:timers/promises'
import { setClock } from '../../shared/business-date.ts'
import { createLock } from './lock.ts'
import { lockIfIdle } from '../maintenance.ts'
import type { AppWindow, PrintResult } from '../../host/host.ts'
import { PASSWORD, program } from '../program.fake.ts'

afterEach(() => setClock())

test('a lock forgets everything, whatever fails on the way, and the page hears of it once', async t => {
  const errors = t.mock.method(console, 'error', () => {})
  const { state, window, open } = await program(t)
  await open()
  const { key } = state.session!
  const epoch = state.sessionEpoch
  const { lock, onLock } = createLock(state)
  let last = false
  onLock(() => {
    throw new Error('The drive is gone.')
  })
  onLock(() => Promise.reject(new Error('The server is gone.')))
  onLock(() => {
    last = true
  })
  window.pushed.length = 0
  await lock()
  assert.deepEqual([state.session, state.sessionEpoch, last], [undefined, epoch + 1, true])
  assert.ok(key.every(byte => byte === 0))
  assert.deepEqual(window.pushed, [['session-locked']])
  assert.equal(errors.mock.callCount(), 2)
})

test('where another business of the same account opens next, subjects know, and the page stays on it', async t => {
  const { state, window, open } = await program(t)
  const { lock, onLock } = createLock(state)
  const told: unknown[] = []
  onLock(how => void told.push(how))
  for (const how of [{ staysSignedIn: true }, {}]) {
    await open()
    window.pushed.length = 0
    await lock(how)
    told.push(window.pushed.flat())
  }
  assert.deepEqual(told, [{ staysSignedIn: true }, [], { staysSignedIn: false }, ['session-locked']])
})

test('soon after a lock the records are no longer in memory', async t => {
  const { state, open, save, lock } = await program(t)
  await open()
  await save(({ company }) => void (company.name = 'Hill Plumbing Ltd'))
  const records = new WeakRef(state.session!.db)
  await lock()
  for (let wait = 0; records.deref() && wait < 100; wait++) await setTimeout(100)
  assert.equal(records.deref(), undefined)
})

test('a lock while a change waits for its turn: the change is refused and nothing is saved', async t => {
  const { state, ask, open, tray } = await program(t)
  await open()
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  void state.writes.run(() => busy)
  const change = ask('record-change', 'company', { name: 'Hill Plumbing Ltd' })
  tray('Lock records')
  done()
  await assert.rejects(change, /Session changed\. Retry after login\./)
  const { data } = await open()
  assert.equal(data.company.name, '')
})

test('a lock while somebody chooses a file: the work with it is refused', async t => {
  const { host, state, ask, open, tray } = await program(t)
  await open()
  host.next('showSaveDialog', () => {
    tray('Lock records')
    return { canceled: false, filePath: `${state.folder}/key.txt` }
  })
  await assert.rejects(ask('recovery-key-export'), /Session changed while choosing a file/)
  assert.equal(state.session, undefined)
})

test('what the program does by itself keeps no business open', async t => {
  t.mock.timers.enable({ apis: ['setInterval'] })
  const { state, ask, open, save } = await program(t)
  await open()
  await save(({ preferences }) => void (preferences.offline = false))
  const month = { from: '2026-10-01', to: '2026-10-31' }
  let minutes = 0
  setClock(() => Date.parse('2026-10-15T09:00:00Z') + minutes * 60_000)
  state.lastActivity = Date.parse('2026-10-15T09:00:00Z')
  for (; minutes <= 15; minutes++) {
    t.mock.timers.tick(15_000)
    await nextTurn()
    assert.ok(state.session, `locked after ${minutes} minutes`)
    // Whatever has changed, the page reads again.
    await ask('business-figures', { ...month, basis: 'invoiced' })
    await ask('history-page', { offset: 0, limit: 10 })
    await ask('chart-data', { ...month, type: 'profit' })
  }
  t.mock.timers.tick(15_000)
  await nextTurn()
  assert.equal(state.session, undefined)
})

test('before the program locks by itself, the page may save what is being written, but one that hangs keeps nothing open', async t => {
  const { state, window, ask, open } = await program(t)
  const { lock } = createLock(state)
  const leave = () => {
    state.lastActivity -= 16 * 60_000
    return lockIfIdle(state, lock)
  }
  await open()
  window.evaluated = async () => {
    await ask('record-change', 'client', { name: 'Acme' })
  }
  await leave()
  assert.equal(state.session, undefined)
  assert.equal((await open()).data.clients.length, 1)

  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  window.evaluated = () => {
    void state.writes.run(() => busy)
    return new Promise(() => {})
  }
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const locked = leave()
  await nextTurn()
  t.mock.timers.tick(5_000)
  await nextTurn()
  assert.ok(state.session, 'a save has begun')
  done()
  await locked
  assert.equal(state.session, undefined)
})

test('what couldn’t become a draft is given back to its user alone, once, though somebody else was writing, too', async t => {
  const { state, window, ask, open, tray } = await program(t)
  await open()
  await ask('local-user-save', { name: 'Ben', role: 'Admin', password: 'Ben’s own', actorPassword: PASSWORD })
  const ben = state.session?.db.access.users[1]?.id
  const lockDuring = async (description: string) => {
    const written = { clientId: '', lines: [{ description }] }
    window.evaluated = () => written
    tray('Lock records')
    while (state.session) await nextTurn()
    return written
  }
  const hedge = await lockDuring('Hedge cutting')
  for (const { data } of state.unfinished.values()) assert.doesNotMatch(data.toString('latin1'), /Hedge/)
  await ask('vault-unlock', { password: 'Ben’s own', userId: ben })
  assert.equal(await ask('unfinished-document'), undefined)
  const lawn = await lockDuring('Lawn')
  await ask('vault-unlock', { password: PASSWORD })
  assert.deepEqual([await ask('unfinished-document'), await ask('unfinished-document')], [hedge, undefined])
  await ask('session-lock')
  await ask('vault-unlock', { password: 'Ben’s own', userId: ben })
  assert.deepEqual(await ask('unfinished-document'), lawn)
})

test('who is away for too long is locked out, also in front of an open file chooser', async t => {
  const { host, state, ask, open, tray } = await program(t)
  await open()
  const lock = async () => tray('Lock records')
  const later = (minutes: number) => {
    const then = Date.now() + minutes * 60_000
    setClock(() => then)
  }
  later(14)
  await lockIfIdle(state, lock)
  assert.ok(state.session)

  await ask('activity-ping')
  later(28)
  await lockIfIdle(state, lock)
  assert.ok(state.session, 'somebody was there 14 minutes ago')

  host.next('showSaveDialog', () => {
    later(45)
    return { canceled: true }
  })
  await assert.rejects(ask('recovery-key-export'), /Session changed after inactivity/)
  assert.equal(state.session, undefined)

  later(60)
  await open()
  later(0)
  await lockIfIdle(state, lock)
  later(16)
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  const saving = state.writes.run(() => busy)
  await lockIfIdle(state, lock)
  assert.ok(state.session, 'a save is under way')
  done()
  await saving
  await lockIfIdle(state, lock)
  assert.equal(state.session, undefined)
})

test('whoever wakes the computer after a night has to log in, however quick he is', async t => {
  const { state, ask, open, window } = await program(t)
  await open()
  const morning = Date.now() + 8 * 3_600_000
  setClock(() => morning)
  await ask('activity-ping')
  assert.equal(state.session, undefined)
  assert.ok(window.pushed.some(([event]) => event === 'session-locked'))
})

test('a question that stands open keeps nobody from locking, and what it was for is not done then', async t => {
  const { host, state, ask, open, window } = await program(t)
  await open()
  const { promise: answer, resolve: close } = Promise.withResolvers<{ response: number; checkboxChecked: boolean }>()
  host.next('showMessageBox', () => answer)
  const terms = ask('legal-dialog')
  while (!state.writes.waitsForUser) await nextTurn()
  await ask('session-lock')
  assert.equal(state.session, undefined)
  close({ response: 0, checkboxChecked: false })
  await terms

  await open()
  let now = Date.now()
  setClock(() => now)
  const { promise: reading, resolve: read } = Promise.withResolvers<{ response: number; checkboxChecked: boolean }>()
  host.next('showMessageBox', () => reading)
  const again = ask('legal-dialog')
  while (!state.writes.waitsForUser) await nextTurn()
  now += 24 * 3_600_000
  void lockIfIdle(state, async () => void window.request('session-lock', []))
  while (state.session) await nextTurn()
  read({ response: 0, checkboxChecked: false })
  await again
})

test('a choice of printers that stands open keeps nobody from locking, and prints nothing then', async t => {
  const { host, ask, open } = await program(t)
  await open()
  const { clients } = (await ask('record-change', 'client', { name: 'Acme' })).data
  const day = '2026-10-15'
  const lines = [{ description: 'Work', quantity: 1, price: 100, vat: 0 }]
  const { documents } = (await ask('record-change', 'document', { clientId: clients[0]?.id, date: day, due: day, supply: day, lines })).data
  const papers = [
    ['document-print', documents[0]?.id],
    ['chart-export', { type: 'profit', from: day, to: day, print: true }],
    ['comparison-export', { metric: 'invoiced', preset: 'month', format: 'print' }],
  ] as const
  const make = host.window
  for (const [name, input] of papers) {
    const { promise: chosen, resolve: choose } = Promise.withResolvers<PrintResult>()
    const asked = new Promise<AppWindow>(stands => {
      host.window = options => {
        const paper = make(options)
        return Object.assign(paper, { print: () => (stands(paper), chosen) })
      }
    })
    const printing = ask(name, input)
    const paper = await asked
    await ask('session-lock')
    assert.equal(paper.alive, false, name)
    choose({ accepted: false, reason: '' })
    await assert.rejects(printing, /^Error: Print(?:ing)? cancelled/)
    await open()
  }
})
