import { operation } from './row.ts'

export const staff = {
  'worker-statement-export': operation({ class: 'queued', right: 'workers.view' }),
  'worker-photo-choose': operation({ class: 'queued', right: 'workers.manage' }),
  'worker-photo': operation({ class: 'queued', right: 'workers.view' }),
  'worker-document-add': operation({ class: 'queued', right: 'workers.manage' }),
  'worker-document-export': operation({ class: 'queued', right: 'workers.view' }),
  'worker-attachment-remove': operation({ class: 'queued', right: 'workers.manage' }),
  'worker-month': operation({ class: 'queued', right: 'workers.view' }),
  'payroll-estimate': operation({ class: 'queued', right: 'workers.view' }),
} as const
