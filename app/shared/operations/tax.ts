import { ALL_FIGURES } from '../rights.ts'
import { operation } from './row.ts'

export const tax = {
  'tax-estimate': operation({ class: 'queued', right: 'tax.view', archived: true }),
  'sole-guide-export': operation({ class: 'queued', right: 'tax.view', archived: true }),
  'sole-accountant-export': operation({ class: 'queued', right: ALL_FIGURES, archived: true }),
  'sole-report-export': operation({ class: 'queued', right: 'tax.view', archived: true }),
  'chart-data': operation({ class: 'queued', right: 'reports.view', archived: true }),
  'chart-export': operation({ class: 'queued', right: 'reports.view', archived: true }),
} as const
