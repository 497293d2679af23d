import type { PageImage } from '../pdf-preview.ts'
import type { EvidenceOperation, OperationReply, OperationReview, StatementReading } from '../source-documents.ts'
import type { PublicState } from '../state.ts'
import { operation } from './row.ts'

/** An original as the page shows it: an image, or one drawn page. */
export interface OriginalContent {
  type: string
  /** Base64. */
  data: string
  name: string
}

interface SavedOriginal {
  state: PublicState
  id: string
  /** The same file had been stored before, and is that one. */
  alreadySaved: boolean
}

interface OriginalsExport {
  from: string
  to: string
  kind?: string
  ids?: string[]
  confirm: boolean
  password: string
}

export const evidence = {
  'receipt-preview-window': operation<(expenseId: string) => true>({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-choose': operation<() => { attachmentName: string; preview: string | null } | null>({
    class: 'queued',
    right: 'expenses.manage',
  }),
  'receipt-pending-clear': operation<() => true>({ class: 'queued', right: 'expenses.manage' }),
  'receipt-original-export': operation<(expenseId: string) => boolean>({ class: 'queued', right: 'expenses.view', archived: true }),
  'statement-payment-rows': operation<(input: { id: string; year: string; sterling: boolean }) => StatementReading>({
    class: 'queued',
    right: 'bank.import',
  }),
  'source-upload': operation<(input: { kind: string; date?: string; notes?: string }) => SavedOriginal | null>({
    class: 'queued',
    right: 'login',
  }),
  'source-receipt-save': operation<(input: { date: string; notes: string }) => SavedOriginal>({ class: 'queued', right: 'login' }),
  'source-details-save': operation<(input: { id: string; date: string; notes: string }) => PublicState>({
    class: 'queued',
    right: 'login',
  }),
  'source-operation-review': operation<(input: EvidenceOperation) => OperationReview>({ class: 'queued', right: 'login' }),
  'source-operation-confirm': operation<(input: EvidenceOperation) => OperationReply>({ class: 'queued', right: 'login' }),
  'source-content': operation<(id: string) => OriginalContent>({ class: 'queued', right: 'login', archived: true }),
  'source-page-image': operation<(input: { id: string; page?: number }) => PageImage & { name: string }>({
    class: 'queued',
    right: 'login',
    archived: true,
  }),
  'receipt-content': operation<(expenseId: string | null) => OriginalContent>({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-page-image': operation<(input: { id: string | null; page?: number }) => PageImage & { name: string }>({
    class: 'queued',
    right: 'expenses.view',
    archived: true,
  }),
  'source-original-export': operation<(id: string) => boolean>({ class: 'queued', right: 'login', archived: true }),
  'source-pack-export': operation<(input: OriginalsExport) => false | { count: number; unfilled: number }>({
    class: 'queued',
    confirms: 'password',
    right: 'accountant.export',
    archived: true,
  }),
  'source-images-pdf': operation<(input: OriginalsExport) => false | { count: number }>({
    class: 'queued',
    confirms: 'password',
    right: 'accountant.export',
    archived: true,
  }),
} as const
