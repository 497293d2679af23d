// How long an invoice takes to become a PDF.
import { invoiceHTML } from '../app/documents/customer-document.ts'
import { chromiumHost } from '../app/host/chromium/host.ts'
import { type Dialogs, pdfOf } from '../app/host/host.ts'
import { prepareBrowser } from './browser.ts'
import { sampleBusiness } from './sample-business.ts'

const RUNS = 7

export async function benchPdf() {
  prepareBrowser()
  const host = chromiumHost({ dialogs: () => ({}) as Dialogs })
  const { documents } = sampleBusiness({ invoices: RUNS, logo: true })
  const times: number[] = []
  for (const document of documents) {
    const start = performance.now()
    await pdfOf(host, { html: invoiceHTML(document) }, { ownPageSize: true })
    times.push(performance.now() - start)
  }
  const [first = 0, ...next] = times
  console.log(`PDF of an invoice        ${Math.min(...next).toFixed(0)} ms; the first one, which starts a browser, ${first.toFixed(0)}`)
  host.quit()
}

if (import.meta.main) await benchPdf()
