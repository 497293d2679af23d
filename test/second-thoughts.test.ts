import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { unzipSync } from 'fflate'
import type { Page } from 'playwright-core'
import type { Desktop } from '../app/ui/desktop.ts'
import { newBusiness } from './new-business.ts'
import { homeWithPrinter, wordsOf } from './printer.ts'

declare const desktop: Desktop

/** A business with an issued invoice of £200 and a draft. */
async function withInvoice(page: Page) {
  const failures = await page.evaluate(async () => {
    const failures: string[] = []
    const change = async (action: string, input: object) => {
      const reply = await desktop.recordChange(action as 'company', input)
      if (!reply.ok) failures.push(`${action}: ${reply.error}`)
      return reply.ok ? reply.value.data : undefined
    }
    await change('company', { name: 'Rowan Garden Care Ltd', address: '14 Orchard Lane, York' })
    const clientId = (await change('client', { name: 'Harbour Homes Ltd', address: 'Harbour House, Whitby', type: 'business' }))?.clients[0]
      ?.id
    const dates = { date: '2026-10-15', due: '2026-10-29', supply: '2026-10-15' }
    const work = (description: string) => ({ clientId, ...dates, lines: [{ description, quantity: 2, price: 100, vat: 0 }] })
    const data = await change('document', work('Hedge cuting'))
    await change('issue', { id: data?.documents[0]?.id })
    await change('document', work('Lawn care'))
    return failures
  })
  assert.deepEqual(failures, [])
}

test('a wrong invoice is corrected, replaced, refunded and cancelled, and each of its papers is still there', async t => {
  const { home, env } = homeWithPrinter()
  const { page } = await newBusiness(t, { env })
  await withInvoice(page)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
  const document = page.getByRole('dialog', { name: 'Review your document' })
  const save = async (name: string, file: string) => {
    const opened = page.context().waitForEvent('page')
    await press(name)
    await (await opened).getByRole('button', { name: 'Save' }).click()
    await page.locator('.busy').waitFor({ state: 'detached' })
    return readFileSync(join(home, file))
  }
  /** Chooses one of the rarer actions of the open document. */
  const choose = async (name: string) => {
    await document.getByText('Other actions').click()
    await press(name)
  }
  const confirm = async (reason: string) => {
    await page.getByLabel('Reason').fill(reason)
    await page.getByLabel('I understand and confirm').check()
    await press('Continue')
  }
  await press('Full')
  await press('Invoices & quotes')
  await page.getByRole('row', { name: /INV-00001/ }).click()

  await choose('Correct wording / contacts')
  await page.getByLabel('Description 1').fill('Hedge cutting')
  await page.getByLabel('Reason for correction').fill('Spelling')
  await press('Save corrected version')
  await document.getByText('Correction history (1)').click()
  assert.match(await wordsOf(await save('Save previous PDF', 'INV-00001-previous-1.pdf')), /Hedge cuting/)

  await choose('Edit invoice')
  await confirm('Agreed price')
  await page.getByLabel('Price 1').fill('75')
  await press('Save & preview')
  await document.getByText('£150.00').first().waitFor()
  const papers = Object.entries(unzipSync(await save('Download credit / replacement PDFs', 'INV-00001-correction.zip')))
  const texts = Object.fromEntries(await Promise.all(papers.map(async ([name, pdf]) => [name, await wordsOf(pdf)] as const)))
  assert.match(texts['CN-INV-00001-ADJ-2.pdf'] ?? '', /CREDIT NOTE.*Credit amount: *£200\.00/)
  assert.match(texts['INV-00001-R1.pdf'] ?? '', /replacement for INV-00001.*Balance due: *£150\.00/)

  await press('Record payment')
  await page.getByLabel('I have already received this payment').check()
  await press('Save payment')
  await document.getByText('£0.00').waitFor()
  await document.getByText('Other actions').click()
  await document.getByText('Resolve the recorded payment').waitFor()
  await press('Reverse / refund')
  assert.ok(await page.getByLabel('Refund amount').isDisabled(), 'a mistaken entry is reversed whole')
  await page.getByLabel('Action').selectOption('Record actual refund')
  await page.getByLabel('Reason').fill('Work not done')
  await page.getByLabel('I checked the source').check()
  await press('Save')
  await choose('Cancel invoice')
  await confirm('Work not done')
  await page.getByRole('row', { name: /INV-00001.*Cancelled/ }).waitFor()
})

test('a deleted draft comes back, and so does an archived business', async t => {
  const { page } = await newBusiness(t)
  await withInvoice(page)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
  await press('Full')
  await press('Invoices & quotes')
  const draft = page.getByRole('row', { name: /Draft/ })
  const confirmed = async (title: string) => {
    const dialog = page.getByRole('dialog', { name: title })
    await dialog.getByLabel('password').fill('correct horse')
    await dialog.getByRole('button', { name: title }).click()
    await dialog.waitFor({ state: 'detached' })
  }
  await draft.getByRole('button', { name: 'Delete' }).click()
  await confirmed('Move to Deleted')
  assert.equal(await draft.count(), 0)
  await page.getByLabel('Filter documents').selectOption('Deleted')
  await draft.getByRole('button', { name: 'Restore' }).click()
  await confirmed('Restore documents')
  await page.getByLabel('Filter documents').selectOption('All documents')
  await draft.waitFor()

  await press('Settings')
  await press('Archive this business')
  await page.getByLabel('Confirm this reversible change').check()
  await page.getByRole('dialog').getByRole('button', { name: 'Archive this business' }).click()
  await page.getByRole('heading', { name: 'Archived business' }).waitFor()
  await press('Storage')
  await page.getByRole('button', { name: 'Save backup' }).waitFor()
  await press('Clients')
  await press('Reopen this business')
  await page.getByLabel('Confirm this reversible change').check()
  await page.getByRole('dialog').getByRole('button', { name: 'Reopen this business' }).click()
  await press('Invoices & quotes')
  await draft.getByRole('button', { name: 'Open' }).click()
  await press('Edit draft')
})
