import { sellerName } from '../records/documents/readiness.ts'
import { balance } from '../shared/invoice-status.ts'
import { html, type Markup, nothing } from '../shared/markup.ts'
import type { BusinessDocument } from '../shared/records.ts'
import { legacy } from './document-legacy.ts'
import { type Layout, manyPages, page } from './page.ts'

/** A document with the layout that it was issued with. */
function prepared(document: BusinessDocument): [BusinessDocument, Layout] {
  const { documentRendererVersion, documentStyle: template, documentDensity: density, logoPosition = 'left' } = document.company
  const named = { ...document, company: { ...document.company, name: sellerName(document.company) } }
  return [named, documentRendererVersion === 2 ? { template, density, logoPosition, website: websiteHTML, balance } : legacy]
}

/** An invoice, quotation or credit note as its customer gets it: one page of HTML that needs nothing else. */
export const invoiceHTML = (document: BusinessDocument): string => page(...prepared(document))

/** Many of them on one page, to be printed at once and cut apart. */
export const invoicesHTML = (documents: readonly BusinessDocument[]): string => manyPages(documents.map(prepared))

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
