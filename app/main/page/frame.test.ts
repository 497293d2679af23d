import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHost } from '../../host/fake.ts'
import { context } from '../../request.ts'
import { type Handlers, type OperationName, operationNames } from '../../shared/operations/index.ts'
import type { Role } from '../../shared/rights.ts'
import type { SentState } from '../../shared/state-changes.ts'
import { sampleState } from '../../ui/sample.fake.ts'
import { createFrame, handle } from './frame.ts'
import { requireWrite } from '../session/gates.ts'
import { closeSession, type ProcessState } from '../process.ts'
import { inMemory } from '../program.fake.ts'

/** The password of everybody here. */
const PASSWORD = 'correct horse'
async function confirm({ password }: { password: unknown }) {
  if (password !== PASSWORD) throw new Error('Password verification failed.')
}

/** The frame around handlers that only say who asked, with a business open. */
function framed(role: Role = 'Owner', handlers: Partial<Handlers> = answering()) {
  const host = fakeHost()
  const state = inMemory(role)
  host.requests(createFrame(state, handlers as Handlers, { confirm, leaving: () => {} }))
  const window = host.window({ kind: 'main' })
  state.window = window
  const ask = async (...[name, args, sender]: Parameters<typeof window.request>) => {
    const reply = (await window.request(name, args, sender)) as { ok: boolean; value?: unknown; error?: string }
    return reply.ok ? reply.value : reply.error
  }
  return { host, state, window, ask }
}

const answering = () =>
  Object.fromEntries(operationNames.map(name => [name, () => context()?.user?.name ?? 'nobody'])) as unknown as Handlers

const ERASING =
  'A confirmed local deletion must finish before records can be opened or settings changed. Close and reopen ZRN Pane to retry recovery.'
const PREPARING = 'USB preparation is in progress. Please wait; keep the USB connected.'
const CLOSING = 'ZRN Pane is finishing pending work before closing.'
const QUITTING = 'ZRN Pane is closing. Reopen it before making changes.'
const ARCHIVED = 'This business is archived. Reopen it before creating, editing or sending records.'
const OFFICE = 'You can only manage users and recovery on your office computer. Bring the work back from the USB drive first.'

/** One operation of each kind. Those that need nobody to be signed in run as nobody. */
const OPERATIONS = {
  'boot-state': 'nobody',
  'session-lock': 'nobody',
  'smtp-test': 'Owner Example',
  'clients-export': 'Owner Example',
  'backup-save': 'Owner Example',
  'password-change': 'Owner Example',
  'notebook-save': 'Owner Example',
} as const satisfies Partial<Record<OperationName, string>>

const set = (change: Partial<ProcessState>) => (state: ProcessState) => void Object.assign(state, change)

const situations: Record<string, [arrange: (state: ProcessState) => void, answers: Partial<Record<keyof typeof OPERATIONS, string>>]> = {
  'nothing special': [() => {}, {}],
  'an unfinished deletion': [
    set({ erasureRecoveryPending: true }),
    {
      'boot-state': ERASING,
      'smtp-test': ERASING,
      'clients-export': ERASING,
      'backup-save': ERASING,
      'password-change': ERASING,
      'notebook-save': ERASING,
    },
  ],
  'a USB copy in the making': [
    set({ usbPreparing: true }),
    {
      'session-lock': PREPARING,
      'smtp-test': PREPARING,
      'clients-export': PREPARING,
      'backup-save': PREPARING,
      'password-change': PREPARING,
      'notebook-save': PREPARING,
    },
  ],
  'the last saves before the end': [
    set({ closing: true }),
    { 'session-lock': CLOSING, 'clients-export': CLOSING, 'backup-save': CLOSING, 'password-change': CLOSING, 'notebook-save': CLOSING },
  ],
  'the end': [
    set({ quitting: true }),
    {
      'boot-state': QUITTING,
      'session-lock': QUITTING,
      'smtp-test': QUITTING,
      'clients-export': QUITTING,
      'backup-save': QUITTING,
      'password-change': QUITTING,
      'notebook-save': QUITTING,
    },
  ],
  'an archived business': [
    state => void state.meta.profiles.splice(0, 1, { id: 'legacy', label: 'Hill Plumbing', status: 'archived' }),
    { 'smtp-test': ARCHIVED, 'notebook-save': ARCHIVED },
  ],
  'a copy for travelling': [
    set({
      workspace: {
        mode: 'usb',
        travel: true,
        code: 'A',
        startupAvailable: false,
        trayAvailable: true,
        isInstalled: false,
        accountsAvailable: false,
      },
    }),
    { 'password-change': OFFICE },
  ],
}

for (const [name, [arrange, refusals]] of Object.entries(situations)) {
  test(`who is answered during ${name}`, async () => {
    const { state, ask } = framed()
    arrange(state)
    const answers: Record<string, unknown> = {}
    for (const operation of Object.keys(OPERATIONS)) answers[operation] = await ask(operation, [{ password: PASSWORD }])
    assert.deepEqual(answers, { ...OPERATIONS, ...refusals })
    assert.equal(state.pendingOperations, 0)
  })
}

test('the small edition answers for invoices, workers and clients, and for nothing else', async () => {
  const { state, ask } = framed()
  Object.assign(state, { mini: true })
  const UNAVAILABLE = 'This action is unavailable in ZRN Pane MINI preview.'
  for (const name of ['backup-save', 'invoice-csv-export', 'connection-mode-set', 'business-create'] as const)
    assert.equal(await ask(name), UNAVAILABLE)
  const changes: [name: string, input: object, allowed: boolean][] = [
    ['document', { lines: [] }, true],
    ['document', { kind: 'invoice', jobId: '' }, true],
    ['document', { kind: 'quote' }, false],
    ['document', { kind: 'invoice', jobId: 'a' }, false],
    ['payment', {}, true],
    ['payment-adjust', {}, false],
    ['expense', {}, false],
  ]
  // What the page has of the state travels in front.
  for (const known of [[], [{ pageState: 1 }]])
    for (const [name, input, allowed] of changes)
      assert.equal(
        await ask('record-change', [...known, name, input]),
        allowed ? 'Owner Example' : UNAVAILABLE,
        `${name} ${JSON.stringify(input)}`,
      )
})

test('nobody but the page of the main window is answered', async () => {
  const { host, ask } = framed()
  const other = host.window({ kind: 'preview' })
  assert.deepEqual(await other.request('boot-state'), { ok: false, error: 'Access denied.' })
  assert.equal(await ask('boot-state', [], { topFrame: false }), 'Access denied.')
  assert.equal(await ask('boot-state', [], { address: 'fernlight://document/1' }), 'Access denied.')
  assert.equal(await ask('made-up'), 'Access denied.')
})

test('rights are asked for', async () => {
  const { ask } = framed('Accountant')
  assert.match(String(await ask('company-logo-choose')), /^Permission denied/)
  assert.equal(await ask('chart-data', [{}]), 'Accountant Example')
})

test('what was asked for before a lock does nothing after it, but locking and quitting still work', async () => {
  const { state, ask } = framed()
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  void state.writes.run(() => busy)
  const answers = Promise.all([ask('notebook-save'), ask('session-lock'), ask('quit-request')])
  await Promise.resolve()
  closeSession(state)
  done()
  assert.deepEqual(await answers, ['Session changed. Retry after login.', 'nobody', 'nobody'])
})

test('what pages show never waits behind a save', async () => {
  const { state, ask } = framed()
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  const saving = state.writes.run(() => busy)
  const reads = ['business-figures', 'workflow-search', 'document-preview', 'history-page', 'worker-month'] as const
  for (const name of reads) assert.equal(await ask(name, [{}]), 'Owner Example', name)
  done()
  await saving
})

test('before the current terms are accepted, people can only delete', async () => {
  const work = {}
  const { state, ask } = framed('Owner', work)
  const write = () => {
    requireWrite(state)
    return 'written'
  }
  Object.assign(work, { 'notebook-action': write, 'record-change': write })
  const terms = 'Review and accept the current terms in Help before making changes.'
  assert.deepEqual(
    [
      await ask('notebook-action', [{ action: 'done' }]),
      await ask('notebook-action', [{ action: 'delete' }]),
      await ask('record-change', ['company', {}]),
      await ask('record-change', ['service-delete', {}]),
    ],
    [terms, 'written', terms, 'written'],
  )
})

test('whatever answers with the state sends only what the page lacks, and never sees what the page has', async () => {
  const given: unknown[][] = []
  const answer = (...args: unknown[]) => {
    given.push(args)
    return sampleState()
  }
  const { ask } = framed('Owner', {
    'public-state': answer,
    'connection-mode-set': answer,
    'document-delete-confirm': () => ({ changed: 1, state: sampleState() }),
  })
  const { number, data } = (await ask('public-state')) as SentState
  assert.ok(data.documents)
  const next = (await ask('connection-mode-set', [{ pageState: number }, { offline: true }])) as SentState
  assert.ok(next.changes?.['documents'] && !next.data.documents)
  const { state: inside } = (await ask('document-delete-confirm', [{ pageState: next.number }, { password: PASSWORD }])) as {
    state: SentState
  }
  assert.ok(inside.changes?.['documents'], 'the same where the state is a part of the answer')
  const unknown = (await ask('connection-mode-set', [{ pageState: number }])) as SentState
  assert.ok(unknown.data.documents, 'meanwhile the page was sent another one')
  assert.deepEqual(given, [[], [{ offline: true }], []])
})

test('each operation has one handler', () => {
  const { 'boot-state': one, ...others } = answering()
  handle({ 'boot-state': one }, others)
  assert.throws(() => handle({ 'boot-state': one }, others, { 'boot-state': one }), /Two handlers for boot-state/)
  assert.throws(() => handle(others), /No handler for boot-state/)
})

test('a right that a server lends is renewed before a request queues, and asked for when its turn comes', async () => {
  const { state, ask } = framed()
  const told: string[] = []
  let mayWork = true
  state.admissions.push({
    async renew(name) {
      told.push(`renew ${name}`)
      throw new Error('The server is away.')
    },
    check(name) {
      told.push(`check ${name}`)
      if (!mayWork) throw new Error('Your access has ended.')
    },
  })
  const { promise: busy, resolve: done } = Promise.withResolvers<void>()
  const saving = state.writes.run(() => busy)
  const answer = ask('notebook-save')
  await new Promise(setImmediate)
  assert.deepEqual(told, ['renew notebook-save'])
  mayWork = false
  done()
  await saving
  assert.equal(await answer, 'Your access has ended.')
  assert.deepEqual(told, ['renew notebook-save', 'check notebook-save'])
  assert.equal(await ask('boot-state'), 'nobody', 'the locked screen needs no such right')
})

test('what holds the queue hears of Offline at the click, from those who may switch to it', async () => {
  const { host, state, window } = framed()
  const leaving: string[] = []
  let role: Role = 'Owner'
  host.requests(createFrame(state, answering(), { confirm, leaving: () => void leaving.push(role) }))
  const { promise: download, resolve: ended } = Promise.withResolvers<void>()
  const busy = state.writes.run(() => download)
  const answer = window.request('connection-mode-set', [{ pageState: 1 }, { offline: true }])
  await new Promise(setImmediate)
  assert.deepEqual(leaving, ['Owner'])
  ended()
  await Promise.all([busy, answer])
  await window.request('connection-mode-set', [{ offline: false }])
  role = 'Staff'
  for (const user of state.session!.db.access.users) user.role = role
  await window.request('connection-mode-set', [{ offline: true }])
  assert.deepEqual(leaving, ['Owner'])
})

test('something sensitive waits for the password, under the name that its row gives', async () => {
  const { ask } = framed()
  const wrong = 'Password verification failed.'
  for (const [name, input, answer] of [
    ['clients-export', { password: 'guess' }, wrong],
    ['clients-export', { password: PASSWORD }, 'Owner Example'],
    ['backup-restore', { password: PASSWORD }, wrong],
    ['backup-restore', { actorPassword: PASSWORD }, 'Owner Example'],
    ['client-bulk-commit', { action: 'delete' }, wrong],
    ['client-bulk-commit', { action: 'archive' }, 'Owner Example'],
    ['history-clear-view', undefined, wrong],
  ] as const)
    assert.equal(await ask(name, [input]), answer, name)
})
