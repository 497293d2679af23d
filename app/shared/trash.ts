import type { Instant, Pence } from './records.ts'

export const TRASH_ACTIONS = ['trash', 'restore', 'purge'] as const
export type TrashAction = (typeof TRASH_ACTIONS)[number]

/** What deleting, restoring or purging documents would do. The digest tells later whether this still holds. */
export interface DocumentDeletePlan {
  ids: string[]
  action: TrashAction
  count: number
  items: {
    id: string
    number: string
    issued: boolean
    paid: boolean
    /** What its payments add up to. */
    balance: Pence
    clientName: string
    date: string
    total: Pence
  }[]
  issuedCount: number
  /** Proposed credits and refunds that go with purged documents. */
  linkedProposalCount: number
  fingerprint: string
}

export interface TrashCleanupPreview {
  enabled: boolean
  wasEnabled: boolean
  /** Everything in the trash gets its full time anew. */
  grantFreshGrace: boolean
  existingTrashCount: number
  days: number
  earliestCleanup: Instant | null
  fingerprint: string
}
