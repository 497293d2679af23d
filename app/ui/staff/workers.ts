// Workers: who they are, what they cost and bring in, and where they worked.
import { B, card, empty, hours, M, pill, type Row, table, twoLines } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { VisibleRecords, VisibleWorker } from '../../shared/state.ts'
import { isListed, peopleBar, suggestPeople } from '../clients/search.ts'
import type { Actions, Dialogs, Forms, Lists, Pages, UxContext } from '../context.ts'
import * as overview from './overview.ts'
import * as profile from './profile.ts'
import * as work from './work.ts'

function workers(ux: UxContext): Markup {
  const { T, D, allowed, head, list } = ux
  const any = D().workers.length > 0
  return html`${head(
    T('Workers'),
    T('Hours, sites, actual payments and attributed revenue. Internal records stay out of client invoices.'),
    [allowed('jobs.manage') && B('x-job', T('Add site / job')), any && add(ux)],
  )}
    ${any && peopleBar({ ...ux, page: ux }, 'worker', T('Search workers'))}
    ${list('worker')}
    ${allowed('jobs.view') && list('worker-sites')}`
}

const add = ({ T, allowed }: UxContext) => allowed('workers.manage') && B('x-worker', T('Add worker'), { class: 'primary', icon: 'add' })

/** The home page leads to those whose work needs a look. */
const isToReview = ({ filter, D }: UxContext, { id }: VisibleWorker) =>
  filter !== 'review' || (D().actionCentre?.groups.review.includes(id) ?? false)

function drawWorkers(ux: UxContext, shown: readonly VisibleWorker[]): Markup {
  const { T, D } = ux
  if (D().workers.length === 0) {
    return empty(T('Your team starts here'), T('Add a worker once, then record hours and payments.'), add(ux))
  }
  if (shown.length === 0) return empty(T('No matching records'), '', B('x-workers-all', T('Show all workers')))
  return table(
    T('Workers'),
    [
      { label: T('Worker') },
      { label: T('Hourly rate'), kind: 'number' },
      { label: T('Hours worked'), kind: 'number' },
      { label: T('Paid to worker'), kind: 'number' },
      { label: T('Invoiced revenue ex VAT'), kind: 'number' },
      { label: '', kind: 'buttons' },
    ],
    shown.map(({ id, name, active, inactiveReason, status, rate, workSummary }): Row => {
      const kind = T(status === 'contractor' ? 'Contractor' : 'Employee')
      return [
        twoLines([name, !active && [' ', pill(T('No longer working'))]], [kind, inactiveReason && ` · ${inactiveReason}`]),
        M(rate),
        hours(workSummary?.hours ?? 0),
        M(workSummary?.actualNet),
        M(workSummary?.revenue),
        B('x-profile', T('Open profile'), { class: 'small', id, opens: true }),
      ]
    }),
  )
}

function drawSites({ T }: UxContext, jobs: VisibleRecords['jobs']): Markup {
  if (jobs.length === 0) return card(html`<p class="muted">${T('No sites yet')}</p>`, { title: T('Sites / jobs') })
  return table(
    T('Sites / jobs'),
    [{ label: T('Sites / jobs') }, { label: T('Hours'), kind: 'number' }, { label: T('Gross cost'), kind: 'number' }],
    jobs.map(({ name, title, address, workSummary }) => [
      twoLines(name || title, address),
      workSummary && T('{hours} h', { hours: hours(workSummary.hours) }),
      workSummary && M(workSummary.grossCost),
    ]),
  )
}

export const pages = { workers: { label: 'Workers', right: 'workers.view', draw: workers } } satisfies Pages

export const lists = {
  worker: {
    rows: (ux, found) => ux.D().workers.filter(worker => isToReview(ux, worker) && isListed(ux, worker) && found(worker.name)),
    draw: drawWorkers,
    suggest: (ux, typed) =>
      suggestPeople(
        ux,
        ux.D().workers.filter(worker => isListed(ux, worker)),
        typed,
        'suggest-worker',
      ),
  },
  'worker-sites': { rows: ux => ux.D().jobs, draw: drawSites },
  ...overview.lists,
} satisfies Lists

export const actions = {
  'x-workers-all': {
    atOnce: true,
    do(ux) {
      ux.showAllClients()
      ux.setFilter('all')
    },
  },
  ...overview.actions,
  ...profile.actions,
  ...work.actions,
} satisfies Actions

export const dialogs = { ...overview.dialogs, ...profile.dialogs, ...work.dialogs } satisfies Dialogs
export const forms = { ...profile.forms, ...work.forms } satisfies Forms
export const { change } = overview
