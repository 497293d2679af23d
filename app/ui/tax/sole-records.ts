// What a sole trader writes down beside invoices and expenses, and how an expense counts for tax.
import { actions as buttons, area, B, check, field, grid, M, notice, select, submit } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { KNOWN, NEWEST, YEARS } from '../../shared/tax-year.ts'
import { html, type Markup, nothing } from '../../shared/markup.ts'
import type { SoleEntry } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import { soleExpenseFields } from '../common/sole-expense-fields.ts'
import type { Dialogs, Modal, UxContext } from '../context.ts'

export const KINDS = {
  income: 'Income without invoice',
  drawings: 'Money taken for yourself',
  capital: 'Your money into the business',
  mileage: 'Business mileage',
  home: 'Working from home',
} as const satisfies Record<SoleEntry['kind'], Text>

const entryOf = ({ D }: UxContext, id: string | undefined) => (id ? D().sole.entries?.find(entry => entry.id === id) : undefined)
const kindOf = (ux: UxContext, { id, kind }: Modal): SoleEntry['kind'] =>
  entryOf(ux, id)?.kind ?? (typeof kind === 'string' && Object.hasOwn(KINDS, kind) ? (kind as SoleEntry['kind']) : 'income')

function entryForm(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const entry = entryOf(ux, modal.id)
  const kind = kindOf(ux, modal)
  const values = (entry ?? {}) as Readonly<Record<string, string | number | boolean | undefined>>
  const text = (name: string) => String(values[name] ?? '')
  const date = field(T('Record date'), 'date', {
    type: 'date',
    value: entry?.date ?? modal.given?.['date'] ?? today(),
    max: today(),
    required: true,
  })
  const fields =
    kind === 'mileage' ? journey(ux, date, text, values) : kind === 'home' ? month(ux, date, text) : money(ux, kind, date, text, values)
  return html`<form data-form="x-sole-entry">
    <h3>${T(kind === 'home' ? 'Working from home flat rate' : KINDS[kind])}</h3>
    <input type="hidden" name="id" value="${entry?.id ?? ''}"><input type="hidden" name="kind" value="${kind}">
    ${fields}
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

/** When the first rate of a mile changed last, and from what to what. */
function latestRates() {
  const all = Object.values(YEARS)
  const { mileage: rate } = NEWEST
  const before = all.findLast(({ mileage }) => mileage !== rate)
  const since = all.find(({ from }) => from > (before?.from ?? '')) ?? NEWEST
  return { before: before?.mileage ?? rate, rate, year: since.from.slice(0, 4) }
}

type Values = Readonly<Record<string, string | number | boolean | undefined>>
type Read = (name: string) => string

/** Miles and hours at home are claimed at a rate of their year. */
const waits = ({ T, day }: UxContext) =>
  today() > KNOWN.to && notice(T('These figures go up to {day}. For later dates, update ZRN Pane.', { day: day(KNOWN.to) }))

const reference = ({ T }: UxContext, text: Read) =>
  field(T('Reference · optional'), 'reference', { value: text('reference'), maxlength: 120, long: true })

const journey = (ux: UxContext, date: Markup, text: Read, { eligible }: Values) =>
  html`${grid(
    date,
    field(ux.T('Business miles · this journey only'), 'miles', { type: 'number', value: text('miles'), required: true }),
    field(ux.T('Vehicle reference / registration'), 'vehicle', { value: text('vehicle'), required: true, maxlength: 80, wide: true }),
    select(
      ux.T('Vehicle type'),
      'vehicleType',
      [
        ['car', ux.T('Car / van')],
        ['motorcycle', ux.T('Motorcycle')],
      ],
      text('vehicleType') || 'car',
    ),
  )}
  ${area(ux.T('Business journey / purpose'), 'note', { value: text('note'), required: true, maxlength: 1000, rows: 2 })}
  ${reference(ux, text)}
  ${waits(ux)}
  <small>${ux.T(
    'Enter earlier business journeys too, to apply the 10,000-mile tier correctly across all eligible cars/vans in the same trade/tax year. Car/van: {before}p before 6 April {year}, {rate}p from that date for first 10,000 miles, then 25p. Motorcycle: 24p. This is a deduction, not money paid or VAT reclaimed.',
    latestRates(),
  )}</small>
  ${check(ux.T('Eligible business travel, not ordinary commuting. No actual vehicle cost or capital allowance is claimed for this vehicle.'), 'eligible', { checked: eligible === true, required: true })}`

const month = (ux: UxContext, date: Markup, text: Read) =>
  html`${grid(
    date,
    field(ux.T('Eligible whole home-working hours this month'), 'hours', {
      type: 'number',
      value: text('hours'),
      required: true,
      max: 744,
      step: 1,
      wide: true,
    }),
  )}
  ${area(ux.T('Month / business-use explanation'), 'note', { value: text('note'), required: true, maxlength: 1000, rows: 2 })}
  ${reference(ux, text)}
  ${waits(ux)}
  <small>${ux.T('One claim per calendar month. 25–50 hours: £10; 51–100: £18; 101+: £26. Phone/internet are separate. Do not also deduct actual home utility costs. Use an appropriate claim date and review April/partial-month allocation with your accountant.')}</small>`

function money(ux: UxContext, kind: SoleEntry['kind'], date: Markup, text: Read, { amount, vat }: Values): Markup {
  const { T, D } = ux
  const isIncome = kind === 'income'
  const withVat = isIncome && D().company.vatRegistered
  const typed = (pence: unknown) => (typeof pence === 'number' ? pence / 100 : '')
  return html`${grid(
    field(T(isIncome ? 'Total received £' : 'Amount £'), 'amount', { type: 'number', value: typed(amount), required: true }),
    withVat &&
      field(T('VAT included £'), 'vat', {
        type: 'number',
        value: typed(vat),
        required: true,
        hint: T('At 20%, this is a sixth of the total. Enter 0 if there is no VAT on these sales.'),
      }),
    date,
  )}
  ${!withVat && html`<input type="hidden" name="vat" value="0">`}
  ${field(T('Description'), 'description', { value: text('description'), required: true, long: true })}
  ${area(T('Note · optional'), 'note', { value: text('note'), maxlength: 1000, rows: 2 })}
  ${reference(ux, text)}
  ${
    isIncome
      ? check(T('This sale/payment is NOT already in my invoices. Supplied and received on this date.'), 'notInInvoice', {
          required: true,
          hint: T('For an existing invoice use Record payment inside the invoice instead.'),
        })
      : html`<small>${T('Personal drawings/funding are kept for reference and never change business taxable profit.')}</small>`
  }`
}

function reviewForm(ux: UxContext, { id }: Modal): Markup {
  const { T, day, D } = ux
  const expense = D().expenses.find(expense => expense.id === id)
  if (!expense) return nothing
  const { description, amount, date, businessPercent = 100, taxTreatment = 'review', taxPaid = true } = expense
  const { paidDate = '', taxCategory = 'other', taxNote = '' } = expense
  return html`<form data-form="x-sole-review">
    <input type="hidden" name="id" value="${expense.id}">
    <p><b>${description}</b> · ${M(amount)} · ${day(date)}</p>
    ${soleExpenseFields(ux, { date, businessPercent, taxTreatment, taxPaid, paidDate, taxCategory, taxNote })}
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

export const dialogs = {
  'x-sole-entry': { title: 'Self-employed record', first: 'input:not([type="hidden"], [type="date"])', draw: entryForm },
  'x-sole-review': { title: 'Review business expense', draw: reviewForm },
} satisfies Dialogs
