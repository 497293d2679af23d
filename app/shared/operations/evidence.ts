import { operation } from './row.ts'

export const evidence = {
  'receipt-preview-window': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-choose': operation({ class: 'queued', right: 'expenses.manage' }),
  'receipt-pending-clear': operation({ class: 'queued', right: 'expenses.manage' }),
  'receipt-original-export': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'statement-payment-rows': operation({ class: 'queued', right: 'bank.import' }),
  'source-upload': operation({ class: 'queued' }),
  'source-receipt-save': operation({ class: 'queued' }),
  'source-details-save': operation({ class: 'queued' }),
  'source-operation-review': operation({ class: 'queued' }),
  'source-operation-confirm': operation({ class: 'queued' }),
  'source-content': operation({ class: 'queued', archived: true }),
  'source-page-image': operation({ class: 'queued', archived: true }),
  'receipt-content': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-page-image': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'source-original-export': operation({ class: 'queued', archived: true }),
  'source-pack-export': operation({ class: 'queued', archived: true }),
  'source-images-pdf': operation({ class: 'queued', archived: true }),
} as const
