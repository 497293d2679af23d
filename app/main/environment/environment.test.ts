import assert from 'node:assert/strict'
import { linkSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import type { IncomingHttpHeaders } from 'node:http'
import { createServer, request as send, type RequestOptions } from 'node:https'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { test, type TestContext } from 'node:test'
import { selfSigned } from '../../certificate.fake.ts'
import { setClock } from '../../shared/business-date.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { commandLine } from '../command-line.ts'
import { accountService, release, releaseFor, stagingService } from '../release.ts'
import { identity } from '../window/main-window.ts'
import { environment } from './environment.ts'
import type { Request } from './sandbox.ts'
import * as staging from './staging-sandbox.ts'

const DAY = 86_400_000
const inDays = (days: number, ms = 0) => new Date(Date.now() + days * DAY + ms).toISOString()
const ID = '0a1b2c3d-4e5f-4a6b-8c7d-9e0f1a2b3c4d'
const MINI = `ZRNPane-Mini-Preview-${'0a1b2c3d'.repeat(4)}`
const { key, cert } = selfSigned({ days: 8 })

/** The program, built with these markers and started with this folder and these words; answers what it runs as, or why it doesn't. */
function start(
  t: TestContext,
  markers: Record<string, object | string>,
  profile: string,
  { packaged = false, args = [] as string[] } = {},
) {
  const [entry, appData] = [temporaryFolder(t), temporaryFolder(t)]
  for (const [name, marker] of Object.entries(markers)) {
    writeFileSync(join(entry, name), typeof marker === 'string' ? marker : JSON.stringify(marker))
  }
  const folder = profile && join(appData, profile)
  const launch = { args: [], executable: '', packaged }
  const run = () => environment({ launch, folders: { appData } as never }, commandLine(['--user-data-dir', folder, ...args]), entry)
  return {
    entry,
    appData,
    run,
    answer: () =>
      run().then(
        ({ mini, sandbox }) => (mini ? 'mini' : (sandbox?.kind ?? 'as usual')),
        (error: Error) => error.message,
      ),
  }
}

test('the small edition runs from the source on a folder of its own, never on anybody’s records', async t => {
  const mini = ['--mini-preview=1']
  const answer = (profile: string, options = {}) => start(t, {}, profile, { args: mini, ...options }).answer()
  assert.equal(await answer(MINI), 'mini')
  assert.equal(await answer('zrn-pane', { args: ['--mini-preview=true'] }), 'as usual')
  assert.match(await answer(MINI, { packaged: true }), /needs an unpackaged app and a separate preview profile/)
  assert.match(await answer(''), /needs an unpackaged app and a separate preview profile/)
  for (const profile of ['zrn-pane', MINI.toUpperCase(), `${MINI}0`, `more/${MINI}`, `${MINI}/more`]) {
    assert.match(await answer(profile), /cannot open this profile/, profile)
  }
  const linked = start(t, {}, MINI, { args: mini })
  symlinkSync(temporaryFolder(t), join(linked.appData, MINI))
  assert.match(await linked.answer(), /cannot use a linked profile directory/)
})

test('a build that tests the sign-in with Google opens its two test folders and no others', async t => {
  const answer = (marker: object | string, profile: string) => start(t, { 'oauth100-test-build.json': marker }, profile).answer()
  assert.equal(await answer({ mode: 'normal', since: 'today' }, 'ZRNPane-OAuth100-Normal'), 'as usual')
  assert.equal(await answer({ mode: 'pilot' }, 'zrnpane-sync99-PILOT'), 'as usual')
  for (const [mode, profile] of [['normal', 'ZRNPane-Sync99-Pilot'], ['pilot', ''], ['toString', 'zrn-pane']] as const) // biome-ignore format: a table
    assert.match(await answer({ mode }, profile), /The installed ZRN Pane profile was not opened/)
  assert.match(await answer('{', 'ZRNPane-OAuth100-Normal'), /JSON/)
})

const local = (more: object = {}) => ({
  format: 'ZRN-LOCAL-SANDBOX-1',
  origin: 'https://localhost:8443',
  ca: cert,
  expires: inDays(7, -5000),
  profileName: `ZRNPane-Local-QA-${ID}`,
  ...more,
})
const stagingMarker = (more: object = {}) => ({
  format: 'ZRN-STAGING-SANDBOX-1',
  origin: `https://${stagingService}`,
  expires: inDays(1),
  profileName: `ZRNPane-Staging-QA-${ID}`,
  ...more,
})

test('a sandbox is refused unless its marker says exactly what it may', async t => {
  const [localFile, stagingFile] = ['local-qa-environment.json', 'staging-qa-environment.json']
  const ofLocal = (marker: object | string, profile = `ZRNPane-Local-QA-${ID}`) => start(t, { [localFile]: marker }, profile).answer()
  const ofStaging = (marker: object | string) => start(t, { [stagingFile]: marker }, `ZRNPane-Staging-QA-${ID}`).answer()
  assert.deepEqual([await ofLocal(local()), await ofStaging(stagingMarker())], ['local', 'staging'])
  assert.equal(await start(t, { [localFile]: local(), [stagingFile]: stagingMarker() }, '').answer(), 'QA_TARGET_AMBIGUOUS')

  const faulty: Record<string, object | string> = {
    'a week and more': local({ expires: inDays(7, 5000) }),
    over: local({ expires: inDays(0, -1) }),
    'without milliseconds': local({ expires: inDays(1).replace(/\.\d+/, '') }),
    'one member more': local({ note: '' }),
    'another host': local({ origin: 'https://localhost.example:8443' }),
    'no port': local({ origin: 'https://localhost' }),
    'a port of the system': local({ origin: 'https://localhost:444' }),
    'a path': local({ origin: 'https://localhost:8443/elsewhere' }),
    'somebody’s name': local({ origin: 'https://me@localhost:8443' }),
    'no certificate': local({ ca: 'none' }),
    'a certificate for others': local({ ca: selfSigned({ host: 'zrnpane.example', days: 8 }).cert }),
    'a certificate that ends sooner': local({ ca: selfSigned({ days: 2 }).cert }),
    'too long': JSON.stringify(local()) + ' '.repeat(16_384),
  }
  for (const [fault, marker] of Object.entries(faulty)) assert.equal(await ofLocal(marker), 'LOCAL_QA_CONFIGURATION_REFUSED', fault)
  assert.equal(await ofLocal(local(), 'zrn-pane'), 'LOCAL_QA_CONFIGURATION_REFUSED')
  for (const marker of [stagingMarker({ origin: `https://${accountService}` }), stagingMarker({ expires: inDays(8) }), '{', ''])
    assert.equal(await ofStaging(marker), 'STAGING_QA_CONFIGURATION_REFUSED')

  const twice = start(t, { [stagingFile]: stagingMarker() }, `ZRNPane-Staging-QA-${ID}`)
  linkSync(join(twice.entry, stagingFile), join(twice.entry, 'another name'))
  assert.equal(await twice.answer(), 'STAGING_QA_CONFIGURATION_REFUSED')
})

test('a test build that is set to the live service shows nobody a way in', async t => {
  const { run } = start(t, { 'local-qa-environment.json': local() }, `ZRNPane-Local-QA-${ID}`)
  const { sandbox } = await run()
  assert.throws(() => releaseFor({ sandbox }), /set to the live service/)
  assert.equal(releaseFor({ sandbox: undefined }), release)

  // Nobody takes its window for that of the real program, in the task bar either.
  const { id, title } = identity({ mini: false, sandbox })
  assert.equal(title, 'ZRN Pane — LOCAL SANDBOX TEST')
  assert.match(id, /^uk\.zrnpane\.desktop\.localqa\.[\da-f]{16}$/)
})

/** As the client of the account service asks. */
const toService = (more: RequestOptions = {}): RequestOptions => ({
  hostname: accountService,
  servername: accountService,
  port: 443,
  method: 'POST',
  path: '/pilot99/desktop/session-start',
  headers: { Host: accountService, 'x-zrn-installation': 'abc' },
  rejectUnauthorized: true,
  minVersion: 'TLSv1.2',
  agent: false,
  ...more,
})

/** A server for `localhost` that answers with what it was asked. */
async function echo(t: TestContext) {
  const server = createServer({ key, cert }, ({ url, headers }, response) => response.end(JSON.stringify({ url, headers })))
  await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
  t.after(() => server.close())
  return (server.address() as AddressInfo).port
}

const ask = (request: Request, options: RequestOptions) =>
  new Promise<{ url: string; headers: IncomingHttpHeaders }>((done, fail) => {
    const sent = request(options, reply => void text(reply).then(answer => done(JSON.parse(answer)), fail))
    sent.on('error', fail)
    sent.end()
  })

test('the local sandbox takes what was meant for the account service, until its marker is over', async t => {
  t.after(() => setClock())
  const { run } = start(
    t,
    { 'local-qa-environment.json': local({ origin: `https://localhost:${await echo(t)}/` }) },
    `ZRNPane-Local-QA-${ID}`,
  )
  const { sandbox } = await run()
  assert(sandbox)
  const { url, headers } = await ask(sandbox.request, toService())
  assert.deepEqual(
    [url, headers.host, headers['x-zrn-installation']],
    ['/pilot99/desktop/session-start', new URL(sandbox.origin).host, 'abc'],
  )
  const others = [
    { path: '/pilot99/account' },
    { hostname: 'zrnpane.example' },
    { port: 8443 },
    { rejectUnauthorized: false },
    { minVersion: 'TLSv1.1' as const },
  ]
  for (const more of others) assert.throws(() => sandbox.request(toService(more), () => assert.fail()), /LOCAL_QA_CONFIGURATION_REFUSED/)
  setClock(() => Date.now() + 7 * DAY)
  assert.throws(() => sandbox.request(toService(), () => assert.fail()), /LOCAL_QA_CONFIGURATION_REFUSED/)
})

test('the staging sandbox sends a request of its own, which nobody can lead elsewhere', async t => {
  const port = await echo(t)
  const [entry, appData] = [temporaryFolder(t), temporaryFolder(t)]
  const [marker, profileName] = [join(entry, 'marker.json'), `ZRNPane-Staging-QA-${ID}`]
  writeFileSync(marker, JSON.stringify(stagingMarker()))
  mkdirSync(join(appData, profileName))
  let sent: RequestOptions = {}
  const { request } = staging.load(marker, { appData, folder: join(appData, profileName) }, (options, answered) => {
    sent = options
    return send({ ...options, hostname: '127.0.0.1', port, servername: 'localhost', ca: cert }, answered)
  })
  const { headers } = await ask(request, toService({ timeout: 5000 }))
  assert.deepEqual([headers.host, headers['x-zrn-installation']], [stagingService, 'abc'])
  assert.deepEqual(
    [sent.hostname, sent.servername, sent.port, sent.maxHeaderSize, 'timeout' in sent],
    [stagingService, stagingService, 443, 8192, false],
  )
  const detours: RequestOptions[] = [
    { method: 'GET' },
    { path: '/pilot99/desktop/../account' },
    { path: '/pilot99/desktop/session-start?x=1' },
    { servername: 'zrnpane.example' },
    { agent: undefined },
    { ca: cert },
    { lookup: () => {} },
    { socketPath: '/tmp/socket' },
    { checkServerIdentity: () => undefined },
  ]
  for (const more of detours) assert.throws(() => request(toService(more), () => assert.fail()), /STAGING_QA_CONFIGURATION_REFUSED/)
})
