import type { BankFile, BankFileChoice, BankPreview, BankReviewRow } from '../bank-import.ts'
import type {
  BulkPlan,
  ClientFile,
  ClientFileLayout,
  ClientImportOptions,
  ClientImportResult,
  ClientPreview,
  ImportDetail,
  ImportSummary,
  UndoPlan,
} from '../client-import.ts'
import type { SetupCategory, SetupSummary } from '../setup-transfer.ts'
import type { PublicState } from '../state.ts'
import { operation } from './row.ts'

/** Somebody saw what is going to happen, and proves who they are where that is asked for. */
interface Reviewed {
  fingerprint: string
  confirm: boolean
  password?: string
}

interface ImportConfirmation {
  fingerprint: string
  validOnly: boolean
  confirmUpdates: boolean
  confirmAdditions: boolean
  remember: boolean
}

interface SetupChoice {
  categories: SetupCategory[]
  duplicates: 'skip' | 'update'
  confirmUpdates: boolean
  confirm: boolean
  password?: string
}

export const bank = {
  'bank-import-review': operation<(input: { sessionId: string }) => BankReviewRow[]>({
    class: 'queued',
    right: 'bank.import',
    archived: true,
  }),
  'bank-file-open': operation<() => { files: BankFile[] } | null>({ class: 'vault-dialog', right: 'bank.import' }),
  'bank-layout-set': operation<(input: BankFileChoice) => { files: BankFile[] }>({ class: 'vault-dialog', right: 'bank.import' }),
  'bank-import-preview': operation<(input: { accountId: string }) => BankPreview>({ class: 'queued', right: 'bank.import' }),
  'bank-import-confirm': operation<
    (input: { accountId: string; fingerprint: string; confirm: boolean }) => { sessionId: string; state: PublicState }
  >({ class: 'queued', right: 'bank.import' }),
  'bank-import-clear': operation<() => true>({ class: 'queued', right: 'bank.import', archived: true }),
  'clients-export': operation<(input: { confirm: boolean; notes: boolean; ids?: string[]; password?: string }) => number | false>({
    class: 'export-dialog',
    confirms: 'password',
    right: 'clients.export',
    uncounted: true,
    archived: true,
  }),
  'setup-export': operation<(input: { confirm: boolean; clients: boolean; ids?: string[]; password?: string }) => boolean>({
    class: 'vault-dialog',
    confirms: 'password',
    right: 'settings.manage',
    uncounted: true,
    archived: true,
  }),
  'setup-open': operation<() => SetupSummary | null>({ class: 'queued', right: 'settings.manage' }),
  'setup-apply': operation<(input: SetupChoice) => { clients: number; services: number; state: PublicState }>({
    class: 'queued',
    confirms: 'password',
    right: 'settings.manage',
    notOnTravelCopy: true,
  }),
  'client-example-save': operation<() => boolean>({ class: 'queued', right: 'clients.import', archived: true }),
  'client-file-open': operation<(input?: { batchId?: string }) => ClientFile | null>({ class: 'vault-dialog', right: 'clients.import' }),
  'client-file-layout': operation<(layout: ClientFileLayout & { forget?: boolean }) => ClientFile>({
    class: 'vault-dialog',
    right: 'clients.import',
  }),
  'client-import-preview': operation<(input: ClientImportOptions) => ClientPreview>({ class: 'queued', right: 'clients.import' }),
  'client-import-confirm': operation<(input: ClientImportOptions & ImportConfirmation) => ClientImportResult & { state: PublicState }>({
    class: 'queued',
    right: 'clients.import',
  }),
  'client-import-clear': operation<() => true>({ class: 'queued', right: 'clients.import', archived: true }),
  'client-import-history': operation<(input: { id?: string }) => ImportSummary[] | ImportDetail>({
    class: 'immediate',
    uncounted: true,
    right: ['clients.import', 'clients.view'],
    archived: true,
  }),
  'client-import-undo-preview': operation<(input: { id: string }) => UndoPlan>({
    class: 'queued',
    right: ['clients.import', 'clients.view'],
  }),
  'client-import-undo': operation<
    (input: Reviewed & { id: string }) => { removed: number; restored: number; kept: number; state: PublicState }
  >({ class: 'queued', confirms: 'password', right: ['clients.import', 'clients.view'] }),
  'client-bulk-preview': operation<(ids: string[], action?: BulkPlan['action']) => BulkPlan>({
    class: 'queued',
    right: ['clients.edit', 'clients.view'],
    deletes: true,
  }),
  'client-bulk-commit': operation<
    (input: Reviewed & { ids: string[]; action: BulkPlan['action']; note?: string }) => { changed: number; state: PublicState }
  >({ class: 'queued', confirms: 'password', confirmsNot: ['archive'], right: 'clients.edit', deletes: ['delete'] }),
} as const
