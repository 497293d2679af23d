// All there is to know of one worker: who it is, one month of work and pay, the holiday, and what was recorded.
import {
  actions as buttons,
  B,
  choices,
  columnChart,
  facts,
  fold,
  folds,
  headline,
  hours,
  icon,
  items,
  M,
  notice,
  pill,
  portions,
  recordHead,
  statCards,
  sums,
  table,
  twoLines,
} from '../../shared/builders.ts'
import { dayOf, today } from '../../shared/business-date.ts'
import { monthNames } from '../../shared/dates.ts'
import { render } from '../../shared/charts.ts'
import { locked } from '../../shared/closed-periods.ts'
import { isReversed } from '../../shared/cost-review.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Leave, TimeEntry, WorkEntry, WorkerPayment } from '../../shared/records.ts'
import type { WorkerMonthReport } from '../../shared/staff-figures.ts'
import type { PublicState, VisibleRecords, VisibleWorker } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { canBeSameWork, editableTimesheetIds } from '../../shared/worker-planning-core.ts'
import type { Actions, Dialogs, Fields, Lists, Modal, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import * as review from './review.ts'

const CHARTS = {
  hours: 'Hours',
  earned: 'Gross earnings',
  paid: 'Actual net payments',
  revenue: 'Attributed revenue ex VAT',
  contribution: 'Contribution estimate',
} as const satisfies Record<string, Text>
type Chart = keyof typeof CHARTS

/** What the dialog keeps while it is open. */
interface Overview extends Modal {
  report?: WorkerMonthReport
  failure?: string | undefined
  /** What the report was asked for. Another month, or records that have changed since, need a new one. */
  asked?: { month: string; state: PublicState }
  photo?: { id: string; address: string | null } | undefined
}

const workerOf = ({ D }: Pick<UxContext, 'D'>, id?: string) => D().workers.find(worker => worker.id === id)

/** What was chosen last. The month is that of one worker; the chart stays for whoever is looked at next. */
const chosen: { id: string | undefined; month: string; chart: Chart } = { id: undefined, month: '', chart: 'hours' }
const monthOf = ({ id }: Modal) => (chosen.id === id && chosen.month) || today().slice(0, 7)
const reportOf = (modal: Overview) => (modal.report?.month === monthOf(modal) ? modal.report : undefined)

function draw(ux: UxContext, modal: Modal): Markup {
  const { T, allowed } = ux
  const worker = workerOf(ux, modal.id)
  if (!worker) return notice(T('Worker not found.'))
  const { id, workSummary: sum } = worker
  const manage = allowed('workers.manage')
  return html`${person(ux, worker, modal)}
    ${glance(ux, worker, modal)}
    ${unpaidLeave(ux, worker, modal)}
    ${
      doublesOf(ux, id).length > 0 && [
        notice(T('Two separate records may describe the same work. Link them only after checking the job, hours and rate.'), {
          warm: true,
        }),
        ux.list('worker-doubles'),
      ]
    }
    ${documents(ux, worker)}
    <h2>${T('All time')}</h2>
    ${statCards(
      [
        [T('Hours worked'), hours(sum?.hours ?? 0)],
        [T('Work value'), M(sum?.earned)],
        [T('Actual net payments'), M(sum?.actualNet)],
        [T('Invoiced ex VAT'), M(sum?.revenue)],
        [T('Received ex VAT'), M(sum?.received)],
        [T('Contribution estimate — before overhead/tax'), M(sum?.contribution)],
      ],
      { sum: true },
    )}
    ${month(ux, modal)}
    ${holiday(ux, worker)}
    ${folds(
      fold(T('Canonical work log'), ux.list('worker-work'), { value: String(workOf(ux, id).length) }),
      fold(T('Payment history'), ux.list('worker-payments'), { value: String(paymentsOf(ux, id).length) }),
      fold(T('Holiday'), ux.list('worker-leave'), { value: String(leaveOf(ux, id).length) }),
    )}
    ${buttons(
      manage && B('x-timesheet', T('Record hours'), { class: 'primary', id }),
      manage && B('x-worker-payment', T('Record payment @worker'), { id }),
      manage && B('x-leave', T('Record leave'), { id }),
      B('x-payroll', T('Pay calculator'), { id }),
      B('wr-reference', T('Holiday pay reference'), { id }),
      B('x-worker-report', T('Save worker PDF'), { id }),
    )}`
}

// ---- The person

function person({ T, day, allowed }: UxContext, worker: VisibleWorker, { photo }: Overview): Markup {
  const { id, name, role, firstName, lastName, status, rate } = worker
  const legal = [firstName, lastName].filter(Boolean).join(' ')
  const kind = `${T(status === 'contractor' ? 'Contractor' : 'Employee')} · ${T('{rate}/h', { rate: M(rate) })}`
  const picture = photo?.address
    ? html`<img class="portrait" src="${photo.address}" alt="">`
    : html`<div class="portrait">${icon('workers')}</div>`
  return html`<div class="beside">
    <div class="few">${recordHead(name, [role, legal !== name && legal, kind].filter(Boolean).join(' · '), {
      picture,
      end: allowed('workers.manage') && B('x-worker', T('Edit profile'), { class: 'small', id }),
    })}</div>
    <div class="most">${facts([
      [T('National Insurance number'), worker.niNumber || '—'],
      [T('Address'), worker.address || '—'],
      [T('Email'), worker.email || '—'],
      [T('Phone'), worker.phone || '—'],
      [T('Insurance policy'), worker.insuranceNumber || '—'],
      [T('Insurance expiry'), day(worker.insuranceExpiry) || '—'],
    ])}</div>
  </div>`
}

/** What an employer asks first: the hours, the pay that they come to, and the holiday that is left. */
function glance({ T, locale }: UxContext, { holidaySummary }: VisibleWorker, modal: Overview): Markup {
  const month = monthNames(locale())(monthOf(modal))
  const report = reportOf(modal)
  const pay = report?.planning
    ? ([T('Net pay estimate'), M(report.planning.net)] as const)
    : ([T('Gross work earnings'), report ? M(report.earned) : '—'] as const)
  const { available: left, needsReview } = holidaySummary ?? {}
  return headline([
    [`${T('Recorded hours')} · ${month}`, report ? hours(report.hours) : '—'],
    [`${pay[0]} · ${month}`, pay[1]],
    [
      T('Holiday balance today'),
      [typeof left === 'number' && `${T('{hours} h', { hours: hours(left) })} `, needsReview && pill(T('Needs review'), 'amber')],
    ],
  ])
}

/** A month's pay is worked out from the hours worked alone: whoever pays just that pays too little. */
function unpaidLeave(ux: UxContext, { id, status, holidayType, holidayPay }: VisibleWorker, modal: Overview): Content {
  const { T } = ux
  if (status === 'contractor') return false
  if (holidayType === 'irregular' && holidayPay === 'rolled') {
    // The estimate of a whole month has it. Where there is none, as for everybody paid by the week, only the work is shown.
    const { planning, earned = 0 } = reportOf(modal) ?? {}
    return (
      !planning &&
      earned > 0 &&
      notice(T('The earnings shown here leave out the holiday pay of 12.07% that is due with every wage. “Pay calculator” adds it.'), {
        warm: true,
      })
    )
  }
  const taken = leaveOf(ux, id).filter(({ date }) => date.startsWith(monthOf(modal)))
  if (taken.length === 0) return false
  return notice(
    T('This month’s pay leaves out {hours} h of holiday. For the whole pay, add them to the hours worked in “Pay calculator”.', {
      hours: hours(taken.reduce((sum, { hours }) => sum + Math.round(hours * 1000), 0) / 1000),
    }),
    { warm: true },
  )
}

function documents({ T, day, allowed }: UxContext, { id: worker, photo, documents = [] }: VisibleWorker): Markup {
  const manage = allowed('workers.manage')
  return fold(
    T('Private documents'),
    [
      documents.length > 0
        ? items(
            documents.map(({ id, name, size, addedAt }) => ({
              main: name,
              details: `${(size / 1024).toFixed(0)} KB · ${day(dayOf(addedAt))}`,
              end: [
                B('x-worker-document-export', T('Save copy'), { class: 'small', id }),
                manage && B('x-worker-asset-remove', T('Remove'), { class: 'small danger', id }),
              ],
            })),
          )
        : html`<p class="muted">${T('No documents yet.')}</p>`,
      manage &&
        html`<div class="row">
          ${B('x-worker-photo', T('Add / change photo'), { class: 'small', id: worker, icon: 'photo' })}
          ${photo && B('x-worker-asset-remove', T('Remove photo'), { class: 'small danger', id: 'photo' })}
          ${B('x-worker-document-add', T('Add document'), { class: 'small', id: worker, icon: 'file' })}
        </div>`,
      html`<small>${T('Photos and documents stay in your encrypted storage and backups. Exported copies are readable. 1 MB photo; 5 MB per document; 20 MB documents per worker.')}</small>`,
    ],
    { value: `(${documents.length}) ${documents.map(({ name }) => name).join(', ')}` },
  )
}

// ---- The month

function month(ux: UxContext, modal: Overview): Markup {
  const { T } = ux
  const { failure } = modal
  const report = reportOf(modal)
  return html`<div class="cardhead"><h2>${T('Monthly overview')}</h2>
      <div class="row" data-keep="workerProfileMonth"><input type="month" name="workerProfileMonth" aria-label="${T('Month')}" min="1900-01" max="9999-12" value="${monthOf(modal)}"></div></div>
    ${report ? figures(ux, report) : failure ? notice(failure, { warm: true, role: 'alert' }) : html`<div class="waits" role="status">${T('Loading worker records…')}</div>`}`
}

function figures(ux: UxContext, report: WorkerMonthReport): Content {
  const { T } = ux
  const { chart } = chosen
  return [
    statCards(
      [
        [T('Recorded hours'), hours(report.hours)],
        [T('Gross work earnings'), M(report.earned)],
        [T('Actually paid net'), M(report.actualNet)],
        [T('Attributed revenue ex VAT'), M(report.revenue)],
        [T('Estimated labour cost'), M(report.cost)],
        [T('Contribution before overhead/tax'), M(report.contribution)],
      ],
      { sum: true },
    ),
    html`<div class="beside">${pay(ux, report)}<div class="most">
      ${review.planning(ux, report)}
      <small>${T('Planning only: annualised by the worker’s weekly/monthly period, not cumulative PAYE or an official payslip. Current weeks and month boundaries may be incomplete. Contractor PAYE is not calculated.')}</small>
      <small>${T('Contribution = invoice revenue ex VAT allocated by recorded hours, minus the higher of accrued gross wages and recorded company labour cost for this period. Shared overhead, unrecorded employer costs and company tax are excluded. Invoice dates set the revenue period; work dates set hours and earnings.')}</small>
      ${report.legacy && html`<small>${T('Some earlier invoice rows have no private worker hours: their revenue is shared equally between selected workers. Enter actual hours in future invoices for a more accurate allocation.')}</small>`}
    </div></div>`,
    report.overlap > 0 &&
      notice(
        `${T('Work records need review. Separate origins are included; conflicting linked records are excluded until resolved. Confirm the job, date, hours and rate before linking.')} ${report.overlap}`,
        { warm: true },
      ),
    html`<div class="row"><select name="workerProfileChart" aria-label="${T('Chart')}">${choices(
      Object.entries(CHARTS).map(([value, label]) => [value, T(label)]),
      chart,
    )}</select></div>`,
    history(ux, report, chart),
    workTable(ux, report),
  ]
}

/** The pay that a whole month comes to. Where there can be no estimate, the review beside it says why. */
function pay({ T }: UxContext, { planning }: WorkerMonthReport): Content {
  if (!planning) return false
  return html`<div class="few"><h3>${T('UK payroll planning estimate')}</h3>${sums([
    [T('Income Tax'), M(planning.incomeTax)],
    [T('Employee NI'), M(planning.employeeNI)],
    [T('Net pay estimate'), M(planning.net), 'main'],
    [T('Employer NI'), M(planning.employerNI)],
    [T('Employee pension'), M(planning.pensionEmployee)],
    [T('Total company cost'), M(planning.employerCost), 'main'],
  ])}</div>`
}

function history({ T, locale }: UxContext, { graph }: WorkerMonthReport, chart: Chart): Markup {
  if (chart === 'revenue' || chart === 'contribution') {
    const title = T(chart === 'revenue' ? 'Worker revenue' : 'Contribution estimate')
    const rows = graph.map(row => ({ label: row.month, value: row[chart] }))
    return html`<div>${render({ title, unit: 'GBP', rows, note: '' }, 'columns', { locale: locale(), translate: T, metric: chart })}</div>`
  }
  const name = monthNames(locale(), { short: true })
  return columnChart(
    T('Worker twelve-month history'),
    graph.map(row => [name(row.month), row[chart], chart === 'hours' ? row.hours.toFixed(1) : M(row[chart])]),
  )
}

/** What was done. Hours without a note come with the name that the records have for them. */
const workDone = ({ T }: Pick<UxContext, 'T'>, description: string) => (description === 'Recorded hours' ? T(description) : description)

function workTable({ T, day, allowed }: UxContext, { work }: WorkerMonthReport): Content {
  const rows = work.map(({ id, number, date, client, location, description, hours: worked }) => [
    [
      day(date),
      html`<small>${
        number && allowed('invoices.view') ? B('open-document', number, { class: 'link', id }) : number || T('Manual hours')
      }</small>`,
    ],
    twoLines(client, location),
    workDone({ T }, description),
    worked ? hours(worked) : T('Not recorded'),
  ])
  return [
    html`<h2>${T('Canonical work records')}</h2>`,
    work.length === 0
      ? html`<p class="muted">${T('No issued work for this month.')}</p>`
      : table(
          T('Canonical work records'),
          [
            { label: T('Date / invoice'), kind: 'date' },
            { label: T('Client / private note') },
            { label: T('Work') },
            { label: T('Hours'), kind: 'number' },
          ],
          rows,
        ),
  ]
}

// ---- Holiday

function holiday(ux: UxContext, { id, holidayType, holidaySummary: summary }: VisibleWorker): Content {
  const { T, allowed } = ux
  if (!summary) return false
  const { entitlement, accruedToDate, taken, available, warnings, availabilityBasis, provisional } = summary
  const figure = (value: number | null) => (value ?? 0).toFixed(2)
  const isUnconfirmed = summary.reviewReasons.includes('PROFILE_REVIEW_REQUIRED') && allowed('workers.manage')
  return [
    review.holiday(ux, summary, isUnconfirmed && B('x-worker', T('Edit profile'), { class: 'small', id })),
    html`<h2>${T('Holiday balance today')}</h2>`,
    entitlement === null
      ? html`<div>${warnings.map(warning => html`<p>${T(warning as Text)}</p>`)}</div>`
      : statCards(
          [
            [T('Accrued / allocated to date, hours'), figure(accruedToDate)],
            [T('Taken, hours'), figure(taken)],
            [T('Available, hours'), available === null ? T('Needs review') : figure(available)],
          ],
          { sum: true },
        ),
    available !== null &&
      entitlement !== null &&
      entitlement > 0 &&
      portions(Math.max(entitlement, taken + available), [
        [taken, 'neutral'],
        [available, 'green'],
      ]),
    html`<small>${T(availabilityBasis as Text)} · ${T('Leave-year allocation')}: ${T('{hours} h', { hours: figure(entitlement) })}${
      provisional !== 0 && ` · ${T('Unfinished period, not yet accrued')}: ${T('{hours} h', { hours: provisional })}`
    }</small>`,
    // The balance of the whole year would otherwise be paid out with the last wage.
    holidayType === 'regular' &&
      entitlement !== null &&
      html`<small>${T('Whoever leaves is owed only the part of this allocation up to their last day, less the leave taken.')}</small>`,
    html`<small>${T('No holiday dates are predicted. Leave dates are recorded only when you enter them. Contractual extras, carry-over and sickness/family leave need review.')}</small>`,
  ]
}

// ---- Hours that may stand here twice

interface Double {
  entry: TimeEntry
  row: WorkEntry
  sourceId: string
}

/** Each entry made by hand with the invoice's hours of the same day, unless it belongs to an invoice already. */
function doublesOf({ D }: UxContext, id?: string): Double[] {
  const { workers, timesheets, workEntries } = D()
  const pairs = workers.find(worker => worker.id === id)?.workSummary?.warnings.map(({ sourceIds }) => sourceIds ?? []) ?? []
  if (!pairs.some(({ length }) => length > 0)) return []
  const entries = new Map(timesheets.map(entry => [entry.id, entry]))
  const rows = new Map(
    workEntries.flatMap(row => row.sourceRefs.filter(({ source }) => source === 'invoice').map(({ sourceId }) => [sourceId, row])),
  )
  return pairs.flatMap(([entryId = '', rowId = '']) => {
    const [entry, row] = [entries.get(entryId), rows.get(rowId)]
    return row && entry?.originId === `timesheet|${entryId}` ? [{ entry, row, sourceId: rowId }] : []
  })
}

function drawDoubles({ T, day, D, allowed }: UxContext, doubles: readonly Double[]): Markup {
  const jobs = new Map(D().jobs.map(job => [job.id, job.name || job.title]))
  const told = ({ hours: worked, rate, jobId }: Pick<WorkEntry, 'hours' | 'rate' | 'jobId'>) =>
    [T('{hours} h', { hours: hours(worked) }), T('{rate}/h', { rate: M(rate) }), jobs.get(jobId)].filter(Boolean).join(' · ')
  return items(
    doubles.map(({ entry, row, sourceId }) => ({
      main: day(entry.date),
      details: [html`<div>${T('Manual hours')}: ${told(entry)}</div>`, html`<div>${row.number || T('Invoice')}: ${told(row)}</div>`],
      end: !canBeSameWork(entry, row)
        ? [
            html`<small>${T('Hours, rate or job differ: both count')}</small>`,
            allowed('workers.manage') &&
              !locked(D(), entry.date) &&
              B('x-timesheet-delete', T('Delete manual hours'), { class: 'small danger', id: entry.id }),
          ]
        : allowed('workers.manage') &&
          !locked(D(), entry.date) &&
          B('x-timesheet-link', T('Same work: count once'), { class: 'small', id: entry.id, 'data-source': sourceId }),
    })),
  )
}

// ---- What was recorded

const workOf = ({ D }: UxContext, id?: string) =>
  D().workEntries.filter(row => row.workerId === id && row.date <= today() && !row.excludedFromTotals)
const paymentsOf = ({ D }: UxContext, id?: string) => D().workerPayments.filter(({ workerId }) => workerId === id)
const leaveOf = ({ D }: UxContext, id?: string) => D().leave.filter(({ workerId }) => workerId === id)

/** Which time entries can be corrected takes a look through all documents, so once for all rows. */
const editable = new WeakMap<VisibleRecords, ReadonlySet<string>>()

export function editableIn(records: VisibleRecords): ReadonlySet<string> {
  const known = editable.get(records) ?? new Set(editableTimesheetIds(records))
  editable.set(records, known)
  return known
}

function drawWork({ T, day, D, allowed }: UxContext, rows: readonly WorkEntry[]): Markup {
  const jobs = new Map(D().jobs.map(job => [job.id, job.name || job.title]))
  const free = allowed('workers.manage') ? editableIn(D()) : new Set<string>()
  const entryOf = ({ sourceRefs: [source, ...others] }: WorkEntry) =>
    allowed('workers.manage') && source?.source === 'timesheet' && others.length === 0 ? source.sourceId : undefined
  return items(
    rows.map(row => {
      const id = entryOf(row)
      return {
        main: `${day(row.date)} · ${jobs.get(row.jobId) ?? '—'}`,
        details: workDone({ T }, row.description),
        end: [
          `${T('{hours} h', { hours: hours(row.hours) })} · ${M(row.amount)}`,
          id && free.has(id) && B('x-timesheet-edit', T('Edit'), { class: 'small', id }),
          // Hours that were taken off an invoice can't be changed any more, but must not be paid either.
          id && !locked(D(), row.date) && B('x-timesheet-delete', T('Delete'), { class: 'small danger', id }),
        ],
      }
    }),
  )
}

const drawPayments = ({ T, day, D, allowed }: UxContext, rows: readonly WorkerPayment[]) =>
  items(
    rows.map(payment => {
      const { id, date, reference, notes, amount, reversalOf, reversedBy } = payment
      const mayReverse = allowed('workers.manage') && !isReversed(payment) && !locked(D(), date)
      return {
        main: [day(date), reference].filter(Boolean).join(' · '),
        details: notes,
        end: [
          reversedBy && pill(T('Reversed @payment'), 'neutral'),
          reversalOf && pill(T('Entry reversal'), 'neutral'),
          M(amount),
          mayReverse && B('x-worker-payment-reverse', T('Reverse payment'), { class: 'small', id }),
        ],
      }
    }),
  )

const drawLeave = ({ T, day, allowed }: UxContext, rows: readonly Leave[]) =>
  items(
    rows.map(({ id, date, hours: taken, notes }) => ({
      main: day(date),
      details: notes,
      end: [
        T('{hours} h', { hours: hours(taken) }),
        allowed('workers.manage') && B('x-leave-delete', T('Delete'), { class: 'small danger', id }),
      ],
    })),
  )

export const lists = {
  'worker-doubles': { newestLast: true, rows: ux => doublesOf(ux, ux.modal?.id), draw: drawDoubles },
  'worker-work': { newestLast: true, rows: ux => workOf(ux, ux.modal?.id), draw: drawWork },
  'worker-payments': {
    newestLast: true,
    rows: ux => paymentsOf(ux, ux.modal?.id),
    draw: drawPayments,
  },
  'worker-leave': { newestLast: true, rows: ux => leaveOf(ux, ux.modal?.id), draw: drawLeave },
} satisfies Lists

// ---- What has to be asked for

/** The last request for a month. A reply that comes after a newer one is dropped. */
let newest = 0

async function loadMonth(ux: UxContext, modal: Overview) {
  const month = monthOf(modal)
  const { state } = ux
  if (!modal.id || (modal.asked?.month === month && modal.asked.state === state)) return
  const own = ++newest
  Object.assign(modal, { asked: { month, state }, failure: undefined })
  const answer = await ux.call('worker-month', { id: modal.id, month }).then(
    report => ({ report }),
    (error: unknown) => ({ failure: (error as Error).message }),
  )
  if (own === newest) add(ux, modal, answer)
}

/** An answer belongs to the dialog that asked, also while another one lies over it. */
function add(ux: UxContext, modal: Overview, answer: Partial<Overview>) {
  Object.assign(modal, answer)
  ux.refreshModal({}, 'x-profile')
}

async function loadPhoto(ux: UxContext, modal: Overview) {
  const id = workerOf(ux, modal.id)?.photo?.id
  if (!modal.id || modal.photo?.id === id) return
  if (id === undefined) {
    add(ux, modal, { photo: undefined })
    return
  }
  modal.photo = { id, address: null }
  const address = await ux.call('worker-photo', modal.id).catch(() => null)
  if (modal.photo.id === id) add(ux, modal, { photo: { id, address } })
}

export const dialogs = {
  'x-profile': {
    title: 'Worker overview',
    width: 'wide',
    first: '.actions .btn',
    draw,
    drawn(ux, modal) {
      if (!workerOf(ux, modal.id)) {
        // It was deleted, in the profile that lay over this.
        ux.close()
        return
      }
      if (chosen.id !== modal.id) Object.assign(chosen, { id: modal.id, month: '' })
      void loadMonth(ux, modal)
      void loadPhoto(ux, modal)
    },
  },
} satisfies Dialogs

function choose(ux: UxContext, choice: Partial<typeof chosen>) {
  Object.assign(chosen, choice)
  ux.refreshModal({}, 'x-profile')
}

export const change = {
  // A year that is being typed begins as the year 2.
  workerProfileMonth: (ux, { value, validity }) => validity.valid && choose(ux, { month: value }),
  workerProfileChart: (ux, { value }) => choose(ux, { chart: value as Chart }),
} satisfies Fields

/** Takes over the new state and shows it in the open overview. */
function show(ux: UxContext, state: Awaited<ReturnType<typeof ux.mutate>> | false) {
  if (!state) return
  ux.receive(state)
  ux.refreshModal({}, 'x-profile')
}

export const actions = {
  'x-profile': { atOnce: true, do: (ux, id) => ux.open({ type: 'x-profile', id }, { over: true }) },
  // An invoice that is looked up here leads back here.
  'open-document': {
    only: ({ modal }) => modal?.type === 'x-profile',
    atOnce: true,
    do: (ux, id) => ux.open({ type: 'document', id }, { over: true }),
  },
  async 'x-timesheet-link'(ux, id, { dataset }) {
    const { T } = ux
    const question = T(
      'Count these hours once? The entry made by hand then belongs to the invoice and its job, and can’t be changed any more.',
    )
    if (!(await confirm(question))) return
    await ux.mutate('timesheet-link', { id, sourceId: dataset['source'] ?? '' })
    ux.refreshModal({}, 'x-profile')
  },
  async 'x-timesheet-delete'(ux, id) {
    const { T } = ux
    const question = T('Delete these hours? They then count neither for the pay nor for the job.')
    if (!(await confirm(question, { yes: T('Delete'), danger: true }))) return
    await ux.mutate('timesheet-delete', { id, confirm: true })
    ux.refreshModal({}, 'x-profile')
  },
  async 'x-leave-delete'(ux, id) {
    const { T } = ux
    if (!(await confirm(T('Delete this holiday? Its hours can be taken again.'), { yes: T('Delete'), danger: true }))) return
    await ux.mutate('leave-delete', { id, confirm: true })
    ux.refreshModal({}, 'x-profile')
  },
  async 'x-worker-report'({ T, call, notify }, id) {
    if (await call('worker-statement-export', id)) notify(T('PDF saved'))
  },
  'x-worker-photo': async (ux, id) => show(ux, await ux.call('worker-photo-choose', id)),
  'x-worker-document-add': async (ux, id) => show(ux, await ux.call('worker-document-add', id)),
  'x-worker-document-export': (ux, id) => ux.modal?.id && ux.call('worker-document-export', { workerId: ux.modal.id, id }),
  async 'x-worker-asset-remove'(ux, id) {
    const { T, modal } = ux
    if (!modal?.id) return
    if (
      !(await confirm(T('Remove this attachment from the current records? Existing backups may still contain it.'), { yes: T('Remove') }))
    )
      return
    show(ux, await ux.call('worker-attachment-remove', { workerId: modal.id, id, photo: id === 'photo' }))
  },
} satisfies Actions
