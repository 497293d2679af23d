/** What the main side tells the page by itself, with the value that comes along. */
export interface Events {
  'session-locked': undefined
  'state-changed': undefined
  'bank-progress': unknown
  'usb-progress': unknown
  'update-progress': unknown
  'google-account-changed': unknown
  'google-start-changed': unknown
  'cloud-sync-changed': unknown
  'gmail-changed': unknown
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
