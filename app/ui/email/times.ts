import { localInput, timezone, today } from '../../shared/business-date.ts'
import type { Instant } from '../../shared/records.ts'
import { dates } from '../../shared/dates.ts'
import type { UxContext } from '../context.ts'

/** A moment as London's clocks show it, in the user's language. This year goes without saying. */
export function when({ locale }: UxContext, time: Instant): string {
  const isThisYear = localInput(time).slice(0, 4) === today().slice(0, 4)
  const format = dates(locale(), {
    timeZone: timezone,
    ...(!isThisYear && { year: 'numeric' }),
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
  return format.format(new Date(time))
}
