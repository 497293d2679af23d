import assert from 'node:assert/strict'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { invoice } from '../app/old-invoices/scan/invoice.fake.ts'
import { newBusiness } from './new-business.ts'
import { asked, preview, runAction } from './preview.ts'

const open = preview()

/** With the results of a folder on the screen. */
async function start() {
  const page = await open('?mode=full&old')
  const dialog = page.getByRole('dialog')
  const press = (name: string | RegExp) => dialog.getByRole('button', { name, exact: true }).click()
  await runAction(page, 'migration-open')
  await press('Choose folder')
  await dialog.getByText('Invoices 2021–2024').waitFor()
  return { page, dialog, press }
}

interface Save {
  items: { id: string; values: { openingAmount: string; clientId: string; customer: unknown } }[]
  acceptUnspecifiedVAT?: boolean
}

test('what is said of an invoice outlives its dialog, and decides what is saved', async () => {
  const { page, dialog, press } = await start()
  await dialog.getByLabel('Include invoices with unstated VAT').check()
  await dialog.getByText('£2,804.00').waitFor()
  await press('Review and import sales invoices')
  await dialog.getByLabel('Select invoice INV-102').uncheck()
  await press('Mark selected invoices as paid')
  await dialog.getByLabel('Opening balance (GBP) INV-103').fill('1,200.50')
  await dialog.getByLabel('Find an invoice').fill('mill lane')
  await dialog.getByText('Search results · 1').waitFor()
  await dialog.getByLabel('Find an invoice').fill('mill lane 9')
  await dialog.getByText('No matching records').waitFor()
  assert.equal(await dialog.getByRole('button', { name: 'Mark selected invoices as paid' }).count(), 0)
  await press('Back')

  // Saving all would forget what was chosen.
  assert.equal(await dialog.getByRole('button', { name: 'Save all ready invoices' }).count(), 0)
  await press('Review and import sales invoices')
  await dialog.getByText('2 / 3').waitFor()
  assert.equal(await dialog.getByLabel('Opening balance (GBP) INV-103').inputValue(), '1200.50')
  await dialog.getByLabel('Opening balance (GBP) INV-103').press('Enter')
  // More than the invoice: a tick elsewhere doesn't hide that.
  await dialog.getByLabel('Opening balance (GBP) INV-103').fill('99999')
  for (const isOn of [true, false]) await dialog.getByLabel('Select invoice INV-102').setChecked(isOn)
  await press('Save selected old invoices')
  await page.getByText(/^Enter [\d.]+ or less/).waitFor()
  await dialog.getByLabel('Opening balance (GBP) INV-103').fill('25')
  assert.deepEqual(await asked(page, 'folder-save'), [])
  await press('Save selected old invoices')
  await dialog.getByText('Documents saved').waitFor()
  const [save] = await asked<Save>(page, 'folder-save')
  assert.equal(save?.acceptUnspecifiedVAT, true)
  assert.deepEqual(
    save?.items.map(({ id, values }) => [id, values.openingAmount]),
    [
      ['ready', '0.00'],
      ['vat', '25'],
    ],
  )
})

test('of two groups the first stays saved when the second fails, and the file that was refused is named', async () => {
  const { page, dialog, press } = await start()
  await page.evaluate(() => {
    const { 'folder-batch': batch, 'folder-save': save } = fake.answers
    let isSaved = false
    fake.answers['folder-batch'] = async input => {
      const { rows, ...rest } = await batch!(input)
      const pages = isSaved ? [rows.slice(1)] : rows.map(row => [row])
      return { ...rest, rows: pages[input.page ?? 0] ?? [], page: input.page ?? 0, pages: pages.length, readyCount: pages.flat().length }
    }
    fake.answers['folder-save'] = input => {
      if (isSaved) throw Object.assign(new Error('changed'), { code: 'FOLDER_FILE_CHANGED', folderItemId: 'b'.repeat(64) })
      isSaved = true
      return save!(input)
    }
  })
  await press('Review and import sales invoices')
  await press('Save selected old invoices')
  await dialog.getByText(/^2021\/INV-102\.pdf · /).waitFor()
  await dialog.getByText('1 / 1').waitFor()
  await press('Back')
  await dialog.getByText('Documents saved · Old invoices: 1').waitFor()
})

test('saving all can be stopped between two groups, and what is left can be saved later', async () => {
  const { page, dialog, press } = await start()
  await page.evaluate(() => {
    const { 'folder-batch': batch, 'folder-save': save } = fake.answers
    fake.answers['folder-batch'] = async ({ page = 0, ...input }) => {
      const { rows, ...rest } = await batch!(input)
      return { ...rest, rows: rows.slice(page, page + 1), page, pages: rows.length }
    }
    fake.answers['folder-save'] = async input => {
      await new Promise(done => addEventListener('saved', done, { once: true }))
      return save!(input)
    }
  })
  await press('Save all ready invoices')
  await page.getByRole('button', { name: 'Continue' }).click()
  await dialog.getByText('Saving old invoices · 0 / 2').waitFor()
  await press('Stop')
  await page.evaluate(() => dispatchEvent(new Event('saved')))
  await dialog.getByText('Documents saved · Old invoices: 1').waitFor()
  assert.equal((await asked(page, 'folder-save')).length, 1)
  assert.equal(await dialog.getByRole('button', { name: 'Save all ready invoices' }).isEnabled(), true)
})

test('doubtful files are gone through one after the other, with a new customer where there is none yet', async () => {
  const { page, dialog, press } = await start()
  await page.evaluate(() => {
    const item = fake.answers['folder-item']
    fake.answers['folder-item'] = async input => {
      const found = await item!(input)
      return found && { ...found, preview: { ...found.preview, filename: `${input.id}.pdf` } }
    }
    const review = fake.answers['old-invoice-review']
    fake.answers['old-invoice-review'] = entry => {
      if (entry.dueOn) return { issues: ['clientId', 'dueOn'] }
      return entry.clientId ? review!(entry) : { issues: ['clientId'] }
    }
  })
  await dialog.getByRole('row', { name: 'Patel kitchen.pdf' }).click()
  await dialog.getByText('Several customers have this name').waitFor()
  await dialog.getByLabel('Due date').fill('2021-01-01')
  await press('Add and open the next one')
  await dialog.getByText('Choose a due date on or after the invoice date').waitFor()
  await dialog.getByLabel('Due date').fill('')
  await press('Add and open the next one')
  await dialog.getByText('twice.pdf').waitFor()
  await dialog.getByLabel('Invoice number').fill('INV-118')
  await dialog.getByLabel('Customer', { exact: true }).selectOption('tom-ridley')
  assert.equal(await dialog.getByLabel('Customer name').isVisible(), false)
  await press('Add to reviewed documents')

  // Looked at once more, it takes its own place.
  await dialog.getByText('Reviewed documents (2)').waitFor()
  await press('Review document INV-107')
  await press('Add to reviewed documents')
  await dialog.getByText('Reviewed documents (2)').waitFor()

  // The same customer at another address is either somebody else or the one who was just added.
  await press('Review document INV-118')
  await dialog.getByLabel('Customer', { exact: true }).selectOption('__new')
  await dialog.getByLabel('Customer address').fill('2 Quay, Whitby')
  await press('Add to reviewed documents')
  await dialog.getByText('You already have a client with this name.').waitFor()
  await dialog.getByLabel('Customer', { exact: true }).selectOption({ label: 'Add new customer: Priya Patel · 8 Mill Lane, Leeds LS1 4AP' })
  await dialog.getByLabel('Invoice number').fill('inv-107')
  await press('Add to reviewed documents')
  await dialog.getByText('Several files use this invoice number.').waitFor()
  await dialog.getByLabel('Invoice number').fill('INV-118')
  await press('Add to reviewed documents')
  await press('Save reviewed documents')
  await dialog.getByText('Documents saved').waitFor()
  const [save] = await asked<Save>(page, 'folder-save')
  assert.deepEqual(
    save?.items.map(({ id, values }) => [id, values.clientId, values.customer]),
    [
      ['unclear', '', { name: 'Priya Patel', address: '8 Mill Lane, Leeds LS1 4AP' }],
      ['twice', '', { name: 'Priya Patel', address: '8 Mill Lane, Leeds LS1 4AP' }],
    ],
  )
})

test('reviewed documents that are too large together are saved one group after the other', async () => {
  const { page, dialog, press } = await start()
  await page.evaluate(() => {
    const item = fake.answers['folder-item']
    fake.answers['folder-item'] = async input => ({ ...(await item!(input))!, size: 9 * 2 ** 20 })
    fake.answers['old-invoice-review'] = () => ({ issues: [] })
  })
  await dialog.getByRole('row', { name: 'Patel kitchen.pdf' }).click()
  await press('Add and open the next one')
  await dialog.getByLabel('Invoice number').fill('INV-118')
  await press('Add to reviewed documents')
  await press('Save reviewed documents')
  await dialog.getByText('Documents saved · Old invoices: 2').waitFor()
  assert.deepEqual(
    (await asked<Save>(page, 'folder-save')).map(({ items }) => items.length),
    [1, 1],
  )
})

test('what was reviewed is never lost without a question, and the end of the program can save it', async () => {
  const { page, dialog, press } = await start()
  await page.evaluate(() => {
    fake.answers['old-invoice-review'] = () => ({ issues: [] })
  })
  await dialog.getByRole('row', { name: 'Patel kitchen.pdf' }).click()
  await press('Add to reviewed documents')
  await dialog.getByText('Reviewed documents (1)').waitFor()
  // A check that was stopped has to go on before they can be saved.
  assert.deepEqual(await Promise.all(['Check folder', 'Choose folder'].map(name => dialog.getByRole('button', { name }).isEnabled())), [
    true,
    false,
  ])
  await press('Close')
  await runAction(page, 'nav', { view: 'clients' })
  await runAction(page, 'lock')
  await page.getByText('You have not saved the old invoices you checked.').waitFor()
  await page.getByRole('button', { name: 'Stay here' }).click()
  assert.deepEqual(await asked(page, 'session-lock'), [])

  assert.equal(await page.evaluate(() => ZRNExit.inspect().dirty), true)
  assert.equal(await page.evaluate(() => ZRNExit.save()), true)
  assert.equal((await asked(page, 'folder-save')).length, 1)
  assert.equal(await page.evaluate(() => ZRNExit.inspect().dirty), false)
  await runAction(page, 'lock')
  await page.getByLabel('Password').waitFor()
})

test('news that fails twice is asked for again; after the third time the screen says so', async () => {
  const { page, dialog, press } = await start()
  await page.clock.install()
  await page.evaluate(() => {
    const results = fake.answers['folder-results-page']
    let times = 0
    fake.answers['folder-scan-start'] = async () => ({ ...(await results!({ businessId: '', page: 0 }))!, status: 'scanning' })
    fake.answers['folder-results-page'] = async input => {
      if (++times !== 3) throw new Error('busy')
      return { ...(await results!(input))!, status: 'scanning', activeFile: 'third time.pdf' }
    }
  })
  const alert = dialog.getByText('Could not update the progress.')
  await press('Check folder')
  await dialog.getByText('Checking folder…').waitFor()
  for (let i = 0; i < 3; i++) await page.clock.runFor(2000)
  await dialog.getByText('Current file · third time.pdf').waitFor()
  assert.equal(await alert.count(), 0)
  for (let i = 0; i < 3; i++) await page.clock.runFor(2000)
  await alert.waitFor()
})

test('whoever comes in has the folder looked through once, however often the page is drawn', async () => {
  const { page, dialog, press } = await start()
  await press('Close')
  await dialog.waitFor({ state: 'detached' })
  for (const view of ['clients', 'dashboard']) await runAction(page, 'nav', { view })
  const background = async () => (await asked<{ background?: true }>(page, 'folder-scan-start')).filter(input => input.background).length
  assert.equal(await background(), 1)
  await runAction(page, 'lock')
  await page.getByLabel('Password').fill('correct horse')
  await page.keyboard.press('Enter')
  await page.locator('.shell').waitFor()
  assert.equal(await background(), 2)
  // Nothing of the last session is left on the screen.
  await runAction(page, 'migration-open')
  await dialog.getByRole('button', { name: 'Choose folder' }).waitFor()
  assert.equal(await dialog.getByText('Invoices 2021–2024').count(), 0)
})

test('from a folder to saved invoices and back', async t => {
  const home = homeFolder()
  mkdirSync(join(home, 'Paper', '2021'), { recursive: true })
  const write = (name: string, lines: Parameters<typeof invoice>[0]) =>
    writeFileSync(join(home, 'Paper', name), invoice({ Seller: 'Rowan Garden Care', ...lines }))
  write('2021/1.pdf', { 'Invoice number': 'A-1' })
  write('2021/2.pdf', { 'Invoice number': 'A-2' })
  write('unclear.pdf', { 'Invoice number': 'A-3', 'Customer address': '' })
  write('bill.pdf', { Seller: 'Northern Timber', Customer: 'Rowan Garden Care' })

  const { page, printed } = await newBusiness(t, { env: { HOME: home } })
  const dialog = page.getByRole('dialog')
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click()
  await page.getByRole('button', { name: 'Invoices & quotes' }).click()
  await page.getByRole('button', { name: 'Import old invoices' }).click()
  const chooser = page.context().waitForEvent('page')
  await press('Choose folder')
  const files = await chooser
  await files.getByRole('option', { name: 'Paper' }).click()
  await files.getByRole('button', { name: 'Choose folder' }).click()

  // Nobody has told yet whose invoices they are.
  await press('Open business details')
  await page.keyboard.type('Rowan Garden Care')
  await page.getByLabel('Business address').fill('12 Mill Lane, Leeds')
  await page.getByRole('button', { name: 'Save business details' }).click()
  await page.getByText('Business details saved').waitFor()
  await page.getByRole('button', { name: 'Invoices & quotes' }).click()
  await page.getByRole('button', { name: 'Import old invoices' }).click()

  await press('Review document unclear.pdf')
  await dialog.getByRole('img', { name: 'unclear.pdf' }).waitFor()
  await dialog.getByLabel('Opening balance (GBP)').fill('20')
  await press('Add to reviewed documents')
  await press('Save reviewed documents')
  await dialog.getByText('Documents saved · Old invoices: 1 · £120.00 · Clients added: 1').waitFor()

  // The others could be for the client who was just added.
  await dialog.getByText('Choose existing customer cards').click()
  await dialog.getByLabel('Jane Moor · Old invoices: 2').selectOption({ index: 1 })
  await press('Confirm selected customers')
  await press('Save all ready invoices')
  await page.getByRole('button', { name: 'Continue' }).click()
  await dialog.getByText('Documents saved · Old invoices: 2 · £240.00').waitFor()

  await press('View this import')
  await press('Undo invoice import (2)')
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByLabel('Current password').fill('correct horse')
  await page.keyboard.press('Enter')
  await dialog.getByText('Import undone · 2').waitFor()
  await page.keyboard.press('Escape')
  await dialog.getByRole('button', { name: 'Save all ready invoices' }).waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Old invoices', exact: true }).click()
  await dialog.getByRole('row', { name: 'A-3' }).getByText('£20.00').waitFor()
  assert.equal(await dialog.getByRole('row', { name: 'A-1' }).count(), 0)
  assert.equal(printed(), '')
})
