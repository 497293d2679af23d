// How the thread that works on Setup's copies has the main side protect and open strings, which only that can. The thread waits for each
// answer: both share one piece of memory, of a head with four numbers and the bytes that are asked about or answered.

import type { Stage } from './snapshots.ts'

export const MAX_PLAIN = 32 * 1024 * 1024
export const MAX_BYTES = 36 * 1024 * 1024
export const HEADER_BYTES = 16

/** The numbers of the head, by their place. `STATE` is written last, and wakes who waits. */
export const HEAD = { STATE: 0, SEQUENCE: 1, LENGTH: 2, OPERATION: 3 } as const
export const STATE = { IDLE: 0, REQUEST: 1, OK: 2, FAILED: 3, CANCELLED: 4 } as const
export const OPERATION = { protect: 1, unprotect: 2 } as const
export type Operation = keyof typeof OPERATION

/** How much may be asked and answered. */
export const LIMITS: Readonly<Record<Operation, { asked: number; answered: number }>> = {
  protect: { asked: MAX_PLAIN, answered: MAX_BYTES },
  unprotect: { asked: MAX_BYTES, answered: MAX_PLAIN },
}

export const PHASES = ['planning', 'preparing', 'erasing', 'verifying', 'complete'] as const
export type Phase = (typeof PHASES)[number]

export const PHASE_OF: Readonly<Record<Stage, Phase>> = {
  'journal-prepared': 'preparing',
  'journal-written': 'preparing',
  'snapshot-marked': 'erasing',
  'member-written': 'erasing',
  'directory-removed': 'erasing',
  'receipt-written': 'verifying',
  'before-journal-removal': 'verifying',
}

/** What the thread may end with. */
export const FAILURES = [
  'INSTALLER_PROFILE_ERASURE_BLOCKED',
  'INSTALLER_ERASURE_WORKER_PROTOCOL',
  'INSTALLER_ERASURE_WORKER_RPC_TIMEOUT',
  'INSTALLER_ERASURE_WORKER_CANCELLED',
  'INSTALLER_ERASURE_WORKER_PROTECTION',
  'INSTALLER_ERASURE_WORKER_FAILED',
] as const
export type FailureCode = (typeof FAILURES)[number]

export const views = (bridge: SharedArrayBuffer) => ({
  head: new Int32Array(bridge, 0, 4),
  payload: new Uint8Array(bridge, HEADER_BYTES, MAX_BYTES),
})
