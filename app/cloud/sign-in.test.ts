import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { get } from 'node:http'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { createFlow, type Proof } from '../google/flow.ts'
import { CLIENT, identityServer } from '../google/identity-server.fake.ts'
import { idTokenVerifier } from '../google/id-token.ts'
import { createProof } from '../google/proof.ts'
import { osProtection } from '../google/protection.ts'
import { createStore } from '../google/store.ts'
import { strings } from '../google/strings.fake.ts'
import { serve } from '../https/server.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { backendSession } from './account.fake.ts'
import { createController } from './controller.ts'
import { createTransport } from './transport.ts'

const HOST = 'account.example'

test('from the browser to the account: Google says who it is, the service believes it, and the store tells nobody', async t => {
  const google = identityServer({ claims: { name: 'Ann Example' } })
  const tokens = await serve(t, 'oauth2.googleapis.com', google.answer)
  const keys = await serve(t, 'www.googleapis.com', google.answer)
  const proof = createProof(CLIENT.clientId, idTokenVerifier({ signal: new AbortController().signal, request: keys }))
  t.after(proof.close)

  // The service checks the proof as the real one has to.
  const secrets: string[] = []
  const answerTo = async (way = '', input: Record<string, never>) => {
    if (way.endsWith('/challenge')) return proof.challenge(input as never)
    const given = input['proof'] as unknown as Proof
    const { accountId } = await proof.verify(given)
    const session = backendSession(accountId, { installationKey: given.installationKey })
    secrets.push(session.accessToken, session.refreshToken)
    return { session, companies: [], canCreate: true, email: 'ann@gmail.example' }
  }
  const request = await serve(t, HOST, ({ url }, reply, body) => {
    const answer = (status: number, content: object) =>
      reply.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(content))
    answerTo(url, JSON.parse(body.toString()) as Record<string, never>).then(
      result => answer(200, { result }),
      () => answer(403, { error: 'ACCOUNT114_FORBIDDEN' }),
    )
  })

  const pages: Promise<string>[] = []
  const store = createStore({ directory: temporaryFolder(t), protection: osProtection(strings(), 'win32') })
  const controller = createController({
    store,
    isLive: false,
    createTransport: installationKey => createTransport({ host: HOST, installationKey, offline: () => false, request }),
    mayTransfer: () => false,
    originals: { fetchOriginals: async pulled => Promise.resolve(pulled), release() {} },
    offline: () => false,
    isWorkspaceOpen: () => false,
    openBrowser(address) {
      const back = google.authorize(address)
      const page = Promise.withResolvers<string>()
      pages.push(page.promise)
      get(back, { agent: false }, reply => {
        let text = ''
        reply.on('data', piece => (text += String(piece)))
        reply.on('close', () => page.resolve(text))
      })
    },
    language: () => 'en',
    openCompany: async () => Promise.reject(new Error('There is none.')),
    openCachedCompany: async () => Promise.resolve(false),
    changed() {},
    getClient: () => CLIENT,
    newFlow: options => createFlow({ ...options, request: tokens }),
  })
  t.after(() => controller.close())
  const signIn = async () => {
    await controller.begin()
    while (controller.status().busy) await wait(5)
    return controller.status()
  }

  const { status, nextAction, errorCode, account } = await signIn()
  assert.deepEqual([status, nextAction, errorCode, account?.email], ['signed-in', 'create-company', null, 'ann@gmail.example'])
  assert.match((await pages[0]) ?? '', /__zrnComplete\("connected"\)/)
  const file = readFileSync(store.file, 'utf8')
  assert.equal(secrets.length, 2)
  for (const secret of [...secrets, ...google.secrets]) assert.ok(!file.includes(secret))

  // Somebody else's token, or one for another attempt, opens nothing; the session from before stays.
  google.faults.claims = { nonce: 'A'.repeat(43) }
  const refused = await signIn()
  assert.deepEqual(
    [refused.errorCode, refused.errorDiagnostic, refused.account?.id],
    ['ACCOUNT114_FORBIDDEN', { stage: 'google-sign-in', httpStatus: 403, serverError: 'ACCOUNT114_FORBIDDEN' }, account?.id],
  )
  assert.match((await pages[1]) ?? '', /__zrnComplete\("error"\)/)
  google.faults.denied = true
  assert.equal((await signIn()).errorCode, 'GOOGLE_LOGIN_CANCELLED')
})
