import { card, field, grid, submit, topic } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Actions, UxContext } from '../context.ts'

/** The business among the others of this computer. Its label stands only in the selector, never on a document. */
export const settings = ({ T, state }: UxContext): Markup =>
  card(
    topic(
      T('Business structure & history'),
      T('Each legal business keeps its own invoices, payments, tax records, password and recovery key.'),
      html`<form data-form="x-business-rename">
        ${grid(field(T('Label in business selector'), 'label', { value: state.business.label, required: true, maxlength: 80, wide: true }))}
        ${submit(T('Save label'), { class: '' })}
      </form>`,
    ),
  )

export const actions = {} satisfies Actions
