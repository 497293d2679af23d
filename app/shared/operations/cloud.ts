import type {
  CleanupInput,
  CleanupItem,
  CleanupPage,
  CleanupResult,
  CloudAccountStatus,
  CloudStorage,
  ConflictReview,
  Journey,
  PublicationEnd,
  PublicationReview,
  SyncStatus,
  TeamAction,
  TeamReply,
} from '../cloud.ts'
import type { PublicState } from '../state.ts'
import { operation } from './row.ts'

export const cloud = {
  'google-start-resume': operation<(choice?: { intent: Journey }) => CloudAccountStatus>({
    class: 'immediate',
    public: true,
    archived: true,
  }),
  /** Each action has its own input and answer: `TeamInput`, `TeamReply`. */
  'company-team': operation<(asked: { action: TeamAction; input?: object }) => TeamReply>({ class: 'immediate', public: true }),
  'company-access-request': operation<() => { code: string }>({ class: 'queued', public: true }),
  'cloud-company-choose': operation<(choice: { company: string; confirmSwitch?: true }) => CloudAccountStatus>({
    class: 'immediate',
    public: true,
    archived: true,
  }),
  /** Where an attempt has failed, the next one has its `requestId`: there shall be one company. */
  'cloud-company-create': operation<(company: { name: string; requestId: string }) => CloudAccountStatus>({
    class: 'immediate',
    public: true,
  }),
  'cloud-sync-now': operation<() => SyncStatus>({ class: 'immediate', right: 'settings.manage' }),
  'cloud-publish-preview': operation<() => PublicationReview>({ class: 'immediate', right: 'settings.manage' }),
  'cloud-publish': operation<(confirmed: { confirm: true; reviewHash: string }) => { published: true; state: PublicState }>({
    class: 'immediate',
    right: 'settings.manage',
  }),
  'cloud-publish-end-preview': operation<() => PublicationEnd>({ class: 'immediate', right: 'settings.manage' }),
  'cloud-publish-end': operation<(confirmed: { token: string }) => PublicState>({ class: 'queued', right: 'settings.manage' }),
  'cloud-invoice-issue': operation<
    (invoice: { id: string; reviewHash: string; suppressOptional?: boolean; acknowledgeOptional?: boolean }) => PublicState
  >({ class: 'immediate', right: 'invoices.edit' }),
  // These ask the service and take their turn only to save: nobody else's save waits for the network.
  'cloud-conflict-preview': operation<() => ConflictReview>({ class: 'immediate', right: 'settings.manage' }),
  'cloud-conflict-resolve': operation<
    (confirmed: { confirm: true; review: Pick<ConflictReview, 'localDigest' | 'revision' | 'digest'> }) => SyncStatus
  >({ class: 'immediate', right: 'settings.manage' }),
  'offline-password-set': operation<(input: { password: string; confirm: true }) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
  }),
  'cloud-storage-status': operation<() => CloudStorage>({ class: 'immediate', right: 'settings.manage', archived: true }),
  'cloud-cleanup-review': operation<(page: { after: string; kind: CleanupItem['kind'] }) => CleanupPage>({
    class: 'immediate',
    right: 'settings.manage',
    archived: true,
  }),
  'cloud-cleanup-run': operation<(input: CleanupInput) => CleanupResult>({ class: 'immediate', right: 'settings.manage', archived: true }),
  'cloud-cleanup-retry': operation<() => { releasedBytes: number; cloudDeletionPending: boolean }>({
    class: 'immediate',
    right: 'settings.manage',
    archived: true,
  }),
  'workspace-sync-set': operation<(choice: { confirm: true; mode: 'local' | 'cloud' }) => PublicState>({
    class: 'immediate',
    right: 'settings.manage',
  }),
} as const
