import { isOwnerOrAdmin } from '../records/users/users.ts'
import type { VisibleAccount } from '../shared/cloud.ts'
import type { EmailDelivery, User } from '../shared/records.ts'
import type { Permission } from '../shared/rights.ts'
import type { FullState } from '../shared/state.ts'
import type { SoleReports } from '../shared/tax-figures.ts'
import { omit, pick } from './hide-members.ts'
import { choices } from './profile-boot-view.ts'

/** What comes with the records. */
type Around = Omit<FullState, 'data'>

interface Who {
  may(right: Permission): boolean
  user: User
}

type Shown<M extends keyof Around> = 'everybody' | ((value: Around[M], who: Who) => Around[M] | undefined)

/** What each user may see of it. A new member doesn't compile without a line here, and what has no line never leaves the main side. */
const SHOWN: { readonly [M in keyof Required<Around>]: Shown<M> } = {
  legal: 'everybody',
  appVersion: 'everybody',
  travel: (travel, { user }) => (travel && !isOwnerOrAdmin(user) ? omit(travel, 'lastDestination') : travel),
  workspace: 'everybody',
  storageSafety: (safety, { may }) => (may('backup.manage') ? safety : { limits: safety.limits }),
  soleReports: (reports, { may }) => (may('tax.view') ? visibleReports(reports, may) : null),
  // Where businesses lie, and what else is remembered of them, is for those who look after the settings.
  business: (business, { may }) => (may('settings.manage') ? business : (choices([business])[0] ?? business)),
  businesses: (businesses, { may }) => (may('settings.manage') ? businesses : choices(businesses)),
  overview: (overview, { may }) => (may('reports.view') ? overview : {}),
  googleWelcome: 'everybody',
  emailSession: 'everybody',
  emailDelivery: (delivery, { may }) => (may('invoices.view') && may('invoices.edit') ? publicDelivery(delivery) : undefined),
  gmailConnected: 'everybody',
  cloudSync: 'everybody',
  authMode: 'everybody',
  cloudAccount: (status, { user }) => (isOwnerOrAdmin(user) ? status : accountOf(status)),
  releaseEnvironment: 'everybody',
  cloudStatus: 'everybody',
  teamStatus: 'everybody',
  statementImport: 'everybody',
  offlineConfigured: 'everybody',
  businessLifecycle: 'everybody',
  // Nobody else may save the key.
  recoveryPending: (isPending, { may, user }) => isPending && may('backup.manage') && isOwnerOrAdmin(user),
  recoveryAvailable: (isAvailable, { may }) => isAvailable && may('backup.manage'),
  serial: 'everybody',
}

export function hideAround(state: FullState, who: Who): void {
  const members = state as unknown as Record<string, unknown>
  for (const name of Object.keys(members)) {
    if (name === 'data') continue
    const shown = Object.hasOwn(SHOWN, name) ? (SHOWN[name as keyof Around] as Shown<never>) : () => undefined
    const value = shown === 'everybody' ? members[name] : shown(members[name] as never, who)
    if (value === undefined) delete members[name]
    else members[name] = value
  }
}

/** A message's server, user and binding are nobody's business but the sender's. */
export const publicDelivery = <T extends Pick<EmailDelivery, 'provider' | 'sender'>>(delivery: T | null | undefined): T | null =>
  delivery ? pick(delivery, DELIVERY) : null
const DELIVERY: ReadonlySet<string> = new Set(['provider', 'sender'])

const accountOf = (status: VisibleAccount | null): VisibleAccount | null =>
  status && { account: status.account && { id: status.account.id }, teamAccess: status.teamAccess }

/** The totals of a sole trader's years are there for everybody who sees tax; the rows behind them take a right of their own. */
function visibleReports(reports: FullState['soleReports'], may: Who['may']): FullState['soleReports'] {
  if (!reports || (may('expenses.view') && may('invoices.view'))) return reports
  const visible = <Report extends SoleReports[number]>(report: Report): Report => ({
    ...report,
    ...(!may('expenses.view') && { expenseRows: [] }),
    ...(!may('invoices.view') && { invoiceRows: [] }),
  })
  return Object.fromEntries(Object.entries(reports).map(([year, report]) => [year, visible(report)]))
}
