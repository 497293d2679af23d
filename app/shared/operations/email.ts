import { operation } from './row.ts'

export const email = {
  'email-draft-open': operation({ class: 'queued', right: 'invoices.view' }),
  'email-template-save': operation({ class: 'queued', right: 'settings.manage' }),
  'email-template-preview': operation({ class: 'queued', right: 'settings.manage' }),
  'email-queue-preview': operation({ class: 'queued', right: ['invoices.view', 'invoices.edit'] }),
  'email-queue-confirm': operation({ class: 'queued', right: ['invoices.view', 'invoices.edit'] }),
  'email-queue-state': operation({ class: 'immediate', right: 'invoices.view', archived: true }),
  'email-queue-action': operation({ class: 'queued', right: ['invoices.view', 'invoices.edit'] }),
  'email-settings-save': operation({ class: 'queued', right: 'settings.manage' }),
  'email-suppression-change': operation({ class: 'queued', right: 'settings.manage' }),
  'smtp-test': operation({ class: 'immediate', right: 'settings.manage' }),
  'smtp-disconnect': operation({ class: 'queued', right: 'settings.manage' }),
  'document-email-send': operation({ class: 'queued', right: ['invoices.view', 'invoices.edit'] }),
  'mail-help-open': operation<(page: string) => boolean>({ class: 'queued', public: true, archived: true }),
} as const
