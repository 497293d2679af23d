import assert from 'node:assert/strict'
import { describe, test } from 'node:test'
import { can } from '../records/users/users.ts'
import type { User } from '../shared/records.ts'
import { PERMISSIONS, type Permission, type Role } from '../shared/rights.ts'
import type { FullState, ProjectedRecords } from '../shared/state.ts'
import { redact } from './redact.ts'
import { allowed } from './source-access.ts'

const CHOOSE_PAYMENT = 'reports.view or invoices.create or invoices.edit or settings.manage'
type Need = Permission | 'Owner or Admin' | typeof CHOOSE_PAYMENT | 'nobody'

let marks: string[] = []
/** A private value that says who may read it: whoever has all that is named, and everybody when nothing is. */
const secret = (...needs: Need[]) => {
  const mark = `⟦${marks.length}: ${needs.join(', ')}⟧`
  marks.push(mark)
  return mark
}

/** A business in which every value is a secret that names its readers. */
function sample(): FullState {
  marks = []
  const aboutWorkers = (...needs: Need[]) => ({
    workerIds: [secret(...needs, 'workers.view')],
    staffWork: [{ workerId: secret(...needs, 'workers.view') }],
    workLocation: secret(...needs, 'workers.view'),
    attributionAdjustments: [{ before: { [secret(...needs, 'workers.view')]: 100 } }],
  })
  const client = (...needs: Need[]) => ({
    name: secret(...needs),
    postcode: secret(...needs),
    notes: secret(...needs, 'clients.view'),
    hourlyRate: secret(...needs, 'clients.view'),
  })
  const document = (...needs: Need[]) => ({ number: secret(...needs), client: client(...needs), ...aboutWorkers(...needs) })
  const entry = (entityType: string, ...needs: Need[]) => ({
    entityType,
    action: secret('audit.view', ...needs),
    after: { client: client('audit.view', ...needs), ...aboutWorkers('audit.view', ...needs) },
  })
  const list = (...needs: Need[]) => [{ id: secret(...needs) }]

  const data: Record<keyof ProjectedRecords, unknown> = {
    version: 1,
    company: {
      name: secret(),
      bank: secret('reports.view'),
      bankDetails: secret('reports.view'),
      paymentMethods: list(CHOOSE_PAYMENT),
    },
    clients: [
      {
        notes: secret('clients.view'),
        summary: {
          revenue: secret('clients.view', 'reports.view'),
          documents: secret('clients.view', 'reports.view', 'invoices.view'),
          jobs: secret('clients.view', 'reports.view', 'jobs.view'),
          expenseVat: secret('clients.view', 'reports.view', 'expenses.view'),
          workerPaid: secret('clients.view', 'reports.view', 'workers.view'),
          somethingNew: secret('nobody'),
        },
      },
    ],
    services: list(),
    documents: [
      {
        ...document('invoices.view'),
        issuedSnapshot: document('invoices.view'),
        revisions: [{ reason: secret('invoices.view', 'workers.view'), document: document('invoices.view', 'workers.view') }],
        financialAdjustments: [{ reason: secret('invoices.view', 'workers.view') }],
      },
    ],
    recurring: [{ template: document('invoices.view', 'reports.view') }],
    expenses: list('expenses.view'),
    activity: [
      entry('client', 'clients.view'),
      entry('document', 'invoices.view'),
      entry('payment-adjustment', 'invoices.view'),
      ...['old-invoice', 'old-invoice-import', 'old-invoice-import-undo'].map(type => entry(type, 'invoices.view', 'clients.view')),
      entry('bank', 'bank.import'),
      entry('source-document', 'expenses.view', 'bank.import'),
      entry('expense', 'expenses.view'),
      entry('tax', 'tax.view'),
      entry('export'),
      { ...entry('user', 'Owner or Admin'), visibility: 'admins' },
      ...['worker', 'worker-hours', 'worker-payment', 'holiday', 'canonical-work'].map(type => entry(type, 'workers.view')),
    ],
    mode: 'easy',
    language: 'en',
    lockMinutes: 15,
    smtp: { host: secret('settings.manage'), user: secret('settings.manage') },
    schemaRevision: 9,
    creditDrafts: list('invoices.view'),
    refundDrafts: list('invoices.view'),
    ratePlans: list('settings.manage'),
    workers: list('workers.view'),
    timesheets: list('workers.view'),
    workerPayments: list('workers.view'),
    leave: list('workers.view'),
    jobs: [
      {
        title: secret('jobs.view'),
        ...aboutWorkers('jobs.view'),
        workSummary: secret('jobs.view', 'workers.view', 'reports.view'),
        summary: {
          labourCost: secret('jobs.view', 'reports.view'),
          payments: secret('jobs.view', 'reports.view', 'invoices.view'),
          costs: secret('jobs.view', 'reports.view', 'expenses.view'),
          work: secret('jobs.view', 'reports.view', 'workers.view'),
          somethingNew: secret('nobody'),
        },
      },
    ],
    preferences: {
      theme: secret(),
      updateUrl: secret('settings.manage'),
      backupLocation: secret('settings.manage'),
      taxPreview: secret('tax.view'),
    },
    tax: { region: secret('tax.view') },
    installationId: secret(),
    sole: { utr: secret('tax.view') },
    workEntries: list('workers.view'),
    auditVersion: 1,
    workflowVersion: 1,
    periodLocks: [{ from: '2026-07-01', reason: secret('tax.view') }],
    occurrences: list('invoices.view', 'reports.view'),
    taxReminders: list('tax.view'),
    bankAccounts: list('bank.import'),
    bankSessions: list('bank.import'),
    bankTransactions: list('bank.import'),
    bankActions: list('bank.import'),
    bankRules: list('bank.import'),
    bankIncome: list('bank.import'),
    bankCredits: list('bank.import'),
    bankClassifications: list('bank.import'),
    bankVersion: 1,
    bankPermissions: {},
    access: { users: [{ id: 'x', name: secret('users.manage'), slot: { wrapped: secret('nobody') } }] },
    notebook: [
      { authorId: 'me', text: secret() },
      { authorId: 'x', shared: true, text: secret() },
      { authorId: 'x', text: secret('notes.admin') },
    ],
    email: {
      messages: [{ subject: secret('invoices.view'), delivery: { sender: secret('invoices.view'), binding: secret('nobody') } }],
      suppression: list('invoices.view', 'settings.manage'),
      reminders: secret('invoices.view', 'settings.manage'),
      templates: secret('invoices.view', 'settings.manage'),
    },
    businessLifecycle: undefined,
    historicalReceivables: list('invoices.view', 'clients.view'),
    sourceDocuments: [
      { kind: 'receipt', name: secret('expenses.view') },
      { kind: 'statement', name: secret('bank.import') },
    ],
    clientImportBatches: list('nobody'),
    cloud114: undefined,
    travelContext: secret('nobody'),
    travelState: secret('nobody'),
    actionCentre: {
      taxEstimate: secret('reports.view', 'tax.view'),
      groups: {
        overdue: list('reports.view', 'invoices.view'),
        quotes: list('reports.view', 'invoices.view'),
        recurring: list('reports.view', 'invoices.view'),
        receipts: list('reports.view', 'expenses.view'),
        uninvoiced: list('reports.view', 'jobs.view'),
        review: list('reports.view', 'workers.view'),
        deadlines: list('reports.view', 'tax.view'),
        somethingNew: list('nobody'),
      },
    },
  }
  return {
    data: { ...data, somethingNew: secret('nobody') },
    emailDelivery: { sender: secret('invoices.view', 'invoices.edit'), host: secret('nobody') },
    cloudAccount: { account: { id: secret(), email: secret('Owner or Admin') }, companies: list('Owner or Admin') },
    somethingNew: secret('nobody'),
    travel: { code: secret(), lastDestination: secret('Owner or Admin') },
    storageSafety: { limits: secret(), error: secret('backup.manage') },
    recoveryPending: true,
    recoveryAvailable: true,
    business: { label: secret(), storageLocations: list('settings.manage') },
    businesses: [{ label: secret(), storageLocations: list('settings.manage') }],
    overview: { clients: secret('reports.view') },
    soleReports: {
      2025: { totalTax: secret('tax.view') },
      2026: { expenseRows: list('tax.view', 'expenses.view'), invoiceRows: list('tax.view', 'invoices.view') },
    },
  } as unknown as FullState
}

const user = (role: Role, permissions: Permission[] = []): User => ({ id: 'me', name: 'Me', role, active: true, permissions })
const view = (who: User, state = sample()) =>
  redact(state, who, (records, who) => records.sourceDocuments!.filter(({ kind }) => allowed(who, kind)))

describe('what reaches the page', () => {
  // Each role; and, so that no right hides behind another, somebody with only that right and somebody with all but that one.
  const everybody: [string, User][] = [
    ...(['Owner', 'Admin', 'Manager', 'Staff', 'Accountant'] as const).map((role): [string, User] => [role, user(role)]),
    ...PERMISSIONS.map((right): [string, User] => [`only ${right}`, user('Custom', [right])]),
    ...PERMISSIONS.map((right): [string, User] => [
      `all but ${right}`,
      user(
        'Custom',
        PERMISSIONS.filter(other => other !== right && !(right === 'workers.view' && other === 'workers.manage')),
      ),
    ]),
  ]
  for (const [name, who] of everybody) {
    test(`${name}: every private value that the rights cover, and no other`, () => {
      const page = JSON.stringify(view(who))
      const has = (need: string) =>
        need === 'Owner or Admin'
          ? who.role === 'Owner' || who.role === 'Admin'
          : need.split(' or ').some(right => can(who, right as Permission))
      const readable = (mark: string) =>
        mark
          .slice(mark.indexOf(':') + 2, -1)
          .split(', ')
          .every(need => !need || has(need))
      const leaked = marks.filter(mark => page.includes(mark) && !readable(mark))
      const missing = marks.filter(mark => readable(mark) && !page.includes(mark))
      assert.deepEqual({ leaked, missing }, { leaked: [], missing: [] })
    })
  }

  test('nothing below the state and its records is changed: the caller keeps what it copied from', () => {
    const state = sample()
    const before = structuredClone(state)
    view(user('Custom', ['audit.view', 'invoices.view', 'reports.view']), { ...state, data: { ...state.data } })
    assert.deepEqual(state, before)
  })

  test('Staff gets harmless defaults where a page expects settings', () => {
    const { data, overview, permissions, currentUser, localUsers, recoveryPending, recoveryAvailable } = view(user('Staff'))
    assert.deepEqual(data.smtp, { host: '', user: '', from: '', password: '', port: 465, secure: true, hasPassword: false })
    assert.deepEqual(data.tax, { country: 'GB', region: 'England', businessType: 'limited', vatBasis: 'standard' })
    assert.deepEqual([data.documents, data.activity, data.sole, data.actionCentre, data.email, overview], [[], [], {}, null, undefined, {}])
    assert.deepEqual(permissions, ['clients.view', 'jobs.view', 'notes.manage'])
    assert.deepEqual([currentUser, localUsers], [{ id: 'me', name: 'Me', role: 'Staff' }, []])
    assert.deepEqual([recoveryPending, recoveryAvailable], [false, false])
    assert.equal(view(user('Custom', ['backup.manage'])).recoveryPending, false, 'only Owner and Admin may save the key')
  })

  test('whoever records expenses knows which days are closed, before typing one of them', () => {
    const days = (role: Role) => view(user(role)).data.periodLocks.map(({ from }) => from)
    assert.deepEqual([days('Manager'), days('Staff')], [['2026-07-01'], []])
  })

  test('reports keep the money of corrections when the corrections are hidden', () => {
    const money = (date: string, net: number) => ({ date, net, vat: 0, total: net })
    const state = sample()
    state.data.documents = [
      {
        ...money('2026-03-01', 80),
        issuedSnapshot: money('2026-01-01', 100),
        financialAdjustments: [{ ...money('2026-03-01', -20), reason: 'x' }],
      },
      { ...money('2026-03-01', 80), revisions: [{ document: money('2026-02-01', 90) }] },
      money('2026-04-01', 70),
    ] as never
    const events = (...rights: Permission[]) =>
      view(user('Custom', rights), { ...state, data: { ...state.data } }).data.documents.map(document => document.financialEvents)
    assert.deepEqual(events('invoices.view', 'reports.view'), [
      [money('2026-01-01', 100), money('2026-03-01', -20)],
      [money('2026-02-01', 90)],
      [money('2026-04-01', 70)],
    ])
    assert.deepEqual(events('invoices.view'), [undefined, undefined, undefined])
    assert.deepEqual(events('invoices.view', 'reports.view', 'workers.view'), [undefined, undefined, undefined])
  })

  test('a state without e-mail, USB trip and home page is cut down as well', () => {
    const state = sample()
    const { email: _, actionCentre: __, ...data } = state.data
    const { travel: ___, ...rest } = state
    assert.ok(view(user('Manager'), { ...rest, data } as FullState))
  })
})
