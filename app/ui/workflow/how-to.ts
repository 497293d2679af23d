// The short help of each page, beside its heading.
import { html } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, View } from '../context.ts'

const FIGURES = 'Choose a period and basis before reading a total. Figures are estimates for planning, not a tax return.'

const HOW: { readonly [V in View]?: Text } = {
  dashboard: 'Start with what needs attention. Each card opens the records behind it.',
  documents:
    'Create a draft, check it, then issue it to give it a permanent number. Issued invoices are corrected or cancelled, never deleted.',
  clients: 'Save a client once and choose them on each invoice. Mark clients inactive when you no longer work for them.',
  workers: 'Add a worker, then record dated hours and payments. Worker details never appear on customer invoices.',
  unpaid: 'Record a payment only after the money has arrived. Part payments reduce the amount due.',
  expenses: 'Enter the total you paid and the VAT included in it. Attach the receipt. Reverse a mistake from a closed period.',
  bank: 'Keep the original statement, then enter each checked payment or expense from it.',
  jobs: 'Use a job to see hours, costs, quotes and invoices for one piece of work together.',
  quotes: 'A quote proposes a price. When the client accepts it, convert it once into an invoice.',
  recurring: 'A repeat template prepares drafts when you ask for them. Check and issue each draft yourself.',
  reports: FIGURES,
  accountant: FIGURES,
  taxTools: FIGURES,
  services: 'Save a description and price once and add it to any invoice.',
  email: 'Preview each message, confirm it, then resume the queue. Accepted by the provider does not mean read.',
  sole: 'Record sales, costs, mileage and money you take for yourself. The tax figure is a planning estimate; nothing is sent to HMRC.',
}

export const dialogs = {
  'wf-how': {
    title: 'How to',
    popover: 'help',
    draw: ({ T }, { id }) => html`<p class="how-copy">${T(HOW[id as View] ?? 'Open Help for step-by-step instructions.')}</p>`,
  },
} satisfies Dialogs

export const actions = {
  'wf-how': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-how', id }) },
} satisfies Actions
