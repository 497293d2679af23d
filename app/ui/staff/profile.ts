import { actions as buttons, area, B, check, field, fold, folds, grid, inOneLine, select, submit } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { REGIONS } from '../../shared/records/preferences.ts'
import { ENGAGEMENTS, NI_CATEGORIES } from '../../shared/records/staff.ts'
import type { Worker } from '../../shared/records.ts'
import type { VisibleWorker } from '../../shared/state.ts'
import { thisYear } from '../../shared/tax-year.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Field, Fields, Forms, Modal, UxContext } from '../context.ts'
import { settings } from './review.ts'

const ENGAGEMENT = {
  permanent: 'Permanent',
  temporary: 'Temporary',
  probation: 'Probation period',
} as const satisfies Record<(typeof ENGAGEMENTS)[number], Text>

const CATEGORY = {
  A: 'standard',
  M: 'under 21',
  H: 'apprentice under 25',
  C: 'state pension age',
} as const satisfies Record<(typeof NI_CATEGORIES)[number], Text>

const PATTERN = {
  regular: 'Regular hours · annual entitlement',
  irregular: 'Irregular / part-year · per-period accrual',
} as const satisfies Record<Worker['holidayType'], Text>

const FREQUENCY = { weekly: 'Weekly', monthly: 'Monthly' } as const satisfies Record<Worker['payPeriod'], Text>

/** Six fields are enough to begin with a worker. The others wait in sections that say what they hold. */
function form(ux: UxContext, { id }: Modal): Markup {
  const { T, D, boot } = ux
  const stored = D().workers.find(worker => worker.id === id)
  const worker: Partial<VisibleWorker> = stored ?? {
    rate: 1500,
    weeklyHours: 0,
    daysPerWeek: 5,
    leaveYear: thisYear().from,
    start: today(),
  }
  const { holidayType = 'regular', payPeriod = 'weekly', taxCode = '1257L', engagement = 'permanent', active = true } = worker
  const translated = <K extends string>(labels: Readonly<Record<K, Text>>) =>
    Object.entries<Text>(labels).map(([value, label]) => [value, T(label)] as const)
  const known = (...values: (string | undefined)[]) => values.filter(Boolean).join(' · ')

  return html`<form data-form="x-worker">
    <input type="hidden" name="id" value="${stored?.id}">
    ${grid(
      field(T('Worker name'), 'name', { value: worker.name, required: true, maxlength: 150, wide: true }),
      field(T('Job title / role'), 'role', { value: worker.role, maxlength: 150, wide: true }),
    )}
    ${folds(
      fold(
        T('Personal details'),
        grid(
          field(T('First name'), 'firstName', { value: worker.firstName, maxlength: 100 }),
          field(T('Last name'), 'lastName', { value: worker.lastName, maxlength: 100 }),
          field(T('National Insurance number'), 'niNumber', { value: worker.niNumber, maxlength: 30 }),
          area(T('Address'), 'address', { value: worker.address, maxlength: 1000 }),
          field(T('Phone'), 'phone', { type: 'tel', value: worker.phone, maxlength: 40 }),
          field(T('Insurance policy · optional'), 'insuranceNumber', { value: worker.insuranceNumber, maxlength: 100 }),
          field(T('Insurance expiry · optional'), 'insuranceExpiry', { type: 'date', value: worker.insuranceExpiry }),
          field(T('Email'), 'email', { type: 'email', value: worker.email, maxlength: 160, wide: true }),
        ),
        { value: known(worker.niNumber, inOneLine(worker.address ?? ''), worker.phone) || '—' },
      ),
    )}
    ${grid(
      select(
        T('Employment status'),
        'status',
        [
          ['employee', T('Employee')],
          ['contractor', T('Contractor')],
        ],
        worker.status,
      ),
      field(T('Hourly rate £'), 'rate', { type: 'number', value: (worker.rate ?? 0) / 100, required: true }),
      field(T('Normal hours per week'), 'weeklyHours', { type: 'number', value: worker.weeklyHours, max: 168 }),
      field(T('Normal days per week'), 'daysPerWeek', { type: 'number', value: worker.daysPerWeek, max: 7 }),
    )}
    ${folds(
      fold(
        T('Holiday, pay and tax'),
        [
          grid(
            select(T('Holiday pattern'), 'holidayType', translated(PATTERN), holidayType, { wide: true }),
            select(
              T('Holiday pay'),
              'holidayPay',
              [
                ['normal', T('Pay when leave is taken')],
                ['rolled', T('Rolled-up · irregular workers only')],
              ],
              worker.holidayPay,
              { wide: true },
            ),
            field(T('Employment start'), 'start', { type: 'date', value: worker.start, required: true }),
            field(T('Leave year start'), 'leaveYear', { type: 'date', value: worker.leaveYear, required: true }),
            select(T('Pay frequency'), 'payPeriod', translated(FREQUENCY), payPeriod),
            select(
              T('Tax region'),
              'region',
              REGIONS.map(region => [region, T(region)]),
              worker.region,
            ),
            field(T('Tax code'), 'taxCode', { value: taxCode, maxlength: 20 }),
            select(
              T('NI category'),
              'niCategory',
              NI_CATEGORIES.map(category => [category, `${category} · ${T(CATEGORY[category])}`]),
              worker.niCategory,
              { wide: true },
            ),
          ),
          check(T('Pension estimate · relief at source'), 'pension', { checked: worker.pension === true }),
        ],
        { value: known(T(PATTERN[holidayType]), T(FREQUENCY[payPeriod]), taxCode, `${T('NI @category')} ${worker.niCategory ?? 'A'}`) },
      ),
      fold(T('Private notes'), area(T('Private notes'), 'notes', { value: worker.notes, maxlength: 2000 }), {
        value: worker.notes?.slice(0, 80) || '—',
      }),
      settings(ux, worker),
      fold(
        T('Employment arrangement'),
        [
          check(T('Currently working'), 'active', { checked: active }),
          area(T('Reason / status note'), 'inactiveReason', { value: worker.inactiveReason, maxlength: 1000 }),
          grid(
            field(T('Changed schedule effective from'), 'hoursEffective', { type: 'date', value: today() }),
            select(T('Employment arrangement'), 'engagement', translated(ENGAGEMENT), engagement),
          ),
          stored && boot.edition !== 'mini' && B('x-contact-delete', T('Delete'), { class: 'danger small', id: stored.id }),
        ],
        { value: known(T(ENGAGEMENT[engagement]), T(active ? 'Currently working' : 'No longer working')) },
      ),
    )}
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

/** Whoever changes what the holiday is reckoned with has to check it again. */
const withdraw = (_ux: UxContext, { form }: Field) => {
  const confirmed = form?.elements.namedItem('holidayReviewed')
  if (confirmed instanceof HTMLInputElement) confirmed.checked = false
}
const reckonedWith = {
  payWeekEnds: withdraw,
  payMonthAnchor: withdraw,
  weeklyHours: withdraw,
  daysPerWeek: withdraw,
  holidayType: withdraw,
  holidayScenario: withdraw,
  leaveYear: withdraw,
  holidayCapHours: withdraw,
} satisfies Fields

export const dialogs = {
  'x-worker': { title: 'Worker profile', width: 'wide', first: '[name="name"]', draw: form },
} satisfies Dialogs

export const actions = {
  'x-worker': { atOnce: true, do: (ux, id) => ux.open({ type: 'x-worker', ...(id && { id }) }, { over: true }) },
} satisfies Actions

export const forms = {
  'x-worker': {
    async send(ux, values) {
      await ux.mutate('worker', { ...values, active: 'active' in values, holidayReviewed: 'holidayReviewed' in values })
      ux.close()
    },
    refused(_ux, { code, message }, form) {
      const number = form.elements.namedItem('niNumber')
      if (!code.startsWith('WORKER_NI_') || !(number instanceof HTMLInputElement)) return false
      number.setCustomValidity(message)
      number.reportValidity()
      return true
    },
    input: { ...reckonedWith, niNumber: (_ux, number) => number.setCustomValidity('') },
    change: reckonedWith,
  },
} satisfies Forms
