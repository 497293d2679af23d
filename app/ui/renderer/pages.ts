import type { Markup } from '../../shared/markup.ts'
import type { Permission } from '../../shared/rights.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { UxContext, View } from '../context.ts'
import { accounts, background } from '../records/stage4-ui.ts'
import { features, simpleHome } from '../shell/stage6-ui.ts'
import { appearance } from '../shell/stage7-ui.ts'
import { about } from './about.ts'
import { clients } from './clients/page.ts'
import { services } from './clients/services.ts'
import { documents } from './documents/page.ts'
import { settings } from './settings/page.ts'
import type { Shell } from './shell.ts'

interface Page {
  label: Text
  /** In the lower list of the sidebar, where there is less room. */
  short?: Text
  right?: Permission
  /** Draws the page. One without this isn't there yet, and nothing leads to it. */
  draw?: (ux: UxContext, shell: Shell) => Markup
}

/** What a screen says of other pages, or offers of them, it says once they are there. */
const exists = (view: View) => pages[view].draw !== undefined

function home(ux: UxContext) {
  const { allowed, head, T } = ux
  if (allowed('reports.view')) return simpleHome(ux, exists)
  return head(T('Welcome'), exists('notebook') && T('Use your notebook and assigned business records.'))
}

/** All pages of the workspace. */
export const pages: Readonly<Record<View, Page>> = {
  dashboard: { label: 'Home', draw: home },
  documents: { label: 'Invoices & quotes', right: 'invoices.view', draw: (_ux, shell) => documents(shell) },
  clients: { label: 'Clients', right: 'clients.view', draw: (_ux, shell) => clients(shell) },
  workers: { label: 'Workers', right: 'workers.view' },
  unpaid: { label: 'Unpaid', right: 'invoices.view' },
  expenses: { label: 'Expenses', right: 'expenses.view' },
  bank: { label: 'Bank', right: 'bank.import' },
  jobs: { label: 'Jobs', right: 'jobs.view' },
  quotes: { label: 'Quotes', right: 'invoices.view' },
  recurring: { label: 'Repeat invoices', right: 'invoices.edit' },
  reports: { label: 'Charts & reports', right: 'reports.view' },
  services: { label: 'Saved services', right: 'settings.manage', draw: (_ux, shell) => services(shell) },
  accountant: { label: 'For accountant', right: 'accountant.export' },
  taxTools: { label: 'Tax planning', right: 'tax.view' },
  calculators: { label: 'Calculators' },
  sole: { label: 'Sole trader', right: 'tax.view' },
  email: { label: 'Email centre', right: 'invoices.view' },
  notebook: { label: 'Notebook', right: 'notes.manage' },
  travel: { label: 'Work on USB', right: 'backup.manage' },
  history: { label: 'Activity history', right: 'audit.view' },
  settings: {
    label: 'Settings',
    right: 'settings.manage',
    draw: (_ux, shell) => settings(shell, { sendsEmail: exists('email') }),
  },
  storage: { label: 'Storage', right: 'settings.manage' },
  access: { label: 'Access', right: 'settings.manage' },
  features: { label: 'Features', right: 'settings.manage', draw: (ux, { page }) => features(ux, exists, page.workspaceReturnView) },
  appearance: { label: 'Appearance', short: 'Style', right: 'settings.manage', draw: appearance },
  users: { label: 'Local accounts', short: 'Users', right: 'users.manage', draw: accounts },
  background: {
    label: 'Background & lock',
    short: 'Background',
    right: 'settings.manage',
    draw: ux => background(ux, exists),
  },
  privacy: { label: 'Privacy & deletion', short: 'Privacy' },
  help: { label: 'Help' },
  about: { label: 'About ZRN Pane', draw: about },
  'google-account': { label: 'Google sign-in' },
}
