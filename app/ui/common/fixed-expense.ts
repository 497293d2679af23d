import { locked } from '../../shared/closed-periods.ts'
import type { Expense } from '../../shared/records.ts'
import type { UxContext } from '../context.ts'

/** As the main side decides it: by the day of an expense, or by the day it was paid. */
export const inClosedPeriod = (
  { D }: Pick<UxContext, 'D'>,
  { date, taxPaid, paidDate }: Pick<Expense, 'date' | 'taxPaid' | 'paidDate'>,
): boolean => locked(D(), date) || (taxPaid !== false && locked(D(), paidDate || date))
