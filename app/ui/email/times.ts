import { timezone } from '../../shared/business-date.ts'
import type { Instant } from '../../shared/records.ts'
import { dates } from '../common/dates.ts'
import type { UxContext } from '../context.ts'

/** A moment as London's clocks show it, in the user's language. */
export function when({ locale }: UxContext, time: Instant): string {
  const format = dates(locale(), {
    timeZone: timezone,
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
  return format.format(new Date(time))
}
