// The receipts and documents that come with a fetched company. They are downloaded piece by piece into a store that lives until the
// records are saved or given up; what this computer has already isn't fetched again.

import { hash, randomBytes, randomUUID } from 'node:crypto'
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Carrier } from '../carrier.ts'
import { failed } from '../google/diagnostics.ts'
import type { Resolver } from '../records/attachment-context.ts'
import { isMembers } from '../records/helpers.ts'
import type { LocalObjectReference } from '../shared/records.ts'
import { fromBase64 } from '../records/values.ts'
import { flushFolder } from '../vault/durable-write.ts'
import { type Container, open } from '../vault/originals/container.ts'
import { entry, realPlace } from '../vault/originals/plain-path.ts'
import type { CloudAccount, Reply } from './account.ts'
import { OWNER, ownerNote, removeTransfer, TRANSFERS } from './leftovers.ts'
import { inspect, isObjectSnapshot, localOf, needsStore, type ObjectReference, unpack } from './objects.ts'
import { createSnapshots } from './snapshot.ts'
import type { Transfers } from './sync-types.ts'

const MOST = 16
export const PIECE = 1024 * 1024

interface Options {
  userData: string
  isLive(): boolean
  carrier: Pick<Carrier, 'originals' | 'rules' | 'session'>
  /** The store of a company that isn't open, if this computer has one: only to be read, and closed by whoever asked. */
  closedStore?(company: unknown): Promise<Container | undefined>
}

type Rpc = CloudAccount['rpc']

/** A new store for originals on their way. */
function createStore(folder: string, rules: Carrier['rules']): { store: Container; end(): void } {
  const refused = () => failed('SYNC_OBJECT_TRANSFER')
  const place = realPlace(folder)
  if (entry(place)?.isDirectory() === false) throw refused()
  mkdirSync(place, { recursive: true, mode: 0o700 })
  if (readdirSync(place).filter(name => name.endsWith('.flvault')).length >= MOST) throw refused()
  const name = `transfer-${randomUUID()}.flvault`
  const key = randomBytes(32)
  try {
    writeFileSync(join(place, name + OWNER), ownerNote(name), { flag: 'wx', mode: 0o600, flush: true })
    flushFolder(place)
    const store = open(join(place, name), key, rules, { create: true })
    return {
      store,
      end() {
        store.close()
        removeTransfer(place, name)
      },
    }
  } catch (error) {
    removeTransfer(place, name)
    throw error
  } finally {
    key.fill(0)
  }
}

async function download(rpc: Rpc, company: unknown, { sha, bytes, mime }: ObjectReference): Promise<Buffer> {
  const whole = Buffer.alloc(bytes)
  for (let offset = 0; offset < bytes; offset += PIECE) {
    const reply = await rpc('storage-download', { company, sha, offset })
    const { data } = reply
    const isThis = reply['sha'] === sha && reply['mime'] === mime && reply['total'] === bytes && typeof data === 'string'
    const piece = isThis ? fromBase64(data, PIECE) : undefined
    if (piece?.length !== Math.min(PIECE, bytes - offset)) throw failed('SYNC_RESPONSE')
    piece.copy(whole, offset)
    piece.fill(0)
  }
  if (hash('sha256', whole) !== sha) throw failed('SYNC_OBJECT_INTEGRITY')
  return whole
}

export function createTransfers({ userData, isLive, carrier, closedStore }: Options): Transfers {
  const { validate } = createSnapshots(carrier.rules)
  /** By the snapshot that they came with: answers are passed on in new objects. */
  const attached = new Map<unknown, { originals: Resolver; end(): void }>()

  /** The store of a company that is open already. Another business's closes before the records are saved. */
  function storeOf(company: unknown) {
    try {
      return carrier.session.db.cloud114?.company === company ? carrier.originals : undefined
    } catch {
      return undefined
    }
  }

  async function withStoreOf<T>(company: unknown, work: (own: Container | undefined) => Promise<T>): Promise<T> {
    const opened = storeOf(company)
    const own = opened ?? (await closedStore?.(company))
    try {
      return await work(own)
    } finally {
      if (own !== opened) own?.close()
    }
  }

  async function fetchStored(pulled: Reply, rpc: Rpc, own: Container | undefined): Promise<Reply> {
    const inspected = inspect(pulled['snapshot'])
    const { company } = pulled
    const { store, end } = createStore(join(userData, isLive() ? TRANSFERS.live : TRANSFERS.test), carrier.rules)
    try {
      const nameOf = ({ sha, bytes, mime }: LocalObjectReference) => `${sha} ${bytes} ${mime}`
      const held = new Set(
        inspected.references
          .map(localOf)
          .filter(reference => own?.has(reference))
          .map(nameOf),
      )
      const isHere = (reference: LocalObjectReference) => store.has(reference) || held.has(nameOf(reference))
      const originals: Resolver = {
        verify: isHere,
        read: reference => (store.has(reference) ? store : (storeOf(company) ?? store)).read(reference),
      }
      for (const reference of inspected.references) {
        if (isHere(localOf(reference))) continue
        const bytes = await download(rpc, company, reference)
        try {
          store.ingest(bytes, reference.mime)
        } finally {
          bytes.fill(0)
        }
      }
      const snapshot = unpack(inspected, {
        read: reference => (own?.has(localOf(reference)) ? own : store).read(localOf(reference)),
        has: isHere,
        validate,
      })
      attached.set(snapshot, { originals, end })
      return { ...pulled, snapshot }
    } catch (error) {
      end()
      throw error
    }
  }

  /** All originals stand in the records, which are no longer than 32 MiB with them. */
  async function fetchInline(pulled: Reply, rpc: Rpc): Promise<Reply> {
    const inspected = inspect(pulled['snapshot'])
    const found = new Map<string, Buffer>()
    try {
      for (const reference of inspected.references) {
        if (!found.has(reference.sha)) found.set(reference.sha, await download(rpc, pulled['company'], reference))
      }
      return { ...pulled, snapshot: unpack(inspected, { read: ({ sha }) => found.get(sha)!, has: () => false, validate }) }
    } finally {
      for (const bytes of found.values()) bytes.fill(0)
    }
  }

  const snapshotOf = (pulled: object) => (isMembers(pulled) ? pulled['snapshot'] : undefined)

  return {
    async fetchOriginals(pulled, rpc) {
      const { snapshot } = pulled
      if (!isObjectSnapshot(snapshot)) return Promise.resolve(pulled)
      return needsStore(snapshot) ? withStoreOf(pulled['company'], own => fetchStored(pulled, rpc, own)) : fetchInline(pulled, rpc)
    },
    release(pulled) {
      const snapshot = pulled && snapshotOf(pulled)
      for (const [own, { end }] of attached) {
        if (pulled && own !== snapshot) continue
        attached.delete(own)
        end()
      }
    },
    of: pulled => attached.get(snapshotOf(pulled))?.originals,
  }
}
