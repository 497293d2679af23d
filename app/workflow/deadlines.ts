import { date, id, put, text } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

const MOST = 1000

const find = ({ taxReminders }: BusinessRecords, id: unknown) => {
  const deadline = taxReminders.find(deadline => deadline.id === id)
  if (!deadline) throw refusal('Deadline not found.')
  return deadline
}

/** Saves a date that the business must not miss, such as that of a tax return. */
export function saveDeadline(records: BusinessRecords, input: Fields<'id' | 'title' | 'due' | 'notes'>) {
  const stored = input.id ? find(records, input.id) : undefined
  const title = text(input.title, 200)
  const { due } = input
  if (!title || !date(due)) throw refusal('Add a deadline title and date.')
  if (!stored && records.taxReminders.length >= MOST) throw refusal('Maximum 1,000 deadlines.')
  put(records.taxReminders, {
    id: stored?.id ?? id(),
    title,
    due,
    notes: text(input.notes, 1000),
    done: stored?.done ?? false,
    doneAt: stored?.doneAt ?? '',
    createdAt: stored?.createdAt ?? now().toISOString(),
  })
}

export function finishDeadline(records: BusinessRecords, input: Fields<'id' | 'done'>) {
  const done = input.done !== false
  Object.assign(find(records, input.id), { done, doneAt: done ? now().toISOString() : '' })
}
