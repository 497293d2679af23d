import { decorateHTML, sellerName } from '../records/invoice-readiness115.ts'
import { valid as isWorkPhoto } from '../records/invoice-work-photo.ts'
import { balance } from '../shared/invoice-status.ts'
import { html, type Markup, nothing, source } from '../shared/markup.ts'
import type { BusinessDocument } from '../shared/records.ts'
import * as legacy from './document-legacy.ts'
import { page } from './page.ts'

/** An invoice, quotation or credit note as its customer gets it: one page of HTML that needs nothing else. */
export function invoiceHTML(document: BusinessDocument): string {
  const { company } = document
  const name = sellerName(company)
  const body = invoiceHTMLBody(name === company.name ? document : { ...document, company: { ...company, name } })
  return decorateHTML(
    body.replace('</body>', end => source(workPhoto(document)) + end),
    document,
  )
}

/** The page without photo and warning, in the layout that the document belongs to. */
function invoiceHTMLBody(document: BusinessDocument): string {
  const { documentRendererVersion, documentStyle: template, documentDensity: density, logoPosition = 'left' } = document.company
  if (documentRendererVersion !== 2) return legacy.invoiceHTML(document)
  return page(document, { template, density, logoPosition, website: websiteHTML, balance })
}

/** The seller's website, as a link where a browser would open it. */
function websiteHTML(stored: string): Markup {
  const value = stored.trim().slice(0, 200)
  if (!value) return nothing
  const scheme = /^https?:\/\//i
  const label = value.replace(scheme, '')
  const address = URL.parse(scheme.test(value) ? value : `https://${value}`)
  const isSafe = address && /^https?:$/.test(address.protocol) && address.hostname && !address.username && !address.password
  return html`<p>${isSafe ? html`<a href="${address.href}">${label}</a>` : label}</p>`
}

function workPhoto({ kind, issued, printWorkPhoto, workPhoto }: BusinessDocument): Markup {
  if (kind !== 'invoice' || !issued || printWorkPhoto === false || !isWorkPhoto(workPhoto)) return nothing
  return html`<figure><strong>Work photo</strong><img alt="Photo of the work" src="${workPhoto}"></figure>`
}
