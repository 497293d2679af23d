import assert from 'node:assert/strict'
import { AsyncResource } from 'node:async_hooks'
import { appendFileSync, existsSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { serve } from '../https/server.fake.ts'
import { fakeMain } from '../main/fake.ts'
import type { UpdateProgress } from '../shared/updates.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { load, URL } from './feed.ts'
import { type Program, updateHandlers } from './operations.ts'
import { manifestOf, placeSetup, rootKey, server as host, setupOf } from './publisher.fake.ts'

/** A program on a computer, the maker's server, and whatever Setup does with them. */
async function begin(t: TestContext, changes: Partial<Program> = {}) {
  const folder = temporaryFolder(t)
  const server = { token: manifestOf('1.0.80'), setup: setupOf('1.0.80') }
  const request = await serve(t, host, ({ url }, reply) => reply.end(url?.endsWith('.flmanifest') ? server.token : server.setup))
  const main = fakeMain()
  const steps: string[] = []
  const program: Program = {
    version: '1.0.79',
    platform: 'win32',
    folder,
    portable: false,
    rootKey,
    publisher: URL,
    leaving: {
      requireReady: async () => void steps.push('ready'),
      closing: on => void steps.push(on ? 'closing' : 'open again'),
      quit: () => void steps.push('quit'),
    },
    backup: file => writeFileSync(file, 'records'),
    verifySignature: async () => void steps.push('signature'),
    start: async file => void steps.push(file.endsWith('.exe') ? 'Setup' : file),
    request,
    ...changes,
  }
  await main.setOffline(false)
  let handlers = updateHandlers(main, program)
  return {
    main,
    program,
    steps,
    server,
    folder,
    check: () => main.call(handlers, 'update-check', { source: 'publisher' }),
    install: (version = '1.0.80', digest?: string) => main.call(handlers, 'update-online', { version, digest }),
    fromFile: () => main.call(handlers, 'update-from-file'),
    goBack: () => main.call(handlers, 'update-rollback'),
    /** Setup has installed a version, and it was started. */
    runs(version: string) {
      steps.length = 0
      handlers = updateHandlers(main, { ...program, version })
    },
  }
}

const agree = 1

test('a new version is found, installed, confirmed by itself, and can be taken back', async t => {
  const { main, steps, server, folder, check, install, fromFile, goBack, runs } = await begin(t)
  // Whoever wants to come back to this version saves it first.
  placeSetup(folder, '1.0.79')
  writeFileSync(join(folder, 'ZRNPane-Setup-1.0.79.flmanifest'), manifestOf('1.0.79'))
  main.next('openFile', { canceled: false, filePaths: [join(folder, 'ZRNPane-Setup-1.0.79.flmanifest')] })
  main.next('ask', agree)
  assert.equal(await fromFile(), true)

  const found = await check()
  assert.partialDeepStrictEqual(found, { current: '1.0.79', latest: '1.0.80', newer: true, rollbackAvailable: false })
  assert.equal(await install('1.0.80', found.digest), false, 'nobody agreed')
  main.next('ask', agree)
  steps.length = 0
  assert.equal(await install('1.0.80', found.digest), true)
  assert.deepEqual(steps, ['signature', 'signature', 'ready', 'closing', 'Setup', 'quit'])
  const told = main.calls
    .filter(([name, event]) => name === 'notify' && event === 'update-progress')
    .map(([, , value]) => value as UpdateProgress)
  assert.deepEqual([...new Set(told.map(({ phase }) => phase))], ['confirming', 'downloading', 'verifying', 'backup', 'installing'])
  assert.equal(told.findLast(({ phase }) => phase === 'downloading')?.received, server.setup.length)
  assert.deepEqual(readdirSync(join(folder, 'updates/downloads')), [])

  assert.equal((await check()).newer, true, 'Setup was cancelled, and the old version runs on')
  runs('1.0.80')
  assert.partialDeepStrictEqual(await check(), { newer: false, rollbackAvailable: true })
  assert.partialDeepStrictEqual(main.metadata.releaseTrust, { sequence: 80 })
  assert.equal(existsSync(join(folder, 'updates/pending-install.json')), false)

  main.next('ask', agree)
  assert.equal(await goBack(), true)
  const question = main.calls.findLast(([name]) => name === 'ask')?.[1] as { message: string; detail: string }
  assert.match(`${question.message} ${question.detail}`, /1\.0\.79\? ↶ What is new in 1\.0\.79/)
})

test('a damaged Setup file of the running version stops no update, and is asked about before the download', async t => {
  const { main, server, folder, check, install, fromFile } = await begin(t)
  placeSetup(folder, '1.0.79')
  writeFileSync(join(folder, 'ZRNPane-Setup-1.0.79.flmanifest'), manifestOf('1.0.79'))
  main.next('openFile', { canceled: false, filePaths: [join(folder, 'ZRNPane-Setup-1.0.79.flmanifest')] })
  main.next('ask', agree)
  await fromFile()
  const kept = readdirSync(join(folder, 'updates'), { recursive: true, encoding: 'utf8' }).find(name => name.endsWith('.exe')) ?? ''
  appendFileSync(join(folder, 'updates', kept), '!')
  const { digest } = await check()
  const { setup } = server
  server.setup = Buffer.from('never asked for')
  for (const answer of [agree, 0]) main.next('ask', answer)
  assert.equal(await install('1.0.80', digest), false)
  server.setup = setup
  for (const answer of [agree, agree]) main.next('ask', answer)
  assert.equal(await install('1.0.80', digest), true)
})

test('nothing is installed that was not agreed to as it is, and nothing of it stays', async t => {
  const { main, program, steps, server, folder, check, install, runs } = await begin(t)
  await assert.rejects(install(), /Check updates and review/)
  const { digest } = await check()
  await assert.rejects(install('1.0.80', 'other'), /Check updates and review/)

  const cases: [reason: RegExp, spoil: () => unknown, mend?: () => unknown][] = [
    [
      /Windows signature/,
      () => (program.verifySignature = () => Promise.reject(new Error('Windows signature'))),
      () => (program.verifySignature = async () => {}),
    ],
    [
      /checksum does not match/,
      () => (server.setup = Buffer.from(setupOf('1.0.80')).fill('x', 9)),
      () => (server.setup = setupOf('1.0.80')),
    ],
    [
      /not saved/,
      () => (program.leaving.requireReady = () => Promise.reject(new Error('not saved'))),
      () => (program.leaving.requireReady = async () => {}),
    ],
    [/no such file/, () => (program.start = () => Promise.reject(new Error('no such file'))), () => delete program.start],
    [/Windows only/, () => (program.platform = 'linux'), () => (program.platform = 'win32')],
    [/replace program files/, () => (program.portable = true), () => (program.portable = false)],
  ]
  for (const [reason, spoil, mend] of cases) {
    spoil()
    runs('1.0.79')
    await check()
    main.next('ask', agree)
    await assert.rejects(install('1.0.80', digest), reason)
    mend?.()
    const left = readdirSync(join(folder, 'updates')).filter(name => !name.startsWith('pre-update-') && name !== 'downloads')
    assert.deepEqual(left, [], String(reason))
  }
  assert.ok(!steps.includes('quit'))
})

test('what was found holds only for this session and these settings', async t => {
  const { main, check, install } = await begin(t)
  const { digest } = await check()
  const change = (work: (preferences: typeof main.records.preferences) => void) =>
    main.transaction(() => {
      const copy = main.copy()
      work(copy.preferences)
      main.commit(copy)
    })
  await change(preferences => void (preferences.skippedUpdateVersion = '1.0.80'))
  await assert.rejects(install('1.0.80', digest), /Update settings changed/)
  assert.partialDeepStrictEqual(await check(), { skipped: true, newer: false })
  await change(preferences => void (preferences.skippedUpdateVersion = ''))
  await check()
  main.lock()
  main.login()
  await assert.rejects(install('1.0.80', digest), /Session changed or app is closing/)
  // Somebody clicks on Offline while the question stands there: its save waits, the choice doesn't.
  await check()
  let offline: Promise<void> | undefined
  const click = AsyncResource.bind(() => void (offline = main.setOffline(true)))
  main.next('ask', () => {
    click()
    return agree
  })
  await assert.rejects(install('1.0.80', digest), /Update settings changed/)
  await offline
  await assert.rejects(install('1.0.80', digest), /Check updates and review/)
  assert.partialDeepStrictEqual(await check(), { offline: true, latest: null })
})

test('a release that fails leaves no more behind than that it was seen', async t => {
  const { server, check } = await begin(t)
  server.token = manifestOf('1.0.90', { policy: { epoch: 3 }, payload: { policyEpoch: 3 } })
  assert.equal((await check()).latest, '1.0.90')
  const failed = { checkFailed: true, latest: null, signatureTimedOut: false, configured: true }
  // Older rules, the other channel, and a wrong signature: the page learns only that it failed.
  for (const token of [
    manifestOf('1.0.91'),
    manifestOf('1.0.91', { payload: { channel: 'preview' } }),
    manifestOf('1.0.91').replace('"v":2', '"v":3'),
  ]) {
    server.token = token
    assert.partialDeepStrictEqual(await check(), failed)
  }
  const older = await begin(t, { version: '1.0.50' })
  older.main.metadata.historicalUnknownBalanceReader = true
  older.server.token = manifestOf('1.0.56')
  assert.partialDeepStrictEqual(await older.check(), failed)
  older.server.token = manifestOf('1.0.57')
  assert.equal((await older.check()).newer, true)
})

test('the maker’s address is switched on only by the marker of this very release', t => {
  const directory = temporaryFolder(t)
  const at = (changes: object, portable = false) => {
    const marker = { version: 1, appVersion: '1.0.80', channel: 'stable', publicReady: true, ...changes }
    writeFileSync(join(directory, 'publisher-update-feed.json'), JSON.stringify(marker))
    return load({ directory, appVersion: '1.0.80', portable })
  }
  assert.equal(load({ directory, appVersion: '1.0.80', portable: false }), '')
  assert.equal(at({}), URL)
  assert.deepEqual([at({ appVersion: '1.0.81' }), at({ more: 1 }), at({ publicReady: false }), at({}, true)], ['', '', '', ''])
  writeFileSync(join(directory, 'local-qa-environment.json'), '')
  assert.equal(at({}), '')
})
