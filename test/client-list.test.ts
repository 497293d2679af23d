import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { newBusiness } from './new-business.ts'
import { asked, preview, runAction } from './preview.ts'

const open = preview()

test('a list of clients comes in by keyboard, one address put right, and goes again', async t => {
  const home = homeFolder()
  writeFileSync(
    join(home, 'customers.csv'),
    `Customer,Street,Town,Postcode,E-mail
Harbour Lettings,2 Quay,Whitby,YO21 1AA,office@example.com
Tess Calder,4 Ferry Lane,Dartmouth,TQ6 0AA,tess@
HARBOUR LETTINGS,2 Quay,Whitby,YO21 1AA,office@example.com`,
  )
  const { page } = await newBusiness(t, { env: { HOME: home } })
  const client = (name: string) => page.getByRole('main').getByText(name, { exact: true })
  await page.getByRole('button', { name: 'Clients', exact: true }).click()
  const chooser = page.context().waitForEvent('page')
  await page.getByRole('button', { name: 'Import clients (Excel / CSV)' }).press('Enter')
  await (await chooser).getByRole('option', { name: 'customers.csv' }).dblclick()

  // The wrong address has the focus. Once it is right, the way on is free.
  const dialog = page.getByRole('dialog', { name: 'Import clients' })
  await dialog.locator('input[aria-invalid]:focus').waitFor()
  await page.keyboard.press('End')
  await page.keyboard.type('example.com')
  await page.keyboard.press('Tab')
  await dialog.getByRole('button', { name: 'Import clients' }).press('Enter')
  await page.getByRole('dialog', { name: 'Import complete' }).getByText('Clients added').waitFor()
  await page.keyboard.press('Escape')
  await client('Tess Calder').waitFor()
  assert.equal(await client('Harbour Lettings').count(), 1)

  await page.getByRole('button', { name: 'Import history' }).press('Enter')
  await page.getByRole('button', { name: 'Open', exact: true }).press('Enter')
  await page.getByRole('button', { name: 'Undo batch' }).press('Enter')
  await page.getByRole('dialog', { name: 'Review import rollback' }).getByRole('button', { name: 'Undo batch' }).press('Enter')
  await page.getByLabel('Password').fill('correct horse')
  await page.keyboard.press('Enter')
  await page.getByText('Import undone. Removed: 2.').waitFor()
  await page.getByText('Add your first client').waitFor()
})

test('an address is typed on while the last one is checked, and the button pressed from within it works', async () => {
  const page = await open()
  await page.evaluate(() => {
    const answer = fake.answers['client-import-preview']
    fake.answers['client-import-preview'] = async choice => {
      await new Promise(done => setTimeout(done, 100))
      const preview = await answer?.(choice)
      if (!preview) throw new Error('There is no sample.')
      return { ...preview, rows: preview.rows.map(row => ({ ...row, name: 'Price', status: 'invalid', email: 'price@' })) }
    }
  })
  await runAction(page, 'x-import-clients')
  const [first, second] = [14, 31].map(row => page.locator(`[name="email-${row}"]`))
  await page.getByLabel('Import valid rows only').check()
  await first?.fill('first@example.com')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await page.keyboard.press('End')
  await page.keyboard.type('example.com', { delay: 20 })
  assert.equal(await second?.inputValue(), 'price@example.com')

  await page.getByRole('button', { name: 'Import clients', exact: true }).last().click({ delay: 150 })
  await page.getByRole('dialog', { name: 'Import complete' }).waitFor()
  const [input] = await asked<{ corrections: object }>(page, 'client-import-confirm')
  assert.deepEqual(input?.corrections, { 14: 'first@example.com', 31: 'price@example.com' })
})

test('whoever takes over an earlier business’s look reads what would become of the business type and the VAT status', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    Object.assign(fake.state.data.company, { businessType: 'limited', vatRegistered: true })
    Object.assign(fake.state.data.tax, { businessType: 'limited' })
    fake.push('state-changed')
  })
  await runAction(page, 'x6-profile-import')
  const changes = 'Limited company → Sole trader / self-employed · VAT registered → Not VAT registered'
  await page.getByRole('dialog', { name: 'Import business setup' }).getByText(changes).waitFor()
})
