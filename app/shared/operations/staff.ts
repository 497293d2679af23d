import { operation } from './row.ts'

export const staff = {
  'worker-statement-export': operation({ class: 'queued', right: 'workers.view', archived: true }),
  'worker-photo-choose': operation({ class: 'queued', right: 'workers.manage' }),
  'worker-photo': operation({ class: 'queued', right: 'workers.view', archived: true }),
  'worker-document-add': operation({ class: 'queued', right: 'workers.manage' }),
  'worker-document-export': operation({ class: 'queued', right: 'workers.view', archived: true }),
  'worker-attachment-remove': operation({ class: 'queued', right: 'workers.manage', deletes: true }),
  'worker-month': operation({ class: 'queued', right: 'workers.view', archived: true }),
  'payroll-estimate': operation({ class: 'queued', right: 'workers.view', archived: true }),
} as const
