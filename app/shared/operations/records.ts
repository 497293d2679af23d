import type { InvoiceReadinessReview } from '../readiness.ts'
import type { PeriodComparison, PublicState } from '../state.ts'
import type { BusinessTransitionPlan, TransitionOptions, TransitionResult } from '../transition.ts'
import type { DocumentDeletePlan, TrashAction, TrashCleanupPreview } from '../trash.ts'
import type { ActionName, Actions, FormInput } from './actions.ts'
import { operation } from './row.ts'

export const records = {
  'record-change': operation<<A extends ActionName>(action: A, input?: Actions[A]) => PublicState>({ class: 'queued', right: 'login' }),
  'invoice-work-photo-choose': operation<() => string | null>({ class: 'queued', right: 'invoices.edit' }),
  'company-logo-choose': operation<() => PublicState | false>({ class: 'queued', right: 'settings.manage' }),
  'business-transition-preview': operation<(input: Partial<TransitionOptions>) => BusinessTransitionPlan>({
    class: 'queued',
    right: 'login',
  }),
  'business-transition-confirm': operation<(input: { token: string; password: string; confirm: boolean }) => TransitionResult>({
    class: 'queued',
    confirms: 'password',
    keepsPassword: true,
    right: 'login',
  }),
  'business-status-set': operation<(input: { archived: boolean; confirm: boolean }) => PublicState>({
    class: 'queued',
    right: 'login',
    archived: true,
  }),
  'notebook-save': operation<(input: FormInput) => PublicState>({ class: 'queued', right: 'notes.manage' }),
  'notebook-action': operation<(input: { id: string; action: string; minutes?: number; confirm?: boolean }) => PublicState>({
    class: 'queued',
    right: 'notes.manage',
    deletes: ['delete'],
  }),
  'trash-settings-preview': operation<(enabled: boolean) => TrashCleanupPreview>({ class: 'queued', right: 'settings.manage' }),
  'trash-settings-save': operation<(input: { enabled: boolean; confirm: boolean; fingerprint: string }) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
  }),
  'trash-cleanup-run': operation<() => PublicState>({ class: 'queued', right: 'invoices.void', deletes: true }),
  'document-readiness': operation<(input: { id: string }) => InvoiceReadinessReview>({
    class: 'immediate',
    uncounted: true,
    right: 'invoices.edit',
  }),
  'invoice-warnings-reset': operation<() => PublicState>({ class: 'queued', right: 'invoices.edit' }),
  'document-delete-preview': operation<(input: { ids: readonly string[]; action: TrashAction }) => DocumentDeletePlan>({
    class: 'queued',
    right: 'invoices.void',
    deletes: ['trash', 'purge'],
  }),
  'document-delete-confirm': operation<
    (input: { ids: readonly string[]; action: TrashAction; fingerprint: string; confirm: boolean; password?: string }) => {
      changed: number
      state: PublicState
    }
  >({ class: 'queued', confirms: 'password', right: 'invoices.void', deletes: ['trash', 'purge'] }),
  'business-figures': operation<(input?: { preset?: string; from?: string; to?: string; compare?: string }) => PeriodComparison>({
    class: 'immediate',
    uncounted: true,
    right: 'reports.view',
    archived: true,
  }),
} as const
