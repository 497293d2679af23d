// What needs doing today, and how the month stands.
import { type Amount, B, card, dot, M, pill, statCards, sums, type Tone, type Way, ways } from '../../shared/builders.ts'
import { now, today } from '../../shared/business-date.ts'
import { awaitedGmail, droppedMessages, waits } from '../../shared/email.ts'
import { balance } from '../../shared/invoice-status.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import { mode } from '../../shared/presentation.ts'
import type { DashboardOverview } from '../../shared/state.ts'
import type { ActionGroups } from '../../shared/summaries.ts'
import type { Text } from '../../shared/texts/index.ts'
import { mayBegin } from '../common/may-begin.ts'
import { nextTax } from '../common/next-tax.ts'
import { taxBill } from '../common/tax-bill.ts'
import { onlyHere } from '../common/only-here.ts'
import type { Actions, Pages, UxContext, View } from '../context.ts'
import { less } from './pieces.ts'

interface Group {
  label: Text
  tone: Tone
  /** Where it leads, and what the list there is narrowed to. */
  to: `${View}|${string}` | 'deadlines'
  /** The list there goes back further. */
  since?: Text
  /** Of the records behind it: what they are called, and what they come to, or the nearest date. */
  tell(ux: UxContext, ids: ReadonlySet<string>): { names: readonly string[]; figure?: string }
}

const amount = (pence: number) => ({ ...(pence > 0 && { figure: M(pence) }) })

/** In the order of what it costs to wait. */
const GROUPS: { readonly [G in keyof ActionGroups]: Group } = {
  overdue: {
    label: 'Overdue invoices',
    tone: 'red',
    to: 'documents|overdue',
    tell({ D }, ids) {
      const found = D().documents.filter(({ id }) => ids.has(id))
      return { names: found.map(({ client }) => client.name), ...amount(sum(found, document => balance(document))) }
    },
  },
  deadlines: {
    label: 'Deadlines',
    tone: 'amber',
    to: 'deadlines',
    tell({ D }, ids) {
      const found = D()
        .taxReminders.filter(({ id }) => ids.has(id))
        .toSorted((a, b) => (a.due < b.due ? -1 : 1))
      return { names: found.map(({ title }) => title), ...(found[0] && { figure: found[0].due }) }
    },
  },
  uninvoiced: {
    label: 'Completed jobs to invoice',
    tone: 'amber',
    to: 'jobs|uninvoiced',
    tell({ D }, ids) {
      const found = D().jobs.filter(({ id }) => ids.has(id))
      return { names: found.map(({ title }) => title), ...amount(sum(found, ({ summary }) => summary?.quoted ?? 0)) }
    },
  },
  quotes: {
    label: 'Quotes to follow up',
    tone: 'amber',
    to: 'quotes|all',
    tell({ D }, ids) {
      const found = D().documents.filter(({ id }) => ids.has(id))
      return { names: found.map(({ client }) => client.name), ...amount(sum(found, ({ total }) => total)) }
    },
  },
  recurring: {
    label: 'Repeat invoices due',
    tone: 'blue',
    to: 'recurring|all',
    tell({ D }, ids) {
      const found = D().recurring.filter(({ id }) => ids.has(id))
      const names = found.map(({ template }) => template.client.name)
      return { names, ...amount(sum(found, ({ template, catchup }) => template.total * (catchup?.count ?? 1))) }
    },
  },
  receipts: {
    label: 'Expenses without a receipt',
    tone: 'neutral',
    to: 'expenses|receipts',
    since: 'In the last 90 days',
    tell({ D }, ids) {
      const found = D().expenses.filter(({ id }) => ids.has(id))
      return { names: found.map(({ supplier, description }) => supplier || description), ...amount(sum(found, expense => expense.amount)) }
    },
  },
  review: {
    label: 'Worker records to review',
    tone: 'neutral',
    to: 'workers|review',
    tell: ({ D }, ids) => ({ names: D().workers.flatMap(({ id, name }) => (ids.has(id) ? [name] : [])) }),
  },
}

/** A full list holds only the first hundred. */
const FULL = 100

function waiting(ux: UxContext): Way[] {
  const { T, day, D, openViews } = ux
  const groups = D().actionCentre?.groups
  if (!groups) return []
  // Somebody may have left a page out of their own choice of features.
  const pages = new Set<string>(['deadlines', ...openViews().map(({ view }) => view)])
  return Object.entries(GROUPS).flatMap(([name, { label, tone, to, since, tell }]): Way[] => {
    const ids = groups[name as keyof ActionGroups]
    const [view = ''] = to.split('|')
    if (ids.length === 0 || !pages.has(view)) return []
    const isWhole = ids.length < FULL
    const { names, figure } = tell(ux, new Set(ids))
    const different = [...new Set(names)]
    // Overdue invoices are late; a deadline is, once its day has passed.
    const late = to === 'deadlines' && (figure ?? '') < today()
    return [
      {
        ...(to === 'deadlines' ? { action: 'wf-deadlines' } : { action: 'wf-go', id: to }),
        start: pill(isWhole ? ids.length : `${FULL}+`, late ? 'red' : tone),
        main: T(label),
        details: (since ? `${T(since)}: ` : '') + different.slice(0, 3).join(', ') + (different.length > 3 ? ', …' : ''),
        // What the first hundred come to would read as the amount of all.
        figure: to === 'deadlines' ? day(figure) : isWhole ? figure : undefined,
      },
    ]
  })
}

/** Somebody approved them and believes that they are on their way. */
function unsentEmails({ T, D, allowed, state }: UxContext): Way[] {
  const { email, preferences } = D()
  if (!email || !allowed('invoices.edit')) return []
  const way = { action: 'wf-go', id: 'email|' } as const
  const stuck = [...email.messages.filter(({ status }) => status === 'failed' || status === 'uncertain'), ...droppedMessages(D())]
  const time = now().toISOString()
  const due = email.messages.filter(message => waits(message) && message.notBefore <= time)
  const isStopped = email.paused || preferences.offline
  const resting = due.filter(message => isStopped || awaitedGmail(message, state))
  const account = resting[0] && awaitedGmail(resting[0], state)
  const why = isStopped
    ? T(preferences.offline ? 'Offline mode pauses email' : 'Queue paused')
    : account && T('Waiting for the Gmail account {email}', { email: account })
  return [
    ...(stuck.length > 0 ? [{ ...way, start: pill(stuck.length, 'red'), main: T('Emails to check'), details: stuck[0]?.recipient }] : []),
    ...(resting.length > 0 ? [{ ...way, start: pill(resting.length, 'amber'), main: T('Emails waiting to be sent'), details: why }] : []),
  ]
}

/** `wide`: it has the page to itself. */
function month({ T, day, D, state, allowed }: UxContext, wide: boolean): Markup | false {
  const { month, basis } = state.overview as Partial<DashboardOverview>
  if (!month) return false
  const { revenue, expenses, labour, profit, historicalPaymentsPence = 0, historicalOutstandingPence = 0 } = month
  const estimate = D().actionCentre?.taxEstimate
  const result: Amount[] = [
    [T('Revenue ex VAT'), M(revenue)],
    [T('Expenses'), less(expenses)],
    ...(labour === 0 ? [] : [[T('Payroll cost'), less(labour)] as const]),
    [T('Profit before tax'), M(profit), 'total'],
  ]
  // Old invoices and taxes are no part of the profit.
  const rows: Amount[] = []
  if (historicalPaymentsPence > 0) rows.push([T('Received on old invoices'), M(historicalPaymentsPence)])
  if (historicalOutstandingPence > 0) rows.push([T('Old invoices still unpaid'), M(historicalOutstandingPence)])
  if (allowed('tax.view') && estimate && 'amount' in estimate) {
    const { from, to, amount } = estimate
    rows.push([[T('Estimated tax · recorded period'), html`<small>${day(from)} – ${day(to)}</small>`], M(amount)])
  }
  // Chosen in the reports, perhaps months ago: an invoice that isn't paid yet is missing here.
  const counted = basis === 'received' && html`<small>${T('By payments')}</small>`
  const title = T('This month')
  if (!wide) return card(sums([...result, ...rows]), { title, buttons: counted })
  const others = rows.length > 0 && card(sums(rows, { many: true }))
  return html`<div class="row"><h2>${title}</h2>${counted}</div>${statCards(
    result.map(([label, amount]) => [label, amount]),
    { sum: true },
  )}${others}`
}

/** The first steps of every day. In a new business they are all there is, and large. */
function starts({ T, allowed }: UxContext, large: boolean) {
  const first = { class: 'primary', icon: 'add', 'data-kind': 'invoice' } as const
  const all = [
    mayBegin({ allowed }) && B('new-document', T('New invoice'), first),
    allowed('expenses.manage') && B('new-expense', T('Add expense'), { icon: 'add' }),
    allowed('clients.edit') && B('new-client', T('Add client'), { icon: 'add' }),
  ]
  return large ? html`<div class="starts">${all}</div>` : all.toReversed()
}

/** The way to all deadlines, as long as none is near enough to be listed. */
const dates = ({ T, allowed }: UxContext) => allowed('tax.view') && B('wf-deadlines', T('Deadlines'), { class: 'small plain' })

function home(ux: UxContext): Markup {
  const { T, day, D, head, allowed } = ux
  if (!allowed('reports.view')) return welcome(ux)
  const bill = taxBill(ux)
  const wanted: Way[] = [
    ...unsentEmails(ux),
    ...(bill
      ? [
          {
            action: 'x-sole-year',
            id: String(nextTax(ux)?.report.year),
            start: pill(1, bill.due < today() ? 'red' : 'amber'),
            main: bill.title,
            details: bill.notes,
            figure: day(bill.due),
          },
        ]
      : []),
    ...waiting(ux),
  ]
  const { documents, expenses, sole, actionCentre } = D()
  const atEase = card(
    html`<div class="row">${dot(T('Nothing needs your attention.'), 'green')}<div class="row push">${dates(ux)}</div></div>`,
  )
  if (wanted.length === 0 && documents.length === 0 && expenses.length === 0 && !sole.entries?.length) {
    return html`${head(T('Home'), T('Your business today.'))}${starts(ux, true)}${atEase}`
  }
  const top = head(T('Home'), T('Your business today.'), starts(ux, false))
  if (wanted.length === 0) return html`${top}${atEase}${month(ux, true)}${onlyHere(ux)}`
  return html`${top}
    <div class="beside">
      <div class="most">${card(ways(wanted), { title: T('What needs attention'), buttons: !actionCentre?.groups.deadlines.length && dates(ux) })}</div>
      <div class="few">${month(ux, false)}</div>
    </div>${onlyHere(ux)}`
}

/** For somebody who sees no figures: the pages that they can open. The notebook is one also where the menu leaves it out. */
function welcome({ T, head, exists, openViews, allowed }: UxContext): Markup {
  const pages = openViews().filter(({ view }) => view !== 'dashboard')
  const notes = exists('notebook') && allowed('notes.manage')
  if (notes && !pages.some(({ view }) => view === 'notebook')) pages.push({ view: 'notebook', name: T('Notebook') })
  return html`${head(T('Welcome'), notes && T('Use your notebook and assigned business records.'))}
    <div class="starts">${pages.map(({ view, name }, i) => B('nav', name, { class: i === 0 ? 'primary' : '', icon: view, 'data-view': view }))}</div>`
}

export const pages = {
  dashboard: { label: 'Home', only: ({ D, allowed }) => !allowed('reports.view') || mode(D()) !== 'simple', draw: home },
} satisfies Pages

export const actions = {
  'wf-go': {
    atOnce: true,
    do(ux, to) {
      const [view, filter] = to.split('|')
      ux.navigate(view as View, filter)
    },
  },
} satisfies Actions
