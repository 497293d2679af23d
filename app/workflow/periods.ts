import { date, id, text, today } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** Why a period was closed or opened again, as it stands in the records and in the activity log. */
export const reasonOf = ({ reason }: Fields<'reason'>) => text(reason, 1000)

export function closePeriod(records: BusinessRecords, input: Fields<'from' | 'to' | 'reason'>) {
  const { from, to } = input
  if (!date(from) || !date(to) || from > to || to > today()) throw refusal('Choose a valid period that has ended.')
  const reason = reasonOf(input)
  if (!reason) throw refusal('Give a reason for closing the period.')
  records.periodLocks.push({ id: id(), from, to, reason, at: now().toISOString() })
}

export function reopenPeriod(records: BusinessRecords, input: Fields<'id' | 'reason'>) {
  const period = records.periodLocks.find(({ id }) => id === input.id)
  if (!period) throw refusal('Closed period not found.')
  if (!reasonOf(input)) throw refusal('Give a reason for reopening the period.')
  records.periodLocks = records.periodLocks.filter(other => other !== period)
}
