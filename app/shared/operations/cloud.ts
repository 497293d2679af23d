import { operation } from './row.ts'

export const cloud = {
  'google-start-resume': operation({ class: 'immediate', public: true }),
  'company-team': operation({ class: 'immediate', public: true }),
  'company-access-request': operation({ class: 'queued', public: true }),
  'cloud-company-choose': operation({ class: 'immediate', public: true }),
  'cloud-company-create': operation({ class: 'immediate', public: true }),
  'cloud-sync-now': operation({ class: 'immediate', right: 'settings.manage' }),
  'cloud-publish-preview': operation({ class: 'immediate', right: 'settings.manage' }),
  'cloud-publish': operation({ class: 'immediate', right: 'settings.manage' }),
  'cloud-invoice-issue': operation({ class: 'immediate', right: 'invoices.edit' }),
  'cloud-conflict-preview': operation({ class: 'queued', right: 'settings.manage' }),
  'cloud-conflict-resolve': operation({ class: 'immediate', right: 'settings.manage' }),
  'offline-password-set': operation({ class: 'queued', right: 'settings.manage' }),
  'cloud-storage-status': operation({ class: 'immediate', right: 'settings.manage', archived: true }),
  'cloud-cleanup-review': operation({ class: 'queued', right: 'settings.manage', archived: true }),
  'cloud-cleanup-run': operation({ class: 'queued', right: 'settings.manage', archived: true }),
  'cloud-cleanup-retry': operation({ class: 'queued', right: 'settings.manage', archived: true }),
  'workspace-sync-set': operation({ class: 'queued', right: 'settings.manage' }),
} as const
