import type { EmailPreview, EmailPreviewInput, SmtpTest } from '../email.ts'
import type { Email, EmailTemplate } from '../records.ts'
import type { PublicState } from '../state.ts'
import { operation } from './row.ts'

type Fields = Record<string, unknown>
const INVOICES = ['invoices.view', 'invoices.edit'] as const

export const email = {
  'email-draft-open': operation<(documentId: string) => boolean>({ class: 'queued', right: 'invoices.view' }),
  'email-template-save': operation<(template: Fields) => PublicState>({ class: 'queued', right: 'settings.manage' }),
  'email-template-preview': operation<(template: Fields) => EmailTemplate>({ class: 'queued', right: 'settings.manage' }),
  'email-queue-preview': operation<(input: EmailPreviewInput) => EmailPreview>({ class: 'queued', right: INVOICES }),
  'email-queue-confirm': operation<(input: EmailPreviewInput & { hash: string; confirm: boolean }) => PublicState>({
    class: 'queued',
    right: INVOICES,
  }),
  'email-queue-state': operation<() => Pick<Email, 'paused' | 'intervalSeconds' | 'lastAttemptAt' | 'messages'>>({
    class: 'immediate',
    right: 'invoices.view',
    archived: true,
  }),
  'email-queue-action': operation<(input: { action: string; id?: string; outcome?: string; confirm?: boolean }) => PublicState>({
    class: 'queued',
    right: INVOICES,
  }),
  'email-settings-save': operation<(settings: Fields) => PublicState>({ class: 'queued', right: 'settings.manage' }),
  'email-suppression-change': operation<(entry: Fields) => PublicState>({ class: 'queued', right: 'settings.manage' }),
  'smtp-test': operation<() => SmtpTest>({ class: 'immediate', right: 'settings.manage' }),
  'smtp-disconnect': operation<(input: { confirm: boolean }) => PublicState>({ class: 'queued', right: 'settings.manage' }),
  'document-email-send': operation<(documentId: string, input: { confirm: boolean }) => PublicState>({ class: 'queued', right: INVOICES }),
  'mail-help-open': operation<(page: string) => boolean>({ class: 'queued', public: true, archived: true }),
} as const
