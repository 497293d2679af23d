import type { AccountDeletionReceipt, AccountDeletionReview } from '../google-account.ts'
import type { Deletion, DeletionReview, PrivacyStatus } from '../privacy.ts'
import type { LegalBundle, PublicState } from '../state.ts'
import { operation } from './row.ts'

export const privacy = {
  'privacy-status': operation<(request?: undefined) => PrivacyStatus>({ class: 'queued', right: 'login', archived: true }),
  'local-deletion-preview': operation<(request?: undefined) => DeletionReview>({ class: 'queued', right: 'login', deletes: true }),
  'local-deletion-confirm': operation<(input: { token: string; password: string; confirm: true }) => Deletion>({
    class: 'queued',
    confirms: 'password',
    right: 'login',
    deletes: true,
  }),
  'account-deletion-preview': operation<() => AccountDeletionReview>({ class: 'queued', right: 'login', deletes: true }),
  'account-deletion-confirm': operation<(input: { token: string; confirm: true; password: string }) => AccountDeletionReceipt>({
    class: 'queued',
    confirms: 'password',
    right: 'login',
    deletes: true,
  }),
  'legal-dialog': operation<() => true>({ class: 'queued', public: true, archived: true }),
  'legal-texts': operation<() => LegalBundle>({ class: 'queued', public: true, archived: true }),
  'legal-accept': operation<(input: { version: string; hash: string; confirm: boolean }) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
} as const
