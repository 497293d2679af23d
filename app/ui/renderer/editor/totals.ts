import { M } from '../../../shared/builders.ts'
import { runningTotals } from '../../../shared/document-totals.ts'
import { html, type Markup } from '../../../shared/markup.ts'
import { paint } from '../../paint.ts'
import type { Shell } from '../shell.ts'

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

export function renderTotals(shell: Shell) {
  const box = document.querySelector('#editorTotals')
  if (box) paint(box, totals(shell))
}
