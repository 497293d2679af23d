// Jobs: sites and work, with hours, costs and invoices in one place.
import {
  actions as buttons,
  area,
  B,
  choices,
  type Column,
  empty,
  field,
  fold,
  folds,
  grid,
  inOneLine,
  items,
  M,
  notice,
  portions,
  recordHead,
  select,
  shares,
  submit,
  sums,
  table,
  twoLines,
} from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import type { Client } from '../../shared/records.ts'
import type { VisibleDocument, VisibleRecords } from '../../shared/state.ts'
import { keptClient } from '../common/known-client.ts'
import { mayBegin } from '../common/may-begin.ts'
import { paint } from '../common/paint.ts'
import type { Actions, Dialogs, Field, Forms, Lists, Modal, Pages, UxContext } from '../context.ts'
import { drawDocuments, filters, jobPill, joined, jobStatuses, latestFirst, less } from './pieces.ts'

type Job = VisibleRecords['jobs'][number]

const isOpen = ({ status }: Job) => status === 'planned' || status === 'active'
const FILTERS = {
  all: ['All', () => true],
  open: ['Open @filter', isOpen],
  completed: ['Completed', ({ status }: Job) => status === 'completed'],
  uninvoiced: ['To invoice', ({ summary }: Job) => summary?.completedNotInvoiced === true],
} as const satisfies Parameters<typeof filters<Job>>[2]

/** What was invoiced is for those who see reports. */
const { uninvoiced: _, ...WITHOUT_FIGURES } = FILTERS

const filterOf = (filter: string) => FILTERS[filter as keyof typeof FILTERS] ?? FILTERS.all

function jobs(ux: UxContext): Markup {
  const { T, D, head, allowed, list } = ux
  const all = D().jobs
  const add = all.length > 0 && allowed('jobs.manage') && B('wf-job-new', T('New job'), { class: 'primary', icon: 'add' })
  return html`${head(T('Jobs'), T('Sites and work, with hours, costs and invoices in one place.'), add)}
    ${all.length > 0 && filters(ux, all, all.some(({ summary }) => summary) ? FILTERS : WITHOUT_FIGURES)}${list('job')}`
}

const figure = (amount: number | undefined) => (amount ? M(amount) : '—')

function jobTable(ux: UxContext, rows: readonly Job[]): Markup {
  const { T, D, allowed } = ux
  if (rows.length === 0) {
    return D().jobs.length > 0
      ? empty(T('No matching records'), '', B('wf-filter', T('Show all'), { id: 'all' }))
      : empty(
          T('No jobs yet'),
          T('A job keeps the hours, costs, quotes and invoices of one piece of work together.'),
          allowed('jobs.manage') && B('wf-job-new', T('New job'), { class: 'primary', icon: 'add' }),
        )
  }
  const names = new Map(D().clients.map(({ id, name }) => [id, name]))
  const figures = rows.some(({ summary }) => summary)
  const columns: Column[] = [
    { label: T('Job') },
    { label: T('Status'), kind: 'date' },
    { label: T('Planned start'), kind: 'date' },
    ...(figures
      ? ([
          { label: T('Hours'), kind: 'number' },
          { label: T('Invoiced'), kind: 'number' },
          { label: T('Received'), kind: 'number' },
          { label: T('Contribution'), kind: 'number' },
        ] as const)
      : []),
    { label: '', kind: 'buttons' },
  ]
  const row = (job: Job) => [
    twoLines(job.title, joined(names.get(job.clientId), inOneLine(job.address))),
    jobPill(ux, job),
    ux.day(job.plannedStart) || '—',
    ...(figures ? cells(ux, job) : []),
    B('wf-job', T('Open job'), { class: 'small', id: job.id, opens: true }),
  ]
  return table(T('Jobs'), columns, rows.map(row))
}

/** The line below what came in shows how much of the work is paid, and how much is invoiced. */
function cells({ T }: UxContext, { summary = {} }: Job) {
  const { hours, quoted = 0, invoicedNet = 0, received = 0, contribution } = summary
  const whole = Math.max(quoted, invoicedNet, received)
  const line =
    whole > 0 &&
    portions(whole, [
      [received, 'green'],
      [invoicedNet - received, 'blue'],
    ])
  return [
    hours || '—',
    [figure(invoicedNet), quoted > 0 && html`<small>${T('Quoted')}: ${M(quoted)}</small>`],
    [figure(received), line],
    figure(contribution),
  ]
}

// ---- One job

function jobCard(ux: UxContext, { id = '' }: Modal): Markup {
  const { T, day, D, allowed } = ux
  const job = D().jobs.find(job => job.id === id)
  if (!job) return html`<p>${T('Job not found.')}</p>`
  const client = D().clients.find(({ id }) => id === job.clientId)
  const dates = [job.plannedStart, job.dueDate].filter(Boolean).map(day).join(' – ')
  const documents = D().documents.filter(({ jobId, deletedAt }) => jobId === id && !deletedAt)
  const expenses = D().expenses.filter(({ jobId }) => jobId === id)
  const manage = allowed('jobs.manage')
  return html`${recordHead(job.title, joined(client?.name, inOneLine(job.address), dates), { end: jobPill(ux, job) })}
    ${job.summary?.warnings?.map(warning => notice(T(warning), { warm: true }))}
    ${documents.length + expenses.length === 0 && !job.summary?.hours && html`<p class="muted">${T('A job keeps the hours, costs, quotes and invoices of one piece of work together.')}</p>`}
    <div class="beside">
      <div class="most">
        ${job.summary && progress(ux, job)}
        ${documents.length > 0 && allowed('invoices.view') && drawDocuments(ux, latestFirst(documents))}
        ${folds(
          expenses.length > 0 &&
            fold(
              T('Expenses'),
              items(
                expenses.map(expense => ({
                  main: M(expense.amount),
                  details: joined(day(expense.date), expense.description),
                  end: B('wf-expense', T('Open'), { class: 'small', id: expense.id }),
                })),
              ),
              {
                value: `${expenses.length} · ${M(sum(expenses, ({ amount }) => amount))}`,
              },
            ),
          job.notes && fold(T('Notes'), html`<p class="plain-text">${job.notes}</p>`, { value: job.notes.slice(0, 80) }),
        )}
      </div>
      ${job.summary && account(ux, job)}
    </div>
    ${buttons(
      steps(ux, job, documents),
      manage && B('wf-job-edit', T('Edit job'), { id }),
      manage && isOpen(job) && B('wf-job-done', T('Mark completed'), { id }),
    )}`
}

/** What can be done for a job, first of all what comes next. */
function steps({ T, D, allowed, exists }: UxContext, job: Job, documents: readonly VisibleDocument[]): Content {
  const create = allowed('invoices.create')
  const quotes = mayBegin({ allowed })
  const records = exists('workers') && allowed('workers.manage') && D().workers.length > 0
  const next =
    quotes && job.status === 'planned' && documents.length === 0 ? 'quote' : records && job.status !== 'completed' ? 'hours' : 'invoice'
  const first = (step: typeof next) => (step === next ? 'primary' : '')
  const hours = records && B('wf-job-hours', T('Record hours'), { id: job.id, class: first('hours') })
  const quote = quotes && B('wf-quote-job', T('New quote'), { id: job.id, class: first('quote') })
  // What was agreed is charged as it was agreed.
  const agreed = documents.find(({ lifecycle }) => lifecycle === 'accepted')
  const charged = documents.find(({ lifecycle }) => lifecycle === 'converted')
  const invoice = create && [
    agreed && B('wf-quote-convert', T('Convert to invoice'), { id: agreed.id, class: first('invoice') }),
    !agreed && charged && B('wf-quote-invoice', T('Open invoice'), { id: charged.id, class: first('invoice') }),
    B('wf-job-bill', T('Create invoice from job'), { id: job.id, class: agreed || charged ? '' : first('invoice') }),
  ]
  return { quote: [quote, hours, invoice], hours: [hours, invoice, quote], invoice: [invoice, hours, quote] }[next]
}

/** What was quoted, in its three parts. All of it is without VAT, so that it adds up. */
function progress({ T }: UxContext, { summary = {} }: Job) {
  const { quoted = 0, invoicedNet = 0, received = 0 } = summary
  if (quoted === 0 && invoicedNet === 0) return false
  return shares([
    [T('Received'), received, 'green'],
    [T('Awaiting payment'), Math.max(0, invoicedNet - received), 'blue'],
    ...(quoted > invoicedNet ? [[T('Not invoiced yet'), quoted - invoicedNet, 'neutral'] as const] : []),
  ])
}

/** What came of it so far; nothing as long as there is nothing to reckon. */
function account({ T }: UxContext, { summary = {} }: Job) {
  const {
    invoicedNet = 0,
    labourCost = 0,
    labourExpenses = 0,
    materials = 0,
    mileage = 0,
    other = 0,
    contribution = 0,
    margin,
    directCost = 0,
    hours,
  } = summary
  if (invoicedNet === 0 && directCost === 0) return false
  const cost = (label: string, amount: number, more?: Markup | false) => (amount > 0 ? [[[label, more], less(amount)] as const] : [])
  return html`<div>${sums([
    [T('Invoiced, excluding VAT'), M(invoicedNet)],
    ...cost(T('Labour'), labourCost + labourExpenses, Boolean(hours) && html`<small>${T('Hours')}: ${hours}</small>`),
    ...cost(T('Materials'), materials),
    ...cost(T('Mileage'), mileage),
    ...cost(T('Other costs'), other),
    [[T('Contribution'), typeof margin === 'number' && html`<small>${margin.toFixed(1)}%</small>`], M(contribution), 'total'],
  ])}<small>${summary.note && T(summary.note)}</small></div>`
}

// ---- The form

const sitesOf = (client: Client | undefined) => [['', '—'] as const, ...(client?.sites ?? []).map(({ id, name }) => [id, name] as const)]

function jobForm(ux: UxContext, { id = '', clientId = '' }: Modal): Markup {
  const { T, D, allowed } = ux
  const job = D().jobs.find(job => job.id === id)
  const client = D().clients.find(({ id }) => id === (job?.clientId ?? clientId))
  const offered = D().clients.filter(({ id, active }) => active || id === client?.id)
  return html`<form data-form="wf-job-save">
    <input type="hidden" name="id" value="${job?.id}">
    ${field(T('Site / job name'), 'name', { value: job?.title, required: true, maxlength: 200 })}
    ${
      // A client whom this user may not see stays the job's.
      (!job?.clientId || client || allowed('clients.view')) &&
      grid(
        select(
          T('Client'),
          'clientId',
          [['', '—'], ...offered.map(({ id, name }) => [id, name] as const), ...keptClient(ux, job?.clientId ?? '')],
          job?.clientId ?? client?.id,
          { wide: true },
        ),
        select(T('Site'), 'siteId', sitesOf(client), job?.siteId),
      )
    }
    ${area(T('Address'), 'address', { value: job?.address ?? client?.address, maxlength: 1000, rows: 2 })}
    ${grid(
      select(T('Status'), 'status', jobStatuses(ux), job?.status ?? 'planned'),
      field(T('Planned start'), 'plannedStart', { type: 'date', value: job?.plannedStart }),
      field(T('Due date @work'), 'dueDate', { type: 'date', value: job?.dueDate }),
    )}
    ${fold(T('Notes'), area(T('Notes'), 'notes', { value: job?.notes }), { open: Boolean(job?.notes), value: job?.notes?.slice(0, 80) || '—' })}
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

/** Another client has other sites, and mostly another address. */
function changeClient({ D }: UxContext, { form, value }: Field) {
  const client = D().clients.find(({ id }) => id === value)
  paint(form?.querySelector('[name="siteId"]') ?? null, html`${choices(sitesOf(client), '')}`)
  const address = form?.querySelector<HTMLTextAreaElement>('[name="address"]')
  const others = D().clients.flatMap(({ address, sites = [] }) => [address, ...sites.map(site => site.address)])
  // What somebody wrote themselves stays.
  if (address && client && (!address.value.trim() || others.includes(address.value))) address.value = client.address
}

function changeSite({ D }: UxContext, { form, value }: Field) {
  const clientId = new FormData(form as HTMLFormElement).get('clientId')
  const site = D()
    .clients.find(({ id }) => id === clientId)
    ?.sites?.find(({ id }) => id === value)
  const address = form?.querySelector<HTMLTextAreaElement>('[name="address"]')
  if (site && address) address.value = site.address
}

export const pages = { jobs: { label: 'Jobs', right: 'jobs.view', draw: jobs } } satisfies Pages

export const lists = {
  job: {
    rows: ({ D, filter }) => D().jobs.filter(filterOf(filter)[1]).toReversed(),
    draw: jobTable,
  },
} satisfies Lists

export const dialogs = {
  'wf-job': { title: 'Job card', width: 'wide', first: '.actions .btn', draw: jobCard },
  'wf-job-new': { title: 'New job', first: '[name="name"]', draw: jobForm },
  'wf-job-edit': { title: 'Edit job', first: '[name="name"]', draw: jobForm },
} satisfies Dialogs

export const forms = {
  'wf-job-save': {
    async send(ux, values) {
      const { data } = await ux.mutate('job-save', values)
      const added = values['id'] ? undefined : data.jobs.at(-1)
      // Below a job that is being changed lies its card.
      if (added) ux.open({ type: 'wf-job', id: added.id })
      else ux.close()
    },
    change: { clientId: changeClient, siteId: changeSite },
  },
} satisfies Forms

export const actions = {
  'wf-job': {
    atOnce: true,
    do: (ux, id) => ux.open({ type: 'wf-job', id }, { over: ux.modal?.type === 'wf-client' || ux.modal?.type === 'document' }),
  },
  'wf-job-new': { atOnce: true, do: ux => ux.open({ type: 'wf-job-new' }) },
  'wf-job-edit': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-job-edit', id }, { over: true }) },
  'wf-job-hours': { atOnce: true, do: (ux, jobId) => ux.open({ type: 'x-timesheet', jobId }, { over: true }) },
  async 'wf-job-done'(ux, id) {
    await ux.mutate('job-save', { id, status: 'completed' })
    ux.refreshModal({}, 'wf-job')
  },
  async 'wf-job-bill'(ux, id) {
    const { D, allowed } = ux
    const job = D().jobs.find(job => job.id === id)
    if (allowed('clients.view') && allowed('jobs.manage') && !D().clients.some(client => client.id === job?.clientId)) {
      // Nobody can be billed yet, or any more: here is where that changes.
      ux.open({ type: 'wf-job-edit', id }, { over: true })
      document.querySelector<HTMLElement>('[data-form="wf-job-save"] [name="clientId"]')?.focus()
      ux.notify(ux.T('Choose a client for this job first.'))
      return
    }
    const { data } = await ux.mutate('job-invoice', { id })
    // There is never more than one open.
    const draft = data.documents.find(
      ({ jobInvoiceKey, issued, deletedAt }) => jobInvoiceKey?.startsWith(`job|${id}|`) && !issued && !deletedAt,
    )
    ux.fillEditor(draft)
  },
  'wf-quote-job': {
    atOnce: true,
    do(ux, id) {
      const job = ux.D().jobs.find(job => job.id === id)
      if (job) ux.editorForJob('quote', job)
    },
  },
  'wf-filter': { atOnce: true, do: (ux, id) => ux.setFilter(id) },
} satisfies Actions
