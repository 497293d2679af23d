import { M, notice } from '../../../shared/builders.ts'
import { runningTotals } from '../../../shared/document-totals.ts'
import { html, type Markup, nothing } from '../../../shared/markup.ts'
import { differsFromQuote } from '../../../shared/quote-terms.ts'
import { invoicedNotice } from '../../common/invoiced-before.ts'
import { repaint } from '../../common/paint.ts'
import type { Shell } from '../../shell/shell.ts'

/** Net, VAT and total as a save would store them; null as long as a number can't be read. */
export const localTotals = ({ page: { editor }, D }: Shell) =>
  (editor && runningTotals(editor, D().company.vatRegistered)) ?? { net: null, vat: null, total: null }

export function totals(shell: Shell): Markup {
  const { net, vat, total } = localTotals(shell)
  const rows = [
    [shell.T('Subtotal'), net],
    [shell.T('VAT'), vat],
    [shell.T('Total'), total],
  ] as const
  return html`${rows.map(([label, pence]) => html`<span><small>${label}</small><b>${pence === null ? '—' : M(pence)}</b></span>`)}`
}

/** Only other amounts make a credit note. Somebody who was billed by mistake would go on owing what their invoice says. */
function otherClientNotice(shell: Shell): Markup {
  const { T, D, page } = shell
  const { editor } = page
  const issued = editor?.financialConfirmed ? D().documents.find(({ id }) => id === editor.id) : undefined
  if (!editor || !issued || issued.clientId === editor.clientId) return nothing
  const { net, vat } = localTotals(shell)
  if (net !== issued.net || vat !== issued.vat) return nothing
  const text = T('{client} gets no credit note this way. If they have this invoice already, cancel it and write a new one.', {
    client: issued.client.name,
  })
  return notice(text, { warm: true })
}

/** Warns when an invoice charges another client or something else than was agreed, or something that was charged before. */
export const termsNotice = (shell: Shell): Markup => html`${otherClientNotice(shell)}${quoteTermsNotice(shell)}`

function quoteTermsNotice(shell: Shell): Markup {
  const { editor } = shell.page
  const { documents } = shell.D()
  const source = documents.find(({ id }) => id === editor?.id)?.sourceQuoteId
  const quote = source && editor?.kind === 'invoice' ? documents.find(({ id }) => id === source) : undefined
  if (!editor || !quote) return nothing
  const totals = localTotals(shell)
  const typed = { ...editor, id: editor.id ?? '', sourceQuoteId: quote.id, total: totals.total }
  const before = !editor.financialConfirmed && invoicedNotice(shell, typed, { editing: true })
  if (!quote.acceptedVersion || !differsFromQuote(editor, quote, totals)) return html`${before}`
  const differs = notice(shell.T('This invoice differs from the accepted quote. Confirm the changes with the client before issuing.'), {
    warm: true,
  })
  return html`${before}${differs}`
}

export function renderTotals(shell: Shell) {
  repaint(document.querySelector('#editorTotals'), totals(shell))
  repaint(document.querySelector('#quoteTerms'), termsNotice(shell))
}
