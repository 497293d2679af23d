import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { preview } from './preview.ts'

const open = preview()

async function settings(tab = 'My business', sample = '') {
  const page = await open(sample)
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('button', { name: tab }).click()
  return page
}

/** What was sent to change the records, newest last. */
const sent = (page: Page) => page.evaluate(() => fake.calls.filter(([name]) => name === 'record-change').map(([, ...change]) => change))

const accept = (page: Page) =>
  page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
  })

test('the next number follows the chosen series, and what is typed goes to that series', async () => {
  const page = await open()
  await page.evaluate(() => {
    Object.assign(fake.state.data.clients[0] ?? {}, { series: 'HV', nextInvoice: 7 })
    Object.assign(fake.state.data.clients[1] ?? {}, { type: 'individual', series: 'PN' })
    fake.push('state-changed')
  })
  await accept(page)
  await page.getByRole('button', { name: 'Settings' }).click()
  const series = page.getByLabel('Document series')
  const next = page.getByLabel('Next number')
  assert.deepEqual(await series.locator('option').allInnerTexts(), ['INV · Invoices', 'Q · Quotes', 'B-HV · Harbour & Vale Property Ltd'])
  assert.equal(await next.inputValue(), '132')
  await series.selectOption('Q · Quotes')
  assert.equal(await next.inputValue(), '18')
  await series.selectOption('B-HV · Harbour & Vale Property Ltd')
  assert.equal(await next.inputValue(), '7')
  await next.fill('501')
  await next.press('Enter')
  await page.getByText('Next document number saved').waitFor()
  assert.deepEqual(await sent(page), [['numbering', { series: 'harbour-vale-property-ltd', next: '501' }]])
})

test('a sole trader’s legal name is asked for only while that type is chosen', async () => {
  const page = await settings()
  const name = page.getByLabel('Sole trader legal full name')
  assert.equal(await name.isVisible(), false)
  await page.getByLabel('Business type').selectOption('sole')
  await name.fill('Rowan Ashe')
  await page.getByLabel('Business type').selectOption('limited')
  assert.equal(await name.isVisible(), false)
})

test('the new language is on the page as soon as it is saved', async () => {
  const page = await settings('Interface language')
  await accept(page)
  await page.getByLabel('Interface language').selectOption('Deutsch')
  await page.getByRole('button', { name: 'Save language' }).click()
  await page.getByText('Einstellungen gespeichert').waitFor()
  await page.getByRole('heading', { level: 1, name: 'Einstellungen' }).waitFor()
})

test('who signs in with Google has no password here to change, and no backup with a password to restore', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.authMode = 'google'
    fake.push('state-changed')
  })
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('button', { name: 'Password & backup' }).click()
  await page.getByText('Offline password', { exact: true }).waitFor()
  assert.deepEqual(await page.locator('main .btn').allInnerTexts(), [
    'Save backup',
    'Save / replace recovery key',
    'Choose second backup location',
  ])
})
