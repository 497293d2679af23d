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

/** Warns when an invoice charges something else than the client has accepted, or something that they were charged before. */
export function quoteTermsNotice(shell: Shell): Markup {
  const { editor } = shell.page
  const { documents } = shell.D()
  const source = documents.find(({ id }) => id === editor?.id)?.sourceQuoteId
  const quote = source && editor?.kind === 'invoice' ? documents.find(({ id }) => id === source) : undefined
  if (!editor || !quote) return nothing
  const before = !editor.financialConfirmed && invoicedNotice(shell, { id: editor.id ?? '', sourceQuoteId: quote.id }, { editing: true })
  if (!quote.acceptedVersion || !differsFromQuote(editor, quote, localTotals(shell))) return html`${before}`
  const differs = notice(shell.T('This invoice differs from the accepted quote. Confirm the changes with the client before issuing.'), {
    warm: true,
  })
  return html`${before}${differs}`
}

export function renderTotals(shell: Shell) {
  repaint(document.querySelector('#editorTotals'), totals(shell))
  repaint(document.querySelector('#quoteTerms'), quoteTermsNotice(shell))
}
