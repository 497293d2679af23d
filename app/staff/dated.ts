// What changes from a day on is kept in rows, one a change, in the order of their days.

import { addYears } from '../shared/business-date.ts'

interface Dated {
  date: string
}

export const nextYear = (day: string) => addYears(day, 1)

/** From when on a change counts. Where nobody has started yet, a change made today holds from the first day on. */
export const countsFrom = (day: string, start: string, today: string) => (day === today && start > today ? start : day)

/** The row in force on a day. */
export const lastUpTo = <R extends Dated>(rows: readonly R[], day: string): R | undefined => rows.findLast(row => row.date <= day)

/** With a row in place of what began on its day. */
export const withRow = <R extends Dated>(rows: readonly R[], row: R): R[] => {
  const others = rows.filter(({ date }) => date !== row.date)
  const place = others.findLastIndex(({ date }) => date < row.date) + 1
  return others.toSpliced(place, 0, row)
}

/** The first row holds from the start on, also where the start was moved to an earlier day: else the time before it would count for nothing. */
export function fromStart<R extends Dated>(rows: readonly R[], start: string): R[] {
  const [first, ...later] = rows
  return first && first.date > start ? [{ ...first, date: start }, ...later] : [...rows]
}
