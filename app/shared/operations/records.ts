import type { InvoiceReadinessReview } from '../readiness.ts'
import type { PeriodComparison, PublicState } from '../state.ts'
import type { ActionName, Actions } from './actions.ts'
import { operation } from './row.ts'

export const records = {
  'record-change': operation<<A extends ActionName>(action: A, input?: Actions[A]) => PublicState>({ class: 'queued', right: 'login' }),
  'invoice-work-photo-choose': operation<() => string | null>({ class: 'queued', right: 'invoices.edit' }),
  'company-logo-choose': operation<() => PublicState | false>({ class: 'queued', right: 'settings.manage' }),
  'business-transition-preview': operation({ class: 'queued', right: 'login' }),
  'business-transition-confirm': operation({ class: 'queued', right: 'login' }),
  'business-status-set': operation({ class: 'queued', right: 'login', archived: true }),
  'notebook-save': operation({ class: 'queued', right: 'notes.manage' }),
  'notebook-action': operation({ class: 'queued', right: 'notes.manage', deletes: ['delete'] }),
  'trash-settings-preview': operation({ class: 'queued', right: 'settings.manage' }),
  'trash-settings-save': operation({ class: 'queued', right: 'settings.manage' }),
  'trash-cleanup-run': operation({ class: 'queued', right: 'invoices.void', deletes: true }),
  'document-readiness': operation<(input: { id: string }) => InvoiceReadinessReview>({ class: 'queued', right: 'invoices.edit' }),
  'invoice-warnings-reset': operation<() => PublicState>({ class: 'queued', right: 'invoices.edit' }),
  'document-delete-preview': operation({ class: 'queued', right: 'invoices.void', deletes: ['trash', 'purge'] }),
  'document-delete-confirm': operation({ class: 'queued', right: 'invoices.void', deletes: ['trash', 'purge'] }),
  'business-figures': operation<(input?: { preset?: string; from?: string; to?: string; compare?: string }) => PeriodComparison>({
    class: 'queued',
    right: 'reports.view',
    archived: true,
  }),
} as const
