import type { RateRow, Worker } from '../shared/records.ts'
import { HOLIDAY_SCENARIOS } from '../shared/records/staff.ts'
import { refusal } from '../shared/refusal.ts'
import { rateAt } from '../shared/worker-planning-core.ts'
import { date, oneOf, ticked, today } from '../records/helpers.ts'
import { isWhole } from '../records/values.ts'
import { countsFrom, fromStart, withRow } from './dated.ts'
import type { WorkerForm } from './worker-profile.ts'

/** Hours. It only keeps out what nobody can mean. */
const LARGEST_CAP = 47_040

type Settings = Required<Pick<Worker, 'payWeekEnds' | 'payMonthAnchor' | 'holidayCapHours' | 'holidayScenario' | 'holidayReviewed'>>

/** Settings that the form may leave out; then they stay. */
export function input(form: WorkerForm, stored: Partial<Worker>): Settings {
  const payWeekEnds = Number(form.payWeekEnds ?? stored.payWeekEnds ?? 0)
  const payMonthAnchor = Number(form.payMonthAnchor ?? stored.payMonthAnchor ?? 1)
  if (!isWhole(payWeekEnds, 0, 6) || !isWhole(payMonthAnchor, 1, 28)) throw refusal('Choose valid pay-period boundaries.')

  const cap = form.holidayCapHours === undefined ? stored.holidayCapHours : form.holidayCapHours
  const holidayCapHours = cap === '' || cap === null || cap === undefined ? null : Number(cap)
  if (holidayCapHours !== null && !(holidayCapHours > 0 && holidayCapHours <= LARGEST_CAP)) {
    throw refusal('Enter a valid reviewed holiday cap in hours.')
  }
  const holidayScenario = oneOf(HOLIDAY_SCENARIOS, form.holidayScenario ?? stored.holidayScenario ?? 'standard')
  if (!holidayScenario) throw refusal('Choose a supported holiday review category.')
  return {
    payWeekEnds,
    payMonthAnchor,
    holidayCapHours,
    holidayScenario,
    holidayReviewed: form.holidayReviewed === undefined ? Boolean(stored.holidayReviewed) : ticked(form.holidayReviewed),
  }
}

/** The rates of the profile that is being built, with the one that was typed. */
export function history({ start, rate }: Worker, { rateEffective }: WorkerForm, stored: Partial<Worker>): RateRow[] {
  if (stored.rate === undefined) return [{ date: start, rate }]
  const rows = fromStart(stored.rateHistory ?? [{ date: stored.start || start, rate: stored.rate }], start)
  const chosen = rateEffective || today()
  if (rate === stored.rate && chosen === today()) return rows
  const day = date(chosen) && countsFrom(chosen, start, today())
  if (!day || day < '0001-01-01' || chosen > today() || day < start) {
    throw refusal('Use a valid effective date up to today; schedule future increases in Rate management.')
  }
  return rateAt({ rate: stored.rate, rateHistory: rows }, day) === rate ? rows : withRow(rows, { date: day, rate })
}
