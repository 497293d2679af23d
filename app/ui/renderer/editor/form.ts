import { actions, area, B, check, field, fold, folds, grid, select, submit } from '../../../shared/builders.ts'
import { html, type Markup, nothing } from '../../../shared/markup.ts'
import type { Shell } from '../shell.ts'
import { invoiceClientPicker } from './client-choice.ts'
import { invoiceLines } from './lines.ts'
import { totals } from './totals.ts'

/** The form in which an invoice or a quotation is written. */
export function editorBody(shell: Shell): Markup {
  const { T, D, page } = shell
  const { editor } = page
  if (!editor) return nothing
  const { paymentMethods = [] } = D().company
  return html`<form data-form="document">
    ${grid(
      invoiceClientPicker(shell, editor),
      field(T('Document date'), 'date', { type: 'date', value: editor.date, required: true }),
      field(T(editor.kind === 'quote' ? 'Valid until' : 'Payment due'), 'due', { type: 'date', value: editor.due, required: true }),
    )}
    <h3>${T('What are you billing?')}</h3>
    ${invoiceLines(shell, editor)}
    <div class="row">${B('add-line', T('Add work / item'), { class: 'small', icon: 'add' })}</div>
    ${folds(
      fold(
        T('Payment details'),
        select(
          T('Saved payment instructions'),
          'paymentMethodId',
          [['', T('No payment instructions')], ...paymentMethods.map(({ id, label }) => [id, label] as const)],
          editor.paymentMethodId,
        ),
      ),
      fold(T('Date of service / supply'), [
        field(T('Date of service / supply'), 'supply', { type: 'date', value: editor.supply }),
        editor.kind === 'invoice' &&
          check(T('Show the service / supply date separately when dates match'), 'showSupplyDate', { checked: editor.showSupplyDate }),
      ]),
      fold(
        T('Discount / PO / reference'),
        grid(
          select(
            T('Discount type'),
            'discountType',
            [
              ['percent', '%'],
              ['amount', '£'],
            ],
            editor.discountType,
          ),
          field(T('Discount value'), 'discount', { type: 'number', value: editor.discountValue }),
          field(T('Purchase order / reference — optional'), 'reference', { value: editor.reference }),
        ),
      ),
      fold(T('Client note'), area(T('Note for the client — optional'), 'notes', { value: editor.notes })),
    )}
    <input type="hidden" name="jobId" value="${editor.jobId}">
    ${actions(
      submit(T('Save & preview')),
      B('close', T('Cancel')),
      html`<small>${T('Save a draft first. A permanent number is assigned only when you issue it.')}</small>
        <div class="totals" id="editorTotals">${totals(shell)}</div>`,
    )}
  </form>`
}
