import { add, today } from '../shared/business-date.ts'
import type { BusinessDate, Period } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** The last complete calendar week, month or year before a day. Weeks begin on Monday. */
export function range(preset: unknown, day: BusinessDate = today()): Period {
  if (preset === 'month') {
    const to = add(`${day.slice(0, 7)}-01`, -1)
    return { from: `${to.slice(0, 7)}-01`, to }
  }
  if (preset === 'week') {
    const weekday = (new Date(day).getUTCDay() + 6) % 7
    return { from: add(day, -weekday - 7), to: add(day, -weekday - 1) }
  }
  if (preset === 'year') {
    const year = String(Number(day.slice(0, 4)) - 1).padStart(4, '0')
    return { from: `${year}-01-01`, to: `${year}-12-31` }
  }
  throw refusal('Unknown date preset.')
}
