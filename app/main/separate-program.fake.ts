// A whole program on real files, in a process of its own that a test can end in the middle of anything. The test service stands for all
// of the internet. `separateProgram` starts it, and says what it shall do; the rest of this file is what runs there.

import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { get, type IncomingMessage } from 'node:http'
import { get as getSafely } from 'node:https'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { digestOf } from '../cloud/snapshot.ts'
import { bundled } from '../google/client.ts'
import { leadTo } from '../google/network.fake.ts'
import { strings } from '../google/strings.fake.ts'
import { clientInput } from '../records/clients/client-input.ts'
import type { Journey } from '../shared/cloud.ts'
import type { OperationName } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { backupsFolder } from '../vault/own-names.ts'
import { openVault } from '../vault/seal.ts'
import { readEnvelope } from '../vault/vault-copy.ts'
import { vault } from './process.ts'
import { PASSWORD, program } from './program.fake.ts'
import { addReceipt, pdf } from './receipts.fake.ts'
import { rules } from './record-modules.ts'
import { release } from './release.ts'
import { draft } from './sample.ts'
import { resolving } from './saving/originals.ts'

const entries = ({ expenses }: BusinessRecords) => expenses.map(({ id }) => id)

async function run(folder: string, person: string) {
  const made = await program({ after() {} }, { folder, platform: 'win32', protectedStrings: strings() })
  const { ask, choose, host, save, state } = made
  const records = () => {
    if (!state.session) throw new Error('No business is open.')
    return state.session.db
  }

  /** Agrees at Google, as somebody does in the browser. */
  async function agree(address: string) {
    const [there] = (await once(getSafely(`${address}&person=${person}`, { agent: false }), 'response')) as [IncomingMessage]
    const [back] = (await once(get(there.resume().headers.location ?? '', { agent: false }), 'response')) as [IncomingMessage]
    back.resume()
  }
  Object.assign(host, { openAddress: async (address: string) => void agree(address).catch(() => {}) })

  async function signIn(intent: Journey = 'personal') {
    await ask('google-start-sign-in', { intent })
    for (;;) {
      const status = await ask('google-start-status')
      if (!status.busy) return status
      await wait(10)
    }
  }

  async function connect() {
    let status = await ask('google-start-status')
    if (status.account) status = await ask('google-start-resume', { intent: 'personal' })
    if (!status.account) status = await signIn()
    const [company] = status.companies
    if (!state.session && company) await ask('cloud-company-choose', { company: company.id })
  }

  /** What gave way at conflicts, the newest last. */
  function copies() {
    const folder = backupsFolder(vault(state))
    const names = readdirSync(folder).filter(name => name.startsWith('pre-cloud-'))
    return names.toSorted().map(name => join(folder, name))
  }

  async function acceptTerms() {
    const { version, hash } = await ask('legal-texts')
    await ask('legal-accept', { version, hash, confirm: true })
  }

  const deeds = {
    /** Opens the company with the account, or connects it again, whatever has to be done for that. */
    async open() {
      if (!state.session || !(await ask('public-state')).cloudStatus?.connected) await connect()
      const { legal, offlineConfigured } = await ask('public-state')
      if (!legal.accepted) await acceptTerms()
      if (!offlineConfigured) await ask('offline-password-set', { password: PASSWORD, confirm: true })
    },
    signIn,
    acceptTerms,
    ask: (name: OperationName, ...given: unknown[]): Promise<unknown> => ask(name, ...given),
    lock: () => ask('session-lock'),
    async offline(offline: boolean) {
      await ask('connection-mode-set', { offline })
    },
    sync: () => ask('cloud-sync-now'),
    /** What an invoice needs. */
    async begin() {
      await save(({ company, clients }) => {
        Object.assign(company, { name: 'Hill Plumbing Ltd', address: '1 Hill Street, Leeds' })
        clients.push(clientInput({ id: 'acme', name: 'Acme Ltd', address: '2 Dale Road, York' }))
      })
    },
    async enter(id: string, size: number, withDraft: boolean) {
      await save(copy => {
        addReceipt(copy, pdf(size))
        Object.assign(copy.expenses.at(-1)!, { id })
        if (withDraft) draft(copy)
      })
    },
    async issue() {
      const id = records().documents.find(({ issued }) => !issued)?.id
      if (id === undefined) return
      const { reviewHash } = await ask('document-readiness', { id })
      await ask('cloud-invoice-issue', { id, reviewHash })
    },
    /** Looks at both versions, and takes the service's. */
    async decide() {
      const { localDigest, revision, digest } = await ask('cloud-conflict-preview')
      return ask('cloud-conflict-resolve', { confirm: true, review: { localDigest, revision, digest } })
    },
    /** All that lies here: the open records, and what gave way. */
    look() {
      const db = records()
      const { key } = state.session!
      return {
        digest: digestOf(db),
        entries: entries(db),
        numbers: db.documents.flatMap(({ number }) => number ?? []),
        isWhole: db.expenses.every(({ attachment }) => state.originals?.has(attachment!.data as never)),
        kept: copies().map(copy => resolving(state, () => entries(openVault(readEnvelope(copy), key, rules)))),
      }
    },
    /** Somebody wants to see again what gave way last. */
    async recover() {
      const newest = copies().at(-1) ?? ''
      await ask('session-lock')
      choose('open', newest)
      await ask('storage-recover', { password: PASSWORD, confirm: true })
      return entries(records())
    },
  }
  return deeds
}

type Deeds = Awaited<ReturnType<typeof run>>
export type Deed = keyof Deeds
interface Asked {
  number: number
  deed: Deed
  given: unknown[]
}
interface Answered {
  number: number
  value?: unknown
  error?: string
}

if (import.meta.main) {
  const [folder = '', port, client = '', person = ''] = process.argv.slice(2)
  leadTo(Number(port))
  release.cloudWorkspaces = true
  bundled.file = client
  const deeds = run(folder, person)

  async function answer({ deed, given }: Asked): Promise<Omit<Answered, 'number'>> {
    try {
      const work = (await deeds)[deed] as (...given: unknown[]) => unknown
      return { value: await work(...given) }
    } catch (error) {
      return { error: (error as Error).message }
    }
  }
  process.on('message', (asked: Asked) => void answer(asked).then(answer => process.send?.({ number: asked.number, ...answer })))
  process.on('disconnect', () => process.exit())
}

/** It ended before it had answered. */
export class Ended extends Error {}

interface Place {
  folder: string
  /** Of the server that stands for the internet, with the certificates for its names. */
  port: number
  trusted: string
  client: string
  /** Who has signed in with Google there. */
  person: string
}

export function separateProgram({ folder, port, trusted, client, person }: Place) {
  const waiting = new Map<number, { done(value: never): void; failed(error: Error): void }>()
  let last = 0
  let child: ChildProcess | undefined

  function start(): ChildProcess {
    const own = fork(import.meta.filename, [folder, String(port), client, person], {
      execArgv: [],
      env: { ...process.env, NODE_EXTRA_CA_CERTS: trusted },
    })
    own.on('message', ({ number, value, error }: Answered) => {
      const asked = waiting.get(number)
      waiting.delete(number)
      if (error === undefined) asked?.done(value as never)
      else asked?.failed(new Error(error))
    })
    own.on('exit', () => {
      if (child === own) child = undefined
      for (const { failed } of waiting.values()) failed(new Ended('The program has ended.'))
      waiting.clear()
    })
    return own
  }

  return {
    do<D extends Deed>(deed: D, ...given: Parameters<Deeds[D]>): Promise<Awaited<ReturnType<Deeds[D]>>> {
      const own = (child ??= start())
      const number = (last += 1)
      return new Promise((done, failed) => {
        waiting.set(number, { done, failed })
        own.send({ number, deed, given } satisfies Asked, error => error && failed(new Ended('The program is ending.')))
      })
    },
    /** As a power cut does. What is asked of it next starts it anew. */
    async kill() {
      const own = child
      if (!own?.kill('SIGKILL')) return
      await once(own, 'exit')
    },
  }
}

export type SeparateProgram = ReturnType<typeof separateProgram>
