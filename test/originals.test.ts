import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { pdf, typed } from '../app/pdf/pdf.fake.ts'
import { billed, newBusiness } from './new-business.ts'
import { preview, runAction } from './preview.ts'

const open = preview()

test('what is typed beside an original stays while one looks at it, and is ticked anew after every look back', async () => {
  const page = await open('?mode=full')
  const dialog = page.getByRole('dialog')
  await runAction(page, 'ev-open', { id: 'northern-timber-14-oct-pdf' })
  await dialog.getByLabel('Amount GBP').fill('186.42')
  await dialog.getByText('VAT and other details').click()
  await dialog.getByLabel('Supplier').fill('Northern Timber')
  await dialog.getByRole('button', { name: 'Next' }).click()
  await dialog.getByText('2 / 3').waitFor()
  await page.keyboard.press('Enter')
  await dialog.getByText('3 / 3').waitFor()
  await dialog.getByRole('button', { name: 'Zoom in' }).dblclick()
  await dialog.getByText('150%').waitFor()
  await page.evaluate(() => fake.push('state-changed'))
  const tick = dialog.getByLabel('I checked the document')
  await tick.check()

  // Perhaps it is the same cost once more: somebody has to say that it isn't.
  await page.evaluate(() => {
    const review = fake.answers['source-operation-review']
    fake.answers['source-operation-review'] = input => {
      if (!input.confirmDuplicate)
        throw new Error('Possible duplicate: same date, total and supplier. Confirm after checking your records.')
      return review!(input)
    }
  })
  await dialog.getByRole('button', { name: 'Review checked record' }).click()
  await dialog.getByLabel('Checked: this is a separate operation').check()
  await page.keyboard.press('Enter')
  await dialog.getByText('Check before saving').waitFor()
  await dialog.getByRole('button', { name: 'Back to values' }).click()
  assert.equal(await dialog.getByLabel('Supplier').inputValue(), 'Northern Timber')
  assert.equal(await tick.isChecked(), false)

  await dialog.getByRole('button', { name: 'Close · file stays saved' }).click()
  await page.getByText('Discard unsaved changes?').waitFor()
})

test('after an amount of a bank payment, the next click and the Tab key reach what they are meant for', async () => {
  const page = await open('?mode=full')
  const dialog = page.getByRole('dialog')
  await runAction(page, 'ev-open', { id: 'scan_0412-pdf' })
  await dialog.getByLabel('Amount GBP').fill('120')
  await page.keyboard.press('Tab')
  assert.equal(await dialog.getByLabel('Payer from statement').evaluate(field => field === document.activeElement), true)
  await dialog.getByLabel('Amount GBP').fill('125')
  const tick = dialog.getByLabel('I checked the document')
  await tick.click({ delay: 50 })
  assert.equal(await tick.isChecked(), true)
})

test('a client is found by typing the name into the list, and their invoices follow', async () => {
  const page = await open('?mode=full')
  const dialog = page.getByRole('dialog')
  await page.evaluate(() => {
    Object.assign(fake.state.data.clients[0] ?? {}, { name: 'Orchard Lettings' })
    fake.push('state-changed')
  })
  await runAction(page, 'ev-open', { id: 'scan_0412-pdf' })
  const chosen = (name: string) =>
    dialog.getByLabel(name, { exact: true }).evaluate(list => (list as HTMLSelectElement).selectedOptions[0]?.text)
  await dialog.getByLabel('Client', { exact: true }).focus()
  await page.keyboard.type('Northgate')
  assert.equal(await chosen('Client'), 'Northgate Dental Practice')
  await dialog.getByLabel('Invoice', { exact: true }).selectOption({ index: 1 })
  assert.deepEqual([await chosen('Client'), await chosen('Invoice')], ['Northgate Dental Practice', 'INV-00130 · £300.00'])
})

test('a payment for several invoices, or before an old one was taken over, is sent where it can be recorded', async () => {
  const page = await open('?mode=full&old')
  const dialog = page.getByRole('dialog')
  await runAction(page, 'ev-open', { id: 'statement-aug-2026-pdf' })
  await dialog.getByLabel('The statement account is in GBP').check()
  await page.keyboard.press('Enter')
  await dialog.locator('tbody').waitFor()
  await runAction(page, 'ev-statement-row', { id: 'harbour' })
  await dialog.getByLabel('Client', { exact: true }).selectOption('Northgate Dental Practice')
  await dialog.getByLabel('Invoice', { exact: true }).selectOption({ index: 1 })
  await dialog.getByText('record its part with “Record payment”').waitFor()

  await dialog.getByLabel('Client', { exact: true }).selectOption('Tom Ridley')
  await dialog.getByLabel('Invoice', { exact: true }).selectOption('A-102 · Old invoice · £487.20')
  await dialog.getByLabel('Date', { exact: true }).fill('2021-05-20')
  await dialog.getByText('Open it, record the payment with that date').waitFor()
})

test('a statement of which something was recorded says that other payments may wait', async () => {
  const page = await open('?mode=full')
  await runAction(page, 'ev-open', { id: 'statement-sept-2026-pdf' })
  await page.getByText('Some payments may not be linked yet.').waitFor()
  assert.equal(await page.getByLabel('Year shown on the statement').inputValue(), '2026')
})

test('a photo that was copied in part is told, not shown as an empty page', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    fake.answers['source-content'] = () => ({ type: 'image/jpeg', data: btoa('\u00ff\u00d8\u00ff\u00e0'), name: 'IMG_4417.jpg' })
  })
  await runAction(page, 'ev-open', { id: 'img_4417-jpg' })
  await page.getByRole('dialog').getByText('Preview is unavailable.').waitFor()
  assert.equal(await page.getByRole('button', { name: 'Zoom in' }).count(), 0)
})

test('what was typed of an expense goes along when only its receipt is kept', async () => {
  const page = await open('?mode=full')
  const dialog = page.getByRole('dialog')
  await page.evaluate(() => {
    Object.assign(fake.answers, {
      'receipt-choose': () => ({ attachmentName: 'till.png', preview: '' }),
      'receipt-content': () => fake.answers['source-content']!('img_4417-jpg'),
      'receipt-pending-clear': () => true,
      'source-receipt-save': () => ({ state: fake.state, id: 'img_4417-jpg', alreadySaved: false }),
    })
  })
  await runAction(page, 'new-expense')
  await dialog.getByLabel('Amount GBP').fill('42.10')
  await dialog.getByRole('button', { name: 'Attach a photo or PDF' }).click()
  await dialog.getByRole('button', { name: 'Save document only' }).click()
  await dialog.getByText('IMG_4417.jpg').waitFor()
  assert.equal(await dialog.getByLabel('Amount GBP').inputValue(), '42.10')
  assert.equal(await dialog.getByLabel('What do you want to record?').inputValue(), 'expense')
})

test('from a bank’s PDF to a paid invoice', async t => {
  const home = homeFolder()
  const { page, printed } = await newBusiness(t, { env: { HOME: home } })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click()

  const [number] = await billed(page, { 'Harbour Lettings': 120 })
  const [year, month, day] = new Date().toISOString().slice(0, 10).split('-')
  const date = `${day}/${month}/${year}`
  const statement = `
Date          Description                        Paid out     Paid in     Balance
${date}    Balance brought forward                                 1,000.00
${date}    HARBOUR LETTINGS ${number}                      120.00     1,120.00
${date}    CITY FUEL                              42.10                 1,077.90`
  writeFileSync(join(home, 'statement.pdf'), pdf([typed(statement)]))

  await press('Full')
  await page.getByRole('button', { name: 'Bank', exact: true }).click()
  const chooser = page.context().waitForEvent('page')
  await press('Upload and save document')
  await (await chooser).getByRole('option', { name: 'statement.pdf' }).dblclick()
  const dialog = page.getByRole('dialog', { name: 'Business record' })
  await dialog.getByRole('img', { name: 'statement.pdf' }).waitFor()
  await dialog.getByLabel('Year shown on the statement').fill(year ?? '')
  await dialog.getByLabel('The statement account is in GBP').check()
  await page.keyboard.press('Enter')
  await dialog.getByRole('row', { name: 'HARBOUR LETTINGS' }).getByText('Match found').waitFor()
  await press('Review payment')
  await dialog.getByLabel('I checked the document').check()
  await page.keyboard.press('Enter')
  await dialog.getByText('£0.00').waitFor()
  await page.keyboard.press('Enter')
  await dialog.getByText('Record saved').waitFor()
  await dialog.getByRole('row', { name: 'HARBOUR LETTINGS' }).getByText('Linked').waitFor()
  await page.keyboard.press('Escape')

  await page.getByRole('button', { name: 'Invoices & quotes' }).click()
  await page.getByRole('row', { name: 'Harbour Lettings' }).getByText('Paid', { exact: true }).waitFor()
  await page.getByRole('row', { name: 'Harbour Lettings' }).click()
  await page.getByText('Payments matched to statements').waitFor()
  assert.equal(printed(), '')
})
