import { actions, area, B, check, type Choice, field, grid, M, notice, select, submit } from '../../../shared/builders.ts'
import { attributes, html, type Markup, nothing } from '../../../shared/markup.ts'
import type { Text } from '../../../shared/texts/index.ts'
import { apply, type Block, inlineHelp, layoutBar, updateValues } from './sections.ts'
import { isMini, type Shell } from '../../shell/shell.ts'
import { invoiceClientPicker } from './client-choice.ts'
import type { Editor } from './editor.ts'
import { jobLink } from './jobs.ts'
import { invoiceLines } from './lines.ts'
import { invoiceSeriesChoice, paymentChoices, paymentOptions } from './payment.ts'
import { repeatClientChoice, repeatHours, repeatNotice } from './repeat.ts'
import { termsNotice, totals } from './totals.ts'
import { workLibrary } from './work-library.ts'
import { privateAssignment } from './workers.ts'

/** The form in which an invoice or a quotation is written: for whom, what, and below that what is rarely needed. */
export function editorBody(shell: Shell): Markup {
  const { T, page } = shell
  const { editor } = page
  if (!editor) return nothing
  const fixed = editor.financialConfirmed
  const until = editor.kind === 'quote' ? 'Valid until' : 'Payment due'
  const saving = consequence(shell, editor)
  return html`<form data-form="document" data-editor-mode="${shell.D().mode}">
    ${!isMini(shell) && shell.allowed('settings.manage') && layoutBar(shell.ux(), page.modal?.['arranging'] === true)}
    ${fixed && notice(T('Issued invoice and VAT tax point dates are fixed. Cancel and reissue to change them.'), { warm: true })}
    <div class="grid whom">${invoiceClientPicker(shell, editor)}
      ${field(T('Document date'), 'date', { type: 'date', value: editor.date, required: true, readonly: fixed })}
      ${field(T(until), 'due', { type: 'date', value: editor.due, required: true })}
    </div>
    <div class="slot" id="invoiceSeries">${invoiceSeriesChoice(shell, editor)}</div>
    ${repeatNotice(shell, editor)}
    <div class="row">
      <h3>${T('What are you billing?')}</h3>
      ${inlineHelp(shell, 'Optional: set a separate work date for each row. Add more rows for other days; dates appear on the client invoice.')}
      <div class="row push" id="repeatClientSlot">${repeatClientChoice(shell, editor)}</div>
    </div>
    ${invoiceLines(shell, editor)}
    ${repeatHours(shell, editor)}
    <div class="row">${B('add-line', T('Add work / item'), { class: 'small', icon: 'add' })}${savedServices(shell)}</div>
    ${apply(shell.ux(), editor, blocks(shell, editor))}
    ${hidden(editor.kind === 'quote' && 'supply', editor.supply)}${hidden(!jobLink(shell, editor) && 'jobId', editor.jobId)}
    ${actions(
      submit(T('Save & preview')),
      B('close', T('Cancel')),
      html`<small${attributes({ class: saving !== DRAFT && 'matters' })}>${T(saving)}</small>
        <div class="totals" id="editorTotals">${totals(shell)}</div>
        <div class="slot" id="quoteTerms">${termsNotice(shell)}</div>`,
    )}
  </form>`
}

const DRAFT: Text = 'Save a draft first. A permanent number is assigned only when you issue it.'

/** What saving means, before it happens. */
function consequence(shell: Shell, { financialConfirmed, id }: Editor): Text {
  const { D, page } = shell
  if (financialConfirmed) return 'The issued version is kept. The difference is recorded with today’s date.'
  const isFirst = !id && D().documents.length === 0 && page.state?.businessLifecycle.hasFinancialHistory === false
  if (!isFirst) return DRAFT
  return isMini(shell)
    ? 'You cannot change your VAT status after you save your first draft. Check it in “Business details” now.'
    : 'You cannot change your business type or VAT status after you save your first draft. Check them in Settings now.'
}

const hidden = (name: string | false, value: string) => name && html`<input type="hidden" name="${name}" value="${value}">`

/** One choice adds a line with its price. The simple mode does without. */
function savedServices({ T, D }: Shell) {
  const { mode, services } = D()
  if (mode !== 'advanced' || services.length === 0) return nothing
  const all = services.map(({ id, description, pricePence }) => html`<option value="${id}">${description} · ${M(pricePence)}</option>`)
  return html`<select${attributes({ name: 'savedService', 'aria-label': T('Add a saved service') })}><option value="">${T('Choose a service…')}</option>${all}</select>`
}

/** What the optional sections hold, in a few words. */
function values(shell: Shell, editor: Editor) {
  const { jobs, workers } = shell.D()
  const { discountType, discountValue, reference, notes, supply } = editor
  const discount = Number(discountValue) !== 0 && (discountType === 'amount' ? `£${discountValue}` : `${discountValue}%`)
  return {
    payment: paymentOptions(shell, editor).find(([id]) => id === editor.paymentMethodId)?.[1] ?? '',
    library: '',
    vat: shell.day(supply),
    discount: [discount, reference].filter(Boolean).join(' · '),
    notes: notes.slice(0, 100),
    jobs: jobs.find(({ id }) => id === editor.jobId)?.title ?? '',
    workers: workers.flatMap(({ id, name }) => (editor.workerIds.includes(id) ? [name] : [])).join(', '),
  }
}

/** Keeps what stands on the closed sections in step with what is typed. */
export const updateSections = (shell: Shell, form: HTMLFormElement, editor: Editor) => updateValues(form, values(shell, editor))

function blocks(shell: Shell, editor: Editor): Block[] {
  const { T } = shell
  const value = values(shell, editor)
  const supply = field(T('Date of service / supply'), 'supply', {
    type: 'date',
    value: editor.supply,
    readonly: editor.financialConfirmed,
    hint: T(
      'Separate from individual work dates. Defaults to the invoice date. Check the applicable tax point, especially advance payments, continuous supplies and work invoiced after 14 days.',
    ),
  })
  const shown = check(T('Show the service / supply date separately when dates match'), 'showSupplyDate', { checked: editor.showSupplyDate })
  const types: Choice[] = [
    ['percent', '%'],
    ['amount', '£'],
  ]
  const all: Record<Block['section'], Block['content']> = {
    payment: paymentChoices(shell, editor),
    library: workLibrary(shell),
    vat: editor.kind === 'invoice' && [supply, shown],
    discount: grid(
      select(T('Discount type'), 'discountType', types, editor.discountType),
      field(T('Discount value'), 'discount', { type: 'number', value: editor.discountValue }),
      field(T('Purchase order / reference — optional'), 'reference', { value: editor.reference, maxlength: 200, wide: true }),
    ),
    notes: area(T('Note for the client — optional'), 'notes', { value: editor.notes }),
    jobs: jobLink(shell, editor),
    workers: privateAssignment(shell, editor),
  }
  return (Object.keys(all) as Block['section'][])
    .filter(section => all[section])
    .map(section => ({ section, content: all[section], value: value[section] }))
}
