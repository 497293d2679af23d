import { refusal } from './refusal.ts'

// A business date is a day of the London calendar, not of the computer's: an invoice issued at half past midnight
// in July belongs to the new day, though it is still yesterday in UTC.

export const timezone = 'Europe/London'

let clock = () => Date.now()

/** Lets a test say what time it is; without an argument the computer's clock counts again. */
export const setClock = (read: () => number = () => Date.now()) => {
  clock = read
}

/** So far a computer's clock may be from that of a service, in milliseconds, before nobody can work with it. */
export const SLOWEST = 300_000

/** The current time. Nothing else in the program asks the computer for it where a record or a calculation depends on it. */
export const now = () => new Date(clock())

const COMMON_DAY = /^\d{4}-(?:(?:0[1-9]|1[0-2])-(?:0[1-9]|1\d|2[0-8])|(?:0[13-9]|1[0-2])-(?:29|30)|(?:0[13578]|1[02])-31)$/
const LEAP_DAY = /^(?:\d\d(?:0[48]|[2468][048]|[13579][26])|(?:[02468][048]|[13579][26])00)-02-29$/

/** Whether a value is a real day, written `YYYY-MM-DD`. Two such texts compare as their days do. */
export const valid = (value: unknown): value is string => typeof value === 'string' && (COMMON_DAY.test(value) || LEAP_DAY.test(value))

/** A moment: a date, milliseconds since 1970, or the ISO text that records keep. */
export type Moment = Date | number | string

const inLondon = (time: number) => Temporal.Instant.fromEpochMilliseconds(time).toZonedDateTimeISO(timezone)

let lastDay = { from: 0, to: 0, date: '' }

/** The day it is in London. */
export function today(moment: Moment = clock()): string {
  const time = Number(new Date(moment))
  if (!(time >= lastDay.from && time < lastDay.to)) {
    const start = inLondon(time).startOfDay()
    lastDay = { from: start.epochMilliseconds, to: start.add({ days: 1 }).epochMilliseconds, date: start.toPlainDate().toString() }
  }
  return lastDay.date
}

/** The day of a recorded moment. What an older record holds instead is taken as it begins. */
export const dayOf = (at: string): string => (Number.isNaN(Date.parse(at)) ? at.slice(0, 10) : today(at))

/** The day so many days later, or earlier. */
export function add(date: string, days: number): string {
  if (!valid(date) || !Number.isInteger(days) || Math.abs(days) > 366_000) throw refusal('Choose a valid date and whole number of days.')
  const result = new Date(Date.parse(date) + days * 86_400_000).toISOString().slice(0, -14)
  if (!valid(result)) throw refusal('The resulting date is outside the supported calendar.')
  return result
}

/** The same day so many years later, or earlier. Who counts from 29 February goes on with the 28th. */
export function addYears(date: string, years: number): string {
  const year = String(Number(date.slice(0, 4)) + years).padStart(4, '0')
  const same = year + date.slice(4)
  return valid(same) ? same : `${year}-02-28`
}

/** When the year began that holds `date`, for somebody whose years begin on the day and month of `first`. */
export function yearStart(first: string, date: string = today()): string {
  const years = Number(date.slice(0, 4)) - Number(first.slice(0, 4))
  const start = addYears(first, years)
  return start > date ? addYears(first, years - 1) : start
}

/** London's wall clock, `YYYY-MM-DDTHH:MM`, as a date and time field shows it. */
export const localInput = (moment: Moment = clock()) =>
  inLondon(Number(new Date(moment)))
    .toPlainDateTime()
    .toString({ smallestUnit: 'minute' })

const TIME = /^(.{10})T(?:[01]\d|2[0-3]):[0-5]\d((?::[0-5]\d(?:\.\d{1,3})?)?(?:Z|[+-]\d{2}:\d{2}))?$/

/** The UTC instant of a London day (its midnight), a London time, or a time that names its offset. */
export function instant(value: unknown): string {
  const text = valid(value) ? `${value}T00:00` : typeof value === 'string' ? value : ''
  const [, day, zone] = TIME.exec(text) ?? []
  const time = zone ? Date.parse(text) : 0
  if (!valid(day) || Number.isNaN(time)) throw refusal('Choose a valid London date and time.')
  if (zone) return new Date(time).toISOString()

  const local = Temporal.PlainDateTime.from(text)
  const earlier = local.toZonedDateTime(timezone, { disambiguation: 'earlier' })
  const later = local.toZonedDateTime(timezone, { disambiguation: 'later' })
  if (earlier.epochMilliseconds === later.epochMilliseconds) return new Date(earlier.epochMilliseconds).toISOString()
  // Nobody but the user knows which of two equal times was meant.
  throw earlier.toPlainDateTime().equals(local)
    ? refusal('This London time occurs twice when the clocks change. Choose another time.')
    : refusal('This London time is skipped when the clocks change. Choose another time.')
}

/** The UK tax year, 6 April to 5 April, that holds a date. */
export function taxPeriod(date: string = today()) {
  if (!valid(date)) throw refusal('Choose a valid date.')
  const year = Number(date.slice(0, 4)) - (date.slice(5) <= '04-05' ? 1 : 0)
  const start = String(year).padStart(4, '0')
  const end = String(year + 1).padStart(4, '0')
  return { year, label: `${start}/${end.slice(-2)}`, from: `${start}-04-06`, to: `${end}-04-05` }
}
