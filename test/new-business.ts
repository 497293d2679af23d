import type { TestContext } from 'node:test'
import type { Page } from 'playwright-core'
import type { Desktop } from '../app/ui/desktop.ts'
import { type ProgramOptions, type Running, startProgram } from './program.ts'

declare const desktop: Desktop

/** The program with a new business open, whose owner has accepted the terms. */
export async function newBusiness(t: TestContext, options?: ProgramOptions): Promise<Running> {
  const program = await startProgram(options)
  t.after(program.end)
  await createBusiness(program.page)
  return program
}

/** On the first screen of a new computer. */
export async function createBusiness(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Create business' }).click()
  await page.getByLabel('Business name').fill('Rowan Garden Care')
  await page.keyboard.press('Enter')
  await page.getByLabel('Repeat password').fill('correct horse')
  await page.getByLabel('Password', { exact: true }).fill('correct horse')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Review terms' }).click()
  await page.getByLabel('I have read and accept these terms').check()
  await page.getByRole('button', { name: 'Record acceptance' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}

/** Saves an invoice for a new client; answers its id. */
export const draftInvoice = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    const client = await desktop.recordChange('client', { name: 'Acme' })
    if (!client.ok) throw new Error(client.error)
    const clientId = client.value.data.clients[0]?.id
    const lines = [{ description: 'Work', quantity: 1, price: 100, vat: 0 }]
    const draft = await desktop.recordChange('document', { clientId, date: '2026-10-15', due: '2026-10-15', supply: '2026-10-15', lines })
    if (!draft.ok) throw new Error(draft.error)
    return draft.value.data.documents[0]?.id ?? ''
  })

/** Saves clients who owe so many pounds, each on an invoice of today, and answers the numbers of these. */
export const billed = (page: Page, owed: Readonly<Record<string, number>>): Promise<string[]> =>
  page.evaluate(async owed => {
    const change = async (...change: Parameters<Desktop['recordChange']>) => {
      const reply = await desktop.recordChange(...change)
      if (!reply.ok) throw new Error(reply.error)
      const state = await desktop.publicState()
      if (!state.ok) throw new Error(state.error)
      return state.value.data
    }
    const day = new Date().toISOString().slice(0, 10)
    await change('company', { name: 'Rowan Garden Care', address: '14 Orchard Lane, York' })
    const numbers: string[] = []
    for (const [name, price] of Object.entries(owed)) {
      const { clients } = await change('client', { name, address: '2 Quay, Whitby' })
      const lines = [{ description: 'Hedge', quantity: 1, price, vat: 0 }]
      const invoice = { clientId: clients.at(-1)?.id, kind: 'invoice', date: day, due: day, supply: day, lines }
      const { documents } = await change('document', invoice)
      const issued = await change('issue', { id: documents.at(-1)?.id ?? '' })
      numbers.push(issued.documents.at(-1)?.number ?? '')
    }
    return numbers
  }, owed)
