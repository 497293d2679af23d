import type { Page } from 'playwright-core'
import type { Desktop } from '../app/ui/desktop.ts'

declare const desktop: Desktop

/** An issued invoice for a client with an address for e-mail; the way to it has a test of its own. */
export const issueInvoice = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const change = async (action: string, input: object) => {
      const reply = await desktop.recordChange(action as 'company', input)
      if (!reply.ok) throw new Error(reply.error)
      return reply.value.data
    }
    await change('company', { name: 'Rowan Garden Care Ltd', address: '14 Orchard Lane, York' })
    const client = (await change('client', { name: 'Priya Nair', address: '2 Dale Road, York', email: 'priya@post.example' })).clients[0]
    const lines = [{ description: 'Hedge trimming', quantity: 1, price: 240, vat: 0 }]
    const dates = { date: '2026-10-01', due: '2026-10-15', supply: '2026-10-01' }
    const draft = (await change('document', { clientId: client?.id, lines, ...dates })).documents[0]
    await change('issue', { id: draft?.id })
  })
