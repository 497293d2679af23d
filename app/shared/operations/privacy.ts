import type { LegalBundle, PublicState } from '../state.ts'
import { operation } from './row.ts'

export const privacy = {
  'privacy-status': operation({ class: 'queued' }),
  'local-deletion-preview': operation({ class: 'queued' }),
  'local-deletion-confirm': operation({ class: 'queued' }),
  'account-deletion-preview': operation({ class: 'queued' }),
  'account-deletion-confirm': operation({ class: 'queued' }),
  'legal-dialog': operation<() => true>({ class: 'queued', public: true }),
  'legal-texts': operation<() => LegalBundle>({ class: 'queued', public: true }),
  'legal-accept': operation<(input: { version: string; hash: string; confirm: boolean }) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
  }),
} as const
