import { area, type Choice, check, field, grid, select } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { CATEGORIES } from '../../shared/expense-categories.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Expense } from '../../shared/records.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'
import type { Field } from '../context.ts'
import { fillIn } from './numbers.ts'

type Values = Partial<Record<string, string | number | boolean>>

const soleCategories = (T: Translate): Choice[] => Object.entries(CATEGORIES).map(([key, label]) => [key, T(label)])

const TREATMENTS = [
  ['review', 'Needs review · not deducted yet'],
  ['allowable', 'Allowable business expense'],
  ['disallowed', 'Personal / non-deductible'],
] as const satisfies (readonly [string, Text])[]

/** How much of an expense counts for the tax return, in a few words. */
export function soleTreatment(
  T: Translate,
  { taxTreatment = 'review', businessPercent = 100 }: Pick<Expense, 'taxTreatment' | 'businessPercent'>,
) {
  const [, label] = TREATMENTS.find(([treatment]) => treatment === taxTreatment) ?? TREATMENTS[0]
  return `${T(label)}${businessPercent === 100 ? '' : ` · ${businessPercent}%`}`
}

/** What a sole trader's tax return asks of every expense. */
export function soleExpenseFields({ T }: { T: Translate }, expense: Values): Markup {
  const text = (name: string, otherwise = '') => String(expense[name] ?? otherwise)
  const paid = expense['taxPaid'] !== false
  return html`<section class="stack tight" aria-label="${T('Self-employed expense treatment')}"><h3>${T('Self-employed expense treatment')}</h3>
    ${grid(
      select(T('Tax expense category'), 'taxCategory', soleCategories(T), text('taxCategory', 'other'), { wide: true }),
      field(T('Business use % · private part excluded'), 'businessPercent', {
        type: 'number',
        value: text('businessPercent', '100'),
        required: true,
        max: 100,
      }),
      select(
        T('Income Tax treatment'),
        'taxTreatment',
        TREATMENTS.map(([treatment, label]): Choice => [treatment, T(label)]),
        text('taxTreatment', 'review'),
        { wide: true },
      ),
      field(T('Date paid · used by cash basis'), 'paidDate', { type: 'date', value: text('paidDate') || text('date', today()) }),
    )}
    ${check(T('This expense has been paid'), 'taxPaid', { checked: paid })}
    ${area(T('Tax / business-use note · optional'), 'taxNote', { value: text('taxNote'), maxlength: 1000, rows: 2 })}
    <small>${T('Drawings, your own Income Tax/NI, loan principal and private costs are not business deductions. Mileage/home flat rates must not duplicate actual costs. Confirm eligibility; the app does not determine it for you.')}</small>
  </section>`
}

/** Who ticks "paid" on an expense that was saved as unpaid has mostly paid it today. Its own day may lie in another tax year. */
export function changePaid(_ux: unknown, field: Field) {
  const { checked, defaultChecked, form } = field as HTMLInputElement
  const day = form?.querySelector<HTMLInputElement>('[name="paidDate"]')
  if (!day || defaultChecked) return
  if (!checked) fillIn(day, day.defaultValue)
  else if (day.value === day.defaultValue) fillIn(day, today())
  const folded = day.closest('details')
  if (folded) folded.open = true
}
