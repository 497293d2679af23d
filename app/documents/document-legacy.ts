import * as finance from '../shared/finance.ts'
import { html, nothing } from '../shared/markup.ts'
import type { BusinessDocument } from '../shared/records.ts'
import { page } from './page.ts'

/** A document in the layout that it was issued with, before there were templates. */
export const invoiceHTML = (document: BusinessDocument): string =>
  page(document, {
    website: stored => (stored ? html`<p>${stored}</p>` : nothing),
    balance: document => (document.archived ? 0 : finance.balance(document)),
  })
