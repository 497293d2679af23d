import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { serve } from '../https/server.fake.ts'
import type { SyncStatus } from '../shared/cloud.ts'
import { CLIENT, KEY, pretendedBrowser, pretendedService } from './account.fake.ts'
import { createPilotClient, type PilotStatus } from './pilot-client.ts'
import { createPilotTransport } from './pilot-transport.ts'
import type { SyncEngine } from './sync-types.ts'

const TOKEN = 'a'.repeat(43)

test('requests of the pilot leave only whole, and only answers of its service count', async t => {
  const answers: [status: number, body: string, type?: string][] = []
  const seen: unknown[] = []
  const request = await serve(t, 'pilot.example', ({ url, headers }, reply) => {
    seen.push([url, headers.authorization])
    const [status, body, type = 'application/json'] = answers.shift() ?? [200, '{"result":{}}']
    reply.writeHead(status, { 'content-type': type }).end(body)
  })
  let isOffline = false
  const transport = createPilotTransport({ host: 'pilot.example', installationKey: KEY, offline: () => isOffline, request })
  assert.deepEqual(await transport.post('head', {}, TOKEN), {})
  assert.deepEqual(seen, [['/pilot99/head', `Bearer ${TOKEN}`]])
  const cases: [answer: (typeof answers)[number], code: string][] = [
    [[200, '{"result":{},"more":1}'], 'SYNC_RESPONSE'],
    [[200, 'no JSON'], 'SYNC_RESPONSE'],
    [[200, '{"result":{}}', 'text/html'], 'SYNC_RESPONSE'],
    [[302, '{}'], 'SYNC_RESPONSE'],
    [[409, '{"error":"SYNC_CONFLICT"}'], 'SYNC_CONFLICT'],
    [[500, '{"error":"drop tables"}'], 'SYNC_NETWORK'],
  ]
  for (const [answer, code] of cases) {
    answers.push(answer)
    await assert.rejects(transport.post('head'), { code }, JSON.stringify(answer))
  }
  await assert.rejects(transport.post('elsewhere'), { code: 'SYNC_REQUEST' })
  await assert.rejects(transport.post('head', {}, 'short'), { code: 'SYNC_SESSION_REQUIRED' })
  isOffline = true
  await assert.rejects(transport.post('head'), { code: 'SYNC_OFFLINE' })
})

test('a company that another computer has is taken over only after its user has said so', async t => {
  const service = pretendedService({
    challenge: {},
    login: { selectionToken: TOKEN },
    select: value => ('replaceGeneration' in value ? { status: 'active' } : { status: 'confirmation-required', generation: 3 }),
    logout: {},
  })
  const synced: SyncStatus = { status: 'synced', error: null, lastSync: null, connected: true, busy: false }
  const engine: SyncEngine = {
    status: () => synced,
    sync: async () => Promise.resolve(synced),
    queueIssued: () => synced,
    claimLetter: async () => Promise.resolve(true),
    close() {},
  }
  const { newFlow, outcomes } = pretendedBrowser()
  const opened: unknown[] = []
  const client = createPilotClient({
    host: 'pilot.example',
    installationKey: KEY,
    offline: () => false,
    openBrowser() {},
    changed: () => {},
    openEngine(session) {
      opened.push(session)
      return engine
    },
    createTransport: service.createTransport,
    newFlow,
    ...CLIENT,
  })
  t.after(client.close)
  const signedIn = async (): Promise<PilotStatus> => {
    client.begin()
    while (client.status().signingIn) await wait(1)
    return client.status()
  }
  const { confirmationRequired, error } = await signedIn()
  assert.deepEqual([confirmationRequired, error, opened, outcomes], [true, null, [], ['confirmation']])
  assert.deepEqual([(await client.confirm()).status, opened], ['synced', [{ status: 'active' }]])
  assert.equal((await client.logout()).status, 'signed-out')

  service.answers['login'] = { selectionToken: 'short' }
  assert.equal((await signedIn()).error, 'SYNC_RESPONSE')
})
