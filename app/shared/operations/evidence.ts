import { operation } from './row.ts'

export const evidence = {
  'receipt-preview-window': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-choose': operation({ class: 'queued', right: 'expenses.manage' }),
  'receipt-pending-clear': operation({ class: 'queued', right: 'expenses.manage' }),
  'receipt-original-export': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'statement-payment-rows': operation({ class: 'queued', right: 'bank.import' }),
  'source-upload': operation({ class: 'queued', right: 'login' }),
  'source-receipt-save': operation({ class: 'queued', right: 'login' }),
  'source-details-save': operation({ class: 'queued', right: 'login' }),
  'source-operation-review': operation({ class: 'queued', right: 'login' }),
  'source-operation-confirm': operation({ class: 'queued', right: 'login' }),
  'source-content': operation({ class: 'queued', right: 'login', archived: true }),
  'source-page-image': operation({ class: 'queued', right: 'login', archived: true }),
  'receipt-content': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'receipt-page-image': operation({ class: 'queued', right: 'expenses.view', archived: true }),
  'source-original-export': operation({ class: 'queued', right: 'login', archived: true }),
  'source-pack-export': operation({ class: 'queued', right: 'accountant.export', archived: true }),
  'source-images-pdf': operation({ class: 'queued', right: 'accountant.export', archived: true }),
} as const
