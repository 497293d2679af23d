import { ALL_FIGURES } from '../rights.ts'
import type { Fields } from './actions.ts'
import { operation } from './row.ts'

/** Chosen documents, the last complete calendar period, or any period. */
type ArchiveChoice = { ids: readonly string[] } | { preset: string } | { from: string; to: string }

export const documents = {
  'document-style-preview': operation<(input: Record<string, unknown>) => string>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
  'comparison-export': operation<(input: Fields<'metric' | 'preset' | 'compare' | 'from' | 'to' | 'format'>) => boolean>({
    class: 'queued',
    right: 'reports.view',
    archived: true,
  }),
  'invoice-guidance-open': operation<(topic: string) => boolean>({ class: 'queued', right: 'invoices.edit' }),
  'document-preview': operation<(id: string) => string>({ class: 'immediate', uncounted: true, right: 'invoices.view', archived: true }),
  'document-pdf-save': operation<(id: string) => boolean>({ class: 'queued', right: 'invoices.view', archived: true }),
  'document-print': operation<(id: string) => boolean>({ class: 'queued', right: 'invoices.view', archived: true }),
  'invoice-csv-export': operation<(input: { password?: string }) => boolean>({
    class: 'immediate',
    confirms: 'password',
    right: ALL_FIGURES,
    uncounted: true,
    archived: true,
  }),
  'accountant-pack-export': operation<
    (input: Fields<'from' | 'to' | 'basis' | 'includePrivate' | 'rawAudit' | 'receipts'> & { password?: string }) => boolean
  >({ class: 'export-dialog', confirms: 'password', right: ALL_FIGURES, uncounted: true, archived: true }),
  'document-archive-export': operation<(input: ArchiveChoice) => number | false>({
    class: 'queued',
    right: 'invoices.view',
    archived: true,
  }),
  'document-archive-cancel': operation<() => boolean>({ class: 'immediate', right: 'invoices.view', uncounted: true, archived: true }),
  'correction-pdf-save': operation<(input: { id: string; index: number }) => boolean>({
    class: 'queued',
    right: 'invoices.view',
    archived: true,
  }),
  'adjustment-pdf-save': operation<(input: { id: string; index: number }) => boolean>({
    class: 'queued',
    right: 'invoices.view',
    archived: true,
  }),
} as const
