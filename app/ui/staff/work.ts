// What is recorded of workers from day to day, in small dialogs, and what a pay would come to.
import {
  actions as buttons,
  area,
  B,
  choices,
  facts,
  field,
  grid,
  hours,
  M,
  notice,
  outcome,
  select,
  submit,
  sums,
} from '../../shared/builders.ts'
import { today, valid } from '../../shared/business-date.ts'
import { attributes, type Content, html, type Markup } from '../../shared/markup.ts'
import { BELOW_MINIMUM, type PayrollEstimate } from '../../shared/staff-figures.ts'
import type { VisibleWorker } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { rateAt } from '../../shared/worker-planning-core.ts'
import { dayRefused } from '../common/closed-period.ts'
import { isMeant } from '../common/last-year.ts'
import { fillIn } from '../common/numbers.ts'
import { paint } from '../common/paint.ts'
import { isSole } from '../common/is-sole.ts'
import { maybeTwice } from '../common/separate-cost.ts'
import type { Actions, Dialogs, Forms, Modal, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import { editableIn } from './overview.ts'

const NONE = ['', '—'] as const

const jobs = ({ D }: UxContext) => [NONE, ...D().jobs.map(({ id, name, title }) => [id, name || title] as const)]

/** A dialog about one worker: the one it was opened for, or the first there is. */
const forWorker =
  (draw: (ux: UxContext, worker: VisibleWorker, modal: Modal) => Content, { onlyActive = false } = {}) =>
  (ux: UxContext, modal: Modal): Markup => {
    const { T, D } = ux
    const { workers } = D()
    const known = workers.find(({ id }) => id === modal.id)
    const worker = known ?? workers.find(({ active }) => active || !onlyActive)
    if (!worker) return html`<p>${T('Add a worker first')}</p>`
    return html`<form${attributes({ 'data-form': modal.type, 'data-known': Boolean(known) })}>${draw(ux, worker, modal)}</form>`
  }

/** Who is known already need not be chosen: it begins with the figure. */
const begins = (name: string) => `form[data-known] [name="${name}"], form:not([data-known]) [name="workerId"]`

/** Who and when. */
const whoAndWhen = ({ T, D }: UxContext, chosen: VisibleWorker, { wide = true } = {}) => [
  select(
    T('Worker'),
    'workerId',
    D()
      .workers.filter(({ id, active }) => active || id === chosen.id)
      .map(({ id, name }) => [id, name]),
    chosen.id,
    { wide },
  ),
  field(T('Date'), 'date', { type: 'date', value: today(), required: true }),
]

const hoursField = ({ T }: UxContext, value: number, max = 24) =>
  field(T('Hours'), 'hours', { type: 'number', value, max, step: 0.001, required: true })
const rateField = ({ T }: UxContext, rate: number) =>
  field(T('Hourly rate £'), 'rate', { type: 'number', value: rate / 100, step: 0.001, required: true })
const notes = ({ T }: UxContext, value = '', maxlength = 2000) => area(T('Private notes'), 'notes', { value, maxlength })
const save = ({ T }: UxContext) => buttons(submit(T('Save')), B('close', T('Cancel')))

// ---- Hours

/** Work of the same worker that stands in the records already, on an invoice or as an entry of its own. */
const sameWork = ({ T, day, D }: UxContext, workerId: string) => [
  ['', T('Separate work entry')] as const,
  ...D()
    .workEntries.filter(row => row.workerId === workerId)
    .map(
      row =>
        [row.originId, `${day(row.date)} · ${row.number || row.description} · ${T('{hours} h', { hours: hours(row.hours) })}`] as const,
    ),
]

const recordHours = forWorker(
  (ux, worker, { jobId }) => {
    const { T } = ux
    return [
      grid(...whoAndWhen(ux, worker), hoursField(ux, 1), rateField(ux, rateAt(worker, today()))),
      grid(
        select(T('Site / job'), 'jobId', jobs(ux), jobId as string | undefined, { long: true }),
        select(T('Same existing work · optional'), 'originId', sameWork(ux, worker.id), '', {
          long: true,
          hint: T('Link only the same actual work. Date, job, hours and rate must match. Separate jobs on one date are added together.'),
        }),
      ),
      notes(ux),
      save(ux),
    ]
  },
  { onlyActive: true },
)

function correctHours(ux: UxContext, { id }: Modal): Markup {
  const { T, D, allowed } = ux
  const entry = D().timesheets.find(entry => entry.id === id)
  if (!entry || !allowed('workers.manage') || !editableIn(D()).has(entry.id)) return notice(T('Needs review'))
  return html`<form data-form="x-timesheet-edit">
    <input type="hidden" name="id" value="${entry.id}">
    <input type="hidden" name="expectedRevision" value="${entry.correctionVersion === 1 ? entry.revision : 0}">
    <input type="hidden" name="workerId" value="${entry.workerId}">
    <strong>${D().workers.find(({ id }) => id === entry.workerId)?.name}</strong>
    ${grid(
      field(T('Date'), 'date', { type: 'date', value: entry.date, required: true }),
      field(T('Hours'), 'hours', { type: 'number', value: entry.hours, max: 24, step: 0.001, required: true }),
      rateField(ux, entry.rate),
      // A job that this user may not see stays the entry's.
      (!entry.jobId || D().jobs.some(({ id }) => id === entry.jobId)) &&
        select(T('Site / job'), 'jobId', jobs(ux), entry.jobId, { long: true }),
    )}
    ${notes(ux, entry.notes)}
    ${field(T('Reason'), 'reason', { required: true })}
    ${save(ux)}
  </form>`
}

// ---- Payments and leave

const recordPayment = forWorker((ux, worker) => {
  const { T, D } = ux
  return [
    // Who has hours of their own on a job stands among the workers.
    isSole(ux) && notice(T('Do not record your own pay here: for a sole trader it is not a business cost.')),
    grid(
      ...whoAndWhen(ux, worker),
      field(T('Net paid to worker £'), 'amount', { type: 'number', required: true }),
      field(T('Total company cost £'), 'companyCost', { type: 'number', required: true }),
      field(T('Payment reference'), 'reference', { maxlength: 100 }),
    ),
    html`<small>${T('The total company cost includes the tax and National Insurance that you pay to HMRC. Do not record them again as an expense.')}</small>`,
    grid(select(T('Job · optional'), 'jobId', [NONE, ...D().jobs.map(({ id, title }) => [id, title] as const)], '', { wide: true })),
    notes(ux, '', 1000),
    save(ux),
  ]
})

function reversePayment({ T, day, D }: UxContext, { id }: Modal): Markup {
  const payment = D().workerPayments.find(payment => payment.id === id)
  if (!payment) return notice(T('Choose an original payment.'))
  const { workerId, date, amount, companyCost } = payment
  return html`<form data-form="x-worker-payment-reverse">
    <input type="hidden" name="id" value="${payment.id}">
    ${facts([
      [T('Worker'), D().workers.find(({ id }) => id === workerId)?.name],
      [T('Payment date'), day(date)],
      [T('Amount'), M(amount)],
      [T('Total company cost'), M(companyCost)],
    ])}
    <p>${T('For a payment that was entered by mistake. It stays in the history, and an entry of the same day takes it back. Then record the right one.')}</p>
    ${area(T('Reason'), 'reason', { required: true, maxlength: 1000, rows: 2 })}
    ${buttons(submit(T('Reverse payment')), B('close', T('Cancel')))}
  </form>`
}

const recordLeave = forWorker((ux, worker) => [grid(...whoAndWhen(ux, worker), hoursField(ux, 1, 744)), notes(ux, '', 1000), save(ux)])

// ---- What a pay comes to

const settings = ({ T }: UxContext, { taxCode, niCategory, payPeriod, region }: VisibleWorker) =>
  `${T('Profile settings')}: ${taxCode} · ${T('NI @category')} ${niCategory} · ${T(payPeriod === 'monthly' ? 'Monthly' : 'Weekly')} · ${T(region as Text)}`

const payCalculator = forWorker((ux, worker) => {
  const { T } = ux
  return [
    notice(T('Enter the entire weekly/monthly pay period. This annualised planning estimate is not an official PAYE calculation.')),
    html`<div class="beside"><div>
      ${grid(...whoAndWhen(ux, worker, { wide: false }), hoursField(ux, 10, 744), rateField(ux, worker.rate))}
      <small data-settings>${settings(ux, worker)}</small>
    </div>${outcome()}</div>`,
    buttons(submit(T('Calculate'))),
  ]
})

const payResult = ({ T, day }: UxContext, pay: PayrollEstimate) => html`${sums([
  [T('Gross pay'), M(pay.gross)],
  [T('Income Tax'), M(pay.incomeTax)],
  [T('Employee NI'), M(pay.employeeNI)],
  [T('Net pay estimate'), M(pay.net), 'main'],
  [T('Employer NI'), M(pay.employerNI)],
  [T('Total employer cost'), M(pay.employerCost), 'main'],
])}
  <small>${T('Holiday pay')}: ${M(pay.holiday)} · ${T('Employee pension')}: ${M(pay.pensionEmployee)} · ${T('Employer pension')}: ${M(pay.pensionEmployer)}</small>
  ${pay.warnings.map((warning, i) => {
    const { minimumWage } = pay
    const isWage = minimumWage && i === pay.warnings.length - 1
    return html`<small>${isWage ? T(BELOW_MINIMUM, { ...minimumWage, from: day(minimumWage.from) }) : T(warning as Text)}</small>`
  })}`

// ---- Sites

const site = ({ T, D }: UxContext) => html`<form data-form="x-job">
  ${grid(
    field(T('Site / job name'), 'name', { required: true, maxlength: 200, long: true }),
    select(T('Client'), 'clientId', [NONE, ...D().clients.map(({ id, name }) => [id, name] as const)], '', { long: true }),
    area(T('Address'), 'address', { maxlength: 1000 }),
  )}
  ${buttons(submit(T('Save')), B('close', T('Cancel')))}
</form>`

// ---- How the fields follow each other

interface Controls {
  workerId: HTMLSelectElement
  date: HTMLInputElement
  rate: HTMLInputElement
  originId?: HTMLSelectElement
}
const controls = (form: HTMLFormElement | null) => form?.elements as unknown as Controls

/** Puts the worker's rate of the chosen day into the field, unless the user has typed another one. */
function syncRate({ D }: UxContext, form: HTMLFormElement | null, { reset = false } = {}) {
  if (!form || (form.dataset['typedRate'] && !reset)) return
  const { workerId, date, rate } = controls(form)
  const worker = D().workers.find(({ id }) => id === workerId.value)
  if (worker && valid(date.value)) fillIn(rate, String(rateAt(worker, date.value) / 100))
  else if (form.dataset['form'] === 'x-payroll') fillIn(rate, '')
  delete form.dataset['typedRate']
}

const clearResult = (_ux: UxContext, { form }: { form: HTMLFormElement | null }) => form?.querySelector('.outcome')?.replaceChildren()

/** Over the worker's overview, or whatever else it was asked for from. */
const opens = (type: string): Actions[string] => ({ atOnce: true, do: (ux, id) => ux.open({ type, ...(id && { id }) }, { over: true }) })

export const actions = {
  'x-timesheet': opens('x-timesheet'),
  'x-timesheet-edit': opens('x-timesheet-edit'),
  'x-worker-payment': opens('x-worker-payment'),
  'x-worker-payment-reverse': opens('x-worker-payment-reverse'),
  'x-leave': opens('x-leave'),
  'x-payroll': opens('x-payroll'),
  'x-job': opens('x-job'),
} satisfies Actions

export const dialogs = {
  'x-timesheet': { title: 'Record hours', first: begins('hours'), draw: recordHours },
  'x-timesheet-edit': { title: 'Edit', first: '[name="hours"]', draw: correctHours },
  'x-worker-payment': { title: 'Record payment @worker', first: begins('amount'), draw: recordPayment },
  'x-worker-payment-reverse': { title: 'Reverse payment', width: 'compact', draw: reversePayment },
  'x-leave': { title: 'Record leave', first: begins('hours'), draw: recordLeave },
  'x-payroll': { title: 'Pay calculator', width: 'wide', first: begins('hours'), draw: payCalculator },
  'x-job': { title: 'Site / job', draw: site },
} satisfies Dialogs

export const forms = {
  'x-timesheet': {
    async send(ux, { rate, ...values }, form) {
      // Whose rate wasn't typed gets the one that counts on that day, whatever the page knows of it.
      await ux.mutate('timesheet', form.dataset['typedRate'] ? { ...values, rate } : values)
      ux.close()
    },
    input: {
      rate(_ux, { form }) {
        if (form) form.dataset['typedRate'] = 'yes'
      },
    },
    change: {
      workerId(ux, { form, value }) {
        syncRate(ux, form, { reset: true })
        const { originId } = controls(form)
        if (originId) paint(originId, html`${choices(sameWork(ux, value), '')}`)
      },
      date: (ux, { form }) => syncRate(ux, form),
    },
    refused: (ux, _failure, form) =>
      dayRefused(ux, form, 'date', 'The work period is closed. Reopen it with a reason before adding worker hours.'),
  },
  'x-timesheet-edit': async (ux, { expectedRevision, ...values }) => {
    await ux.mutate('timesheet', { ...values, expectedRevision: Number(expectedRevision) })
    ux.close()
  },
  'x-worker-payment': {
    async send(ux, values) {
      if (!(await isMeant(ux, values['date'] ?? '', confirm))) return
      await ux.mutate('worker-payment', { ...values, confirmDuplicate: 'confirmDuplicate' in values })
      ux.close()
    },
    refused: (ux, failure, form) =>
      maybeTwice(ux, failure, form) ||
      dayRefused(ux, form, 'date', 'The worker payment period is closed. Reopen it with a reason before recording the payment.'),
  },
  'x-worker-payment-reverse': async (ux, { id = '', reason = '' }) => {
    await ux.mutate('worker-payment-reverse', { id, reason, confirm: true })
    ux.close()
  },
  'x-leave': async (ux, values) => {
    await ux.mutate('leave', values)
    ux.close()
  },
  'x-payroll': {
    draft: false,
    async send(ux, values, form) {
      const pay = await ux.call('payroll-estimate', values)
      paint(form.querySelector('.outcome'), payResult(ux, pay))
    },
    input: clearResult,
    change(ux, field) {
      clearResult(ux, field)
      const { form, name, value } = field
      if (name !== 'workerId' && name !== 'date') return
      syncRate(ux, form, { reset: true })
      const worker = ux.D().workers.find(({ id }) => id === value)
      const line = form?.querySelector('[data-settings]')
      if (worker && line) line.textContent = settings(ux, worker)
    },
  },
  'x-job': async (ux, values) => {
    await ux.mutate('job', values)
    ux.close()
  },
} satisfies Forms
