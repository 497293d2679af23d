// A whole program on real files, in a process of its own that a test can end in the middle of anything. The test service stands for all
// of the internet. `separateProgram` starts it, and says what it shall do; the rest of this file is what runs there.

import { AsyncResource } from 'node:async_hooks'
import { type ChildProcess, fork } from 'node:child_process'
import { hash } from 'node:crypto'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { get, type IncomingMessage } from 'node:http'
import { get as getSafely } from 'node:https'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { digestOf, project, wasSent } from '../cloud/snapshot.ts'
import { bundled } from '../google/client.ts'
import { leadTo } from '../google/network.fake.ts'
import { strings } from '../google/strings.fake.ts'
import { remaining } from '../old-invoices/stored.ts'
import { run as within } from '../records/attachment-context.ts'
import { clientInput } from '../records/clients/client-input.ts'
import { setClock } from '../shared/business-date.ts'
import type { Journey } from '../shared/cloud.ts'
import { balance } from '../shared/invoice-status.ts'
import type { OperationName } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { open as openDrive } from '../travel/drive.ts'
import { findOriginals } from '../vault/originals/found.ts'
import { backupsFolder } from '../vault/own-names.ts'
import { openVault } from '../vault/seal.ts'
import { readEnvelope } from '../vault/vault-copy.ts'
import { closeSession, vault } from './process.ts'
import { PASSWORD, program } from './program.fake.ts'
import { addReceipt, pdf } from './receipts.fake.ts'
import { rules } from './record-modules.ts'
import { release } from './release.ts'
import { draft } from './sample.fake.ts'
import { resolving } from './saving/originals.ts'
import { isIdle, isWorking } from './session/gates.ts'

/** Tests mark what they enter with `No-1-`, `No-2-` and so on. */
export function marksIn(records: object, { again = false } = {}): number[] {
  const found = [...JSON.stringify(records).matchAll(/No-(\d+)-/g)].map(([, mark]) => Number(mark))
  return again ? found : [...new Set(found)]
}

/** Clockworks and alarms, by what stands for them. */
const beats = new Map<unknown, { work: () => void; due?: number }>()

/** The time of a test that plays months: it sets the clock, and what is due goes on when it says so. */
function ownTime(ahead: number) {
  const { setTimeout, clearInterval } = globalThis
  const now = () => Date.now() + ahead
  const begin = (work: () => void, due?: number) => {
    const beat = { ref: () => beat, unref: () => beat, refresh: () => beat }
    beats.set(beat, { work: AsyncResource.bind(work), ...(due !== undefined && { due }) })
    return beat
  }
  const end = (beat: never) => {
    if (!beats.delete(beat)) clearInterval(beat)
  }
  Object.assign(globalThis, {
    setInterval: (work: () => void) => begin(work),
    setTimeout: (work: () => void, wait = 0, ...given: []) => (wait < 1000 ? setTimeout(work, wait, ...given) : begin(work, now() + wait)),
    clearInterval: end,
    clearTimeout: end,
  })
  setClock(now)
  return (next: number) => {
    ahead = next
    for (const [beat, { work, due }] of beats.entries().toArray()) {
      if (due !== undefined && due > now()) continue
      if (due !== undefined) beats.delete(beat)
      work()
    }
  }
}
let setTime: ReturnType<typeof ownTime> | undefined

const entries = ({ expenses }: BusinessRecords) => expenses.map(({ id }) => id)

async function run(folder: string, person: string) {
  const drive = openDrive(folder)
  const made = await program(
    { after() {} },
    drive ? { folder: drive.folder, platform: 'win32', drive } : { folder, platform: 'win32', protectedStrings: strings() },
  )
  const { ask, host, save, state } = made
  Object.assign(state, { device: Promise.resolve(hash('sha256', folder)) })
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
    if (!state.session) throw new Error(`Nothing has opened: ${status.errorCode ?? status.nextAction}`)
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

  /** Until nothing is under way, nor a business open that nobody has touched for long. */
  async function settle() {
    const isBusy = () =>
      isWorking(state) || state.writes.pending || isIdle(state) || process.getActiveResourcesInfo().some(name => /^(TCP|TLS)/.test(name))
    for (let quiet = 0, rounds = 0; quiet < 2 && rounds < 3000; rounds++) {
      await wait(10)
      quiet = isBusy() ? 0 : quiet + 1
    }
  }

  const deeds = {
    /** Opens the company with the account, or connects it again, whatever has to be done for that. */
    async open() {
      if (!state.session || !(await ask('public-state')).cloudStatus?.connected) await connect()
      const { legal, offlineConfigured, currentUser } = await ask('public-state')
      if (!legal.accepted) await acceptTerms()
      if (!offlineConfigured && currentUser?.role === 'Owner') await ask('offline-password-set', { password: PASSWORD, confirm: true })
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
        clients.push(clientInput({ id: 'acme', name: 'Acme Ltd', address: '2 Dale Road, York', email: 'ann@acme.example' }))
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
    /** The power goes: what is under way never ends, and nothing is saved any more. */
    async end() {
      state.quitting = true
      beats.clear()
      closeSession(state)
      await settle()
    },
    /** So many milliseconds after the computer's own time it goes on, and does by itself what is due then. */
    async later(milliseconds: number) {
      // No request is under way for as long as that.
      await settle()
      setTime?.(milliseconds)
      await settle()
    },
    vault: () => Promise.resolve(vault(state)),
    /** The user chooses this file or folder, whenever one is to be opened. */
    async choose(file: string) {
      host.dialogs.showOpenDialog = async () => Promise.resolve({ canceled: false, filePaths: [file] })
      return Promise.resolve()
    },
    /** What somebody finds here, and by which marks in its texts it is known again. */
    see() {
      const db = records()
      const { documents, historicalReceivables = [], email, travelState, sync99 } = db
      const entered = [
        ...db.clients.map(({ name }) => name),
        ...documents.flatMap(({ lines, payments }) => [...lines.map(({ description }) => description), payments]),
        ...db.expenses.map(({ description }) => description),
        ...historicalReceivables.flatMap(({ number, payments }) => [number, payments]),
      ]
      return {
        digest: digestOf(db),
        business: state.meta.activeBusinessId,
        // Not in the activity log, which remembers also what is gone.
        marks: marksIn(project(db)),
        /** As often as it stands there as a record of its own. */
        entered: marksIn(entered, { again: true }),
        documents: documents.map(document => ({
          id: document.id,
          number: document.number,
          balance: document.issued ? balance(document) : 0,
          isSent: Boolean(document.sentAt || document.emailClaims) || email.messages.some(({ documentId }) => documentId === document.id),
        })),
        oldInvoices: historicalReceivables.map(invoice => ({ id: invoice.id, remaining: remaining(invoice) })),
        messages: email.messages.map(({ status }) => status),
        isAway: Boolean(travelState?.active),
        isSent: wasSent(db),
        pending: Boolean((sync99 as { pending?: object } | undefined)?.pending),
        isWhole: db.expenses.every(
          ({ attachment }) => typeof (attachment?.data ?? '') === 'string' || state.originals?.has(attachment!.data as never),
        ),
      }
    },
    /** The marks in all that gave way at conflicts, and can be had back with its originals. */
    keptMarks() {
      const { key } = state.session!
      return copies().flatMap(copy => {
        const originals = findOriginals(vault(state), key, rules, copy)
        try {
          return within(originals, () => marksIn(project(openVault(readEnvelope(copy), key, rules))))
        } finally {
          originals.close()
        }
      })
    },
    /** Somebody wants to see again what gave way last. */
    async recover() {
      const newest = copies().at(-1) ?? ''
      await ask('session-lock')
      await deeds.choose(newest)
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
  const [folder = '', port, client = '', person = '', ahead] = process.argv.slice(2)
  if (ahead) setTime = ownTime(Number(ahead))
  leadTo(Number(port))
  release.cloudWorkspaces = true
  bundled.file = client
  let deeds: ReturnType<typeof run> | undefined

  async function answer({ deed, given }: Asked): Promise<Omit<Answered, 'number'>> {
    try {
      const work = (await (deeds ??= run(folder, person)))[deed] as (...given: unknown[]) => unknown
      // What is asked next starts it anew.
      if (deed === 'end') deeds = undefined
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
  /** So many milliseconds it is ahead of this computer's time, where a test plays months: see `later`. */
  ahead?(): number
  /** Loaded before the program. */
  preload?: string[]
  env?: Record<string, string>
}

export function separateProgram({ folder, port, trusted, client, person, ahead, preload = [], env }: Place) {
  const waiting = new Map<number, { done(value: never): void; failed(error: Error): void }>()
  let last = 0
  let child: ChildProcess | undefined
  let ending: Promise<unknown> | undefined

  function start(): ChildProcess {
    const own = fork(import.meta.filename, [folder, String(port), client, person, ...(ahead ? [String(ahead())] : [])], {
      execArgv: preload.flatMap(file => ['--import', file]),
      env: { ...process.env, ...env, NODE_EXTRA_CA_CERTS: trusted },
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
    get isRunning() {
      return child !== undefined
    },
    do<D extends Deed>(deed: D, ...given: Parameters<Deeds[D]>): Promise<Awaited<ReturnType<Deeds[D]>>> {
      const own = (child ??= start())
      const number = (last += 1)
      return new Promise((done, failed) => {
        waiting.set(number, { done, failed })
        own.send({ number, deed, given } satisfies Asked, error => error && failed(new Ended('The program is ending.')))
      })
    },
    /** Cuts off what the program does, as `kill` would, but keeps its process, which is quicker. Nothing reaches it until this is over. */
    cut(): Promise<unknown> {
      if (!child) return Promise.resolve()
      if (ending) return ending
      const asked = [...waiting]
      ending = this.do('end').finally(() => (ending = undefined))
      for (const [number, { failed }] of asked) {
        waiting.delete(number)
        failed(new Ended('The power has gone.'))
      }
      return ending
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
