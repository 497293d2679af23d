import { timezone } from '../../shared/business-date.ts'
import type { Instant } from '../../shared/records.ts'
import type { UxContext } from '../context.ts'

/** A moment as London's clocks show it, in the user's language. */
export function when({ locale }: UxContext, time: Instant): string {
  const language = locale() === 'en' ? 'en-GB' : locale()
  // Not every browser knows Welsh dates; without a second choice it would write American ones.
  const format = new Intl.DateTimeFormat([language, 'en-GB'], {
    timeZone: timezone,
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
  return format.format(new Date(time))
}
