import { valid } from '../../../shared/business-date.ts'
import type { Line } from '../../../shared/records.ts'
import { inTwoWeeks } from '../../../shared/repeated-document.ts'
import type { Shell } from '../../shell/shell.ts'
import { plainNumber } from '../../common/plain-number.ts'
import type { EditorLine } from './editor.ts'
import { editorForm, lineFields, lineRows } from './fields.ts'
import { updateHourlyClientRates } from './lines.ts'
import { readWorkers } from './workers.ts'

/** Copies the form into the editor's object. */
export function readEditor(shell: Shell, changed?: EventTarget | null) {
  const { editor } = shell.page
  const form = editorForm()
  if (!editor || !form) return
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement | null
  const value = (name: string) => field(name)?.value
  const ticked = (name: string) => field(name)?.checked === true

  followTaxPoint(shell, field('date'), field('supply'), changed)
  followDueDate(shell, field('date'), field('due'), changed)
  const before = editor.clientId
  const typedRow = changed instanceof Element && changed.closest('[data-row]')
  // Only the line that somebody types into can have changed: fifty lines type as fast as one.
  const lines = lineRows(form).map((row, i) => (typedRow && typedRow !== row && editor.lines[i]) || readLine(row, editor.lines[i]))
  const discount = value('discount') === undefined ? editor.discountValue : plainNumber(value('discount') ?? '')
  Object.assign(editor, {
    clientId: value('clientId') ?? '',
    date: value('date') ?? '',
    supply: value('supply') || value('date') || '',
    showSupplyDate: editor.kind === 'invoice' && ticked('showSupplyDate'),
    due: value('due') ?? '',
    paymentMethodId: value('paymentMethodId') ?? '',
    discount,
    discountValue: discount,
    discountType: value('discountType') ?? editor.discountType,
    jobId: value('jobId') ?? '',
    // Whoever may not see the client has no box for it.
    separateSeries: field('separateSeries') ? ticked('separateSeries') : editor.separateSeries && value('clientId') === before,
    notes: value('notes') ?? editor.notes,
    reference: value('reference') ?? editor.reference,
    lines,
    ...readWorkers(shell, form, editor, { lines, date: value('date') ?? '' }),
  })
  updateHourlyClientRates(shell, before)
}

function readLine(row: HTMLElement, { _automaticUnit, _automaticRate }: Partial<EditorLine> = {}): EditorLine {
  const { description, workDate, quantity, price, vat, unit } = lineFields(row)
  return {
    description: description.value,
    workDate: workDate.value,
    quantity: plainNumber(quantity.value),
    price: plainNumber(price.value),
    vat: vat.value,
    unit: unit.value as Line['unit'],
    ...(_automaticUnit && { _automaticUnit }),
    ...(_automaticRate !== undefined && { _automaticRate }),
  }
}

/** The tax point is the document's date until somebody enters another day; once that is emptied, it is the document's date again. */
function followTaxPoint({ page }: Shell, date: HTMLInputElement | null, supply: HTMLInputElement | null, changed?: EventTarget | null) {
  if (!supply || !date) return
  // A day that is half typed has no value either.
  if (changed === supply) page.editorTaxPointAutomatic = !supply.value && !supply.validity.badInput
  else if (page.editorTaxPointAutomatic) supply.value = date.value
}

/** An invoice of last month isn't due next month: the time to pay begins with its date, until somebody enters another day. */
function followDueDate({ page }: Shell, date: HTMLInputElement | null, due: HTMLInputElement | null, changed?: EventTarget | null) {
  if (!date || !due) return
  if (changed === due) page.editorDueAutomatic = false
  else if (changed === date && page.editorDueAutomatic && valid(date.value)) due.value = inTwoWeeks(date.value)
}
