import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { OperationName } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import { pack } from '../../shared/state-changes.ts'
import { fakeDesktop } from '../desktop.fake.ts'
import { sampleState } from '../sample.fake.ts'
import { createShell } from './renderer.ts'

/** The shell of an open business without a window. The password question answers "typed". */
function open(answers: Parameters<typeof fakeDesktop>[0] = {}) {
  const fake = fakeDesktop(answers)
  globalThis.desktop = fake.desktop
  const shell = createShell()
  const asked: unknown[][] = []
  Object.assign(shell.page, { state: sampleState(), boot: fake.boot })
  Object.assign(shell, {
    render() {},
    exportPassword: async (...question: unknown[]) => {
      asked.push(question)
      return 'typed'
    },
  })
  return { shell, fake, asked }
}

test('what changes accounts or leaves the program readable is confirmed with the login password', async () => {
  const cases: [OperationName, sent: object | undefined, sensitive: boolean | null, arrives: object | undefined][] = [
    ['local-user-save', { name: 'Ben', actorPassword: 'from the form' }, true, { name: 'Ben', actorPassword: 'typed' }],
    ['ownership-transfer', { id: 'ben' }, true, { id: 'ben', actorPassword: 'typed' }],
    ['backup-restore', { password: 'old' }, true, { password: 'old', actorPassword: 'typed' }],
    ['setup-apply', { password: 'from the form' }, true, { password: 'typed' }],
    ['client-import-undo', { id: '1' }, true, { id: '1', password: 'typed' }],
    ['client-bulk-commit', { action: 'delete' }, true, { action: 'delete', password: 'typed' }],
    ['client-bulk-commit', { action: 'archive' }, null, { action: 'archive' }],
    ['clients-export', { password: 'given' }, null, { password: 'given' }],
    ['invoice-csv-export', undefined, false, { password: 'typed' }],
    ['accountant-pack-export', { from: '2026-04-06' }, false, { from: '2026-04-06', password: 'typed' }],
    ['document-pdf-save', { id: '1' }, null, { id: '1' }],
  ]
  for (const [name, sent, sensitive, arrives] of cases) {
    const { shell, fake, asked } = open()
    const call = shell.call as (name: OperationName, ...args: unknown[]) => Promise<unknown>
    await call(name, ...(sent ? [sent] : [])).catch(() => {})
    assert.deepEqual([asked, fake.calls], [sensitive === null ? [] : [[sensitive, name]], [[name, arrives]]], name)
  }
})

test('without the password nothing is sent', async () => {
  const { shell, fake } = open()
  shell.exportPassword = () => Promise.reject(refusal('Cancelled @action'))
  await assert.rejects(shell.call('ownership-transfer', { id: 'ben', confirm: true }), /Cancelled/)
  assert.deepEqual(fake.calls, [])
})

test('a failure comes in the user’s language, with its code and what belongs to it', async () => {
  const readiness = { documentId: 'draft-1' }
  const { shell } = open({
    'document-pdf-save': () => {
      throw Object.assign(refusal('Choose a client.'), { code: 'INVOICE_DETAILS_REQUIRED', invoiceReadiness: readiness })
    },
    'backup-save': () => {
      throw Object.assign(new Error('disk'), { code: 'STORAGE' })
    },
  })
  shell.page.lang = 'de'
  await assert.rejects(shell.call('document-pdf-save', 'draft-1'), { code: 'INVOICE_DETAILS_REQUIRED', invoiceReadiness: readiness })
  await assert.rejects(shell.call('backup-save'), { code: 'STORAGE', message: /^Daten konnten nicht/ })
})

test('two answers that build on one state come in any order', async () => {
  const [first, second] = [sampleState(), sampleState()]
  second.data.clients.length = 1
  const known = pack(sampleState(), 1)
  const answers = [pack(first, 3), pack(second, 2, known.lists)]
  const { shell, fake } = open({ 'public-state': () => answers.shift()?.sent as never })
  shell.page.lists = known.lists
  const states = await Promise.all([shell.call('public-state'), shell.call('public-state')])
  assert.deepEqual(
    states.map(({ data }) => data.clients.length),
    [first.data.clients.length, 1],
  )
  assert.deepEqual(fake.calls, [
    ['public-state', { pageState: 1 }],
    ['public-state', { pageState: 1 }],
  ])
})

test('whoever starts something right after the login waits for the whole business', async () => {
  const [first, whole] = [sampleState(), sampleState()]
  const { clients } = first.data
  first.data.clients = []
  const known = pack(first, 1)
  const { shell, fake } = open({ 'public-state': () => pack(whole, 2, known.lists).sent as never })
  shell.page.lists = { ...known.lists, unfinished: true }
  await Promise.all([shell.complete(), shell.complete()])
  await shell.complete()
  assert.deepEqual(fake.calls, [['public-state', { pageState: 1 }]])
  assert.deepEqual(shell.D().clients, clients)
})

test('the rest of a business that was locked meanwhile never reaches whoever logs in next', async () => {
  const next = sampleState()
  const answers = [Promise.withResolvers<unknown>(), Promise.withResolvers<unknown>()]
  const waiting = answers.values()
  const { shell } = open({ 'public-state': () => waiting.next().value?.promise as never })
  const login = (number: number, state: PublicState) => {
    const { lists } = pack(state, number)
    Object.assign(shell.page, { state, lists: { ...lists, unfinished: true } })
    return lists
  }
  const early = login(1, sampleState())
  const dropped = shell.complete()
  await nextTurn()
  Object.assign(shell.page, { state: null, lists: null })
  const late = login(2, next)
  const complete = shell.complete()
  await nextTurn()
  answers[0]?.resolve(pack(sampleState(), 3, early).sent)
  assert.equal(await dropped, false)
  assert.equal(shell.page.state, next)
  answers[1]?.resolve(pack(next, 4, late).sent)
  assert.equal(await complete, true)

  login(5, next)
  shell.call = () => {
    Object.assign(shell.page, { state: null, lists: null })
    return Promise.reject(refusal('Session changed. Retry after login.'))
  }
  assert.equal(await shell.complete(), false)
})

test('records that come after the lock are not shown to the next user', async () => {
  const { shell, fake } = open({
    'record-change': () => {
      shell.page.state = null
      return fake.state
    },
  })
  await assert.rejects(shell.mutate('service-delete', { id: '1', confirm: true }))
  shell.receive(fake.state)
  assert.equal(shell.page.state, null)
})
