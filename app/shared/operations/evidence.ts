import type { PageImage } from '../pdf-preview.ts'
import { operation } from './row.ts'

/** An original as the page shows it: an image, or one drawn page. */
export interface OriginalContent {
  type: string
  /** Base64. */
  data: string
  name: string
}

export const evidence = {
  'receipt-preview-window': operation<(expenseId: string) => true>({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-choose': operation<() => { attachmentName: string; preview: string | null } | null>({
    class: 'queued',
    right: 'expenses.manage',
  }),
  'receipt-pending-clear': operation<() => true>({ class: 'queued', right: 'expenses.manage' }),
  'receipt-original-export': operation<(expenseId: string) => boolean>({ class: 'queued', right: 'expenses.view', archived: true }),
  'statement-payment-rows': operation({ class: 'queued', right: 'bank.import' }),
  'source-upload': operation({ class: 'queued', right: 'login' }),
  'source-receipt-save': operation({ class: 'queued', right: 'login' }),
  'source-details-save': operation({ class: 'queued', right: 'login' }),
  'source-operation-review': operation({ class: 'queued', right: 'login' }),
  'source-operation-confirm': operation({ class: 'queued', right: 'login' }),
  'source-content': operation({ class: 'queued', right: 'login', archived: true }),
  'source-page-image': operation({ class: 'queued', right: 'login', archived: true }),
  'receipt-content': operation<(expenseId: string | null) => OriginalContent>({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-page-image': operation<(input: { id: string | null; page?: number }) => PageImage & { name: string }>({
    class: 'queued',
    right: 'expenses.view',
    archived: true,
  }),
  'source-original-export': operation({ class: 'queued', right: 'login', archived: true }),
  'source-pack-export': operation({ class: 'queued', right: 'accountant.export', archived: true }),
  'source-images-pdf': operation({ class: 'queued', right: 'accountant.export', archived: true }),
} as const
