import * as finance from '../shared/finance.ts'
import { html, nothing } from '../shared/markup.ts'
import type { Layout } from './page.ts'

/** The layout that documents were issued with before there were templates. */
export const legacy: Layout = {
  website: stored => (stored ? html`<p>${stored}</p>` : nothing),
  balance: document => (document.archived ? 0 : finance.balance(document)),
}
