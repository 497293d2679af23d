import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { pdf, typed } from '../app/pdf/pdf.fake.ts'
import { newBusiness } from './new-business.ts'
import { asked, preview, runAction } from './preview.ts'

const open = preview()

async function start(view = '?mode=full&old') {
  const page = await open(view)
  await page.clock.setFixedTime('2026-10-15T13:00:00Z')
  const dialog = page.getByRole('dialog')
  return { page, dialog, press: (name: string) => dialog.getByRole('button', { name, exact: true }).click() }
}

test('old invoices stand among the others and in a register, which is as it was after a look at one of them', async () => {
  const { page, dialog, press } = await start()
  await page.evaluate(() => {
    const [first] = fake.state.data.historicalReceivables ?? []
    if (!first) return
    fake.state.data.historicalReceivables = Array.from({ length: 101 }, (_, i) => ({ ...first, id: `old-${i}`, number: `N${i}` }))
    fake.push('state-changed')
  })
  await runAction(page, 'nav', { view: 'documents' })
  await page.getByLabel('Filter documents').selectOption('Old invoices')
  await page.getByLabel('Search documents').fill('n100')
  await page.getByRole('row', { name: 'N100' }).click()
  await dialog.getByText('Old invoice · N100').waitFor()
  await press('Back to old invoices')

  await page.getByRole('button', { name: 'Old invoices', exact: true }).click()
  await dialog.getByText('£217,554.00').waitFor()
  await dialog.getByLabel('Show balances').uncheck()
  const last = dialog.getByRole('button', { name: 'Open invoice N49' })
  await last.click()
  await press('Back to old invoices')
  // Long lists are where they were left.
  assert.ok(await last.evaluate(button => button.getBoundingClientRect().top < innerHeight))
  await press('Next')
  await press('Next')
  await press('Open invoice N100')
  await press('Back to old invoices')
  await dialog.getByText('Page 3 / 3').waitFor()
  assert.equal(await dialog.getByRole('columnheader', { name: 'Still owed' }).count(), 0)
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))
  assert.equal(await focused(), 'Open invoice N100')
  await dialog.getByLabel('Customer').selectOption({ label: 'Tom Ridley · 2 Dale Road, York' })
  await dialog.getByText('No old invoices saved.').waitFor()
})

test('nobody is told that everyone has paid while old invoices are still open', async () => {
  const { page, dialog } = await start()
  await page.evaluate(() => {
    fake.state.data.documents = []
    fake.push('state-changed')
  })
  await runAction(page, 'nav', { view: 'unpaid' })
  const main = page.getByRole('main')
  await main.getByText(/^Old invoices still unpaid: £[\d,.]+ · Old invoices with unknown payment status: 1$/).waitFor()
  assert.equal(await main.getByText('Everyone has paid').count(), 0)
  await main.getByRole('button', { name: 'Old invoices' }).click()
  await dialog.getByRole('button', { name: 'Open invoice A-102' }).waitFor()
  await page.evaluate(() => {
    const [first] = fake.state.data.historicalReceivables ?? []
    if (!first) throw new Error('No old invoice')
    const year = (number: number, outstandingPence: number) => ({
      ...first,
      id: `y${number}`,
      number: `Y${number}`,
      issuedOn: `${number}-03-01`,
      outstandingPence,
    })
    fake.state.data.historicalReceivables = [year(2021, 0), year(2019, 500), year(2024, 0)]
    fake.push('state-changed')
  })
  await dialog.getByText('Y2024').waitFor()
  assert.deepEqual(await dialog.getByText(/^Y20/).allInnerTexts(), ['Y2019', 'Y2024', 'Y2021'], 'what is owed stands first')
})

test('a sole trader learns what old invoices brought or charged in the tax year', async () => {
  const { page } = await start('?mode=full&old&sole')
  await page.evaluate(() => {
    // Who began later enters the profit from before as a whole.
    for (const report of Object.values(fake.state.soleReports ?? {}))
      report.invoiceRows = [{ id: 'i', number: 'INV-1', date: report.from, net: 100, vat: 0 }]
    fake.push('state-changed')
  })
  await runAction(page, 'nav', { view: 'sole' })
  await page.getByText(/^£500.00 received on old invoices is not in these figures/).waitFor()
  await page.evaluate(() => {
    for (const invoice of fake.state.data.historicalReceivables ?? [])
      if (invoice.outstandingPence === null) invoice.issuedOn = '2026-09-01'
    fake.push('state-changed')
  })
  await page.getByText(/Old invoices of this tax year with unknown payment status: £[1-9]/).waitFor()
  await page.evaluate(() => {
    const [paid] = fake.state.data.historicalReceivables ?? []
    if (paid) paid.issuedOn = '2026-09-01'
    fake.push('state-changed')
  })
  // No payment tells of it, since it was entered as paid.
  await page.getByText(/^£2,654.00 received on old invoices/).waitFor()
  assert.equal(await page.getByText('Leave out the VAT').count(), 1, 'it would be taxed as profit')
  await page.evaluate(() => {
    for (const report of Object.values(fake.state.soleReports ?? {})) report.basis = 'traditional'
    fake.push('state-changed')
  })
  await page.getByText(/^Old invoices of this tax year: £[\d,.]+. They are not in these figures. Unless you have paid tax/).waitFor()
  await page.locator('[name="soleYear"]').selectOption('2025/26')
  await page.getByText(/Old invoices of this tax year/).waitFor({ state: 'detached' })
})

test('a payment that failed is sent again as the same one, until anything in it changes', async () => {
  const { page, dialog, press } = await start()
  await runAction(page, 'historical-open', { id: 'a-102' })
  await page.evaluate(() => {
    fake.answers['old-invoice-payment'] = () => {
      throw new Error('The disk is full.')
    }
  })
  assert.equal(await dialog.getByLabel('Amount received').inputValue(), '487.20')
  await dialog.getByLabel('I have already received').check()
  await dialog.getByLabel('Reference').press('Enter')
  const pay = async () => {
    const before = (await asked(page, 'old-invoice-payment')).length
    await press('Save payment')
    await page.waitForFunction(before => fake.calls.filter(([name]) => name === 'old-invoice-payment').length > before, before)
    await page.locator('.busy').waitFor({ state: 'detached' })
  }
  await pay()
  await pay()
  await dialog.getByLabel('Amount received').fill('100')
  await pay()
  const ids = (await asked<{ operationId: string }>(page, 'old-invoice-payment')).map(({ operationId }) => operationId)
  assert.equal(ids.length, 3, 'Enter in a field records nothing')
  assert.deepEqual([ids[0] === ids[1], ids[1] === ids[2]], [true, false])
})

test('an old invoice is typed in, mended where the field says so, and saved as it was looked at', async () => {
  const { page, dialog, press } = await start()
  await runAction(page, 'historical-list')
  await press('Enter old invoice manually')
  await page.evaluate(() => {
    const review = fake.answers['old-invoice-review']
    fake.answers['old-invoice-review'] = input => (input.number === 'A-7' ? { issues: ['issuedOn', 'startsOn'] } : review!(input))
  })
  await dialog.getByLabel('Customer').selectOption({ index: 1 })
  await dialog.getByLabel('Invoice number').fill('A-7')
  await dialog.getByLabel('Invoice date').fill('2021-02-03')
  await dialog.getByLabel('Invoice total').fill('1,325.50')
  await page.keyboard.press('Enter')
  await dialog.getByText('Enter an invoice date no later than today.').waitFor()
  await page.keyboard.type('04022021')
  await dialog.getByText('Choose a date after the invoice date').waitFor()
  assert.equal(await dialog.getByText('Enter an invoice date no later than today.').count(), 0)
  await dialog.getByLabel('Invoice number').fill('A-8')
  await press('Choose original PDF')
  await dialog.getByRole('img', { name: 'Ridley 2021-05.pdf' }).waitFor()
  await press('Preview old invoice')

  // Its VAT isn't stated: somebody has to say that the total is right.
  const save = dialog.getByRole('button', { name: 'Save old invoice' })
  await save.waitFor()
  assert.equal(await save.isDisabled(), true)
  await dialog.getByLabel('Invoice number').press('End')
  await page.keyboard.type('b')
  await save.waitFor({ state: 'detached' })
  await press('Preview old invoice')
  await dialog.getByLabel('Include invoices with unstated VAT').check()
  await save.click()
  await dialog.getByText('Old invoice · A-101').waitFor()
  const [saved] = await asked(page, 'old-invoice-save')
  assert.partialDeepStrictEqual(saved, {
    originalId: 'chosen',
    acceptUnspecifiedVAT: true,
    invoice: { number: 'A-8b', issuedOn: '2021-02-04', originalAmount: '1325.50' },
  })
})

test('a customer who is missing is added on the way, and what was typed asks before it is left', async () => {
  const { page, dialog, press } = await start()
  await runAction(page, 'migration-open-manual')
  await dialog.getByLabel('Invoice number').fill('A-7')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      const [client] = fake.state.data.clients
      if (client)
        fake.state = {
          ...fake.state,
          data: { ...fake.state.data, clients: [...fake.state.data.clients, { ...client, id: 'new', name: 'New Ltd' }] },
        }
      return fake.state
    }
  })
  await press('Add client')
  await dialog.getByLabel('Client name').fill('New Ltd')
  await press('Save client')
  await dialog.getByLabel('Invoice number').waitFor()
  assert.deepEqual(
    [await dialog.getByLabel('Customer').inputValue(), await dialog.getByLabel('Invoice number').inputValue()],
    ['new', 'A-7'],
  )
  await page.keyboard.press('Escape')
  await page.getByText('Discard unsaved changes?').waitFor()
})

test('a list is gone through row by row: what is wrong stands at its field, and the next row follows by itself', async () => {
  const { page, dialog, press } = await start()
  await runAction(page, 'migration-open')
  await press('Choose file')
  await press('Suggested customer · Tom Ridley')
  await dialog.getByText('2 Dale Road, York').waitFor()
  await dialog.getByRole('button', { name: 'Back' }).click()
  await dialog.getByRole('row', { name: 'B-1' }).click()
  assert.equal(await dialog.getByLabel('Customer').inputValue(), 'tom-ridley')
  const save = async () => {
    await press('Preview old invoice')
    await press('Save old invoice')
  }
  await save()

  // Row 3 has a date that could be two, and a customer who isn't there yet.
  await dialog.getByText('Old invoice · Row 3').waitFor()
  await dialog.getByText('In the file: 01/03/2021 — Check source').waitFor()
  await press('Add client')
  assert.equal(await dialog.getByLabel('Client name').inputValue(), 'Baker & Sons')
  await press('Cancel')
  await page.getByRole('button', { name: 'Discard' }).click()
  await dialog.getByLabel('Customer').selectOption({ index: 1 })
  await dialog.getByLabel('Invoice date').fill('2021-03-01')
  await save()

  // Row 4 may have slipped: it isn't offered, and says itself what stands in it.
  await dialog.getByText('Old invoice · Row 5').waitFor()
  assert.equal(await dialog.getByLabel('Invoice total').inputValue(), '')
  await dialog.getByLabel('Customer').selectOption({ index: 1 })
  await dialog.getByLabel('Invoice total').fill('10')
  await save()
  await dialog.getByText('Already saved').nth(2).waitFor()
  await dialog.getByRole('row', { name: 'Customer address: 5 High Street, York' }).getByText('VAT: 54.17').waitFor()
})

test('whoever may not see clients reads a list or a PDF, and has no button that would refuse', async () => {
  const { page, dialog, press } = await start('?mode=full')
  await page.evaluate(() => {
    fake.state.permissions = ['invoices.create', 'invoices.view']
    fake.push('state-changed')
  })
  await page.getByRole('button', { name: 'Invoices & quotes' }).first().click()
  await page.getByRole('button', { name: 'Import old invoices' }).click()
  const buttons = dialog.locator('.modalbody').getByRole('button')
  await press('Choose file')
  await dialog.getByRole('row', { name: 'B-1' }).waitFor()
  assert.deepEqual(await buttons.allInnerTexts(), ['Choose file'])

  await page.evaluate(async () => {
    const item = await fake.answers['folder-item']?.({ businessId: '', id: '' })
    fake.answers['old-invoice-list-preview'] = () => item?.preview ?? null
  })
  await press('Choose file')
  await dialog.getByRole('row', { name: 'Customer Priya Patel' }).waitFor()
  assert.deepEqual(await buttons.allInnerTexts(), ['Choose file'])
})

test('one invoice of an import is taken back with its own proof; what has changed meanwhile is shown as it is now', async () => {
  const { page, dialog, press } = await start()
  await runAction(page, 'historical-list')
  await press('Imported invoices')
  await dialog.getByText('1 Oct 2026, 11:00').click()
  assert.equal(await dialog.getByRole('row', { name: 'A-100' }).getByRole('button').count(), 0)
  const confirm = async () => {
    await page.getByRole('button', { name: 'Continue' }).click()
    await page.getByLabel('Current password').fill('correct horse')
    await page.keyboard.press('Enter')
  }
  await press('Delete invoice A-101')
  await confirm()
  await dialog.getByText('Import undone · 1').waitFor()
  assert.partialDeepStrictEqual(await asked(page, 'invoice-import-undo'), [
    { batchId: 'batch', proof: 'one', invoiceId: 'a-101', password: 'correct horse' },
  ])

  await page.evaluate(() => {
    fake.answers['invoice-import-undo'] = () => {
      throw Object.assign(new Error('changed'), { code: 'HISTORICAL_IMPORT_CHANGED' })
    }
  })
  const reviews = (await asked(page, 'invoice-import-review')).length
  await press('Undo invoice import (1)')
  await confirm()
  await page.getByText('The import changed.').waitFor()
  await page.waitForFunction(before => fake.calls.filter(([name]) => name === 'invoice-import-review').length > before, reviews)
  await press('Back to imports')
  await press('Back to old invoices')
  await dialog.getByText('Total for old invoices').waitFor()
})

test('from another program’s list to what is still owed, and back', async t => {
  const home = homeFolder()
  const { page, printed } = await newBusiness(t, { env: { HOME: home } })
  const dialog = page.getByRole('dialog')
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click()
  const choose = async (button: string, file: string) => {
    const chooser = page.context().waitForEvent('page')
    await press(button)
    await (await chooser).getByRole('option', { name: file }).dblclick()
  }
  writeFileSync(
    join(home, 'old.csv'),
    'Invoice no,Customer,Date,Currency,Total\nA-1,Harbour Ltd,2021-05-12,GBP,120.00\nA-2,Harbour Ltd,2021-06-12,GBP,80.00\n',
  )
  writeFileSync(join(home, 'A-1.pdf'), pdf([typed('Rowan Garden Care\nINVOICE\nInvoice number: A-1\nTotal: £120.00')]))

  writeFileSync(
    join(home, 'A-3.pdf'),
    pdf([typed('Rowan Garden Care\nINVOICE\nInvoice number: A-3\nInvoice date: 12/07/2021\nTotal: £90.00')]),
  )

  await page.getByRole('button', { name: 'Invoices & quotes' }).click()
  await page.getByRole('button', { name: 'Import old invoices' }).click()
  await choose('Choose file', 'old.csv')
  await dialog.getByRole('row', { name: 'A-1' }).click()
  await press('Add client')
  await press('Save client')
  await choose('Choose original PDF', 'A-1.pdf')
  await dialog.getByRole('img', { name: 'A-1.pdf' }).waitFor()
  await dialog.getByLabel('Opening balance (GBP)').fill('120')
  await press('Preview old invoice')
  await press('Save old invoice')
  await dialog.getByText('Old invoice · Row 3').waitFor()
  await dialog.getByLabel('Customer').selectOption({ index: 1 })
  await press('Preview old invoice')
  await press('Save old invoice')
  await dialog.getByText('Already saved').nth(1).waitFor()
  await page.keyboard.press('Escape')

  await page.getByRole('row', { name: 'A-1' }).click()
  await dialog.getByRole('img', { name: 'A-1.pdf' }).waitFor()
  await dialog.getByLabel('Amount received').fill('50')
  await dialog.getByLabel('I have already received').check()
  await press('Save payment')
  await dialog.getByText('£70.00').waitFor()
  await press('Back to old invoices')

  await page.getByRole('button', { name: 'Import old invoices' }).click()
  await choose('Choose file', 'A-3.pdf')
  await dialog.getByRole('img', { name: 'A-3.pdf' }).waitFor()
  assert.deepEqual(
    [await dialog.getByLabel('Invoice number').inputValue(), await dialog.getByLabel('Invoice total').inputValue()],
    ['A-3', '90.00'],
  )
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')

  // What somebody has checked one by one goes one by one.
  await page.getByRole('button', { name: 'Old invoices', exact: true }).click()
  await press('Imported invoices')
  await dialog.getByRole('row', { name: 'A-2' }).click()
  await press('Undo invoice import (1)')
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByLabel('Current password').fill('correct horse')
  await page.keyboard.press('Enter')
  await dialog.getByText('Import undone · 1').waitFor()
  await press('Back to imports')
  await press('Back to old invoices')
  await dialog.getByRole('row', { name: 'A-1' }).waitFor()
  assert.equal(await dialog.getByRole('row', { name: 'A-2' }).count(), 0)
  assert.equal(printed(), '')
})
