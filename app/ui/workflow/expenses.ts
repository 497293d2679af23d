// Expenses: what was spent, with its receipt.
import {
  actions as buttons,
  area,
  B,
  type Choice,
  check,
  type Column,
  empty,
  facts,
  field,
  fold,
  folds,
  grid,
  icon,
  M,
  notice,
  pill,
  pounds,
  recordHead,
  type Row,
  select,
  submit,
  table,
} from '../../shared/builders.ts'
import { taxPeriod, today } from '../../shared/business-date.ts'
import { expensePeriodClosed, paymentClosed } from '../../shared/closed-periods.ts'
import { isReversed } from '../../shared/cost-review.ts'
import { CATEGORIES as TAX_CATEGORIES, isCategory } from '../../shared/expense-categories.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import type { Expense } from '../../shared/records.ts'
import { finder } from '../../shared/search-text.ts'
import type { VisibleRecords } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { monthNames } from '../../shared/dates.ts'
import { dayRefused } from '../common/closed-period.ts'
import { categoryChoices, categoryName } from '../common/expense-categories.ts'
import { isSole } from '../common/is-sole.ts'
import { isMeant } from '../common/last-year.ts'
import { maybeTwice } from '../common/separate-cost.ts'
import { changePaid, soleExpenseFields, soleTreatment } from '../common/sole-expense-fields.ts'
import type { Actions, Dialogs, Field, Form, Forms, Lists, Modal, Pages, ScreenModule, UxContext } from '../context.ts'
import * as evidence from '../evidence/evidence.ts'
import { costs } from '../scripts/email-setup-costs.ts'
import { confirm } from '../shell/system-messages.ts'
import { closedPeriods } from './periods.ts'
import { filters, joined, latestFirst } from './pieces.ts'

type Entry = VisibleRecords['expenses'][number]

const DIRECT: readonly (readonly [NonNullable<Expense['directKind']>, Text])[] = [
  ['labour', 'Labour'],
  ['materials', 'Materials'],
  ['mileage', 'Mileage'],
  ['other', 'Other'],
]
const PAYMENT_METHODS = ['Card', 'Bank transfer', 'Cash', 'Direct debit'] as const satisfies Text[]

const methodName = ({ T }: Pick<UxContext, 'T'>, method: string) => (PAYMENT_METHODS.includes(method as never) ? T(method as Text) : method)

const hasReceipt = ({ attachment, sourceDocumentId }: Entry) => Boolean(attachment ?? sourceDocumentId)
const FILTERS = {
  all: ['All', () => true],
  receipts: ['No receipt', (expense: Entry) => !hasReceipt(expense) && !isReversed(expense)],
  unpaid: ['Unpaid', (expense: Entry) => expense.taxPaid === false && !isReversed(expense)],
} as const satisfies Parameters<typeof filters<Entry>>[2]

const filterOf = (filter: string) => FILTERS[filter as keyof typeof FILTERS] ?? FILTERS.all
const filtered = ({ D, filter }: Pick<UxContext, 'D' | 'filter'>) => D().expenses.filter(filterOf(filter)[1])

const isClosed = ({ D }: Pick<UxContext, 'D'>, from: string, to = from) =>
  D().periodLocks.some(period => period.from <= from && to <= period.to)

function expenses(ux: UxContext): Markup {
  const { T, D, head, allowed, list } = ux
  const all = D().expenses
  // Whoever closes a month looks for that here, not below a year of expenses.
  const add = all.length > 0 && [
    allowed('accountant.export') && B('wf-lock', T('Close period'), { icon: 'lock' }),
    allowed('expenses.manage') && B('new-expense', T('Add expense'), { class: 'primary', icon: 'add' }),
  ]
  return html`${head(T('Expenses'), T('Record what you spend. Keep the receipt with it.'), add)}
    ${all.length > 0 && filters(ux, all, FILTERS)}${list('expense')}${closedPeriods(ux)}${costs.costNotice(ux)}
    ${evidence.library(ux, 'receipt')}`
}

const lastDay = (month: string) => new Date(Date.UTC(Number(month.slice(0, 4)), Number(month.slice(5)), 0)).toISOString().slice(0, 10)

/** Some languages write months small, but not at the beginning. */
const sentence = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** A cash book: each month under its name, with what was spent in it. */
function expenseTable(ux: UxContext, rows: readonly Entry[]): Markup {
  const { T, D, allowed } = ux
  if (rows.length === 0) {
    return D().expenses.length > 0
      ? empty(T('No matching records'), '', B('wf-filter', T('Show all'), { id: 'all' }))
      : empty(
          T('No expenses yet'),
          T('Photograph the receipt or save it as a PDF, and add it here.'),
          allowed('expenses.manage') && B('new-expense', T('Add expense'), { class: 'primary', icon: 'add' }),
        )
  }
  const columns: Column[] = [
    { label: T('Date'), kind: 'date' },
    { label: T('Expense') },
    { label: T('Category') },
    { label: T('Receipt') },
    { label: T('Amount'), kind: 'number' },
    { label: '', kind: 'buttons' },
  ]
  const months = Map.groupBy(filtered(ux), ({ date }) => date.slice(0, 7))
  const name = monthNames(ux.locale())
  const drawn: Row[] = []
  let month = ''
  for (const expense of rows) {
    if (!expense.date.startsWith(month) || !month) {
      month = expense.date.slice(0, 7)
      const closed = isClosed(ux, `${month}-01`, lastDay(month)) && [' ', icon('lock', T('Closed'))]
      drawn.push({
        heads: [sentence(name(month)), closed],
        cells: [html`<b>${M(sum(months.get(month) ?? [], ({ amount }) => amount))}</b>`, ''],
      })
    }
    drawn.push(row(ux, expense))
  }
  return table(T('Expenses'), columns, drawn)
}

/** Only who is registered for VAT gets any of it back. */
const isReclaimed = ({ D }: UxContext, { vatEligible }: Entry) => vatEligible && D().company.vatRegistered

function row(ux: UxContext, expense: Entry): Row {
  const { T, day } = ux
  const { id, date, description, supplier, category, amount, vat, taxPaid, taxTreatment, reversalOf, reversedBy } = expense
  // A month that is closed as a whole says so in its heading.
  const partly = isClosed(ux, date) && !isClosed(ux, `${date.slice(0, 7)}-01`, lastDay(date.slice(0, 7)))
  const state = reversalOf
    ? pill(T('Reversal'))
    : reversedBy
      ? pill(T('Reversed'))
      : [
          taxPaid === false && pill(T('Unpaid @expense'), 'blue'),
          // What nobody has looked at yet doesn't lower the tax.
          isSole(ux) && (taxTreatment ?? 'review') === 'review' && [' ', pill(T('Needs review · not deducted yet'), 'amber')],
        ]
  return [
    [day(date), partly && [' ', icon('lock', T('Closed'))]],
    [html`<strong>${description}</strong> `, state, supplier && html`<small>${supplier}</small>`],
    categoryName(T, category),
    hasReceipt(expense) ? icon('file', T('Receipt')) : !isReversed(expense) && pill(T('No receipt'), 'amber'),
    [
      html`<strong>${M(amount)}</strong>`,
      vat !== 0 && html`<small>${T('VAT')} ${M(vat)}${!isReclaimed(ux, expense) && ` · ${T('not reclaimed')}`}</small>`,
    ],
    B('wf-expense', T('Open'), { class: 'small', id, opens: true }),
  ]
}

// ---- One expense

const find = ({ D }: Pick<UxContext, 'D'>, id = '') => D().expenses.find(expense => expense.id === id)

function details(ux: UxContext, modal: Modal): Markup {
  const { T, day, D, allowed } = ux
  const expense = find(ux, modal.id)
  if (!expense) return html`<p>${T('Expense not found.')}</p>`
  const {
    id,
    date,
    amount,
    vat,
    category,
    supplier,
    notes,
    paymentMethod,
    paidDate,
    taxPaid,
    jobId,
    directKind,
    taxNote,
    reason,
    reversalOf,
    reversedBy,
  } = expense
  const job = D().jobs.find(job => job.id === jobId)
  const [, kind] = DIRECT.find(([kind]) => kind === directKind) ?? []
  const locked = expensePeriodClosed(D(), expense)
  const fixed = isReversed(expense) || locked
  const payable = locked && !isReversed(expense) && !paymentClosed(D(), expense)
  const manage = allowed('expenses.manage')
  const why = isReversed(expense)
    ? T(reversalOf ? 'This is the reversal of an earlier expense.' : 'This expense is already reversed.')
    : locked && T('This expense is in a period you have closed. To correct it, reverse it and enter it again with “Duplicate”.')
  const known = [
    [T('Date'), day(date)],
    [T('Category'), categoryName(T, category)],
    [T('VAT included'), vat !== 0 && joined(M(vat), T(isReclaimed(ux, expense) ? 'eligible for reclaim' : 'not reclaimed'))],
    [T('Date paid'), taxPaid === false ? T('Not yet') : joined(day(paidDate), paymentMethod && methodName(ux, paymentMethod))],
    [T('Income Tax treatment'), isSole(ux) && soleTreatment(T, expense)],
    [T('Job'), joined(job?.title, kind && T(kind))],
    [T('Reason'), reason],
    [T('Notes'), joined(notes, isSole(ux) && taxNote)],
  ] as const
  return html`${recordHead(expense.description, supplier, { end: html`<b>${M(amount)}</b>` })}
    ${why && notice(why, { buttons: (reversalOf || reversedBy) && B('wf-expense', T(reversalOf ? 'Open original' : 'Open reversal'), { class: 'small', id: reversalOf || reversedBy }) })}
    <div class="beside">
      ${evidence.receiptPane(ux, modal, expense, { fixed })}
      <div class="few">${facts(known.filter(([, value]) => value))}</div>
    </div>
    ${buttons(
      manage && !fixed && B('wf-expense-edit', T('Edit'), { class: 'primary', id }),
      manage && payable && B('wf-expense-paid', T('Record payment'), { class: 'primary', id }),
      manage && !reversalOf && B('wf-expense-copy', T('Duplicate'), { id }),
      manage && !isReversed(expense) && B('wf-reverse', T('Reverse / correct'), { id }),
      expense.attachment && B('x-receipt-export', T('Save receipt'), { id }),
    )}`
}

// ---- The form

/** What stands in the fields at first. A copy begins as a new one of today. */
function firstValues({ type, id, given }: Modal, expense: Entry | undefined): Partial<Record<string, string | boolean>> {
  if (!expense) return { date: given?.['date'] ?? today(), taxPaid: true, category: 'Other' }
  const copy = type === 'wf-expense-copy'
  const { amount, vat, taxPaid = true, vatEligible = false, ...rest } = expense
  return {
    ...(rest as unknown as Record<string, string>),
    id: copy ? '' : id,
    amount: pounds(amount),
    vat: pounds(vat),
    taxPaid,
    vatEligible,
    ...(copy && { date: today(), paidDate: taxPaid ? today() : '' }),
  }
}

function methodField({ T }: Pick<UxContext, 'T'>, method: string) {
  const methods: Choice[] = [['', '—'], ...PAYMENT_METHODS.map((name): Choice => [name, T(name)])]
  if (method && !PAYMENT_METHODS.includes(method as never)) methods.push([method, method])
  return select(T('Payment method'), 'paymentMethod', methods, method)
}

const paidBox = ({ T }: Pick<UxContext, 'T'>, checked: boolean) => check(T('This expense has been paid'), 'taxPaid', { checked })

function expenseForm(ux: UxContext, modal: Modal): Markup {
  const { T, day, D } = ux
  const stored = find(ux, modal.id)
  const first = firstValues(modal, stored)
  const text = (name: string) => String(first[name] ?? '')
  const sole = isSole(ux)
  const category = text('category')
  const jobs = D().jobs.filter(({ id, status }) => status !== 'cancelled' || id === first['jobId'])
  const job = jobs.find(({ id }) => id === first['jobId'])
  const method = text('paymentMethod')
  return html`<form data-form="wf-expense">
    <input type="hidden" name="id" value="${text('id')}">
    <div class="beside">
      ${evidence.receiptPane(ux, modal, modal.type === 'wf-expense-copy' ? undefined : stored)}
      <div class="few">
        ${grid(
          field(T('Date'), 'date', { type: 'date', value: text('date'), required: true }),
          field(T('Amount GBP'), 'amount', { type: 'number', value: text('amount'), required: true, min: 0.01 }),
          field(T('VAT included in total GBP'), 'vat', { type: 'number', value: text('vat') }),
        )}
        ${grid(
          sole
            ? html`<input type="hidden" name="category" value="${category || 'Other'}">`
            : select(T('Category'), 'category', categoryChoices(T, category), category),
          field(T('Supplier'), 'supplier', { value: text('supplier'), maxlength: 150, wide: true, ...ux.suggests('supplier') }),
        )}
        ${field(T('Description'), 'description', { value: text('description') })}
        ${check(T('Valid VAT evidence; eligible for reclaim'), 'vatEligible', {
          checked: Boolean(first['vatEligible']),
          hint: [
            T('VAT is part of the total above. It is not added again.'),
            D().company.vatRegistered && ` ${T('Without this tick the VAT is not reclaimed.')}`,
          ],
        })}
        ${sole ? soleExpenseFields(ux, first) : paidBox(ux, Boolean(first['taxPaid']))}
        ${folds(
          fold(
            T('Payment method'),
            grid(methodField(ux, method), !sole && field(T('Date paid'), 'paidDate', { type: 'date', value: text('paidDate') })),
            {
              value: joined(method && methodName(ux, method), !sole && day(text('paidDate'))) || '—',
            },
          ),
          jobs.length > 0 &&
            fold(
              T('Link to job · optional'),
              grid(
                select(
                  T('Link to job · optional'),
                  'jobId',
                  [['', '—'], ...jobs.map(({ id, title }): Choice => [id, title])],
                  text('jobId'),
                  { wide: true },
                ),
                select(
                  T('Direct job cost'),
                  'directKind',
                  [['', '—'], ...DIRECT.map(([kind, label]): Choice => [kind, T(label)])],
                  text('directKind'),
                ),
              ),
              { value: job?.title ?? '—' },
            ),
          fold(T('Notes'), area(T('Notes'), 'notes', { value: text('notes') }), { value: text('notes').slice(0, 80) || '—' }),
        )}
      </div>
    </div>
    ${buttons(
      submit(T('Save expense')),
      modal['attachmentName'] !== undefined && !text('id') && B('ev-save-pending', T('Save document only — no financial record')),
      B('close', T('Cancel')),
    )}
  </form>`
}

// ---- Paying one whose period is closed

function paymentForm(ux: UxContext, { id }: Modal): Markup {
  const { T } = ux
  const expense = find(ux, id)
  if (!expense) return html`<p>${T('Expense not found.')}</p>`
  const { description, supplier, date, amount, paidDate, paymentMethod = '' } = expense
  return html`<form data-form="wf-expense-paid">
    <input type="hidden" name="id" value="${expense.id}">
    ${recordHead(description, joined(ux.day(date), supplier), { end: html`<b>${M(amount)}</b>` })}
    ${grid(field(T('Date paid'), 'paidDate', { type: 'date', value: paidDate || today(), required: true }), methodField(ux, paymentMethod))}
    ${paidBox(ux, true)}
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

// ---- Taking one back

function reversalForm(ux: UxContext, { id }: Modal): Markup {
  const { T, day } = ux
  const expense = find(ux, id)
  if (!expense) return html`<p>${T('Expense not found.')}</p>`
  return html`<form data-form="wf-reverse">
    <input type="hidden" name="id" value="${expense.id}">
    ${recordHead(expense.description, joined(day(expense.date), expense.supplier), { end: html`<b>${M(expense.amount)}</b>` })}
    <p>${T('The original expense stays in your records. A second entry cancels it out on the correction date.')}</p>
    ${grid(field(T('Correction date'), 'date', { type: 'date', value: today(), required: true, min: expense.date, max: today() }))}
    ${field(T('Reason'), 'reason', { required: true })}
    ${check(T('I checked this expense and want to reverse it.'), 'confirm', { required: true })}
    ${buttons(submit(T('Reverse expense')), B('close', T('Cancel')))}
  </form>`
}

/** What was paid on its day stays so when that day is put right. */
function changeDate(_ux: UxContext, field: Field) {
  const paid = field.form?.querySelector<HTMLInputElement>('[name="paidDate"]')
  const { dataset, value } = field
  if (paid && paid.value === (dataset['before'] ?? field.getAttribute('value'))) paid.value = value
  dataset['before'] = value
}

/** Suppliers from before, the latest first. */
function suppliers({ D }: UxContext, typed: string) {
  const isFound = finder(typed)
  const known = D().expenses.map(({ supplier = '' }) => supplier)
  const names = [...new Set(known.toReversed())].filter(name => name && isFound(name))
  return names.map(value => ({ value }))
}

export const suggestions = { supplier: suppliers } satisfies ScreenModule['suggestions']

export const pages = { expenses: { label: 'Expenses', right: 'expenses.view', draw: expenses } } satisfies Pages

export const lists = {
  expense: { rows: ux => latestFirst(filtered(ux)), draw: expenseTable },
} satisfies Lists

const form = (title: Text) =>
  ({
    title,
    width: 'wide',
    first: '[name="amount"]',
    draw: expenseForm,
    drawn: evidence.showReceipt,
    closing: evidence.forgetReceipt,
  }) as const

export const dialogs = {
  'wf-expense': {
    title: 'Expense details',
    width: 'wide',
    first: '.actions .btn',
    draw: details,
    drawn: evidence.showReceipt,
    closing: evidence.forgetReceipt,
  },
  'wf-expense-new': form('Add expense'),
  'wf-expense-edit': form('Edit expense'),
  'wf-expense-copy': form('Duplicate expense'),
  'wf-expense-paid': { title: 'Record payment', width: 'compact', first: '[name="paidDate"]', draw: paymentForm },
  'wf-reverse': { title: 'Reverse / correct', width: 'compact', draw: reversalForm },
} satisfies Dialogs

/** The refusal speaks of corrections. Whoever finds a receipt after the VAT return has nothing to correct, and would let the VAT go. */
const foundLate: NonNullable<Form['refused']> = (ux, _failure, form) => {
  const { T, D } = ux
  const value = (name: string) => form.querySelector<HTMLInputElement>(`[name="${name}"]`)?.value ?? ''
  if (value('id')) return false
  // With today's date, a cost of last year would be deducted from this year's profit.
  if (isSole(ux) && value('date') < taxPeriod().from) {
    const vat =
      D().company.vatRegistered &&
      T('The VAT then counts in that period. If you have sent that VAT return already, include it in your next one yourself.')
    return dayRefused(ux, form, 'date', 'This record or payment period is closed. Reopen it with a reason first.', vat || '')
  }
  const way = T('If you have only just found the receipt, enter it with today’s date, and its own date under “{notes}”.', {
    notes: T('Notes'),
  })
  return dayRefused(ux, form, 'date', 'This expense or payment period is closed. Use reversal/correction in an open period.', way)
}

export const forms = {
  'wf-expense': {
    async send(ux, values) {
      if (!values['id'] && !(await isMeant(ux, values['date'] ?? '', confirm))) return
      // A sole trader chooses among the groups of the tax return, and finds the expense under the same word.
      const { taxCategory } = values
      const category = isCategory(taxCategory) && { category: TAX_CATEGORIES[taxCategory] }
      await ux.mutate('expense-save', { ...values, ...category, taxPaid: 'taxPaid' in values, vatEligible: 'vatEligible' in values })
      ux.close()
      ux.notify(ux.T('Expense saved'))
    },
    change: { date: changeDate, taxPaid: changePaid },
    refused: (ux, failure, form) => maybeTwice(ux, failure, form) || foundLate(ux, failure, form),
  },
  async 'wf-expense-paid'(ux, { id, paidDate, paymentMethod, ...values }) {
    await ux.mutate('expense-save', { id, taxPaid: 'taxPaid' in values, paidDate, paymentMethod })
    ux.close()
  },
  async 'wf-reverse'(ux, { id = '', date, reason, confirm }) {
    await ux.mutate('expense-reverse', { id, date, reason, confirm: confirm === 'on' })
    ux.close()
  },
} satisfies Forms

const opens = (type: string) => ({ atOnce: true, do: (ux: UxContext, id: string) => ux.open({ type, ...(id && { id }) }) }) as const

export const actions = {
  'new-expense': {
    atOnce: true,
    do: (ux, id) => ux.open({ type: 'wf-expense-new', ...(id === 'undated' && { given: { date: '' } }) }),
  },
  'wf-expense': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-expense', id }, { over: ux.modal?.type === 'wf-job' }) },
  'wf-expense-edit': opens('wf-expense-edit'),
  'wf-expense-copy': opens('wf-expense-copy'),
  'wf-expense-paid': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-expense-paid', id }, { over: true }) },
  'wf-reverse': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-reverse', id }, { over: true }) },
  async 'wf-receipt-attach'(ux) {
    const { type = '', id } = ux.modal ?? {}
    // What is only looked at becomes the form that keeps it.
    const form = type === 'wf-expense' ? 'wf-expense-edit' : type
    if (form !== type) ux.open({ type: form, ...(id && { id }) })
    const chosen = await ux.call('receipt-choose')
    if (!chosen) return
    evidence.release()
    const { attachmentName, preview } = chosen
    // Only of a photo there is a picture at once.
    ux.refreshModal({ attachmentName, attachmentIsPdf: preview === null, previewPage: 1 }, form)
  },
  async 'x-receipt-export'(ux, id) {
    if (await ux.call('receipt-original-export', id)) ux.notify(ux.T('Receipt saved'))
  },
} satisfies Actions
