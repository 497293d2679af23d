import { B, card, field, fold, grid, select, submit, topic } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import type { VisibleRecords } from '../../shared/state.ts'
import type { Shell } from '../shell/shell.ts'

/** The number that a series goes on with. A business client may have a series of its own, named by the client's id. */
export function nextNumber({ company, clients }: Pick<VisibleRecords, 'company' | 'clients'>, series: string): number {
  const own = { invoice: company.nextInvoice, quote: company.nextQuote }
  return (Object.hasOwn(own, series) ? own[series as keyof typeof own] : clients.find(({ id }) => id === series)?.nextInvoice) || 1
}

/** For a business that comes from another program with numbers of its own. */
export function numberingCard({ T, D }: Shell) {
  const { company, clients } = D()
  const ofClients = clients.filter(({ type, series }) => type === 'business' && series)
  return card(
    topic(
      T('Continue your invoice numbers'),
      T('Moving from another app? Enter the next number, for example 501 to start at INV-00501. Existing issued numbers remain unchanged.'),
      html`<form data-form="x-numbering">
        ${grid(
          select(
            T('Document series'),
            'series',
            [
              ['invoice', `INV · ${T('Invoices')}`],
              ['quote', `Q · ${T('Quotes')}`],
              ...ofClients.map(({ id, series, name }) => [id, `B-${series} · ${name}`] as const),
            ],
            'invoice',
          ),
          field(T('Next number'), 'next', {
            type: 'number',
            value: company.nextInvoice,
            required: true,
            min: 1,
            step: 1,
            hint: T('Numbers can be increased. Lower numbers are blocked to prevent duplicates.'),
          }),
        )}
        ${submit(T('Save'), { class: '' })}
      </form>`,
      fold(T('Invoice prompts'), [
        html`<small>${T('Restore hidden optional prompts when issuing invoices for your account. Required checks always remain enabled.')}</small>`,
        B('inv115-reset', T('Show optional invoice warnings again')),
      ]),
    ),
  )
}
