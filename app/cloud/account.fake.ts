// Small pretended answers of the account service, for tests of what stands in front of it.

import { hash, randomBytes } from 'node:crypto'
import { failed } from '../google/diagnostics.ts'
import type { createFlow, FlowOptions, Started } from '../google/flow.ts'
import type { Store, StoreRecord } from '../google/store.ts'
import { now } from '../shared/business-date.ts'
import type { CloudCompany } from '../shared/cloud.ts'
import type { Reply } from './account.ts'
import type { ControllerOptions } from './controller.ts'

export const KEY = 'ab'.repeat(32)
export const ANN = `google_${hash('sha256', 'ann')}`
export const BOB = `google_${hash('sha256', 'bob')}`
export const company = (id: string, more: Partial<CloudCompany> = {}): CloudCompany => ({
  id,
  name: `Company ${id}`,
  role: 'owner',
  ...more,
})

const later = (milliseconds: number) => new Date(now().getTime() + milliseconds).toISOString()
const token = () => randomBytes(32).toString('base64url')

export const backendSession = (accountId = ANN, more: object = {}) => ({
  version: 2,
  sessionId: 's-1',
  accountId,
  installationKey: KEY,
  accessToken: token(),
  refreshToken: token(),
  accessExpires: later(600_000),
  refreshExpires: later(86_400_000),
  ...more,
})

/** What a sign-in or a renewal answers. */
export const signedIn = (companies: CloudCompany[] = [], more: object = {}): Reply => ({
  session: backendSession(),
  companies,
  canCreate: true,
  email: 'ann@gmail.example',
  ...more,
})

export function memoryStore(record: Partial<StoreRecord> = {}): Store & { record: StoreRecord } {
  const store = {
    file: 'memory',
    record: { version: 1, installationKey: KEY, identity: null, bindings: [], gmail: {}, ...record } as StoreRecord,
    load: () => Promise.resolve(structuredClone(store.record)),
    async update(change: Parameters<Store['update']>[0]) {
      store.record = structuredClone(await change(structuredClone(store.record)))
      return structuredClone(store.record)
    },
  }
  return store
}

type Answer = Reply | Error | ((value: Readonly<Record<string, unknown>>) => Reply | Promise<Reply>)

/** Answers by route; `asked` lists them. A route without an answer is a mistake of the test. */
export function pretendedService(answers: Record<string, Answer> = {}) {
  const asked: string[] = []
  const answer = async (route: string, value: object, signal?: AbortSignal): Promise<Reply> => {
    asked.push(route)
    await Promise.resolve()
    const told = answers[route]
    if (told === undefined) throw new Error(`Nothing was said of ${route}.`)
    if (told instanceof Error) throw told
    const reply = await (typeof told === 'function' ? told(value as Record<string, unknown>) : told)
    if (signal?.aborted) throw failed('SYNC_CANCELLED')
    return reply
  }
  return {
    answers,
    asked,
    createTransport: () => ({
      post: (route: string, value: object = {}, _token?: string, stop: { signal?: AbortSignal } = {}) => answer(route, value, stop.signal),
      capabilities: () => answer('capabilities', {}),
      close() {},
    }),
  }
}

/** A browser in which somebody agrees at once. `outcomes`: what its page was told. */
export function pretendedBrowser() {
  const outcomes: unknown[] = []
  const flows: FlowOptions<unknown>[] = []
  const newFlow = ((options: FlowOptions<Reply>) => {
    flows.push(options)
    const ended = Promise.withResolvers<never>()
    ended.promise.catch(() => {})
    return {
      async start(): Promise<Started<Reply>> {
        const stop = { signal: new AbortController().signal }
        await options.issueChallenge({ installationKey: KEY, state: 's', codeChallenge: 'c' }, stop)
        const idToken = `.${Buffer.from('{"sub":"ann","name":"Ann  Example"}').toString('base64url')}.`
        const proof = Promise.resolve(options.submitProof({ challenge: 'c', installationKey: KEY, idToken }, stop))
        return {
          redirectUri: '',
          completion: Promise.race([proof, ended.promise]),
          cancel() {},
          completeBrowser: (outcome?: unknown) => outcomes.push(outcome) > 0,
        }
      },
      close: () => ended.reject(failed('GOOGLE_LOGIN_CANCELLED')),
    }
  }) as typeof createFlow
  return { outcomes, flows, newFlow }
}

export const CLIENT: Pick<ControllerOptions, 'getClient'> = {
  getClient: () => ({ clientId: 'test.apps.googleusercontent.com', clientSecret: 'secret-of-test' }),
}
