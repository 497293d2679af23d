// Whether a worker's pay and holiday figures can be relied on, the settings that they follow from, and the average pay of a holiday.
import {
  actions as buttons,
  area,
  B,
  check,
  choices,
  field,
  fold,
  grid,
  notice,
  outcome,
  select,
  submit,
  sums,
  table,
} from '../../shared/builders.ts'
import { DATE, M, pill } from '../../shared/builders.ts'
import { add, today, valid } from '../../shared/business-date.ts'
import { type Content, html, type Markup, nothing } from '../../shared/markup.ts'
import { HOLIDAY_SCENARIOS } from '../../shared/records/staff.ts'
import type { HolidaySummary, ReviewReason, WorkerMonthReport } from '../../shared/staff-figures.ts'
import type { VisibleWorker } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { csv, money, referencePay, type ReferencePayResult } from '../../shared/worker-planning-core.ts'
import { fillIn } from '../common/numbers.ts'
import { element, paint } from '../common/paint.ts'
import type { Actions, Dialogs, FormValues, Forms, UxContext } from '../context.ts'

type Ux = Pick<UxContext, 'T' | 'day'>

const REASONS: Readonly<Record<ReviewReason, Text>> = {
  MONTH_BOUNDARY: 'Crosses the selected month',
  CURRENT_PERIOD: 'Current period is not complete',
  WORK_REVIEW: 'Work identities need review',
  UNSUPPORTED_RULES:
    'This pay estimate is outside the supported tax-year or profile rules. Check the tax year, code and worker settings in the full-period calculator. No deduction or net-pay total is shown.',
  PROFILE_REVIEW_REQUIRED: 'Confirm worker settings before relying on this estimate.',
  SPECIAL_CIRCUMSTANCES: 'Special holiday circumstances need an adjusted calculation; this standard estimate is incomplete.',
  LEAVE_YEAR_ENDED: 'This leave year has ended. Review the next leave year and any carry-over; no carry-over is added automatically.',
  LEAVE_YEAR_NOT_STARTED: 'This leave year has not started.',
  LEAVE_YEAR_BEFORE_REFORM: 'The 12.07% method is unavailable for leave years starting before 1 April 2024.',
  IRREGULAR_SCOPE_REVIEW:
    'Recorded-hours estimate only. Confirm the pay-period boundaries, statutory cap, sickness/family leave and contractual extras. Holiday pay needs eligible gross-pay history; net payments are not a reference-pay average.',
  LEAVE_BEFORE_EMPLOYMENT_START: 'Holiday calculation needs review',
}

const span = ({ day }: Ux, { from, to }: { from: string; to: string }) => `${day(from)} → ${day(to)}`
const savedBoundaries = ({ T }: Ux) =>
  html`<small>${T('Uses your saved pay-period boundaries. Payment dates and official payroll calculations remain separate.')}</small>`

/** The weeks or months that a worker is paid for, and why their pay can or can't be added up. */
export function planning(ux: Ux, { planningPeriods: periods, planningReasons: reasons }: WorkerMonthReport): Markup {
  const { T } = ux
  const [first, last] = [periods[0], periods.at(-1)]
  if (!first || !last) return nothing
  const why = reasons.includes('UNSUPPORTED_RULES')
    ? REASONS.UNSUPPORTED_RULES
    : 'A monthly total cannot use deductions from part of a pay period. Review the dates below; the pay calculator accepts a complete period. Recorded hours and earnings remain unchanged.'
  return fold(
    T('Pay-period review'),
    [
      reasons.length > 0 && notice(T(why), { warm: true }),
      savedBoundaries(ux),
      table(
        T('Pay-period review'),
        [
          { label: T('Period'), kind: 'date' },
          { label: T('Recorded hours'), kind: 'number' },
          { label: T('Gross work earnings'), kind: 'number' },
          { label: T('Review') },
        ],
        periods.map(({ hours, base, reasons, ...period }) => [
          span(ux, period),
          hours.toFixed(3),
          M(base),
          reasons.length > 0 ? reasons.map(reason => T(REASONS[reason])).join('; ') : T('Recorded period complete'),
        ]),
      ),
    ],
    { open: reasons.length > 0, value: span(ux, { from: first.from, to: last.to }) },
  )
}

/** First whether the holiday can be relied on, then why not, then how it was earned. `mend`: the button to where it can be put right. */
export function holiday(ux: Ux, summary: HolidaySummary | undefined, mend?: Content): Content {
  if (!summary) return nothing
  const { T } = ux
  const { needsReview, asOf, reviewReasons, reviewedCapHours, uncappedEntitlement, periods } = summary
  return [
    needsReview && notice(T('Holiday calculation needs review'), { warm: true, buttons: mend }),
    html`<div><p>${T('Leave year')}: ${span(ux, summary)} · ${ux.day(asOf)}</p>${reviewReasons.map(reason => html`<p><small>${T(REASONS[reason])}</small></p>`)}</div>`,
    reviewedCapHours !== null &&
      html`<p>${T('Reviewed cap applied, hours')}: ${reviewedCapHours} · ${T('Accrual before cap, hours')}: ${uncappedEntitlement ?? '—'}</p>`,
    periods.length > 0 &&
      fold(T('Holiday accrual by pay period'), [
        savedBoundaries(ux),
        table(
          T('Holiday accrual by pay period'),
          [
            { label: T('Period'), kind: 'date' },
            { label: T('Recorded hours'), kind: 'number' },
            { label: T('Before rounding, hours'), kind: 'number' },
            { label: T('Rounded hours'), kind: 'number' },
            { label: T('Review') },
          ],
          periods.map(({ hours, rawHours, roundedHours, completed, ...period }) => [
            span(ux, period),
            hours.toFixed(3),
            rawHours.toFixed(4),
            roundedHours,
            completed ? T('Recorded period complete') : pill(T('Provisional — not accrued yet'), 'blue'),
          ]),
        ),
      ]),
  ]
}

// ---- Settings of a worker

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'] as const satisfies readonly Text[]
const weekdays = ({ T }: Ux) => WEEKDAYS.map((day, i) => [i, T(day)] as const)

const SCENARIOS: Readonly<Record<(typeof HOLIDAY_SCENARIOS)[number], Text>> = {
  standard: 'Standard statutory case',
  sickness: 'Sickness adjustment needed',
  family: 'Family leave adjustment needed',
  carryover: 'Carry-over needs review',
  enhanced: 'Enhanced or other contractual case',
  other: 'Other',
}

/** A part of the worker's form. */
export function settings(ux: Ux, worker: Partial<VisibleWorker>): Markup {
  const { T } = ux
  const scenario = HOLIDAY_SCENARIOS.find(one => one === worker.holidayScenario) ?? 'standard'
  return fold(
    T('Pay periods and holiday review'),
    [
      grid(
        select(T('Weekly period ends on'), 'payWeekEnds', weekdays(ux), worker.payWeekEnds ?? 0),
        field(T('Monthly period starts on day · 1–28'), 'payMonthAnchor', {
          type: 'number',
          value: worker.payMonthAnchor ?? 1,
          min: 1,
          max: 28,
          step: 1,
          required: true,
        }),
        field(T('Reviewed annual holiday cap, hours · optional'), 'holidayCapHours', {
          type: 'number',
          value: worker.holidayCapHours,
          min: 0.01,
          max: 47_040,
        }),
        select(
          T('Holiday circumstances'),
          'holidayScenario',
          HOLIDAY_SCENARIOS.map(one => [one, T(SCENARIOS[one])]),
          scenario,
          { wide: true },
        ),
      ),
      check(T('I checked these settings against this worker’s contract and applicable rules.'), 'holidayReviewed', {
        checked: worker.holidayReviewed === true,
      }),
      grid(field(T('Rate effective date'), 'rateEffective', { type: 'date', value: today() })),
    ],
    { value: T(SCENARIOS[scenario]) },
  )
}

// ---- The average pay of a holiday

const REFERENCE: Readonly<Record<string, Text>> = {
  none: 'Normal paid week',
  unpaid: 'Unpaid week',
  sickness: 'Sickness in this week',
  family: 'Family leave in this week',
}

const MOST_WEEKS = 104

/** The last Saturday before today. */
function lastSaturday() {
  const weekday = new Date(today()).getUTCDay()
  return add(today(), -((weekday + 1) % 7 || 7))
}

/** The fields have names so that typed weeks count as unsaved work. */
const weekRow = ({ T }: Ux, ending: string) =>
  html`<tr>
    <td><input type="date" name="ending" min="${DATE.min}" max="${DATE.max}" value="${ending}" aria-label="${T('Week ending')}"></td>
    <td class="num"><input type="text" name="gross" inputmode="decimal" autocomplete="off" min="0" step="0.01" placeholder="0.00" aria-label="${T('Gross eligible pay £')}"></td>
    <td><select name="reason" aria-label="${T('Review')}">${choices(Object.entries(REFERENCE).map(([value, label]) => [value, T(label)]))}</select></td>
    <td class="do">${B('wr-remove-week', '×', { class: 'small plain', 'aria-label': T('Remove week') })}</td>
  </tr>`

/** `id`: the worker whose employment start it begins with. */
export function reference(ux: Ux & Pick<UxContext, 'D'>, id?: string): Markup {
  const { T, D } = ux
  const start = D().workers.find(worker => worker.id === id)?.start
  return html`<form data-form="wr-reference">
    <p class="muted">${T('Read-only planning tool. Use eligible gross pay, not take-home payments. Enter every complete week back to 52 paid eligible weeks, up to 104 weeks; mark unpaid, sickness and family-leave weeks.')}</p>
    <div class="beside">
      <div class="most">
        ${grid(
          field(T('First day of leave'), 'leaveDate', { type: 'date', value: today(), required: true }),
          field(T('Employment start'), 'employmentStart', { type: 'date', value: start || today(), required: true }),
          select(T('Weekly period ends on'), 'weekEnding', weekdays(ux), 6),
          select(
            T('History entry method'),
            'historyMethod',
            [
              ['rows', T('Enter weeks in a table')],
              ['csv', T('Paste weekly CSV · advanced')],
            ],
            'rows',
            { wide: true },
          ),
        )}
        <div class="stack" data-method="rows">
          <div class="card table"><table aria-label="${T('Holiday pay: gross-week reference')}">
            <thead><tr><th scope="col">${T('Week ending')}</th><th scope="col" class="num">${T('Gross eligible pay £')}</th><th scope="col">${T('Review')}</th><td></td></tr></thead>
            <tbody>${weekRow(ux, lastSaturday())}</tbody>
          </table></div>
          ${B('wr-add-week', T('Add previous week'), { class: 'small', icon: 'add' })}
        </div>
        <div data-method="csv" hidden>
          ${area(T('Weekly history: week ending, gross GBP, reason'), 'history', {
            maxlength: 30_000,
            rows: 10,
            hint: T(
              'One CSV row per week: 2026-10-10,300.00,none. Reasons: none, unpaid, sickness, family. Dates use YYYY-MM-DD; money uses a decimal point. No names or bank details are needed.',
            ),
          })}
        </div>
        ${check(T('I entered gross eligible pay, not net payments.'), 'grossConfirmed', { required: true })}
        ${check(T('I entered all available complete weeks in the required reference period.'), 'historyComplete', { required: true })}
      </div>
      ${outcome()}
    </div>
    ${buttons(submit(T('Calculate reference pay')))}
  </form>`
}

export function referenceResult({ T, day }: Ux, { status, averageWeeklyPence, paidWeeks, missing }: ReferencePayResult): Markup {
  const dates = missing.slice(0, 12).map((date, i) => html`${i > 0 && ', '}<span class="num">${day(date)}</span>`)
  return html`${sums([
    [T('Average gross pay per eligible week'), averageWeeklyPence === null ? '—' : M(averageWeeklyPence), 'main'],
    [T('Eligible paid weeks'), `${paidWeeks} / 52`],
  ])}
  ${
    status !== 'planning-estimate' &&
    notice([T('Missing complete weeks: enter the missing dates before relying on an average.'), ' ', dates], { warm: true })
  }
  <small>${T('Read-only planning tool. Use eligible gross pay, not take-home payments. Enter every complete week back to 52 paid eligible weeks, up to 104 weeks; mark unpaid, sickness and family-leave weeks.')}</small>`
}

const weeksOf = (form: HTMLFormElement) => [...form.querySelectorAll('tbody tr')]
const controls = (week: Element) => [...week.querySelectorAll<HTMLInputElement>('input, select')].map(({ value }) => value)

function entriesOf({ historyMethod, history }: FormValues, form: HTMLFormElement) {
  if (historyMethod === 'csv') return csv(history)
  return weeksOf(form).map(week => {
    const [ending, gross, reason] = controls(week)
    return { ending, grossPence: money(gross), reason }
  })
}

export const dialogs = {
  'wr-reference': { title: 'Holiday pay: gross-week reference', width: 'wide', draw: (ux, { id }) => reference(ux, id) },
} satisfies Dialogs

export const actions = {
  'wr-reference': { atOnce: true, do: (ux, id) => ux.open({ type: 'wr-reference', id }, { over: true }) },
  'wr-add-week': {
    atOnce: true,
    do(ux, _id, trigger) {
      const weeks = weeksOf(trigger.closest('form') as HTMLFormElement)
      if (weeks.length >= MOST_WEEKS) return
      const last = weeks.at(-1)
      const [ending] = last ? controls(last) : []
      const week = element(html`<table><tbody>${weekRow(ux, add(valid(ending) ? ending : today(), -7))}</tbody></table>`).querySelector(
        'tr',
      )
      if (!week) return
      last?.after(week)
      week.querySelector('input')?.focus()
    },
  },
  'wr-remove-week': {
    atOnce: true,
    do(_ux, _id, trigger) {
      const week = trigger.closest('tr')
      const neighbour = week?.previousElementSibling ?? week?.nextElementSibling
      if (neighbour) {
        week?.remove()
        neighbour.querySelector('button')?.focus()
      } else {
        const amount = week?.querySelector<HTMLInputElement>('[inputmode]')
        if (amount) fillIn(amount, '')
      }
    },
  },
} satisfies Actions

export const forms = {
  'wr-reference': {
    /** Nothing is ever saved here. But once the average stands there, the weeks have served. */
    send(ux, values, form) {
      const result = form.querySelector('.outcome')
      try {
        const { leaveDate, employmentStart, weekEnding, grossConfirmed, historyComplete } = values
        const pay = referencePay({
          leaveDate,
          employmentStart,
          weekEnding: Number(weekEnding),
          entries: entriesOf(values, form),
          grossConfirmed: grossConfirmed === 'on',
          historyComplete: historyComplete === 'on',
        })
        paint(result, referenceResult(ux, pay))
        return pay.status === 'planning-estimate'
      } catch (error) {
        const [code] = (error as Error).message.split(' ')
        const text = ux.T('Check dates, money, week endings and duplicate rows. No records were changed.')
        paint(result, notice(`${text} [${code}]`, { warm: true }))
        return false
      }
    },
    change: {
      historyMethod(_ux, { form, value }) {
        for (const block of form?.querySelectorAll<HTMLElement>('[data-method]') ?? []) block.hidden = block.dataset['method'] !== value
      },
    },
  },
} satisfies Forms
