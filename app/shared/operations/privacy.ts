import type { LegalBundle, PublicState } from '../state.ts'
import { operation } from './row.ts'

export const privacy = {
  'privacy-status': operation({ class: 'queued', right: 'login', archived: true }),
  'local-deletion-preview': operation({ class: 'queued', right: 'login', deletes: true }),
  'local-deletion-confirm': operation({ class: 'queued', right: 'login', deletes: true }),
  'account-deletion-preview': operation({ class: 'queued', right: 'login', deletes: true }),
  'account-deletion-confirm': operation({ class: 'queued', right: 'login', deletes: true }),
  'legal-dialog': operation<() => true>({ class: 'queued', public: true, archived: true }),
  'legal-texts': operation<() => LegalBundle>({ class: 'queued', public: true, archived: true }),
  'legal-accept': operation<(input: { version: string; hash: string; confirm: boolean }) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
} as const
