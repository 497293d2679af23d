import { randomUUID } from 'node:crypto'
import { isMembers, isObject } from '../shared/members.ts'
import * as money from '../shared/money-math.ts'
import { refusal } from '../shared/refusal.ts'

export { today, valid as date } from '../shared/business-date.ts'
export { isMembers }

/** What somebody typed, without outer blanks and no longer than `max`; anything that is no text counts as empty. */
export const text = (value: unknown, max = 10_000): string => (typeof value === 'string' ? value.trim().slice(0, max) : '')

/** The fields of what the page sent; none for anything that is no object. */
export const fields = (value: unknown): Readonly<Record<string, unknown>> => (isObject(value) ? value : {})

/** Whether a value has members of these names and no others. */
export const hasExactly = <K extends string>(value: unknown, names: readonly K[]): value is Readonly<Record<K, unknown>> =>
  isMembers(value) && Object.keys(value).length === names.length && names.every(name => Object.hasOwn(value, name))

/** Whether a box was ticked: plain forms send `on`. */
export const ticked = (value: unknown): boolean => value === true || value === 'on'

/** The choice that was made, or `otherwise` where it is none of the choices. */
export const oneOf = <const Choice, const Other = undefined>(
  choices: readonly Choice[],
  value: unknown,
  otherwise?: Other,
): Choice | Other => choices.find(choice => choice === value) ?? (otherwise as Other)

/** Stores a record in place of the one with its id, or as the last. */
export function put<R extends { id: string }>(list: R[], record: R): void {
  const place = list.findIndex(({ id }) => id === record.id)
  list.splice(place < 0 ? list.length : place, 1, record)
}

/** The id of a new record. */
export const id = (): string => randomUUID()

/** An amount in whole pence (scale 100), or a quantity in whole thousandths (scale 1000); never below 0. */
export const decimal = (value: unknown, scale = 100): number => money.decimal(value, scale)

/** A plain number from 0 to `max`, such as a percentage or a number of days. Amounts of money go through `decimal`. */
export function numeric(value: unknown, max = 100_000_000): number {
  const number = Number(value)
  if (!(number >= 0 && number <= max)) throw refusal('Enter a valid non-negative number.')
  return number
}
