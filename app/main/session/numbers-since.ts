import type { Main } from '../../contract.ts'
import { allEntries } from '../../records/activity/packed.ts'
import { dayAndTime } from '../../shared/dates.ts'
import type { NumberingMarks } from '../../shared/installation.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { translator } from '../../shared/texts/translator.ts'

/**
 * On a new computer nobody knows of the invoices that went out after a copy was made: the next one would get the number of the first of
 * them. `marks`: the numbers that this computer knew before the copy came.
 */
export function tellNumbers(
  main: Main,
  { maxInvoice }: Pick<NumberingMarks, 'maxInvoice'>,
  { company, activity, cloud114 }: Pick<BusinessRecords, 'company' | 'activity' | 'cloud114'>,
): void {
  const [last] = allEntries(activity)
  // Those of a cloud company are given out by the service, which knows them all.
  if (!last || cloud114 || company.nextInvoice <= maxInvoice) return
  const T = translator(main.language)
  const message = T(
    'These records go up to {time}. If you have sent invoices since then, increase “{next}” in the settings before you issue any here. Otherwise you will use the same numbers twice.',
    { time: dayAndTime(main.language, last.at), next: T('Next number') },
  )
  void main.ask({ type: 'warning', title: 'ZRN Pane', message, buttons: [T('Close')] })
}
