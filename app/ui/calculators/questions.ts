// Everyday questions that a form answers: what it asks, and what comes of it.
import { check, field, grid, type InputOptions, select } from '../../shared/builders.ts'
import { type Content, html } from '../../shared/markup.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'
import { pageText } from '../common/translator.ts'
import type { FormValues } from '../context.ts'
import { discount, duration, margin, shift, vat } from './core.ts'

type Line = readonly [label: Text, value: string]

export interface Calculator {
  label: Text
  symbol: string
  fields(T: Translate): Content
  note?: Text
  reckon(typed: FormValues): { lines: readonly Line[]; value: number }
}

const pounds = new Intl.NumberFormat('en-GB', { style: 'currency', currency: 'GBP' })
const money = (pence: number) => pounds.format(pence / 100)
const plain = (value: number, decimals: number) => String(Number(value.toFixed(decimals)))
const percent = (value: number | null) => (value === null ? '—' : `${value.toFixed(2)}%`)

const NUMBER = { type: 'number', required: true, step: 'any' } as const
const numberField = (label: string, name: string, value: string, more: InputOptions = {}) =>
  field(label, name, { ...NUMBER, value, ...more })

export const CALCULATORS = {
  hours: {
    label: 'Time & pay',
    symbol: '◷',
    fields: T => [
      select(
        T('Enter time as'),
        'hours-method',
        [
          ['shift', T('Start / finish')],
          ['duration', T('Hours / minutes')],
        ],
        'shift',
      ),
      html`<fieldset data-method="shift" class="stack">${grid(
        field(T('Start'), 'hours-start', { type: 'time', value: '09:00', required: true }),
        field(T('Finish'), 'hours-end', { type: 'time', value: '17:00', required: true }),
      )}${check(T('Finish on the next day'), 'hours-overnight')}</fieldset>`,
      html`<fieldset data-method="duration" hidden disabled>${grid(
        numberField(T('Hours'), 'hours-hours', '7', { max: 24 }),
        numberField(T('Minutes'), 'hours-minutes', '30', { max: 59 }),
      )}</fieldset>`,
      grid(numberField(T('Unpaid break, minutes'), 'hours-breaks', '30'), numberField(T('Hourly rate £'), 'hours-rate', '15')),
      select(
        T('Pay multiplier'),
        'hours-factor',
        [
          ['1', T('Normal · ×1')],
          ['1.5', T('Overtime · ×1.5')],
          ['2', T('Double · ×2')],
        ],
        '1',
      ),
    ],
    reckon({ overnight, ...typed }) {
      const { minutes, hours, effectiveRate, pay } = shift({ ...typed, overnight: overnight === 'on' })
      return {
        lines: [
          ['Worked time', pageText('{hours}h {minutes}min', { hours: Math.floor(minutes / 60), minutes: minutes % 60 })],
          ['Decimal hours', plain(hours, 4)],
          ['Effective rate', money(effectiveRate)],
          ['Gross pay before deductions', money(pay)],
        ],
        value: pay / 100,
      }
    },
  },
  vat: {
    label: 'VAT',
    symbol: '%',
    fields: T => [
      grid(numberField(T('Amount £'), 'vat-amount', '100'), numberField(T('VAT rate %'), 'vat-vatRate', '20', { max: 100 })),
      select(
        T('Calculation'),
        'vat-direction',
        [
          ['add', T('Add VAT to net')],
          ['extract', T('Extract VAT from total')],
        ],
        'add',
      ),
    ],
    note: 'Enter the rate that applies to your transaction. This tool does not determine VAT eligibility.',
    reckon(typed) {
      const { net, vat: tax, total } = vat(typed)
      return {
        lines: [
          ['Net amount', money(net)],
          ['VAT', money(tax)],
          ['Total with VAT', money(total)],
        ],
        value: total / 100,
      }
    },
  },
  discount: {
    label: 'Discount',
    symbol: '−',
    fields: T => [
      numberField(T('Original amount £'), 'discount-amount', '100'),
      grid(
        select(
          T('Discount type'),
          'discount-discountType',
          [
            ['percent', T('Percentage %')],
            ['amount', T('Fixed amount £')],
          ],
          'percent',
          { wide: true },
        ),
        numberField(T('Discount value'), 'discount-discount', '10'),
      ),
    ],
    reckon(typed) {
      const { original, saving, total } = discount(typed)
      return {
        lines: [
          ['Original', money(original)],
          ['You save', money(saving)],
          ['Final amount', money(total)],
        ],
        value: total / 100,
      }
    },
  },
  margin: {
    label: 'Profit & margin',
    symbol: '↗',
    fields: T => [
      grid(
        numberField(T('Cost per item £'), 'margin-cost', '60'),
        numberField(T('Selling price per item £'), 'margin-price', '100'),
        numberField(T('Items'), 'margin-quantity', '1'),
      ),
    ],
    note: 'Use comparable amounts excluding VAT. Profit here is sales minus the entered costs; overheads and taxes are not deducted.',
    reckon(typed) {
      const { cost, total, profit, margin: ofPrice, markup } = margin(typed)
      return {
        lines: [
          ['Sales', money(total)],
          ['Entered costs', money(cost)],
          ['Margin / markup', `${percent(ofPrice)} / ${percent(markup)}`],
          ['Profit before other costs and tax', money(profit)],
        ],
        value: profit / 100,
      }
    },
  },
  duration: {
    label: 'Convert hours',
    symbol: '⇄',
    fields: T => [
      select(
        T('Convert'),
        'duration-direction',
        [
          ['decimal', T('Decimal hours → hours:minutes')],
          ['clock', T('Hours:minutes → decimal hours')],
        ],
        'decimal',
      ),
      field(T('Time value'), 'duration-value', { value: '7.5', required: true, autocomplete: 'off' }),
    ],
    note: '7.5 decimal hours = 7:30, not 7:50. Conversion to minutes rounds to the nearest minute.',
    reckon({ direction, value = '' }) {
      const { label, minutes, hours } = duration({ direction, value: direction === 'decimal' ? value.replace(',', '.') : value })
      return {
        lines: [
          ['Hours:minutes', label],
          ['Minutes', String(minutes)],
          ['Decimal hours', plain(hours, 6)],
        ],
        value: hours,
      }
    },
  },
} as const satisfies Record<string, Calculator>
export type FormName = keyof typeof CALCULATORS
export const FORMS = Object.keys(CALCULATORS) as FormName[]
