// Works on Setup's copies in a thread of its own, which may have to read gigabytes. A run settles only once its thread has ended: until then
// it may still be changing files, and whoever keeps Setup away meanwhile must go on doing so.

import { basename, isAbsolute } from 'node:path'
import { Worker } from 'node:worker_threads'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { codedRefusal } from '../shared/refusal.ts'
import type { Code } from '../shared/messages/index.ts'
import { SNAPSHOTS, snapshotName } from './installer-snapshots.ts'
import {
  FAILURES,
  HEAD,
  HEADER_BYTES,
  LIMITS,
  MAX_BYTES,
  OPERATION,
  type Operation,
  type Phase,
  PHASES,
  STATE,
  views,
} from './snapshot-protocol.ts'
import type { Spec, Summary } from './snapshots.ts'

/** What the thread begins with. */
export interface SnapshotWork {
  mode: 'plan' | 'execute'
  spec: Spec
  bridge: SharedArrayBuffer
  rpcTimeoutMs: number
}

/** The protection of the computer, which may take its time. */
export interface Protection {
  available?(): boolean | Promise<boolean>
  protect(text: string): Uint8Array | Promise<Uint8Array>
  unprotect(bytes: Uint8Array): string | Promise<string>
}

interface Options {
  protection: Protection
  onProgress?: (report: { phase: Phase; completed: number }) => unknown
  /** For all of a run, in milliseconds. */
  timeoutMs?: number
  /** For one string. */
  rpcTimeoutMs?: number
  /** The thread's own module. */
  module?: URL
}

const failed = (code: Code, cause?: unknown) => Object.assign(codedRefusal(code), cause !== undefined && { cause })
const isWithin = (value: unknown, most: number, least = 0) => Number.isSafeInteger(value) && Number(value) >= least && Number(value) <= most

function isSpec(value: Spec): boolean {
  const { backupRoot, profileId, installationId, userIds, isDecided } = value
  return (
    hasExactly(value, ['backupRoot', 'profileId', 'installationId', 'userIds', 'isDecided']) &&
    typeof isDecided === 'boolean' &&
    isAbsolute(backupRoot) &&
    basename(backupRoot) === SNAPSHOTS &&
    (profileId === 'legacy' || isUuid(profileId)) &&
    isUuid(installationId) &&
    userIds.length <= 100 &&
    userIds.every(isUuid)
  )
}

const isSummary = (value: unknown): value is Summary =>
  hasExactly(value, ['transactionId', 'pending', 'snapshots', 'externalPathsFollowed']) &&
  isUuid(value.transactionId) &&
  typeof value.pending === 'boolean' &&
  value.externalPathsFollowed === false &&
  Array.isArray(value.snapshots) &&
  value.snapshots.every(
    copy =>
      hasExactly(copy, ['transaction', 'removedFiles', 'metadataCopies']) &&
      snapshotName(String(copy.transaction)) &&
      isWithin(copy.removedFiles, 50_000) &&
      isWithin(copy.metadataCopies, 50_000),
  )

export function create({ protection, onProgress = () => {}, timeoutMs = 300_000, rpcTimeoutMs = 30_000, module = THREAD }: Options) {
  if (!isWithin(timeoutMs, 3_600_000, 1) || !isWithin(rpcTimeoutMs, 60_000, 1)) throw failed('INSTALLER_ERASURE_WORKER_CONFIGURATION')
  let isActive = false

  async function run(mode: SnapshotWork['mode'], spec: Spec, { signal }: { signal?: AbortSignal } = {}): Promise<Summary> {
    if (!isSpec(spec)) throw failed('INSTALLER_ERASURE_WORKER_CONFIGURATION')
    if (signal?.aborted) throw failed('INSTALLER_ERASURE_WORKER_ABORTED')
    if (isActive) throw failed('INSTALLER_ERASURE_WORKER_BUSY')
    isActive = true
    try {
      return await inThread({ mode, spec, bridge: new SharedArrayBuffer(HEADER_BYTES + MAX_BYTES), rpcTimeoutMs }, signal)
    } finally {
      isActive = false
    }
  }

  function inThread(work: SnapshotWork, signal?: AbortSignal): Promise<Summary> {
    const { head, payload } = views(work.bridge)
    const state = () => Atomics.load(head, HEAD.STATE)
    return new Promise((resolve, reject) => {
      let error: Error | undefined
      let result: Summary | undefined
      let isStopping = false
      let sequence = 0
      const thread = new Worker(module, { workerData: work, execArgv: [] })

      /** The first failure counts. The thread may be waiting for an answer that never comes. */
      function stop(code: Code, cause?: unknown) {
        error ??= failed(code, cause)
        if (isStopping) return
        isStopping = true
        Atomics.store(head, HEAD.STATE, STATE.CANCELLED)
        Atomics.notify(head, HEAD.STATE)
        void thread.terminate()
      }
      const timer = setTimeout(() => stop('INSTALLER_ERASURE_WORKER_TIMEOUT'), timeoutMs)
      const abort = () => stop('INSTALLER_ERASURE_WORKER_ABORTED')
      signal?.addEventListener('abort', abort)

      async function answer(id: number, op: Operation, length: number) {
        const isAsked =
          id === ++sequence &&
          isWithin(length, LIMITS[op].asked, 1) &&
          state() === STATE.REQUEST &&
          Atomics.load(head, HEAD.SEQUENCE) === id &&
          Atomics.load(head, HEAD.LENGTH) === length &&
          Atomics.load(head, HEAD.OPERATION) === OPERATION[op]
        if (!isAsked) {
          stop('INSTALLER_ERASURE_WORKER_PROTOCOL')
          return
        }
        const asked = Buffer.from(payload.slice(0, length))
        let bytes: Uint8Array = new Uint8Array()
        try {
          if ((await protection.available?.()) !== false) {
            const found = op === 'protect' ? await protection.protect(asked.toString()) : await protection.unprotect(asked)
            bytes = typeof found === 'string' ? Buffer.from(found) : found
          }
        } catch {
          // The thread hears that it failed; the system's own words stay here.
        }
        // It may have given up meanwhile.
        if (!isStopping && state() === STATE.REQUEST) {
          const isGood = isWithin(bytes.length, LIMITS[op].answered, 1)
          payload.fill(0, 0, length)
          if (isGood) payload.set(bytes)
          Atomics.store(head, HEAD.LENGTH, isGood ? bytes.length : 0)
          Atomics.compareExchange(head, HEAD.STATE, STATE.REQUEST, isGood ? STATE.OK : STATE.FAILED)
          Atomics.notify(head, HEAD.STATE)
        }
        asked.fill(0)
        if (op === 'unprotect') bytes.fill(0)
      }

      async function progressed(phase: Phase, completed: number) {
        try {
          await onProgress({ phase, completed })
        } catch (cause) {
          stop('INSTALLER_ERASURE_WORKER_PROGRESS_FAILED', cause)
        }
      }

      thread.on('message', (message: unknown) => {
        if (isStopping || !isMembers(message)) return
        const { type, id, op, length, phase, completed, code } = message
        const known = FAILURES.find(known => known === code)
        if (type === 'crypto' && (op === 'protect' || op === 'unprotect')) void answer(Number(id), op, Number(length))
        else if (type === 'progress' && PHASES.includes(phase as Phase) && isWithin(completed, 100_000_000))
          void progressed(phase as Phase, Number(completed))
        else if (type === 'result' && !result && isSummary(message['result'])) result = message['result']
        else if (type === 'failure' && known) error ??= failed(known)
        else stop('INSTALLER_ERASURE_WORKER_PROTOCOL')
      })
      thread.on('error', cause => stop('INSTALLER_ERASURE_WORKER_FAILED', cause))
      thread.on('exit', exit => {
        clearTimeout(timer)
        signal?.removeEventListener('abort', abort)
        payload.fill(0)
        head.fill(0)
        if (!error && exit === 0 && result) resolve(result)
        else reject(error ?? failed('INSTALLER_ERASURE_WORKER_FAILED'))
      })
    })
  }

  return {
    plan: (spec: Spec, options?: { signal?: AbortSignal }) => run('plan', spec, options),
    execute: (spec: Spec, options?: { signal?: AbortSignal }) => run('execute', spec, options),
  }
}

const THREAD = new URL('./snapshot-thread.ts', import.meta.url)
