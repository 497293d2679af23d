import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessRecords, StaffWork } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { date, decimal, id, text } from '../helpers.ts'
import { isList, isNumber, isWhole } from '../values.ts'

const DAY = 24_000

type TypedHours = Fields<keyof StaffWork | 'rateGBP'>

interface PrivateHoursInput {
  staffWork?: unknown
  workerIds: readonly string[]
  lines: readonly unknown[]
  workLocation: string
}

/** The private worker hours of a draft, checked. They stand behind an invoice line and are never printed. */
export function staffWork({ workers }: Pick<BusinessRecords, 'workers'>, input: PrivateHoursInput): StaffWork[] {
  const typed = input.staffWork ?? []
  if (!Array.isArray(typed) || typed.length > 1000) throw refusal('Too many private worker entries.')
  const rows = typed.map((row: TypedHours | null) => ({ ...row, thousandths: Math.round(Number(row?.hours) * 1000) }))
  if (!rows.every(({ thousandths }) => thousandths >= 0 && thousandths < Infinity)) throw refusal('Enter valid non-negative worker hours.')

  const days = new Map<string, number>()
  return rows
    .filter(({ thousandths }) => thousandths > 0)
    .map(({ thousandths, workerId, date: day, lineIndex, ...row }) => {
      const worker = workers.find(({ id }) => id === workerId && input.workerIds.includes(id))
      if (!worker) throw refusal('Choose a worker for the private hours.')
      if (!date(day) || thousandths > DAY || !isIndex(lineIndex, input.lines)) throw refusal('Check worker dates, hours and work rows.')
      const key = `${worker.id}|${day}`
      const sum = (days.get(key) ?? 0) + thousandths
      if (sum > DAY) throw refusal('Worker hours on one day cannot exceed 24.')
      days.set(key, sum)
      const rate = (row.rateGBP ?? '') === '' ? Number(row.rate ?? worker.rate) : decimal(row.rateGBP)
      if (!Number.isSafeInteger(rate) || rate < 0 || rate > 100_000_000) throw refusal('Check the hourly rate.')

      const workEntryId = text(row.workEntryId, 100) || id()
      return {
        workEntryId,
        sourceId: text(row.sourceId, 200) || workEntryId,
        originId: text(row.originId, 250) || `invoice|${workEntryId}`,
        approvalState: 'approved',
        workerId: worker.id,
        date: day,
        hours: thousandths / 1000,
        rate,
        lineIndex,
        location: input.workLocation,
      }
    })
}

const isIndex = (value: unknown, list: readonly unknown[]): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value < list.length

/** Throws unless the stored private hours of every document can be counted. */
export function validate({ documents }: Pick<BusinessRecords, 'documents'>): true {
  for (const { staffWork = [], lines } of documents) {
    if (!isList(staffWork, 1000)) throw refusal('Invalid worker hours.')
    const sound = (work: StaffWork) =>
      date(work?.date) && isNumber(work.hours) && work.hours > 0 && work.hours <= 24 && isWhole(work.rate) && isIndex(work.lineIndex, lines)
    if (!staffWork.every(sound)) throw refusal('Invalid private invoice work record.')
  }
  return true
}
