import type { HistoryFilter, HistoryPage } from '../history.ts'
import type { BusinessType } from '../records.ts'
import type { BootState, PublicState, UnlockInput, UnlockReply, UserInput } from '../state.ts'
import { operation } from './row.ts'

export const vault = {
  'vault-unlock': operation<(input: UnlockInput) => UnlockReply>({ class: 'queued', public: true, archived: true }),
  'local-user-save': operation<(input: UserInput) => PublicState | { locked: true }>({
    class: 'queued',
    confirms: 'actorPassword',
    right: 'users.manage',
    notOnTravelCopy: true,
  }),
  'password-change': operation<(input: { oldPassword: string; newPassword: string }) => { recoveryPending: false }>({
    class: 'queued',
    right: 'login',
    notOnTravelCopy: true,
    archived: true,
  }),
  'ownership-transfer': operation<(input: { id: string; confirm: boolean; actorPassword?: string }) => PublicState>({
    class: 'queued',
    confirms: 'actorPassword',
    right: 'users.manage',
    notOnTravelCopy: true,
  }),
  'backup-save': operation<() => boolean>({ class: 'vault-dialog', right: 'backup.manage', uncounted: true, archived: true }),
  'backup-location-choose': operation<() => PublicState | false>({ class: 'queued', right: 'backup.manage', archived: true }),
  'storage-recover': operation<
    (input: { confirm: boolean } & ({ password: string } | { token: string; newPassword: string })) => PublicState | undefined
  >({
    class: 'queued',
    public: true,
    notOnTravelCopy: true,
    archived: true,
  }),
  'backup-restore': operation<(input: { password: string; actorPassword?: string }) => PublicState | false>({
    class: 'vault-dialog',
    confirms: 'actorPassword',
    right: 'backup.manage',
    uncounted: true,
    notOnTravelCopy: true,
    archived: true,
  }),
  'recovery-key-export': operation<() => boolean>({ class: 'queued', right: 'backup.manage', notOnTravelCopy: true, archived: true }),
  'recovery-login-reset': operation<(input: { token: string; newPassword: string; confirmResetUsers: boolean }) => PublicState>({
    class: 'queued',
    public: true,
    notOnTravelCopy: true,
    archived: true,
  }),
  'object-vault-migrate': operation<
    (input: {
      confirm: boolean
      actorPassword?: string
    }) => { state: PublicState; legacyRetained: true } | { state: PublicState; alreadyMigrated: true }
  >({ class: 'queued', confirms: 'actorPassword', right: 'backup.manage' }),
  'business-create': operation<(input: string | { label: string; businessType: BusinessType }) => BootState>({
    class: 'queued',
    public: true,
    notOnTravelCopy: true,
  }),
  'business-rename': operation<(label: string) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
    notOnTravelCopy: true,
    archived: true,
  }),
  'business-switch': operation<(id: string) => BootState>({ class: 'queued', public: true, archived: true }),
  'history-page': operation<(input: Partial<HistoryFilter>) => HistoryPage>({
    class: 'immediate',
    uncounted: true,
    right: 'audit.view',
    archived: true,
  }),
  'history-clear-view': operation<(input: { confirm: boolean; password?: string }) => { state: PublicState; clearedCount: number }>({
    class: 'queued',
    confirms: 'password',
    right: 'login',
    archived: true,
  }),
  'history-export': operation<(input: Partial<HistoryFilter> & { password?: string }) => number | false>({
    class: 'queued',
    confirms: 'password',
    right: 'audit.view',
    archived: true,
  }),
  'storage-folder-open': operation<(request?: undefined) => { opened: true }>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
  'storage-folder-choose': operation<
    (
      request?: undefined,
    ) => { cancelled: true } | { cancelled: false; token: string; sourceFolder: string; destinationFolder: string; sourceKept: true }
  >({ class: 'queued', right: 'settings.manage', archived: true }),
  'storage-folder-move': operation<(input: { confirm: true; token: string }) => PublicState>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
} as const
