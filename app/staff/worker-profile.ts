import { rateAt } from '../shared/worker-planning-core.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { ScheduleRow, Worker } from '../shared/records.ts'
import { REGIONS } from '../shared/records/preferences.ts'
import { ENGAGEMENTS, NI_CATEGORIES } from '../shared/records/staff.ts'
import { refusal } from '../shared/refusal.ts'
import { date, decimal, id, numeric, oneOf, text, ticked, today } from '../records/helpers.ts'
import { thisYear } from '../shared/tax-year.ts'
import { countsFrom, fromStart, lastUpTo, withRow } from './dated.ts'
import * as settings from './worker-settings.ts'

/** The form of a worker's profile, with the days from which a changed schedule and a changed rate count. */
export type WorkerForm = Fields<keyof Worker | 'hoursEffective' | 'rateEffective'>

const NI_NUMBER = /^(?!BG|GB|KN|NK|NT|TN|ZZ)[A-CEGHJ-PR-TW-Z][A-CEGHJ-NPR-TW-Z]\d{6}[A-D]$/

/** A worker's profile out of its form. The stored one stays as it is; a new profile has none. */
export function workerInput(input: WorkerForm, stored: Partial<Worker> = {}): Worker {
  const [firstName, lastName] = [text(input.firstName, 100), text(input.lastName, 100)]
  const worker: Worker = {
    ...stored,
    active: input.active === undefined ? (stored.active ?? true) : ticked(input.active),
    inactiveReason: text(input.inactiveReason, 1000),
    id: text(input.id, 80) || id(),
    name: text(input.name, 150) || text(`${firstName} ${lastName}`, 150),
    role: text(input.role, 150),
    firstName,
    lastName,
    niNumber: text(input.niNumber, 30).toUpperCase().replace(/\s/g, ''),
    address: text(input.address, 1000),
    phone: text(input.phone, 40),
    insuranceNumber: text(input.insuranceNumber, 100),
    insuranceExpiry: text(input.insuranceExpiry, 10),
    email: text(input.email, 160),
    status: oneOf(['contractor'], input.status, 'employee'),
    engagement: oneOf(ENGAGEMENTS, input.engagement, stored.engagement ?? 'permanent'),
    rate: decimal(input.rate),
    weeklyHours: numeric(input.weeklyHours ?? '', 168),
    daysPerWeek: numeric((input.daysPerWeek ?? '') === '' ? 5 : input.daysPerWeek, 7),
    holidayType: oneOf(['irregular'], input.holidayType, 'regular'),
    holidayPay: oneOf(['rolled'], input.holidayPay, 'normal'),
    start: date(input.start) ? input.start : today(),
    leaveYear: date(input.leaveYear) ? input.leaveYear : thisYear().from,
    region: oneOf(REGIONS, input.region, 'England'),
    payPeriod: oneOf(['monthly'], input.payPeriod, 'weekly'),
    taxCode: text(input.taxCode, 20) || '1257L',
    niCategory: oneOf(NI_CATEGORIES, input.niCategory, 'A'),
    pension: ticked(input.pension),
    notes: text(input.notes, 2000),
  }
  checkPayrollRegion(worker)
  if (worker.niNumber && !NI_NUMBER.test(worker.niNumber)) throw refusal('Enter a valid UK National Insurance number or leave it blank.')
  if (worker.insuranceExpiry && !date(worker.insuranceExpiry)) throw refusal('Choose a valid insurance expiry date.')
  if (!worker.name || worker.daysPerWeek === 0) throw refusal('Add worker name and normal working days.')
  if (worker.holidayPay === 'rolled' && worker.holidayType !== 'irregular') {
    throw refusal('Rolled-up holiday pay is supported only for irregular-hours/part-year workers.')
  }

  worker.hoursHistory = schedule(worker, input, stored)
  const inForce = lastUpTo(worker.hoursHistory, today())
  if (inForce) Object.assign(worker, { weeklyHours: inForce.weeklyHours, daysPerWeek: inForce.daysPerWeek })
  Object.assign(worker, settings.input(input, stored))
  worker.rateHistory = settings.history(worker, input, stored)
  worker.rate = rateAt(worker, today())
  return worker
}

/** HMRC's codes name their country. The estimate taxes by the region, so the two must agree. */
export function checkPayrollRegion({ status, taxCode, region }: Pick<Worker, 'status' | 'taxCode' | 'region'>): void {
  if (status !== 'employee') return
  if (taxCode.startsWith('S') && region !== 'Scotland') {
    throw refusal(
      'Tax code {code} requires Scotland in the worker profile. Review the worker region and HMRC tax code before saving or calculating pay.',
      { code: taxCode },
    )
  }
  if (taxCode.startsWith('C') && region !== 'Wales') {
    throw refusal(
      'Tax code {code} requires Wales in the worker profile. Review the worker region and HMRC tax code before saving or calculating pay.',
      { code: taxCode },
    )
  }
}

function schedule({ start, weeklyHours, daysPerWeek }: Worker, { hoursEffective }: WorkerForm, stored: Partial<Worker>): ScheduleRow[] {
  if (!stored.hoursHistory) return [{ date: start, weeklyHours, daysPerWeek }]
  const rows = fromStart(stored.hoursHistory, start)
  const differs = (row: Partial<ScheduleRow>) => row.weeklyHours !== weeklyHours || row.daysPerWeek !== daysPerWeek
  const chosen = date(hoursEffective) ? hoursEffective : today()
  if (!differs(stored) && chosen === today()) return rows
  const day = countsFrom(chosen, start, today())
  if (day < start) throw refusal('Schedule change cannot precede employment start.')
  return differs(lastUpTo(rows, day) ?? stored) ? withRow(rows, { date: day, weeklyHours, daysPerWeek }) : rows
}
