import { operation } from './row.ts'

export const travel = {
  'usb-prepare': operation({ class: 'queued', right: 'backup.manage' }),
  'usb-return-open': operation({ class: 'queued', right: 'backup.manage' }),
  'usb-return-merge': operation({ class: 'queued', right: 'backup.manage' }),
  'usb-return-clear': operation({ class: 'queued', right: 'backup.manage' }),
  'usb-trip-cancel': operation({ class: 'queued', right: 'backup.manage' }),
} as const
