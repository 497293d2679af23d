/** How far an installation has come, in this order. */
export const PHASES = ['confirming', 'downloading', 'verifying', 'backup', 'installing'] as const
export type Phase = (typeof PHASES)[number]

export interface UpdateProgress {
  version: string
  /** Of the release as it was signed. */
  digest: string
  phase: Phase
  /** Bytes, while downloading. */
  received?: number
  total?: number
}

/** Whether there is a package to go back to, and why not. */
export interface RollbackStatus {
  rollbackAvailable: boolean
  rollbackReason?: string
  rollbackReasonCode?: string
}

/** What a look for new versions has found. */
export interface UpdateCheck extends RollbackStatus {
  current: string
  latest: string | null
  /** There is an address to ask. */
  configured: boolean
  source?: 'publisher'
  channel?: 'stable' | 'preview'
  skipped?: boolean
  newer?: boolean
  notes?: string
  size?: number
  digest?: string
  signedManifest?: true
  authenticode?: true
  publisherFeedPending?: boolean
  publisherFeedUrl?: string
  offline?: boolean
  checkFailed?: boolean
  signatureTimedOut?: boolean
  message?: string
}
