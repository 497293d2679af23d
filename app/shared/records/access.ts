import type { Role, Permission } from '../rights.ts'
import type { Actor, Instant } from './common.ts'

/** The vault key wrapped under a key made from one user's password. */
export interface KeySlot {
  id: string
  name: string
  salt: string
  kdf: 'scrypt-131072-8-1'
  iv: string
  wrapped: string
}

export interface User {
  id: string
  name: string
  role: Role
  active: boolean
  /** Read for the role Custom only. */
  permissions: Permission[]
  slot?: KeySlot
}

/** One entry of the activity log; `hash` is taken over all other members in their order. */
export interface AuditEntry {
  id: string
  at: Instant
  action: string
  actor: Actor & { placeholder?: true }
  entityType: string
  entityId: string
  reason: string
  source: string
  sequence: number
  previousHash: string | null
  hash: string
  [detail: string]: unknown
}

export const NOTE_KINDS = ['note', 'task', 'reminder'] as const
export const PRIORITIES = ['low', 'normal', 'high'] as const
export const LINK_TYPES = ['general', 'client', 'job', 'invoice', 'worker'] as const

export interface NotebookEntry {
  id: string
  /** Who wrote it. */
  authorId: string
  kind: (typeof NOTE_KINDS)[number]
  text: string
  /** Empty without a date. */
  due: string
  priority: (typeof PRIORITIES)[number]
  pinned: boolean
  shared: boolean
  completed: boolean
  dismissed: boolean
  linkType: (typeof LINK_TYPES)[number]
  linkId: string
  updatedAt: Instant
}
