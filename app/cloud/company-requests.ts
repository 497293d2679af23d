// What the computer asks of the service for one company. Originals go before the records that name them, each once: the service says which
// it has. Whatever breaks off is asked again under the same names, and goes on where the service stands.

import { hash, randomBytes } from 'node:crypto'
import { failed } from '../google/diagnostics.ts'
import { isMembers } from '../records/helpers.ts'
import { isDigest, isWhole } from '../records/values.ts'
import { now } from '../shared/business-date.ts'
import type { Reply } from './account.ts'
import { type ObjectUpload, originalsIn, pack } from './objects.ts'
import { createSnapshots, measure } from './snapshot.ts'
import type { BusinessSnapshot, CompanyRequests, CompanyRequestsOptions, Head } from './sync-types.ts'
import { PIECE } from './transfers.ts'
import { codeOf } from '../shared/refusal.ts'

/** So long the service keeps a place for an original; within that time it has the same name. */
const PERIOD = 900_000

const invalid = () => failed('SYNC_RESPONSE')

/** One that is missing here is the user's to bring back or to delete, whatever the store has to say of it. */
function contentOf({ read }: ObjectUpload): Buffer {
  try {
    return Buffer.from(read())
  } catch (cause) {
    throw failed('LOCAL_OBJECT_INTEGRITY', { cause })
  }
}

/** Which version the service says that it has. */
export function headIn(reply: Reply, company: string): Head {
  const { revision, digest } = reply
  const isSound = reply['company'] === company && isWhole(revision) && (revision === 0 ? digest === null : isDigest(digest))
  if (!isSound) throw invalid()
  return { revision, digest: digest as string | null }
}

/** The page knows the failures of a sync under names of their own. */
function translated(error: unknown): unknown {
  const code = codeOf(error)
  if (!code.startsWith('ACCOUNT114_')) return error
  const { httpStatus, retryAfterMs } = error as { httpStatus?: number; retryAfterMs?: number }
  return failed(code.replace('ACCOUNT114_', 'SYNC_'), { ...(httpStatus && { httpStatus }), ...(retryAfterMs && { retryAfterMs }) })
}

export function createCompanyRequests(options: CompanyRequestsOptions): CompanyRequests {
  const { account, accountId, company, transfers, carrier, check, held = new Set() } = options
  const { id } = company
  const { validate } = createSnapshots(carrier.rules)
  /** Which form of originals the service takes; 0: none, they go within the records. */
  let supported = 0
  let isClosed = false

  function guard() {
    if (isClosed) throw failed('SYNC_CONTEXT_CHANGED')
    check()
  }

  async function ask(route: string, value: object = { company: id }): Promise<Reply> {
    guard()
    try {
      return await account.rpc(route, value, { check: guard })
    } catch (error) {
      throw translated(error)
    } finally {
      guard()
    }
  }

  /** Reserves a place for an original, and says whether the service has its bytes. */
  async function reserve(object: ObjectUpload, request: string) {
    const { sha, bytes, mime, category } = object
    const reply = await ask('storage-reserve', { company: id, upload: { request, sha, bytes, mime, category } })
    const { state, request: own, cloudReady } = reply
    const isSound = ['pending', 'complete', 'deduplicated'].includes(state as string) && typeof own === 'string'
    if (!isSound) throw invalid()
    return { request: own, hasBytes: state !== 'pending', isAwaited: cloudReady === false }
  }

  async function complete({ sha, bytes }: ObjectUpload, request: string, isAwaited: boolean) {
    const done = await ask('storage-complete', { company: id, request })
    if (done['sha'] !== sha || done['bytes'] !== bytes || (isAwaited && done['cloudReady'] !== true)) throw invalid()
  }

  /** Has the service look whether its store has an original after all. An answer that tells of a change there is refused. */
  async function review(object: ObjectUpload, request: string) {
    if (!/^[\w-]{1,128}$/.test(request)) throw invalid()
    const { cloudReady, providerWrites, providerDeletes } = await ask('storage-recover-upload', { company: id, request })
    if (typeof cloudReady !== 'boolean' || providerWrites !== 0 || providerDeletes !== 0) throw invalid()
    if (!cloudReady) await complete(object, request, true)
  }

  /** Answers whether the service had to look for it. */
  async function upload(object: ObjectUpload, operationId: string, mayReview: boolean): Promise<boolean> {
    const { sha, bytes } = object
    const period = Math.floor(now().getTime() / PERIOD)
    let name = `m1_${hash('sha256', `${operationId}|${sha}|${period}`)}`
    const reserved = await reserve(object, name).catch((error: unknown) => {
      if (!codeOf(error).includes('STORAGE_EXPIRED')) throw error
      name = `m1_${randomBytes(32).toString('hex')}`
      return reserve(object, name)
    })
    const { request, hasBytes, isAwaited } = reserved
    if (hasBytes && !isAwaited) return false
    if (!hasBytes) {
      const content = contentOf(object)
      if (content.length !== bytes || hash('sha256', content) !== sha) throw failed('SYNC_OBJECT_INTEGRITY')
      for (let offset = 0; offset < bytes; offset += PIECE) {
        const data = content.subarray(offset, offset + PIECE).toString('base64')
        await ask('storage-chunk', { company: id, request, offset, data })
      }
    }
    try {
      await complete(object, request, isAwaited)
      return false
    } catch (error) {
      if (!mayReview || codeOf(error) !== 'SYNC_STORAGE_PROVIDER_REVIEW') throw error
      const stored = hasBytes ? reserved : await reserve(object, name)
      if (!stored.hasBytes) throw error
      if (stored.isAwaited) await review(object, stored.request)
      return true
    }
  }

  /** The records as they go out, after their originals. */
  async function send(snapshot: BusinessSnapshot, operationId: string, mayReview = false): Promise<object> {
    const { snapshot: packed, objects } = carrier.resolving(() => pack(snapshot))
    const refersToStore = objects.some(({ local }) => local)
    if (refersToStore && supported !== 2) throw failed('SYNC_OBJECT_UPGRADE_REQUIRED')
    if (supported === 0) return snapshot
    for (const object of objects) {
      if (held.has(object.sha)) continue
      // One look for each time that its Owner has asked for it.
      if (await upload(object, operationId, mayReview)) mayReview = false
      held.add(object.sha)
    }
    return packed
  }

  return {
    async heartbeat() {
      const reply = await ask('context', {})
      const companies = Array.isArray(reply['companies']) ? reply['companies'] : []
      const isTheirs = companies.some(other => isMembers(other) && other['id'] === id && other['role'] === company.role)
      if ((reply['accountId'] ?? accountId) !== accountId || !isTheirs) throw failed('SYNC_FORBIDDEN')
      const version = reply['objectSnapshotVersion']
      supported = version === 1 || version === 2 ? version : 0
    },

    head: async () => headIn(await ask('head'), id),

    async pull() {
      const reply = await ask('pull')
      const release = () => transfers.release(reply)
      try {
        const { revision, digest } = headIn(reply, id)
        const originals = transfers.of(reply)
        if (digest === null) throw invalid()
        const snapshot = validate(reply['snapshot'], originals)
        if (measure(snapshot).digest !== digest) throw invalid()
        return { revision, digest, snapshot, originals, release }
      } catch (error) {
        release()
        throw error
      }
    },

    has(records) {
      for (const sha of originalsIn(records)) held.add(sha)
    },

    async push(upload, leaving, mayReview) {
      let sent = await send(upload.snapshot, upload.operationId, mayReview && company.role === 'owner')
      const newer = await leaving?.()
      if (newer) sent = await send(newer.snapshot, newer.operationId)
      const { operationId, baseRevision, baseDigest, digest } = newer ?? upload
      const change = { operationId, baseRevision, baseDigest, snapshot: sent }
      const reply = await ask('push', { company: id, change }).catch((error: unknown) => {
        // It may have lost one: the next attempt offers them all.
        if ((error as { httpStatus?: number }).httpStatus) held.clear()
        throw error
      })
      const { status } = reply
      const head = headIn(reply, id)
      if (status === 'conflict') return { status, ...head }
      if (status !== 'saved' || head.revision !== baseRevision + 1 || head.digest !== digest) throw invalid()
      return { status, ...head }
    },

    close() {
      isClosed = true
    },
  }
}
