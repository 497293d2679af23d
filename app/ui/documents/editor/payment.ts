import { B, check, type Choice, grid, select } from '../../../shared/builders.ts'
import { html, type Markup, nothing } from '../../../shared/markup.ts'
import { knownClient } from '../../common/known-client.ts'
import { onlyIf } from '../../common/only-if.ts'
import type { Shell } from '../../shell/shell.ts'
import type { Editor } from './editor.ts'

/** The ways to pay that a document can name: those of the business, and its own where that was removed since. */
export function paymentOptions({ T, D }: Shell, { id, paymentMethodId }: Editor): (readonly [id: string, label: string])[] {
  const options = D().company.paymentMethods ?? []
  const own = D().documents.find(document => document.id === id)?.paymentInstructions
  const isGone = own?.id === paymentMethodId && !options.some(option => option.id === own.id)
  return [
    ...options.map(({ id, label }) => [id, label] as const),
    ...(own && isGone ? [[own.id, `${own.label} · ${T('Removed @option')}`] as const] : []),
  ]
}

/** How the client can pay. The document gets a copy of the chosen option. */
export function paymentChoices(shell: Shell, editor: Editor): Markup {
  const { T, allowed } = shell
  const all: Choice[] = [['', T('No payment instructions')], ...paymentOptions(shell, editor)]
  return html`<div class="row"><h3>${T('How should the client pay?')}</h3>${B('x-payment-new', T('Save payment option'), { class: 'small', ...onlyIf(allowed('settings.manage'), T) })}</div>
    ${grid(select(T('Saved payment instructions'), 'paymentMethodId', all, editor.paymentMethodId, { wide: true }))}
    <small>${T('Your chosen details are copied into this invoice. Later changes do not alter invoices already saved.')}</small>`
}

/** A business client may have an invoice series of its own. */
export function invoiceSeriesChoice(shell: Shell, { clientId, separateSeries }: Editor): Markup {
  const { T } = shell
  const client = knownClient(shell, clientId)
  if (client?.type !== 'business' || !client.series) return nothing
  return html`<span class="label">${T('Client invoice numbering')}</span>
    ${check(`${T('Use the separate invoice series for this business client')} · B-${client.series}`, 'separateSeries', { checked: separateSeries })}`
}
