import { B, notice } from '../../shared/builders.ts'
import { locked } from '../../shared/closed-periods.ts'
import type { Content } from '../../shared/markup.ts'
import type { BusinessDate } from '../../shared/records.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { UxContext } from '../context.ts'

type Ux = Pick<UxContext, 'T' | 'D' | 'allowed'>

/** What a closed period would refuse after all of it was typed is said before, with the way on. */
export function inClosedPeriod({ T, D, allowed }: Ux, days: readonly BusinessDate[], text: Text): Content {
  const period = D().periodLocks.find(period => days.some(day => locked({ periodLocks: [period] }, day)))
  if (!period) return false
  const buttons = allowed('accountant.export') && B('wf-unlock', T('Reopen period'), { class: 'small', id: period.id })
  return notice(T(text), { warm: true, buttons })
}

/** `posting`: the day on which a change of its money would count. */
export const invoiceClosed = (ux: Ux, { date, supply, staffWork }: VisibleDocument, posting = date) => {
  // Not everybody sees who has worked.
  const workDays = (staffWork ?? []).map(work => work.date)
  return (
    inClosedPeriod(ux, [date, supply, posting], 'Invoice document, tax or posting period is closed. Reopen it with a reason first.') ||
    inClosedPeriod(ux, workDays, 'Invoice worker work period is closed. Reopen it with a reason first.')
  )
}
