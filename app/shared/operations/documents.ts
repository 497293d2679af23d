import { ALL_FIGURES } from '../rights.ts'
import { operation } from './row.ts'

export const documents = {
  'document-style-preview': operation<(input: Record<string, unknown>) => string>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
  'comparison-export': operation({ class: 'queued', right: 'reports.view', archived: true }),
  'invoice-guidance-open': operation<(topic: string) => boolean>({ class: 'queued', right: 'invoices.edit' }),
  'document-preview': operation<(id: string) => string>({ class: 'queued', right: 'invoices.view', archived: true }),
  'document-pdf-save': operation<(id: string) => boolean>({ class: 'queued', right: 'invoices.view', archived: true }),
  'document-print': operation<(id: string) => boolean>({ class: 'queued', right: 'invoices.view', archived: true }),
  'invoice-csv-export': operation({ class: 'immediate', right: ALL_FIGURES, uncounted: true, archived: true }),
  'accountant-pack-export': operation({ class: 'export-dialog', right: ALL_FIGURES, uncounted: true, archived: true }),
  'document-archive-export': operation({ class: 'queued', right: 'invoices.view', archived: true }),
  'correction-pdf-save': operation({ class: 'queued', right: 'invoices.view', archived: true }),
  'adjustment-pdf-save': operation({ class: 'queued', right: 'invoices.view', archived: true }),
} as const
