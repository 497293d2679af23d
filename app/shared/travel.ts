import type { Instant } from './records/common.ts'
import type { Text } from './texts/index.ts'

/** Passwords, keys and copies of the records belong to the office: they aren't changed on a trip. */
export const ONLY_IN_OFFICE: Text =
  'You can only manage users and recovery on your office computer. Bring the work back from the USB drive first.'

/** What is proved of a trip: for which business, from which computer, onto which drive. */
export interface TripPayload {
  tripId: string
  installationId: string
  /** The code of the computer that prepared it. */
  originDevice: string
  workspaceCode: string
  workspaceId: string
  /** Of the office's records as they were then. */
  baseline: string
  createdAt: Instant
  /** The entry of the activity log from which both copies go on. */
  auditHead: string | null
}

export interface Trip {
  version: 1
  payload: TripPayload
  proof: string
  /** Until the office has taken the work back. */
  status: 'active' | 'returned'
}

/** What the office remembers of its trips. */
export interface TravelState {
  version: 1
  /** The trip that is away, with its folder. */
  active: (Trip & { destination: string }) | null
  history: { id: string; status: 'returned' | 'cancelled'; at: Instant; destination: string }[]
  lastDestination?: string
}

/** How a business stands that can be taken along. */
export interface TravelSummary {
  mode: 'office' | 'travel-usb'
  status: 'available' | 'away' | Trip['status']
  preparedAt: Instant | null
  lastReturnedAt?: Instant | null
  lastDestination?: string | null
}

/** One line of what comes back. */
export interface ReturnedChange {
  key: string
  label: string
  added: number
  updated: number
  removed: number
}

/** How far a trip's folder is. In the last phases there is nothing to count. */
export interface UsbProgress {
  phase: 'planning' | 'copying' | 'verifying' | 'workspace' | 'finalizing' | 'finished'
  copiedBytes?: number
  copiedFiles?: number
  totalBytes?: number
  totalFiles?: number
  elapsedSeconds: number
}
