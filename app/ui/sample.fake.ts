// A small business for trying screens and for their tests, as the main side sends it. Its day is 15 October 2026.
import { add } from '../shared/business-date.ts'
import type { BusinessDocument, Client, Line, Pence } from '../shared/records.ts'
import { PERMISSIONS } from '../shared/rights.ts'
import { sampleHoliday, sampleWork } from './staff/staff.fake.ts'
import type {
  BootState,
  MetricSummary,
  PeriodComparison,
  PeriodSummary,
  PublicState,
  VisibleRecords,
  VisibleWorker,
  WorkspaceStorage,
} from '../shared/state.ts'
import { bankRecords } from './bank/bank.fake.ts'
import { sampleOriginals } from './evidence/evidence.fake.ts'
import { LIMITS } from '../shared/storage-limits.ts'

export const sampleClient = (name: string, more: Partial<Client> = {}): Client => ({
  id: name.toLowerCase().replaceAll(/\W+/g, '-'),
  name,
  address: '2 Dale Road, York',
  email: 'office@example.com',
  phone: '',
  hourlyRate: 3800,
  active: true,
  inactiveReason: '',
  type: 'business',
  series: '',
  nextInvoice: 1,
  ...more,
})

const sampleWorker = (name: string, more: Partial<VisibleWorker> = {}): VisibleWorker => {
  const [firstName = '', lastName = ''] = name.split(' ')
  return {
    active: true,
    inactiveReason: '',
    id: name.toLowerCase().replaceAll(/\W+/g, '-'),
    name,
    role: 'Gardener',
    firstName,
    lastName,
    niNumber: '',
    address: '',
    phone: '',
    insuranceNumber: '',
    insuranceExpiry: '',
    email: '',
    status: 'employee',
    rate: 1400,
    weeklyHours: 40,
    daysPerWeek: 5,
    holidayType: 'regular',
    holidayPay: 'normal',
    start: '2025-04-01',
    leaveYear: '2026-01-01',
    region: 'England',
    payPeriod: 'monthly',
    taxCode: '1257L',
    niCategory: 'A',
    pension: true,
    notes: '',
    workSummary: sampleWork(),
    holidaySummary: sampleHoliday(),
    ...more,
  }
}

const company: VisibleRecords['company'] = {
  name: 'Rowan Garden Care Ltd',
  address: '14 Orchard Lane, York',
  email: 'hello@rowan.example',
  phone: '01904 000000',
  companyNumber: '',
  vatRegistered: true,
  vatNumber: 'GB123456789',
  bank: '',
  logo: '',
  color: '#2652df',
  terms: 'Payment by bank transfer. Thank you for your business.',
  nextInvoice: 132,
  nextQuote: 18,
  paymentMethods: [],
  defaultPaymentMethodId: '',
  businessType: 'limited',
}

/** A document over one line; `gross` includes 20% VAT. Without a number it is a draft. */
export function sampleDocument(number: string | null, client: Client, date: string, gross: Pence, more: Partial<BusinessDocument> = {}) {
  const net = Math.round(gross / 1.2)
  const amounts = { net, tax: gross - net, total: gross }
  const line: Line = { description: 'Garden work', quantity: 1, price: net / 100, pricePence: net, vat: 20, unit: 'service', ...amounts }
  const document: BusinessDocument = {
    lines: [line],
    net,
    vat: gross - net,
    total: gross,
    discount: 0,
    discountType: 'percent',
    discountValue: 0,
    discountCents: 0,
    id: number ?? `draft-${date}`,
    kind: 'invoice',
    clientId: client.id,
    client,
    company,
    date,
    due: add(date, 14),
    supply: date,
    notes: '',
    reference: '',
    paymentMethodId: '',
    workLocation: '',
    staffWork: [],
    workerIds: [],
    jobId: '',
    separateSeries: false,
    number,
    issued: number !== null,
    payments: [],
    created: `${date}T09:00:00.000Z`,
    ...(number && { issuedAt: `${date}T09:30:00.000Z` }),
  }
  return { ...document, ...more }
}

const paid = (amount: Pence, date: string) => ({ payments: [{ id: `paid-${date}`, amount, date, method: 'Bank transfer', note: '' }] })

/** The records of a business that has just begun. */
export const emptyRecords = (): VisibleRecords => ({
  version: 1,
  company,
  clients: [],
  services: [],
  documents: [],
  recurring: [],
  expenses: [],
  activity: [],
  mode: 'easy',
  language: 'en',
  lockMinutes: 15,
  smtp: { host: '', port: 465, user: '', password: '', from: '', secure: true, hasPassword: false },
  schemaRevision: 1,
  creditDrafts: [],
  refundDrafts: [],
  ratePlans: [],
  workers: [],
  timesheets: [],
  workerPayments: [],
  leave: [],
  jobs: [],
  preferences: {
    theme: 'dark',
    visualStyle: 'modern',
    font: 'system',
    fontSize: 16,
    offline: true,
    background: false,
    startWithWindows: false,
    updateUrl: '',
    uiMode: 'simple',
    modeAccents: true,
    density: 'comfortable',
  },
  tax: { country: 'GB', region: 'England', businessType: 'limited', vatBasis: 'standard' },
  installationId: 'sample-installation',
  sole: { basis: 'cash', utr: '', plans: {}, entries: [], mtd: {} },
  workEntries: [],
  auditVersion: 1,
  workflowVersion: 1,
  periodLocks: [],
  occurrences: [],
  taxReminders: [],
  bankAccounts: [],
  bankSessions: [],
  bankTransactions: [],
  bankActions: [],
  bankRules: [],
  bankIncome: [],
  bankCredits: [],
  bankClassifications: [],
  bankVersion: 1,
  bankPermissions: { auditRoles: ['Owner'], localActor: 'Owner', multiUser: false },
  notebook: [],
  email: {
    version: 1,
    paused: false,
    intervalSeconds: 60,
    lastAttemptAt: null,
    messages: [],
    suppression: [],
    reminders: { enabled: false, offsets: [], disabledClients: [] },
  },
})

/** A business with some clients, workers and documents in every state. */
export function sampleRecords(): VisibleRecords {
  const clients = ['Harbour & Vale Property Ltd', 'Priya Nair', 'Northgate Dental Practice', 'Ewa Kowalczyk-Thompson', 'Tom Ridley']
  const [harbour, priya, northgate, ewa, tom] = clients.map(name => sampleClient(name)) as [Client, Client, Client, Client, Client]
  return {
    ...emptyRecords(),
    ...bankRecords(),
    sourceDocuments: sampleOriginals(),
    clients: [harbour, priya, northgate, ewa, tom],
    workers: [sampleWorker('Sam Okafor'), sampleWorker('Megan Price')],
    documents: [
      sampleDocument('INV-00125', northgate, '2026-07-21', 61560, { archived: true, cancelledAt: '2026-07-22T10:00:00.000Z' }),
      sampleDocument('INV-00126', harbour, '2026-07-28', 120000, paid(120000, '2026-08-02')),
      sampleDocument('INV-00127', tom, '2026-07-30', 18000),
      sampleDocument('Q-00017', tom, '2026-10-01', 732000, { kind: 'quote' }),
      sampleDocument('INV-00129', ewa, '2026-09-18', 9600, paid(9600, '2026-09-30')),
      sampleDocument('INV-00130', northgate, '2026-09-24', 61560, paid(31560, '2026-10-01')),
      sampleDocument(null, priya, '2026-10-11', 24000),
      sampleDocument('INV-00131', harbour, '2026-10-12', 184200),
    ],
  }
}

const workspace = {
  mode: 'installed',
  travel: false,
  code: null,
  startupAvailable: true,
  trayAvailable: true,
  isInstalled: true,
  accountsAvailable: false,
} as const
const businesses = [
  { id: 'legacy', label: 'Rowan Garden Care', vaultCreated: true, status: 'active' },
  { id: 'second', label: 'Rowan Tree Surgery', vaultCreated: true, status: 'active' },
] as const

const period = (from: string): PeriodSummary => ({
  from,
  to: '2026-10-31',
  basis: 'invoiced',
  revenue: 153500,
  expenses: 21500,
  labour: 40000,
  profit: 92000,
  estimate: true,
})

export function sampleFigures(more: Partial<MetricSummary> = {}): PeriodComparison {
  const current: MetricSummary = {
    from: '2026-10-01',
    to: '2026-10-15',
    count: 1,
    invoiced: 184200,
    net: 153500,
    vat: 30700,
    received: 31560,
    outstanding: 232200,
    overdue: 48000,
    overdueUnknown: 0,
    credits: 0,
    hasHistoricalInvoices: false,
    historicalInvoiceGrossPence: 0,
    historicalPaymentsPence: 0,
    historicalOutstandingPence: 0,
    unknownHistoricalBalances: 0,
    expenseVat: 3500,
    payroll: 40000,
    expenses: 21500,
    average: 184200,
    clients: 5,
    workers: 2,
    jobs: 0,
    quotes: 1,
    note: '',
    ...more,
  }
  return { current, previous: current, changes: {} }
}

const workspaceStorage: WorkspaceStorage = {
  syncMode: 'local',
  cloudLinked: false,
  folder: '/home/maria/.config/ZRN Pane',
  vaultName: 'business.flvault',
  encrypted: true,
  automatic: true,
  retainedFolders: ['/media/maria/Backup stick/ZRNPane-0a1b2c3d-4e5f-4a6b-8c7d-9e0f1a2b3c4d'],
}

export const sampleState = (more: Partial<PublicState> = {}): PublicState => ({
  data: sampleRecords(),
  legal: { version: '1.0', accepted: true },
  appVersion: '1.0.0',
  travel: { mode: 'office', status: 'available', preparedAt: null },
  workspace: { ...workspace, storage: workspaceStorage },
  storageSafety: { limits: LIMITS, metadataStatus: 'valid', backup: { errors: [], verifiedAt: '2026-10-15T08:00:00.000Z' } },
  soleReports: null,
  business: businesses[0],
  businesses: [...businesses],
  overview: {
    clients: 5,
    workers: 2,
    basis: 'invoiced',
    month: period('2026-10-01'),
    year: period('2026-01-01'),
    all: period('2025-04-01'),
  },
  googleWelcome: false,
  emailSession: 1,
  emailDelivery: null,
  gmailConnected: false,
  cloudSync: false,
  authMode: 'local',
  cloudAccount: null,
  releaseEnvironment: 'live',
  cloudStatus: null,
  statementImport: false,
  offlineConfigured: false,
  businessLifecycle: {
    archived: false,
    hasFinancialHistory: true,
    type: 'limited',
    effectiveDate: null,
    predecessorProfileId: null,
    proposedActiveBusinesses: 0,
  },
  recoveryPending: false,
  recoveryAvailable: true,
  serial: 'SAMPLE',
  currentUser: { id: 'owner', name: 'Owner', role: 'Owner' },
  permissions: [...PERMISSIONS],
  localUsers: [{ id: 'owner', name: 'Owner', role: 'Owner', active: true, permissions: [] }],
  sensitiveActionUsesGoogle: false,
  canMarkOldInvoiceUnpaid: false,
  ...more,
})

export const sampleBoot = (more: Partial<BootState> = {}): BootState => ({
  exists: true,
  currentExists: true,
  currentStructurallyValid: true,
  recoveryRequired: false,
  error: '',
  candidateCount: 0,
  sessionOpen: false,
  businesses: [...businesses],
  activeBusinessId: 'legacy',
  releaseEnvironment: 'live',
  googleWelcome: false,
  cloudSync: false,
  authMode: 'local',
  personalGoogleLocal: false,
  offlineConfigured: false,
  metadataError: '',
  metadataStatus: 'valid',
  loginUsers: [{ id: 'owner', name: 'Owner' }],
  workspace,
  version: '1.0.0',
  localQA: false,
  qaEnvironment: null,
  recoveryAvailable: true,
  locale: 'en',
  ...more,
})
