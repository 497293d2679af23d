// The thread that works on Setup's copies. Nothing of it runs elsewhere, so it blocks while it waits.
import { parentPort, workerData } from 'node:worker_threads'
import type { SnapshotWork } from './snapshot-worker.ts'
import {
  type FailureCode,
  FAILURES,
  HEAD,
  HEADER_BYTES,
  LIMITS,
  MAX_BYTES,
  OPERATION,
  type Operation,
  type Phase,
  PHASE_OF,
  STATE,
  views,
} from './snapshot-protocol.ts'
import { create } from './snapshots.ts'

const { mode, spec, bridge, rpcTimeoutMs } = workerData as SnapshotWork
const port = parentPort!
const failed = (code: FailureCode) => Object.assign(new Error(code), { code })

const isOurs =
  bridge instanceof SharedArrayBuffer && bridge.byteLength === HEADER_BYTES + MAX_BYTES && (mode === 'plan' || mode === 'execute')
const { head, payload } = views(isOurs ? bridge : new SharedArrayBuffer(HEADER_BYTES + MAX_BYTES))
let sequence = 0

/** Has the main side do it, and waits for that. */
function ask(op: Operation, bytes: Uint8Array): Uint8Array {
  try {
    if (!bytes.length || bytes.length > LIMITS[op].asked) throw failed('INSTALLER_ERASURE_WORKER_PROTOCOL')
    const id = ++sequence
    payload.fill(0, 0, Atomics.load(head, HEAD.LENGTH))
    payload.set(bytes)
    Atomics.store(head, HEAD.SEQUENCE, id)
    Atomics.store(head, HEAD.LENGTH, bytes.length)
    Atomics.store(head, HEAD.OPERATION, OPERATION[op])
    if (Atomics.compareExchange(head, HEAD.STATE, STATE.IDLE, STATE.REQUEST) !== STATE.IDLE)
      throw failed('INSTALLER_ERASURE_WORKER_CANCELLED')
    port.postMessage({ type: 'crypto', id, op, length: bytes.length })
    if (Atomics.wait(head, HEAD.STATE, STATE.REQUEST, rpcTimeoutMs) === 'timed-out') {
      Atomics.store(head, HEAD.STATE, STATE.CANCELLED)
      throw failed('INSTALLER_ERASURE_WORKER_RPC_TIMEOUT')
    }
    const state = Atomics.load(head, HEAD.STATE)
    if (state === STATE.CANCELLED) throw failed('INSTALLER_ERASURE_WORKER_CANCELLED')
    if (state === STATE.FAILED) {
      Atomics.compareExchange(head, HEAD.STATE, STATE.FAILED, STATE.IDLE)
      throw failed('INSTALLER_ERASURE_WORKER_PROTECTION')
    }
    const length = Atomics.load(head, HEAD.LENGTH)
    const isAnswer = state === STATE.OK && Atomics.load(head, HEAD.SEQUENCE) === id && length > 0 && length <= LIMITS[op].answered
    if (!isAnswer) throw failed('INSTALLER_ERASURE_WORKER_PROTOCOL')
    const answer = payload.slice(0, length)
    payload.fill(0, 0, length)
    Atomics.compareExchange(head, HEAD.STATE, STATE.OK, STATE.IDLE)
    return answer
  } finally {
    bytes.fill(0)
  }
}

let completed = 0
let last: Phase | undefined
function tell(phase: Phase, isForced = false) {
  if (!isForced && phase === last && completed % 128) return
  last = phase
  port.postMessage({ type: 'progress', phase, completed })
}

try {
  if (!isOurs) throw failed('INSTALLER_ERASURE_WORKER_PROTOCOL')
  const redaction = create(spec, {
    encode: text => ask('protect', Buffer.from(text)),
    decode(bytes) {
      const text = ask('unprotect', Uint8Array.from(bytes))
      try {
        return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(text)
      } finally {
        text.fill(0)
      }
    },
  })
  tell('planning', true)
  const result =
    mode === 'plan'
      ? redaction.plan()
      : redaction.execute(stage => {
          if (Atomics.load(head, HEAD.STATE) === STATE.CANCELLED) throw failed('INSTALLER_ERASURE_WORKER_CANCELLED')
          completed++
          tell(PHASE_OF[stage])
        })
  tell('complete', true)
  port.postMessage({ type: 'result', result })
} catch (error) {
  const code = FAILURES.find(known => known === (error as { code?: unknown }).code) ?? 'INSTALLER_ERASURE_WORKER_FAILED'
  port.postMessage({ type: 'failure', code })
} finally {
  payload.fill(0)
  port.close()
}
