import type { CleanupItem, CloudAccountStatus, CloudStorage, TeamAction, TeamReply } from '../../shared/cloud.ts'
import type { Answers } from '../desktop.fake.ts'
import type { PublicState } from '../../shared/state.ts'

const MIB = 1_048_576
const ACCOUNT = { id: `google_${'5e'.repeat(32)}`, email: 'maria.rowan@post.example', displayName: 'Maria Rowan' }
const COMPANY = { id: 'rowan-garden-care', name: 'Rowan Garden Care', role: 'owner' } as const

const account: CloudAccountStatus = {
  version: 2,
  busy: false,
  onboardingIntent: null,
  localOnly: false,
  status: 'signed-in',
  account: ACCOUNT,
  companies: [COMPANY, { id: 'calder', name: 'Calder Accounts', role: 'admin' }],
  canCreate: true,
  enrolmentPending: false,
  needsRefresh: false,
  nextAction: 'workspace',
  errorCode: null,
  errorDiagnostic: null,
  selectedCompany: COMPANY.id,
  cloudSync: true,
  companyDiscovery: true,
  teamAccess: true,
}

/** What differs where the open business is a company of the account service, or of its test; or on its way there. */
export function cloudCompany({ workspace, data }: PublicState, environment?: string | null): Partial<PublicState> {
  const isLinked = environment !== 'on-its-way'
  const status = isLinked ? (environment === 'conflict' ? 'conflict' : 'synced') : 'on-its-way'
  const storage = { ...workspace.storage, syncMode: isLinked ? 'cloud' : 'local', cloudLinked: isLinked } as const
  return {
    data: {
      ...data,
      ...(isLinked && { cloud114: { company: COMPANY.id } }),
      preferences: { ...data.preferences, offline: false },
    },
    googleWelcome: true,
    releaseEnvironment: environment === 'test' ? 'test' : 'live',
    authMode: isLinked ? 'google' : 'local',
    cloudSync: isLinked,
    cloudAccount: account,
    cloudStatus: { status, error: null, lastSync: '2026-10-15T13:31:00.000Z', connected: true, busy: false },
    workspace: { ...workspace, accountsAvailable: true, storage },
  }
}

const objects: CloudStorage['objects'] = [
  { company: COMPANY.id, name: COMPANY.name, category: 'receipt', trashed: 0, bytes: 1900 * MIB },
  { company: COMPANY.id, name: COMPANY.name, category: 'statement', trashed: 0, bytes: 1700 * MIB },
  { company: COMPANY.id, name: COMPANY.name, category: 'receipt', trashed: 1, bytes: 360 * MIB },
]
const usage = (environment: CloudStorage['environment']): CloudStorage => ({
  includedBytes: 5120 * MIB,
  extraBytes: 0,
  totalBytes: 5120 * MIB,
  availableBytes: 242 * MIB,
  recordBytes: 700 * MIB,
  objectBytes: 3960 * MIB,
  usedBytes: 4660 * MIB,
  reservedBytes: 218 * MIB,
  pending: 1,
  warning: 95,
  uploadsAllowed: true,
  environment,
  countsTrash: true,
  countsRetainedVersions: true,
  companies: [{ company: COMPANY.id, name: COMPANY.name, bytes: 700 * MIB }],
  objects,
})

const stored = (id: string, more: Partial<CleanupItem>): CleanupItem => ({
  kind: 'original',
  id: id.padEnd(64, '0'),
  bytes: 4.12 * MIB,
  category: 'receipt',
  created: Date.UTC(2025, 2, 14),
  trashed: false,
  purgeAfter: null,
  protected: false,
  reason: '',
  canTrash: true,
  canRestore: false,
  canPurge: false,
  review: 'b'.repeat(64),
  ...more,
})
const gone = { trashed: true, canTrash: false, canRestore: true } as const
const clearable = [
  stored('3fa85f64c1d2', { bytes: 4_320_133 }),
  stored('c73bcdcc2669', { ...gone, category: 'supplier', bytes: 2_883_584, purgeAfter: Date.UTC(2026, 9, 28) }),
  stored('16fd2706e8ba', { ...gone, canPurge: true, bytes: 6_616_514, purgeAfter: Date.UTC(2026, 9, 9) }),
  stored('7d444840ac1b', {
    category: 'invoice',
    bytes: 1_027_604,
    protected: true,
    canTrash: false,
    reason: 'referenced-by-retained-records',
  }),
]

const team: { readonly [A in TeamAction]: TeamReply<A> } = {
  request: { code: 'TEAM-7KQM-R3XD-94HB-WZ2F' },
  invitations: { invitations: [{ id: 'i1', company: { name: 'Harper & Daughters Ltd' } }] },
  accept: { state: 'accepted', company: { id: 'harper', name: 'Harper & Daughters Ltd' }, context: account },
  decline: {},
  members: {
    members: [
      { accountId: ACCOUNT.id, email: ACCOUNT.email, role: 'owner' },
      { accountId: 'google_2', email: 'megan.price@post.example', role: 'admin' },
    ],
    invitations: [{ id: 'i2', email: 'books@calder-accounts.example' }],
    revision: 7,
  },
  review: { email: 'sam.okafor@post.example', company: { name: 'Rowan Garden Care Ltd' }, review: 'r1' },
  invite: {},
  cancel: {},
  remove: {},
  access: { allowed: true, kind: 'team-online', message: '' },
}

/** A business that moves to a memory stick, and what the account service says of a company. */
export const storageAnswers = (state: () => PublicState): Answers => ({
  'storage-folder-open': () => ({ opened: true }),
  'storage-folder-choose': () => ({
    cancelled: false,
    token: 'a'.repeat(64),
    sourceFolder: state().workspace.storage.folder ?? '',
    destinationFolder: '/media/maria/Stick/ZRNPane-5b9a1f0e-2c3d-4e5f-8a7b-6c5d4e3f2a1b',
    sourceKept: true,
  }),
  'storage-folder-move': () => state(),
  'object-vault-migrate': () => ({ state: state(), legacyRetained: true }),
  'workspace-sync-set': ({ mode }) => {
    state().workspace.storage.syncMode = mode
    return state()
  },
  'offline-password-set': () => Object.assign(state(), { offlineConfigured: true }),
  'cloud-storage-status': () => usage(state().releaseEnvironment === 'live' ? 'production' : 'staging'),
  'cloud-cleanup-review': ({ kind }) => ({
    version: 1,
    environment: 'staging',
    company: COMPANY.id,
    kind,
    items: kind === 'original' ? clearable : [],
    next: null,
    inventoryPending: 0,
    retentionDays: 30,
    keepVersions: 3,
    backupAvailable: true,
    countsTrash: true,
  }),
  'cloud-cleanup-run': ({ action, kind, id }) => ({
    action,
    kind,
    id,
    releasedBytes: action === 'purge' ? (clearable.find(item => item.id === id)?.bytes ?? 0) : 0,
    recoveryAvailable: action !== 'purge',
    operatorBackupPreserved: action === 'purge',
  }),
  'cloud-sync-now': () => state().cloudStatus ?? { status: 'synced', error: null, lastSync: null, connected: true, busy: false },
  'cloud-conflict-preview': () => ({
    localDigest: 'a'.repeat(64),
    revision: 9,
    digest: 'b'.repeat(64),
    local: { clients: 38, invoices: 214, quotes: 17, expenses: 96, originalDocuments: 64 },
    server: { clients: 38, invoices: 212, quotes: 17, expenses: 99, originalDocuments: 66 },
    differences: [
      { kind: 'document', name: 'INV-00213', where: 'here' },
      { kind: 'document', name: 'Priya Nair', where: 'here' },
      { kind: 'client', name: 'Harbour & Vale Property Ltd', where: 'both' },
      ...['Nails', 'Diesel', 'Turf'].map(name => ({ kind: 'expense', name, where: 'cloud' }) as const),
    ],
  }),
  'cloud-conflict-resolve': () =>
    (state().cloudStatus = { status: 'synced', error: null, lastSync: '2026-10-15T13:32:00.000Z', connected: true, busy: false }),
  'cloud-publish-preview': () => ({
    reviewHash: 'c'.repeat(64),
    snapshotDigest: 'a'.repeat(64),
    name: 'Rowan Garden Care Ltd',
    counts: { clients: 38, invoices: 214, quotes: 17, expenses: 96, originalDocuments: 64 },
    workers: 2,
    jobs: 5,
    bytes: 11_974_737,
    maxBytes: 33_554_432,
    embeddedFiles: 81,
    embeddedBytes: 9_000_000,
    retry: false,
    includes: [],
    excludes: [],
  }),
  'cloud-publish-end-preview': () => ({ token: 't1', mayHaveArrived: true, next: 'INV-10215' }),
  'cloud-publish-end': () => Object.assign(state(), { cloudStatus: null }),
  'google-start-status': () => account,
  'company-team': ({ action }) => team[action],
})
