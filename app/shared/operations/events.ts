import type { CloudAccountStatus, SyncStatus } from '../cloud.ts'
import type { UsbProgress } from '../travel.ts'
import type { GoogleAccountStatus } from '../google-account.ts'
import type { UpdateProgress } from '../updates.ts'

/** What the main side tells the page by itself, with the value that comes along. */
export interface Events {
  'session-locked': undefined
  'state-changed': undefined
  'bank-progress': unknown
  'usb-progress': UsbProgress
  'update-progress': UpdateProgress
  'google-account-changed': GoogleAccountStatus
  /** `opened`: a business is open since, and the page begins with it. */
  'google-start-changed': CloudAccountStatus | { opened: true }
  'cloud-sync-changed': SyncStatus
  'gmail-changed': undefined
  /** Of an archive of many documents. */
  'archive-progress': { done: number; total: number }
}
export type EventName = keyof Events

/** In the order in which the bridge lists them. */
export const EVENTS = [
  'session-locked',
  'state-changed',
  'bank-progress',
  'usb-progress',
  'update-progress',
  'google-account-changed',
  'google-start-changed',
  'cloud-sync-changed',
  'gmail-changed',
  'archive-progress',
] as const satisfies readonly EventName[]
