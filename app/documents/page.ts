import { accent } from '../records/documents/color.ts'
import { banner } from '../records/documents/readiness.ts'
import { valid as isWorkPhoto } from '../records/documents/work-photo.ts'
import { paymentHTML } from '../records/payments/options.ts'
import * as finance from '../shared/finance.ts'
import { attributes, type Content, html, type Markup, nothing } from '../shared/markup.ts'
import { decimal } from '../shared/money-math.ts'
import type { BusinessDocument, Company, Line, Pence } from '../shared/records.ts'
import { filename } from './filename.ts'
import { money } from './report-page.ts'
import { style } from './style.ts'
import { wholePage } from './whole-page.ts'

// What customers read. Only what the document itself carries may stand here: a page that is printed again years later must not
// have changed. Always English and in pounds, whatever language the user works in.

/** What the present layout does otherwise than the earlier one. */
export interface Layout {
  template?: string | undefined
  density?: string | undefined
  /** Where the logo stands in the seller's column. Without it, it is part of the text. */
  logoPosition?: string
  website(stored: string): Markup
  balance(document: BusinessDocument): Pence
}

const paragraph = (text: Content) => (text ? html`<p>${text}</p>` : nothing)
const captioned = (caption: string, value: string | undefined) => paragraph(value && `${caption}: ${value}`)

/** A line of the totals: the amounts stand under each other. */
const amount = (caption: Content, value: Content, more: { class?: string } = {}) =>
  html`<p${attributes(more)}><span>${caption}: </span><span>${value}</span></p>`

const LOGO = /^data:image\/(?:png|jpeg|webp);base64,[a-z\d+/=]+$/i

function logo({ logo, logoWidth }: Company, position: string | undefined): Markup {
  if (!logo || !LOGO.test(logo)) return nothing
  const width = logoWidth && Number.isInteger(logoWidth) && logoWidth >= 60 && logoWidth <= 320 ? logoWidth : 130
  return html`<img${attributes({ class: 'logo', 'data-position': position, style: `width:${width}px`, alt: '', src: logo })}>`
}

function seller(company: Company, { logoPosition, website }: Layout): Markup {
  const { name, businessType, soleTraderName, address, email, phone, companyNumber, vatRegistered, vatNumber } = company
  const sole = businessType === 'sole'
  return html`<div>
    ${logo(company, logoPosition)}
    <h2>${name}</h2>
    ${captioned('Sole trader', sole && soleTraderName !== name ? soleTraderName : '')}
    ${paragraph(address)}
    <div class="row">
      ${(email || phone) && html`<p>${email}${email && phone && ' · '}<span class="whole">${phone}</span></p>`}
      ${website(company.website ?? '')}
    </div>
    <div class="row">
      ${captioned('Company number', sole ? '' : companyNumber)}
      ${vatRegistered && html`<p>VAT registration: ${vatNumber}</p>`}
    </div>
  </div>`
}

function heading({ kind, creditNote, company, number, archived, issued }: BusinessDocument): Markup {
  const title = creditNote ? 'CREDIT NOTE' : kind === 'quote' ? 'QUOTATION' : company.vatRegistered ? 'VAT INVOICE' : 'INVOICE'
  const marker = archived ? 'CANCELLED — retained for history' : issued ? '' : 'DRAFT — not issued'
  return html`<div class="end">
    <h1>${title}</h1>
    <p class="number">${number || 'DRAFT'}</p>
    ${marker && html`<p class="marker">${marker}</p>`}
  </div>`
}

/** The dates, with a line of its own for the date of supply where the law or the user wants one. */
function documentDatesHTML(document: BusinessDocument): Markup {
  const { kind, creditNote, issued, date, due, supply, company } = document
  const invoice = kind === 'invoice'
  // Invoices that were issued before there was a choice keep the line that they were issued with.
  const showSupply = invoice && (supply !== date || (document.showSupplyDate ?? issued))
  const caption =
    issued && document.supplyCaptionVersion !== 1
      ? 'Supply / tax point'
      : company.vatRegistered
        ? 'Date of service / supply (VAT tax point)'
        : 'Date of service / supply'
  return html`
    ${captioned(invoice && !showSupply ? 'Invoice and supply date' : 'Date', date)}
    ${!creditNote && captioned(invoice ? 'Due date' : 'Valid until', due)}
    ${showSupply && captioned(caption, supply)}`
}

function parties(document: BusinessDocument): Markup {
  const { kind, client, revision, correctedAt = '', reference } = document
  return html`<div class="parties">
    <div>
      <p class="label">${kind === 'quote' ? 'Prepared for' : 'Bill to'}</p>
      <h2>${client.name}</h2>
      ${paragraph(client.address)}
      ${paragraph(client.email)}
    </div>
    <div class="end">
      ${documentDatesHTML(document)}
      ${revision ? html`<p>Corrected version ${revision} · ${correctedAt.slice(0, 10)}</p>` : nothing}
      ${captioned('Reference', reference)}
    </div>
  </div>`
}

const UNITS: Readonly<Record<string, string>> = { hours: ' hrs', items: ' items' }

/** The lines, and below them what belongs in view with the last one. */
function items({ lines, company: { vatRegistered } }: BusinessDocument, below: Markup): Markup {
  const dated = lines.some(line => line.workDate)
  const columns = 4 + Number(dated) + Number(vatRegistered)
  const right = (text: Content) => html`<td class="end">${text}</td>`
  const row = ({ workDate, description, quantity, unit, pricePence, price, vat, net }: Line) => html`<tr>
      ${dated && html`<td class="date">${workDate || '—'}</td>`}
      <td>${description}</td>
      ${right(`${quantity}${UNITS[unit] ?? ''}`)}
      ${right(money(pricePence ?? decimal(price)))}
      ${vatRegistered && right(`${vat}%`)}
      ${right(money(net))}
    </tr>`
  return html`<table>
    <thead><tr>
      ${dated && html`<th>Work date</th>`}
      <th>Description</th>
      <th class="end">Qty / unit</th>
      <th class="end">Unit price</th>
      ${vatRegistered && html`<th class="end">VAT</th>`}
      <th class="end">Net amount</th>
    </tr></thead>
    <tbody>${lines.slice(0, -1).map(row)}</tbody>
    <tbody class="last">${lines.slice(-1).map(row)}<tr><td colspan="${columns}">${below}</td></tr></tbody>
  </table>`
}

/** The VAT of all rates together, on drafts and on invoices that were issued with it. */
const totalVatHTML = ({ kind, creditNote, issued, printVatTotal, vat }: BusinessDocument): Markup =>
  kind === 'invoice' && !creditNote && (!issued || printVatTotal) && Number.isInteger(vat) ? amount('Total VAT', money(vat)) : nothing

function vatByRate(lines: readonly Line[]): Markup[] {
  const rates = [...new Set(lines.map(({ vat }) => vat))].toSorted((a, b) => a - b)
  return rates.map(rate => {
    const taxed = lines.filter(({ vat }) => vat === rate)
    const sum = (member: 'net' | 'tax') => money(taxed.reduce((total, line) => total + line[member], 0))
    return amount(`VAT ${rate}% on ${sum('net')}`, sum('tax'))
  })
}

function totals(document: BusinessDocument, { balance }: Layout): Markup {
  const { lines, company, creditNote, archived, issued, discountType, discountValue, discount, net, total } = document
  const taken = discountType === 'amount' ? money(Math.round(discountValue * 100)) : discount ? `${discount}%` : ''
  return html`<div class="totals">
    ${taken && amount('Discount applied', taken)}
    ${amount('Subtotal (after discount)', money(net))}
    ${company.vatRegistered && [vatByRate(lines), totalVatHTML(document)]}
    ${amount(creditNote ? 'Credit amount' : 'Total', money(total), { class: 'total' })}
    ${
      creditNote
        ? html`<p>Credit against the original invoice. No payment is due on this credit note.</p>`
        : archived && html`<p>Cancelled invoice. Total shown is the retained invoice amount; cancellation is not a payment.</p>`
    }
    ${
      document.kind === 'invoice' &&
      issued &&
      !creditNote && [
        amount('Payments recorded', money(finance.received(document))),
        amount('Balance due', money(balance(document)), { class: 'balance' }),
      ]
    }
  </div>`
}

const payment = (document: BusinessDocument) => html`<div class="section payment">
    <p class="label">Payment details &amp; terms</p>
    <div class="columns">${paymentHTML(document)}<p>${document.company.terms}</p></div>
  </div>`

function workPhoto({ kind, issued, printWorkPhoto, workPhoto }: BusinessDocument): Markup {
  if (kind !== 'invoice' || !issued || printWorkPhoto === false || !isWorkPhoto(workPhoto)) return nothing
  return html`<figure><strong>Work photo</strong><img alt="Photo of the work" src="${workPhoto}"></figure>`
}

/** What stands on the paper, and how the element around it looks. */
function sheet(document: BusinessDocument, layout: Layout): { look: Markup; content: Markup } {
  const { company, number, notes, creditNote } = document
  const { template, density } = layout
  const content = html`${banner(document)}
  <div class="band">${seller(company, layout)}${heading(document)}</div>
  ${parties(document)}
  ${items(document, totals(document, layout))}
  ${notes && html`<div class="section"><p>${notes}</p></div>`}
  ${!creditNote && payment(document)}
  <footer>${company.name} · ${number || 'Draft'} · GBP</footer>
${workPhoto(document)}`
  return { look: attributes({ 'data-template': template, 'data-density': density, style: `--accent:${accent(company.color)}` }), content }
}

/** What a document's PDF is called by programs that show it. */
export const title = (document: BusinessDocument): string => filename(document).slice(0, -'.pdf'.length)

/** The whole page of a document. */
export function page(document: BusinessDocument, layout: Layout): string {
  const { look, content } = sheet(document, layout)
  return wholePage(title(document), style, html`<body${look}>${content}</body>`)
}

/** Many documents on one page, each an article that begins on a new sheet of paper. */
export function manyPages(documents: readonly (readonly [BusinessDocument, Layout])[]): string {
  const articles = documents.map(([document, layout]) => {
    const { look, content } = sheet(document, layout)
    return html`<article${look}>${content}</article>`
  })
  return wholePage('', style, html`<body><style>article + article { break-before: page }</style>${articles}</body>`)
}
