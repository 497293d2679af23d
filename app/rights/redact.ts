import { can, isOwnerOrAdmin, permissions } from '../records/users/users.ts'
import { billing } from '../shared/original-figures.ts'
import type { Email, PeriodLock, Preferences, SourceDocument, User } from '../shared/records.ts'
import type { Permission } from '../shared/rights.ts'
import type { FullState, MoneyEvent, ProjectedRecords, PublicState, VisibleDocument } from '../shared/state.ts'
import { hideMembers, omit } from './hide-members.ts'
import { redactDerived } from './redact-summaries.ts'
import { hideAround, publicDelivery } from './visible-around.ts'
import { hideParts, mayReadEntry } from './visible-parts.ts'

type May = (right: Permission) => boolean

/** So many entries of the activity log come with the state. All of them would be more than all other records together. */
const RECENT = 100

/** The originals that a user may see, without their bytes. */
export type ListSources = (records: ProjectedRecords, user: User) => Partial<SourceDocument>[]

/**
 * Turns the state of the open business into what this user may see of it. Whatever is left can be read by the person in
 * front of the page, however little the page shows.
 *
 * It changes `state` and `state.data` themselves and nothing that lies deeper: these two are all that has to be a copy.
 */
export function redact(
  state: FullState,
  user: User,
  listSources: ListSources,
): Omit<PublicState, 'sensitiveActionUsesGoogle' | 'canMarkOldInvoiceUnpaid'> {
  const may: May = right => can(user, right)
  const { data } = state

  // First what is worked out of parts that are gone afterwards.
  data.sourceDocuments = listSources(data, user) as SourceDocument[]
  const localUsers = may('users.manage') ? data.access.users.map(withoutKeys) : []

  hideParts(data, may)
  hideFigures(data, may)
  data.preferences = visiblePreferences(data.preferences, may)
  if (data.email) data.email = visibleEmail(data.email, may)
  data.activity = data.activity
    .filter(entry => (isOwnerOrAdmin(user) || entry['visibility'] !== 'admins') && mayReadEntry(entry, may))
    .slice(0, RECENT)
  data.notebook = data.notebook.filter(entry => may('notes.admin') || entry['authorId'] === user.id || entry['shared'])
  if (!may('workers.view') || !may('clients.view')) {
    Object.assign(data, hideMembers(data, { workers: !may('workers.view'), clients: !may('clients.view') }))
  }
  redactDerived(data, user)

  hideAround(state, { user, may })
  return Object.assign(state, {
    currentUser: { id: user.id, name: user.name, role: user.role },
    permissions: permissions(user),
    localUsers,
  })
}

const withoutKeys = ({ id, name, role, active, permissions }: User): Omit<User, 'slot'> => ({ id, name, role, active, permissions })

/** Without the payment options in front of them, these would save invoices that don't say where to pay. */
const CHOOSE_PAYMENT = ['invoices.create', 'invoices.edit', 'settings.manage'] as const

function hideFigures(data: ProjectedRecords, may: May) {
  if (!may('reports.view')) {
    const paymentMethods = CHOOSE_PAYMENT.some(may) ? (data.company.paymentMethods ?? []) : []
    data.company = { ...omit(data.company, 'bankDetails'), bank: '', paymentMethods }
    data.clients = data.clients.map(client => omit(client, 'summary'))
    data.jobs = data.jobs.map(job => omit(job, 'summary', 'workSummary'))
  }
  if (!may('tax.view')) data.periodLocks = closedDays(data.periodLocks, may)
  if (data.actionCentre && !may('tax.view')) data.actionCentre = omit(data.actionCentre, 'taxEstimate')
  if (!may('workers.view')) {
    data.documents = data.documents.map(document => withoutCorrections(document, may('reports.view')))
    data.jobs = data.jobs.map(job => omit(job, 'workSummary'))
  }
}

const DATED = ['expenses.manage', 'invoices.edit', 'payments.record', 'workers.manage'] as const

/** Who changes what is dated must know which days are closed, or they learn it after typing. Why they are is a matter of tax. */
const closedDays = (periods: readonly PeriodLock[], may: May): PeriodLock[] =>
  DATED.some(may) ? periods.map(({ id, from, to }) => ({ id, from, to, reason: '', at: '' })) : []

/** Versions and corrections tell who worked on what. Reports need the money in them, and nothing else. */
function withoutCorrections(document: VisibleDocument, showMoney: boolean): VisibleDocument {
  return { ...omit(document, 'revisions', 'financialAdjustments'), ...(showMoney && { financialEvents: billing(document).map(money) }) }
}

const money = ({ date, net, vat, total }: MoneyEvent): MoneyEvent => ({ date, net, vat, total })

function visiblePreferences(preferences: Preferences, may: May): Preferences {
  const { features } = preferences
  const shown = may('tax.view') ? preferences : omit(preferences, 'taxPreview')
  return {
    ...(may('settings.manage') ? shown : omit(shown, 'updateUrl', 'backupLocation')),
    ...(features && !may('workers.view') && { features: { ...features, workers: false } }),
  }
}

const visibleEmail = (email: Email, may: May): Email => ({
  ...(may('settings.manage') ? email : omit(email, 'suppression', 'reminders', 'templates')),
  messages: email.messages.map(message => ({ ...message, delivery: publicDelivery(message.delivery) })),
})
