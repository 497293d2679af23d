import type { PublicState } from '../state.ts'
import type { ReturnedChange } from '../travel.ts'
import { operation } from './row.ts'

interface Confirmation {
  password?: string
  confirm: boolean
}

export interface ReturnReview {
  token: string
  tripId: string
  changes: ReturnedChange[]
  destination: string
  historyVerified: true
}

export const travel = {
  /** Nothing when the user has chosen no folder after all. */
  'usb-prepare': operation<(input: { password?: string }) => { destination: string; state: PublicState } | null>({
    class: 'queued',
    right: 'backup.manage',
    confirms: 'password',
  }),
  'usb-return-open': operation<() => ReturnReview | null>({ class: 'queued', right: 'backup.manage' }),
  'usb-return-merge': operation<(input: Confirmation & { token: string }) => { state: PublicState; usbMarked: boolean; message: string }>({
    class: 'queued',
    right: 'backup.manage',
    confirms: 'password',
  }),
  'usb-return-clear': operation<() => true>({ class: 'queued', right: 'backup.manage' }),
  'usb-trip-cancel': operation<(input: Confirmation) => PublicState>({ class: 'queued', right: 'backup.manage', confirms: 'password' }),
} as const
