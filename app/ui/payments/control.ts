// Who owes money, how much, and since when.
import { asides, B, card, dot, fold, headline, M, notice, pill, ring, shares, sums, type Tone } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { monthNames } from '../../shared/dates.ts'
import { snapshot } from '../../shared/finance.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import type { Pence } from '../../shared/records.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { element } from '../common/paint.ts'
import type { Actions, Lists, Pages, UxContext } from '../context.ts'
import { batchActions } from '../documents/batch.ts'
import { bal, unpaidDocuments } from '../common/document-status.ts'
import { docTable } from '../documents/table.ts'

/** The ages of what is owed, in the tones of the invoices' own pills. */
const AGES = [
  ['Not due yet', 'blue'],
  ['1–29 days late', 'amber'],
  ['30–59 days late', 'amber'],
  ['60+ days late', 'red'],
] as const satisfies readonly (readonly [Text, Tone])[]

type Figures = ReturnType<typeof snapshot>

/** Stays until the program ends. */
let layout: 'bars' | 'ring' = 'bars'

function unpaid(ux: UxContext): Markup {
  const { T, D, head, list, allowed, visibleViews } = ux
  const { documents } = D()
  const open = unpaidDocuments(documents)
  const figures = snapshot(documents, today())
  const old = oldDebts(ux)
  const remind = allowed('invoices.edit') && visibleViews().includes('email') && open.some(({ due }) => due < today())
  return html`${head(
    T('Payment control'),
    T('Age is counted from the payment due date. Colour and text show the same status.'),
    remind && B('x5-remind', T('Payment reminders'), { icon: 'email' }),
  )}
    <div class="beside">${cashFlow(ux, figures)}${health(ux, figures)}</div>
    ${old}
    ${
      (open.length > 0 || !old) &&
      card(open.length > 0 ? list('unpaid-client') : html`<p>${T('Everyone has paid')}</p>`, {
        title: `${T('Outstanding by client')} · ${M(figures.outstanding)}`,
      })
    }
    ${open.length > 0 && list('unpaid')}`
}

/** What is owed on old invoices has no place in the figures above, but nobody may think that it is paid. */
function oldDebts({ T, D }: UxContext): Content {
  const open = D().historicalReceivables?.filter(invoice => !invoice.paymentIssuedInvoiceId && invoice.outstandingPence !== 0) ?? []
  if (open.length === 0) return false
  const unknown = open.filter(({ outstandingPence }) => outstandingPence === null).length
  const owed = sum(open, ({ outstandingPence }) => outstandingPence ?? 0)
  const texts = [
    owed > 0 && `${T('Old invoices still unpaid')}: ${M(owed)}`,
    unknown > 0 && `${T('Old invoices with unknown payment status')}: ${unknown}`,
  ]
  return notice(texts.filter(Boolean).join(' · '), { buttons: B('historical-list', T('Old invoices'), { class: 'small' }) })
}

function cashFlow({ T, locale }: UxContext, { months, received }: Figures): Markup {
  const [name, short] = [monthNames(locale()), monthNames(locale(), { short: true })]
  const rows = months.map(row => ({ ...row, name: name(row.month), short: short(row.month) }))
  const amounts = sums(rows.map(({ name, billed, received }) => [name, `${M(billed)} / ${M(received)}`]))
  return card(
    [
      monthChart(
        T('Six-month invoice and payment chart, including VAT'),
        T('Invoiced vs received, including VAT. Exact amounts below.'),
        rows,
        {
          billed: T('Invoices'),
          received: T('Payments'),
        },
      ),
      html`<div class="row"><small class="row">${dot(T('Issued incl. VAT'), 'blue')}${dot(T('Received incl. VAT'), 'green')}</small>${asides(fold(T('View exact monthly amounts'), amounts))}</div>`,
    ],
    {
      title: T('Invoices & payments'),
      eyebrow: T('CASH FLOW'),
      buttons: pill(`${T('Received')} ${M(received)}`, 'green'),
    },
  )
}

const [TOP, HEIGHT] = [20, 158]

type NamedMonth = Figures['months'][number] & { name: string; short: string }

/** Two bars a month, invoiced and received. A month that took back more than it billed hangs below the line. */
function monthChart(label: string, title: string, months: readonly NamedMonth[], names: { billed: string; received: string }): Markup {
  const values = months.flatMap(({ billed, received }) => [billed, received])
  const most = Math.max(0, ...values)
  const span = most - Math.min(0, ...values) || 1
  const zero = TOP + (most / span) * HEIGHT
  const bar = (value: Pence, x: number, tone: Tone) => {
    const height = (Math.abs(value) / span) * HEIGHT
    return html`<rect class="${tone}" x="${x}" y="${value < 0 ? zero : zero - height}" width="22" height="${height}" rx="5" fill="var(--solid)"/>`
  }
  const line = (y: number) => html`<line x1="20" x2="540" y1="${y}" y2="${y}" stroke="var(--line)"/>`
  return html`<svg viewBox="0 0 560 200" role="img" aria-label="${label}"><title>${title}</title>
    ${[20, 89, 158].map(line)}${line(zero)}
    ${months.map(({ name, short, billed, received }, i) => {
      const x = 30 + 86 * i
      return html`<g><title>${name}: ${names.billed} ${M(billed)}, ${names.received} ${M(received)}</title>
        ${bar(billed, x, 'blue')}${bar(received, x + 27, 'green')}
        <text x="${x + 23}" y="196" text-anchor="middle">${short}</text></g>`
    })}
  </svg>`
}

/** What is owed, by its age: as bars, or as a ring with the same amounts beside it. */
function health({ T }: UxContext, { buckets, outstanding, paidCount, openCount }: Figures): Markup {
  const choice = (name: typeof layout, label: Text) =>
    html`<button type="button" data-action="payment-chart-layout" data-id="${name}" aria-pressed="${String(layout === name)}">${T(label)}</button>`
  const ages = AGES.map(([label, tone], i) => [T(label), buckets[i] ?? 0, tone] as const)
  const amounts =
    layout === 'bars'
      ? [headline([[null, M(outstanding)]]), shares(ages)]
      : html`<div class="row">${ring(
          outstanding,
          ages.map(([, amount, tone]) => [amount, tone]),
          M(outstanding),
        )}${sums(ages.map(([label, amount, tone]) => [pill(label, tone), html`<b>${M(amount)}</b>`]))}</div>`
  return card([amounts, html`<small>${T('Paid invoices')}: ${paidCount} · ${T('Open invoices')}: ${openCount}</small>`], {
    id: 'paymentHealth',
    title: T('Outstanding balance'),
    eyebrow: T('PAYMENT HEALTH'),
    buttons: html`<div class="segments" role="group" aria-label="${T('Debt chart layout')}">${choice('bars', 'Bars')}${choice('ring', 'Ring')}</div>`,
  })
}

interface Debtor {
  name: string
  count: number
  amount: Pence
}

/** What each client owes, in the order of their first unpaid invoice. */
function debtors({ D }: UxContext): Debtor[] {
  const all = new Map<string, Debtor>()
  for (const document of unpaidDocuments(D().documents)) {
    const { clientId, client } = document
    const key = clientId || client.id || client.name || ''
    const debtor = all.get(key) ?? { name: client.name, count: 0, amount: 0 }
    debtor.count++
    debtor.amount += bal(document)
    all.set(key, debtor)
  }
  return [...all.values()]
}

export const pages = {
  unpaid: { label: 'Unpaid', right: 'invoices.view', draw: unpaid },
} satisfies Pages

export const lists = {
  unpaid: {
    rows: ({ D }) => unpaidDocuments(D().documents),
    draw: docTable,
    tick: (_ux, { id }: VisibleDocument) => id,
    batch: (ux, ticked) => batchActions(ux, 'unpaid', ticked),
  },
  'unpaid-client': {
    rows: debtors,
    draw: (_ux, rows: readonly Debtor[]) =>
      sums(
        rows.map(({ name, count, amount }) => [`${name} · ${count}`, html`<b>${M(amount)}</b>`]),
        { many: true },
      ),
  },
} satisfies Lists

export const actions = {
  'payment-chart-layout': {
    atOnce: true,
    do(ux, id) {
      layout = id === 'ring' ? 'ring' : 'bars'
      const place = document.querySelector('#paymentHealth')
      const next = element(health(ux, snapshot(ux.D().documents, today())))
      place?.replaceWith(next)
      next.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus()
    },
  },
} satisfies Actions
