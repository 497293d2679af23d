import type { AuditEntry } from './records.ts'

/** One page of the activity history, newest entries first. */
export interface HistoryPage {
  total: number
  offset: number
  limit: number
  verified: true
  /** Who acted in this list. */
  users: { id: string; name: string }[]
  rows: AuditEntry[]
  hiddenCount?: number
  retainedTotal?: number
  /** All entries are shown, also those from before the list was last cleared. */
  includeRetained: boolean
  /** Where the list was cleared is not in this history, so everything is shown. */
  viewNeedsReview?: true
}

/** What the screen asks for. */
export interface HistoryFilter {
  query: string
  userId: string
  from: string
  to: string
  offset: number
  limit: number
  includeRetained: boolean
}
