import assert from 'node:assert/strict'
import { test } from 'node:test'
import { nothing } from '../../shared/markup.ts'
import type { Permission, Role } from '../../shared/rights.ts'
import type { PublicState } from '../../shared/state.ts'
import type { View } from '../context.ts'
import { sampleState } from '../sample.fake.ts'
import { allowedView, mainViews, utilityViews } from './navigation.ts'
import { pages } from './pages.ts'
import { createShell } from './renderer.ts'

// The rules hold for pages that are yet to come too.
for (const page of Object.values(pages)) Object.assign(page, { draw: () => nothing })

interface User {
  role?: Role
  permissions?: Permission[]
  archived?: boolean
  mode?: 'simple' | 'full'
}

function logIn({ role = 'Owner', permissions, archived = false, mode = 'simple' }: User) {
  const shell = createShell()
  const state: PublicState = sampleState()
  state.currentUser.role = role
  state.data.preferences.uiMode = mode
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
    [{ archived: true }, 'reports', 'clients'],
    [{ archived: true }, 'about', 'about'],
    [{ archived: true, permissions: [] }, 'clients', 'help'],
  ]
  for (const [user, view, shown, settingTab = 'company'] of cases) {
    const shell = logIn(user)
    Object.assign(shell.page, { view, settingTab })
    assert.equal(allowedView(shell), shown, JSON.stringify([user, view]))
  }
})
