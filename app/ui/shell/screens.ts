import * as appearance from '../appearance/appearance.ts'
import * as bank from '../bank/bank.ts'
import * as calculators from '../calculators/calculators.ts'
import * as clientActions from '../clients/actions.ts'
import * as clientImport from '../clients/import.ts'
import * as clients from '../clients/list.ts'
import * as cloudCleanup from '../cloud/cleanup.ts'
import * as cloudStorage from '../cloud/storage.ts'
import * as cloudSync from '../cloud/sync.ts'
import * as team from '../cloud/team.ts'
import * as workspaceStorage from '../cloud/workspace-storage.ts'
import * as archived from '../company/archived.ts'
import * as business from '../company/business.ts'
import type { ScreenModule } from '../context.ts'
import * as documentActions from '../documents/actions.ts'
import * as batch from '../documents/batch.ts'
import * as corrections from '../documents/corrections.ts'
import * as editor from '../documents/editor/actions.ts'
import * as documents from '../documents/list.ts'
import * as trash from '../trash/trash.ts'
import * as evidence from '../evidence/evidence.ts'
import * as mini from '../mini/mini.ts'
import * as googleStart from '../google/start.ts'
import * as about from '../help/about.ts'
import * as help from '../help/help.ts'
import * as oldInvoices from '../old-invoices/old-invoices.ts'
import * as paymentControl from '../payments/control.ts'
import * as privacy from '../privacy/privacy.ts'
import * as reports from '../reports/reports.ts'
import { costs, emailSetup } from '../scripts/email-setup-costs.ts'
import { email, legal, updates } from '../scripts/email-updates-legal.ts'
import {
  comparison,
  counterSettings,
  counters,
  documentStyle,
  modes,
  settingsExtras,
  setupTransfer,
} from '../scripts/modes-counters-documents.ts'
import { history, travel } from '../scripts/travel-history.ts'
import { background, notebook, users } from '../scripts/users-notebook-background.ts'
import { clientCard, deadlines, expenses, home, howTo, jobs, periods, quotes, recurring, search } from '../scripts/workflow.ts'
import * as settings from '../settings/actions.ts'
import * as rates from '../staff/rates.ts'
import * as workerReview from '../staff/review.ts'
import * as workers from '../staff/workers.ts'
import * as accountant from '../tax/accountant.ts'
import * as taxPlanning from '../tax/planning.ts'
import * as soleTrader from '../tax/sole-trader.ts'
import { turning } from './lists.ts'
import * as events from './events.ts'
import * as login from './login/login.ts'
import * as connection from './connection.ts'
import * as navigation from './navigation-actions.ts'
import type { Screen } from './registry.ts'
import type { Shell } from './shell.ts'

/** The shell's own screens, and those that work with its state. */
const OWN: readonly ScreenModule<Shell>[] = [
  events,
  login,
  navigation,
  connection,
  settings,
  mini,
  documents,
  documentActions,
  editor,
  clients,
  clientActions,
]

/** All others, in the order in which they are asked: the lines that several of them have for one place stand in it. */
const OTHERS: readonly ScreenModule[] = [
  oldInvoices,
  evidence,
  business,
  privacy,
  archived,
  emailSetup,
  costs,
  workerReview,
  workers,
  rates,
  trash,
  corrections,
  batch,
  paymentControl,
  travel,
  history,
  appearance,
  clientImport,
  modes,
  counters,
  counterSettings,
  documentStyle,
  settingsExtras,
  setupTransfer,
  comparison,
  email,
  updates,
  legal,
  users,
  notebook,
  background,
  bank,
  home,
  search,
  jobs,
  clientCard,
  quotes,
  expenses,
  periods,
  deadlines,
  recurring,
  howTo,
  reports,
  taxPlanning,
  accountant,
  soleTrader,
  cloudStorage,
  cloudCleanup,
  workspaceStorage,
  team,
  help,
  about,
  calculators,
  googleStart,
  cloudSync,
]

export function allScreens(shell: Shell): readonly Screen[] {
  const lists = [...OTHERS, ...OWN].flatMap(module => Object.keys(module.lists ?? {}))
  return [
    ...OTHERS.map(module => ({ module, context: shell.ux })),
    ...[...OWN, { actions: turning(lists) }].map(module => ({ module, context: () => shell }) as unknown as Screen),
  ]
}
