import { operation } from './row.ts'

export const updates = {
  'update-check': operation({ class: 'queued', right: 'settings.manage' }),
  'update-online': operation({ class: 'queued', right: 'settings.manage' }),
  'update-from-file': operation({ class: 'queued', right: 'settings.manage' }),
  'update-rollback': operation({ class: 'queued', right: 'settings.manage' }),
} as const
