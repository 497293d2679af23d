import { operation } from './row.ts'

export const tax = {
  'tax-estimate': operation({ class: 'queued', right: 'tax.view' }),
  'sole-guide-export': operation({ class: 'queued', right: 'tax.view' }),
  'sole-accountant-export': operation({ class: 'queued', right: 'accountant.export' }),
  'sole-report-export': operation({ class: 'queued', right: 'tax.view' }),
  'chart-data': operation({ class: 'queued', right: 'reports.view' }),
  'chart-export': operation({ class: 'queued', right: 'reports.view' }),
} as const
