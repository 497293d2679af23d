import { operation } from './row.ts'

export const updates = {
  'update-check': operation({ class: 'queued', right: 'settings.manage', archived: true }),
  'update-online': operation({ class: 'queued', right: 'settings.manage', archived: true }),
  'update-from-file': operation({ class: 'queued', right: 'settings.manage', archived: true }),
  'update-rollback': operation({ class: 'queued', right: 'settings.manage', archived: true }),
} as const
