import { date, oneOf, text, ticked } from '../helpers.ts'
import { isCategory } from '../../shared/expense-categories.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessDate, Expense } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'

export const TREATMENTS = ['allowable', 'disallowed', 'review'] as const

type Meta = Required<Pick<Expense, 'businessPercent' | 'taxTreatment' | 'taxPaid' | 'paidDate' | 'taxCategory' | 'taxNote'>>

/** How tax treats an expense. What is left out counts as paid on its day, all for the business, and not yet reviewed. */
export function expenseMeta(input: Fields<keyof Meta | 'date'>): Meta {
  const taxPaid = input.taxPaid === undefined || ticked(input.taxPaid)
  return {
    businessPercent: percent(input.businessPercent),
    taxTreatment: oneOf(TREATMENTS, input.taxTreatment, 'review'),
    taxPaid,
    paidDate: taxPaid ? paidDate(input.paidDate || input.date) : '',
    taxCategory: isCategory(input.taxCategory) ? input.taxCategory : 'other',
    taxNote: text(input.taxNote, 1000),
  }
}

function percent(value: unknown = 100): number {
  const number = typeof value === 'string' && !value.trim() ? Number.NaN : Number(value)
  if (!(number >= 0 && number <= 100)) throw refusal('Enter a valid non-negative number.')
  return number
}

function paidDate(value: unknown): BusinessDate {
  if (!date(value)) throw refusal('Enter the date this expense was paid.')
  return value
}
