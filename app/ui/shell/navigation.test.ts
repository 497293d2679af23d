import assert from 'node:assert/strict'
import { test } from 'node:test'
import { nothing } from '../../shared/markup.ts'
import type { Permission, Role } from '../../shared/rights.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Pages, View } from '../context.ts'
import { sampleState } from '../sample.fake.ts'
import { allowedView, mainViews, utilityViews } from './navigation.ts'
import { createRegistry } from './registry.ts'
import { createShell } from './renderer.ts'

const RIGHTS: { readonly [V in View]: Permission | undefined } = {
  dashboard: undefined,
  documents: 'invoices.view',
  clients: 'clients.view',
  workers: 'workers.view',
  unpaid: 'invoices.view',
  expenses: 'expenses.view',
  bank: 'bank.import',
  jobs: 'jobs.view',
  quotes: 'invoices.view',
  recurring: 'invoices.edit',
  reports: 'reports.view',
  services: 'settings.manage',
  accountant: 'accountant.export',
  taxTools: 'tax.view',
  calculators: undefined,
  sole: 'tax.view',
  email: 'invoices.view',
  notebook: 'notes.manage',
  travel: 'backup.manage',
  history: 'audit.view',
  settings: 'settings.manage',
  storage: 'settings.manage',
  access: 'settings.manage',
  features: 'settings.manage',
  appearance: 'settings.manage',
  users: 'users.manage',
  background: 'settings.manage',
  privacy: undefined,
  help: undefined,
  about: undefined,
  'google-account': undefined,
}
const pages: Pages = Object.fromEntries(
  Object.entries(RIGHTS).map(([view, right]) => [view, { label: 'Home', draw: () => nothing, ...(right && { right }) }]),
)

interface User {
  role?: Role
  permissions?: Permission[]
  archived?: boolean
  cloudLinked?: boolean
  mode?: 'simple' | 'full'
}

function logIn({ role = 'Owner', permissions, archived = false, cloudLinked = false, mode = 'simple' }: User) {
  const shell = createShell()
  Object.assign(shell, { registry: createRegistry([{ module: { pages }, context: shell.ux }]) })
  const state: PublicState = sampleState()
  state.currentUser.role = role
  state.data.preferences.uiMode = mode
  state.workspace.storage.cloudLinked = cloudLinked
  shell.page.state = {
    ...state,
    permissions: permissions ?? state.permissions,
    businessLifecycle: { ...state.businessLifecycle, archived },
  }
  return shell
}

test('the navigation leads where this user may go', () => {
  const cases: [User, main: View[], utilities: View[]][] = [
    [
      { mode: 'simple' },
      ['dashboard', 'documents', 'clients', 'workers', 'unpaid', 'expenses', 'reports', 'travel', 'history'],
      ['settings', 'storage', 'access', 'features', 'appearance', 'users', 'background', 'privacy', 'help'],
    ],
    [
      { role: 'Staff', permissions: ['clients.view', 'notes.manage'], mode: 'full' },
      ['dashboard', 'clients', 'calculators', 'notebook'],
      ['privacy', 'help'],
    ],
    [{ role: 'Custom', permissions: ['workers.manage'] }, ['dashboard', 'workers'], ['privacy', 'help']],
    [{ role: 'Admin', permissions: ['audit.view'] }, ['dashboard', 'history'], ['privacy', 'help']],
    [{ archived: true }, ['clients', 'documents'], ['storage', 'access', 'privacy', 'help']],
    [
      { cloudLinked: true, permissions: ['settings.manage', 'users.manage'] },
      ['dashboard'],
      ['settings', 'storage', 'access', 'features', 'appearance', 'background', 'privacy', 'help'],
    ],
  ]
  for (const [user, main, utilities] of cases) {
    const shell = logIn(user)
    assert.deepEqual([mainViews(shell), utilityViews(shell)], [main, utilities], JSON.stringify(user))
  }
})

test('a page that is out of reach gives way to one that isn’t', () => {
  const cases: [User, asked: View, shown: View, tab?: string][] = [
    [{}, 'settings', 'settings'],
    [{}, 'settings', 'storage', 'storage'],
    [{ role: 'Admin', permissions: ['clients.view'] }, 'settings', 'dashboard', 'storage'],
    [{ role: 'Manager', permissions: ['settings.manage'] }, 'storage', 'dashboard'],
    [{ permissions: ['clients.view'] }, 'settings', 'dashboard'],
    [{ mode: 'simple' }, 'jobs', 'dashboard'],
    [{ mode: 'simple' }, 'email', 'email'],
    [{ mode: 'simple' }, 'notebook', 'notebook'],
    [{ cloudLinked: true }, 'users', 'access'],
    [{ archived: true }, 'reports', 'clients'],
    [{ archived: true }, 'about', 'about'],
    [{ archived: true }, 'accountant', 'accountant'],
    [{ archived: true, permissions: [] }, 'clients', 'help'],
  ]
  for (const [user, view, shown, settingTab = 'company'] of cases) {
    const shell = logIn(user)
    Object.assign(shell.page, { view, settingTab })
    assert.equal(allowedView(shell), shown, JSON.stringify([user, view]))
  }
})
