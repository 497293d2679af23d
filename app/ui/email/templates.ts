import { actions as buttons, area, B, field, outcome, submit } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { EmailTemplate } from '../../shared/records.ts'
import { EMAIL_TEMPLATES, PLACEHOLDERS } from '../../shared/records/email.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Action, Form, UxContext } from '../context.ts'

type Kind = (typeof EMAIL_TEMPLATES)[number]
const LABELS: Record<Kind, Text> = { invoice: 'Invoice', quote: 'Quotation', reminder: 'Payment reminder' }

let kind: Kind = 'invoice'
/** What was typed last, filled with an example. */
let tried: EmailTemplate | undefined
export const forget = () => {
  kind = 'invoice'
  tried = undefined
}

/** The tab on which the letters are written that go with documents. */
export function emailTemplates({ T, D }: UxContext): Markup {
  const { subject = '', text = '' } = D().email?.templates?.[kind] ?? {}
  const names = PLACEHOLDERS.map(name => html`<code>{${name}}</code> `)
  const choice = (name: Kind) =>
    html`<button type="button"${attributes({ 'data-action': 'x5-template-kind', 'data-id': name, 'aria-pressed': String(name === kind) })}>${T(LABELS[name])}</button>`
  return html`<div class="row"><div class="segments">${EMAIL_TEMPLATES.map(choice)}</div></div>
  <div class="beside">
    <form data-form="x5-template">
      <input type="hidden" name="kind" value="${kind}">
      ${field(T('Subject'), 'subject', { value: subject, required: true, maxlength: 500, long: true })}
      ${area(T('Message'), 'text', { value: text, maxlength: 8000, rows: 10, hint: html`${T('You can use these. ZRN Pane replaces them with the details of each invoice:')} ${names}` })}
      ${buttons(submit(T('Save template')), B('x5-template-try', T('Preview with an example')))}
    </form>
    ${outcome(tried && [html`<small>${T('Example')}</small><strong>${tried.subject}</strong><p class="plain-text">${tried.text}</p>`])}
  </div>`
}

export const choose: Action = {
  leaves: 'page',
  atOnce: true,
  do(ux, id) {
    kind = EMAIL_TEMPLATES.find(name => name === id) ?? 'invoice'
    tried = undefined
    ux.paint()
  },
}

const typed = (form: HTMLFormElement | null | undefined) => (form ? Object.fromEntries(new FormData(form)) : {})

export const tryOut: Action = {
  async do(ux, _id, trigger) {
    tried = await ux.call('email-template-preview', { ...typed(trigger.closest('form')), documentId: 'example' })
    ux.paint()
  },
}

export const form: Form['send'] = async (ux, values) => {
  ux.receive(await ux.call('email-template-save', values))
  ux.notify(ux.T('Template saved'))
}
