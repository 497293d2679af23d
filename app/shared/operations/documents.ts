import { operation } from './row.ts'

export const documents = {
  'document-style-preview': operation<(input: Record<string, unknown>) => string>({ class: 'queued', right: 'settings.manage' }),
  'comparison-export': operation({ class: 'queued', right: 'reports.view' }),
  'invoice-guidance-open': operation<(topic: string) => boolean>({ class: 'queued', right: 'invoices.edit' }),
  'document-preview': operation<(id: string) => string>({ class: 'queued', right: 'invoices.view' }),
  'document-pdf-save': operation<(id: string) => boolean>({ class: 'queued', right: 'invoices.view' }),
  'document-print': operation<(id: string) => boolean>({ class: 'queued', right: 'invoices.view' }),
  'invoice-csv-export': operation({ class: 'immediate', right: 'accountant.export', uncounted: true }),
  'accountant-pack-export': operation({ class: 'export-dialog', right: 'accountant.export', uncounted: true }),
  'document-archive-export': operation({ class: 'queued', right: 'invoices.view' }),
  'correction-pdf-save': operation({ class: 'queued', right: 'invoices.view' }),
  'adjustment-pdf-save': operation({ class: 'queued', right: 'invoices.view' }),
} as const
