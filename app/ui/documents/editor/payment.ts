import { B, check, grid, select } from '../../../shared/builders.ts'
import { html, type Markup, nothing } from '../../../shared/markup.ts'
import { onlyIf } from '../../common/only-if.ts'
import type { Shell } from '../../shell/shell.ts'
import type { Editor } from './editor.ts'

/** How the client can pay. The document gets a copy of the chosen option. */
export function paymentChoices({ T, D, allowed }: Shell, { paymentMethodId }: Editor): Markup {
  const options = D().company.paymentMethods ?? []
  const all = [['', T('No payment instructions')] as const, ...options.map(({ id, label }) => [id, label] as const)]
  return html`<div class="row"><h3>${T('How should the client pay?')}</h3>${B('x-payment-new', T('Save payment option'), { class: 'small', ...onlyIf(allowed('settings.manage'), T) })}</div>
    ${grid(select(T('Saved payment instructions'), 'paymentMethodId', all, paymentMethodId, { wide: true }))}
    <small>${T('Your chosen details are copied into this invoice. Later changes do not alter invoices already saved.')}</small>`
}

/** A business client may have an invoice series of its own. */
export function invoiceSeriesChoice({ T, D }: Shell, { clientId, separateSeries }: Editor): Markup {
  const client = D().clients.find(({ id }) => id === clientId)
  if (client?.type !== 'business' || !client.series) return nothing
  return html`<span class="label">${T('Client invoice numbering')}</span>
    ${check(`${T('Use the separate invoice series for this business client')} · B-${client.series}`, 'separateSeries', { checked: separateSeries })}`
}
