// The optional parts of the invoice editor, as sections that each business arranges for itself.
import { actions, B, type Choice, grid, icon, select, submit } from '../../../shared/builders.ts'
import { attributes, type Content, html, type Markup } from '../../../shared/markup.ts'
import { features } from '../../../shared/presentation.ts'
import type { BusinessDate, DocumentKind } from '../../../shared/records.ts'
import type { Text } from '../../../shared/texts/index.ts'
import type { UxContext } from '../../context.ts'

const LABELS = {
  payment: 'Payment details',
  workers: 'Workers · private',
  notes: 'Client note',
  vat: 'Date of service / supply',
  discount: 'Discount / PO / reference',
  library: 'Work descriptions',
  jobs: 'Job link',
} as const satisfies Record<string, Text>
type Section = keyof typeof LABELS

const STATES = {
  default: 'Default for this mode',
  open: 'Always open',
  closed: 'Collapsed · one click to open',
  hidden: 'Hide · keep values',
} as const satisfies Record<string, Text>

/** What the sections need to know of the document that is being written. */
export interface Written {
  kind: DocumentKind
  date: BusinessDate
  supply: BusinessDate
  showSupplyDate: boolean
  paymentMethodId: string
  discountValue: string
  reference: string
  notes: string
  jobId: string
  workerIds: readonly string[]
}

/** A section that holds something stands open, so that nothing on the document is forgotten. */
const FILLED: Record<Section, (written: Written) => boolean> = {
  payment: ({ paymentMethodId }) => paymentMethodId !== '',
  workers: ({ workerIds }) => workerIds.length > 0,
  notes: ({ notes }) => notes !== '',
  vat: ({ date, supply, showSupplyDate }) => supply !== date || showSupplyDate,
  discount: ({ discountValue, reference }) => Number(discountValue) !== 0 || reference !== '',
  library: () => false,
  jobs: ({ jobId }) => jobId !== '',
}

/** How the business has arranged its sections, in the mode that it works in. */
const stored = ({ D }: UxContext) => {
  const { mode, preferences } = D()
  return (preferences.sections?.[mode] ?? {}) as { readonly [S in Section]?: Exclude<keyof typeof STATES, 'default'> }
}

/** Help that stands out of the way until somebody wants it. */
export const inlineHelp = ({ T }: Pick<UxContext, 'T'>, text: Text) =>
  html`<details class="inline-help"><summary aria-label="${T('More information')}">${icon('about')}</summary><small>${T(text)}</small></details>`

export interface Block {
  section: Section
  content: Content
  /** What it holds in a few words, to be read while it is closed. */
  value: string
}

/** Wraps the optional blocks of the form in sections: open, closed or hidden as the business has them. */
export function apply(ux: UxContext, written: Written, blocks: readonly Block[]): Markup {
  const states = stored(ux)
  return html`<div class="folds">${blocks.map(({ section, content, value }) => {
    const state = states[section] ?? (FILLED[section](written) ? 'open' : 'closed')
    const marks = { class: 'fold adaptive-section', 'data-ui-section': section, open: state === 'open', hidden: state === 'hidden' }
    return html`<details${attributes(marks)}><summary>${ux.T(LABELS[section])}<small>${value}</small></summary><div>${content}</div></details>`
  })}</div>`
}

/** Shows what the closed sections hold by now. */
export function updateValues(form: Element, values: Readonly<Record<Section, string>>) {
  for (const [section, value] of Object.entries(values)) {
    const place = form.querySelector(`[data-ui-section="${section}"] > summary > small`)
    if (place && place.textContent !== value) place.textContent = value
  }
}

/** Lets the user arrange the form. */
export function layoutBar({ T, D }: UxContext, open: boolean): Markup {
  return html`<details${attributes({ class: 'adaptive-controls', open })}><summary>${T('Form layout')}</summary><div class="row">
    ${B('x-editor-sections', T('Show / hide sections'), { class: 'small' })}
    ${B('x-layout-reset', T('Reset layout'), { class: 'small' })}
    ${D().preferences.layoutUndo && B('x-layout-undo', T('Undo layout reset'), { class: 'small' })}
  </div></details>`
}

/** The dialog in which that is done. */
export function sectionSettings(ux: UxContext): Markup {
  const { T, D } = ux
  const states = stored(ux)
  const offered = (Object.keys(LABELS) as Section[]).filter(
    section => (section !== 'jobs' && section !== 'workers') || features(D())[section],
  )
  const all = Object.entries(STATES).map(([state, label]): Choice => [state, T(label)])
  return html`<p>${T('These choices are saved for this business and this form preset. Hiding a section keeps all its values. Choose Default to restore sensible compact defaults.')}</p>
    <form data-form="x-editor-sections">
      <input type="hidden" name="mode" value="${D().mode}">
      ${grid(offered.map(section => select(T(LABELS[section]), section, all, states[section] ?? 'default', { wide: true })))}
      ${actions(submit(T('Save layout')), B('close', T('Cancel')))}
    </form>`
}
