import assert from 'node:assert/strict'
import { cpSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { before, type TestContext, test } from 'node:test'
import { pdf, typed } from '../app/pdf/pdf.fake.ts'
import { homeFolder } from './home.ts'
import { createBusiness } from './new-business.ts'
import { startProgram } from './program.ts'

/** A computer with the program on it, and what its user does there. */
async function computer(home: string, t?: TestContext) {
  const program = await startProgram({ folder: join(home, 'records'), env: { HOME: home } })
  t?.after(program.end)
  const { page } = program
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
  /** Presses a button that opens the window for files, and answers that. */
  const chooser = async (name: string) => {
    const opened = page.context().waitForEvent('page')
    await press(name)
    return opened
  }
  return { ...program, press, chooser }
}

/** The old computer, and what its owner has of it. */
const home = homeFolder()
const find = (name: RegExp) => join(home, readdirSync(home, { recursive: true, encoding: 'utf8' }).find(file => name.test(file)) ?? '')

before(async () => {
  const { page, press, chooser, end } = await computer(home)
  writeFileSync(join(home, 'till.pdf'), pdf([typed('City Fuel, total 42.10')]))
  await createBusiness(page)
  await page.getByLabel('trader name').fill('Rowan Garden Care Ltd')
  await press('Save business details')
  await press('Expenses')
  await press('Add expense')
  await page.getByLabel('Amount GBP').fill('42.10')
  await page.getByLabel('Description').fill('Fuel')
  await (await chooser('Attach a photo or PDF to see it here.')).getByRole('option', { name: 'till.pdf' }).dblclick()
  await page.locator('[data-preview="ready"] img').waitFor()
  await press('Save expense')
  await press('Storage')
  await press('Password & backup')
  for (const [button, saved] of [
    ['Save / replace recovery key', 'Recovery key saved.'],
    ['Save backup', 'Encrypted backup saved'],
  ] as const) {
    await (await chooser(button)).getByRole('button', { name: 'Save' }).click()
    await page.getByText(saved).waitFor()
  }
  await end()
})

async function isBack({ page, press }: Awaited<ReturnType<typeof computer>>) {
  await page.getByRole('combobox', { name: 'Business', exact: true }).getByText('Rowan Garden Care').waitFor({ state: 'attached' })
  await press('Expenses')
  await page.getByRole('row', { name: 'Fuel' }).first().click()
  await page.getByRole('dialog').getByRole('img', { name: 'till.pdf' }).waitFor()
}

test('a saved backup and its password bring everything back on a new computer', async t => {
  const stick = homeFolder()
  cpSync(find(/backup-.*\.flvault$/), join(stick, 'my backup.flvault'))
  const second = await computer(stick, t)
  await second.page.getByText('Bring a business back from a backup').click()
  await second.page.getByLabel('Password used for the backup').fill('correct horse')
  await (await second.chooser('Choose backup & restore')).getByRole('option', { name: 'my backup' }).dblclick()
  await isBack(second)
})

test('so do a copied folder and the recovery key', async t => {
  const drive = homeFolder()
  cpSync(find(/\.backups$/), join(drive, 'business.flvault.backups'), { recursive: true })
  const third = await computer(drive, t)
  await third.page.getByText('Bring a business back from a backup').click()
  await third.press('Forgot password? Use recovery key')
  await third.page.getByLabel('Private recovery key').fill(readFileSync(find(/Recovery.*\.txt$/), 'utf8'))
  await third.page.getByLabel('New password').fill('battery staple')
  await third.page.getByLabel('Repeat password').fill('battery staple')
  await third.press('Choose backup & restore')
  const folders = await third.chooser('Continue')
  for (const name of ['business.flvault.backups', /^[\da-f]{12}/, /^daily/]) await folders.getByRole('option', { name }).first().dblclick()
  await isBack(third)
})

test('whoever copied a business without the settings is asked for its password, not for a new business', async t => {
  const drive = homeFolder()
  cpSync(dirname(find(/business\.flvault$/)), join(drive, 'records'), { recursive: true })
  const { page, press } = await computer(drive, t)
  await page.getByLabel('Password', { exact: true }).fill('correct horse')
  await press('Unlock ZRN Pane')
  await page.getByRole('button', { name: 'Expenses' }).first().waitFor()
})

test('where only the file of a business is gone, its newest copy is chosen already', async t => {
  rmSync(find(/business\.flvault$/))
  const same = await computer(home, t)
  await same.page.getByRole('heading', { name: 'Bring your records back' }).waitFor()
  await same.page.keyboard.type('correct horse')
  await same.page.keyboard.press('Enter')
  const copies = await same.chooser('Continue')
  await copies.getByRole('button', { name: 'Open' }).click()
  await isBack(same)
  assert.equal(same.printed(), '')
})
