import { B, choices, DATE, pounds } from '../../../shared/builders.ts'
import { attributes, html, type Markup } from '../../../shared/markup.ts'
import type { Line } from '../../../shared/records.ts'
import { VAT_RATES } from '../../../shared/records/common.ts'
import { UNITS } from '../../../shared/records/documents.ts'
import type { Text } from '../../../shared/texts/index.ts'
import { knownClient } from '../../common/known-client.ts'
import { plainNumber } from '../../common/plain-number.ts'
import type { Shell } from '../../shell/shell.ts'
import { unsay } from '../../shell/validity.ts'
import type { Editor, EditorLine } from './editor.ts'
import { editorForm, lineFields, lineRows } from './fields.ts'

type Unit = Line['unit']

const UNIT_LABELS = { service: 'Service', hours: 'Hours', items: 'Items' } as const satisfies Record<Unit, Text>

// ---- What a new line begins with

const invoiceUnitKey = ({ page }: Shell, clientId: string) => `zrn-invoice-unit:${page.state?.business.id}:${clientId}`

/** The unit that was last chosen for a client on this computer. */
function rememberedUnit(shell: Shell, clientId: string): Unit | undefined {
  try {
    const stored = localStorage.getItem(invoiceUnitKey(shell, clientId))
    return UNITS.find(unit => unit === stored)
  } catch {
    return undefined
  }
}

function rememberUnit(shell: Shell, clientId: string, unit: string) {
  try {
    if (clientId) localStorage.setItem(invoiceUnitKey(shell, clientId), unit)
  } catch {}
}

const hourlyRate = (shell: Shell, clientId: string) => pounds(knownClient(shell, clientId)?.hourlyRate || 0)

export const usualVat = ({ D }: Shell) => (D().company.vatRegistered ? '20' : '0')

/** A new line as the client usually has it. Without a unit it is the first line, which goes on following the client. */
export function defaultInvoiceLine(shell: Shell, clientId: string, unit?: Unit): EditorLine {
  const rate = hourlyRate(shell, clientId)
  const usual = unit ?? rememberedUnit(shell, clientId) ?? (Number(rate) ? 'hours' : 'service')
  return {
    description: '',
    workDate: '',
    quantity: '1',
    price: usual === 'hours' ? rate : '0.00',
    vat: usualVat(shell),
    unit: usual,
    ...(!unit && { _automaticUnit: true }),
    ...(usual === 'hours' && { _automaticRate: rate }),
  }
}

// ---- What follows from typing

/** Whatever somebody types into a line is theirs: from then on it no longer follows the client. */
export function typedInLine(shell: Shell, field: HTMLElement) {
  const { editor } = shell.page
  const row = field.closest<HTMLElement>('[data-row]')
  const line = editor?.lines[Number(row?.dataset['row'])]
  if (!line || !row) return
  delete line._automaticUnit
  if (field.dataset['line'] === 'price') delete line._automaticRate
  if (field.dataset['line'] !== 'unit') return
  const unit = (field as HTMLSelectElement).value
  rememberUnit(shell, editor.clientId, unit)
  const price = row.querySelector('[data-line="price"]') as HTMLInputElement
  if (unit !== 'hours') delete line._automaticRate
  else if (Number(plainNumber(price.value)) === 0) {
    line._automaticRate = price.value = hourlyRate(shell, editor.clientId)
    unsay(price)
  }
}

/** After a change of client: lines that nobody has touched become the new client's usual ones, and prices from the old hourly rate follow. */
export function updateHourlyClientRates(shell: Shell, before: string) {
  const { editor } = shell.page
  const form = editorForm()
  if (!editor || !form || editor.clientId === before) return
  const rate = hourlyRate(shell, editor.clientId)
  const isNew = !editor.id && !editor.repeatSource
  let custom = false
  const rows = lineRows(form)
  editor.lines = editor.lines.map((line, i) => {
    const follows = line._automaticRate !== undefined
    const next =
      isNew && line._automaticUnit
        ? defaultInvoiceLine(shell, editor.clientId)
        : line.unit === 'hours' && follows
          ? { ...line, price: rate, _automaticRate: rate }
          : line
    custom ||= next === line && line.unit === 'hours'
    const row = rows[i]
    if (next !== line && row) {
      const { unit, price } = lineFields(row)
      unit.value = next.unit
      price.value = next.price
    }
    return next
  })
  if (custom) shell.toast(shell.T('Client changed. Check your custom hourly prices.'))
}

// ---- How they are drawn

const COLUMNS = [
  ['workDate', 'Work date'],
  ['description', 'Description'],
  ['quantity', 'Quantity'],
  ['unit', 'Unit'],
  ['price', 'Unit price £'],
  ['vat', 'VAT'],
] as const satisfies (readonly [keyof EditorLine, heading: Text])[]

function lineRow({ T, D }: Shell, { lines }: Editor, line: EditorLine, i: number): Markup {
  const marks = (field: (typeof COLUMNS)[number][0], name: Text) => ({ 'data-line': field, 'aria-label': `${T(name)} ${i + 1}` })
  const number = { inputmode: 'decimal', required: true, autocomplete: 'off' }
  // Blanks alone describe nothing.
  const description = {
    required: true,
    pattern: String.raw`.*\S.*`,
    maxlength: 1000,
    placeholder: T('Describe your work'),
    autocomplete: 'off',
  }
  const cells = [
    html`<input${attributes({ ...DATE, ...marks('workDate', 'Work date'), value: line.workDate })}>`,
    html`<input${attributes({ type: 'text', ...marks('description', 'Description'), value: line.description, ...description })}>`,
    html`<input${attributes({ type: 'text', ...marks('quantity', 'Quantity'), value: line.quantity, min: 0.001, step: 0.001, ...number })}>`,
    html`<select${attributes(marks('unit', 'Unit'))}>${choices(
      UNITS.map(unit => [unit, T(UNIT_LABELS[unit])]),
      line.unit,
    )}</select>`,
    html`<input${attributes({ type: 'text', ...marks('price', 'Price'), value: line.price, min: 0, step: 0.01, ...number })}>`,
    html`<select${attributes({ ...marks('vat', 'VAT'), disabled: !D().company.vatRegistered })}>${choices(
      VAT_RATES.map(rate => [rate, `${rate}%`]),
      line.vat,
    )}</select>`,
  ]
  const remove = B('remove-line', '×', { class: 'plain', 'data-index': i, 'aria-label': T('Remove item'), disabled: lines.length < 2 })
  return html`<div class="line" data-row="${i}">${cells.map(cell => html`<div class="field">${cell}</div>`)}${remove}</div>`
}

export const invoiceLines = (shell: Shell, editor: Editor): Markup => html`<div class="lines">
  <div class="line" aria-hidden="true">${COLUMNS.map(
    ([field, heading]) =>
      html`<span${attributes({ class: ['label', (field === 'quantity' || field === 'price') && 'num'] })}>${shell.T(heading)}</span>`,
  )}</div>
  ${editor.lines.map((line, i) => lineRow(shell, editor, line, i))}
</div>`
