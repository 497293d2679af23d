import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { Preferences } from '../app/shared/records.ts'
import { preview } from './preview.ts'

const open = preview()

async function appearance(stored: Partial<Preferences> = {}) {
  const page = await open()
  await page.evaluate(stored => {
    Object.assign(fake.state.data.preferences, stored)
    fake.answers['record-change'] = (_action, input) => {
      Object.assign(fake.state.data.preferences, input)
      return fake.state
    }
    fake.push('state-changed')
  }, stored)
  await page.getByRole('button', { name: 'Style' }).click()
  return page
}

const look = (page: Page) =>
  page.evaluate(() => [document.body.dataset['theme'], document.documentElement.style.getPropertyValue('--user-font-size')])

const saved = (page: Page) => page.evaluate(() => fake.calls.findLast(([name]) => name === 'record-change')?.[2] as Preferences | undefined)

test('a look is tried at once, survives what others save, and goes without a trace', async () => {
  const page = await appearance()
  await page.getByLabel('Theme').selectOption('Light')
  await page.getByLabel('Text size').selectOption('22px')
  assert.deepEqual(await look(page), ['light', '22px'])
  await page.evaluate(() => {
    fake.state.data.clients.length = 1
    fake.push('state-changed')
  })
  await page.getByText('Clients: 1').waitFor({ state: 'attached' })
  assert.deepEqual([await look(page), await page.getByLabel('Theme').inputValue()], [['light', '22px'], 'light'])
  await page.getByRole('button', { name: 'Cancel' }).click()
  assert.deepEqual([await look(page), await page.getByLabel('Theme').inputValue()], [['dark', '16px'], 'dark'])
  assert.equal(await saved(page), undefined)
  await page.getByRole('button', { name: 'Home' }).click()
  await page.getByRole('heading', { level: 1, name: 'Appearance' }).waitFor({ state: 'detached' })
})

test('a saved look keeps what the form doesn’t show; a reset leaves the top bar as it is', async () => {
  const page = await appearance({ theme: 'teal', comfort: true })
  assert.equal(await page.getByLabel('Theme').inputValue(), 'dark', 'no longer offered')
  await page.getByLabel('Text size').selectOption('18px')
  await page.getByLabel('Keep top bar visible').uncheck()
  await page.getByRole('button', { name: 'Save appearance' }).click()
  await page.getByText('Working…').waitFor({ state: 'detached' })
  const { theme, fontSize, headerPinned, comfort, modeAccents, reduceMotion } = (await saved(page)) ?? {}
  assert.deepEqual([theme, fontSize, headerPinned, comfort, modeAccents, reduceMotion], ['dark', 18, false, true, true, false])

  await page.getByLabel('Theme').selectOption('Blue')
  await page.getByRole('button', { name: 'Reset appearance' }).click()
  await page.getByText('Working…').waitFor({ state: 'detached' })
  assert.deepEqual([await look(page), await page.getByLabel('Theme').inputValue()], [['dark', '16px'], 'dark'])
  assert.equal((await saved(page))?.headerPinned, false)
})

test('where the window takes its colours from the page, the page draws the title, and asks only for new colours', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.calls.length = 0
    fake.answers['window-theme-set'] = async () => {
      await new Promise(done => setTimeout(done, 50))
      return { supported: true, height: 32 }
    }
    for (const theme of ['light', 'dark', 'light']) document.body.dataset['theme'] = theme
  })
  await page.getByText('ZRN Pane — Invoices and books').waitFor()
  await page.evaluate(() => (document.body.dataset['theme'] = 'light'))
  await page.waitForTimeout(100)
  const asked = await page.evaluate(() => fake.calls.filter(([name]) => name === 'window-theme-set'))
  assert.deepEqual(asked, [['window-theme-set', { color: '#f7f7f7', symbolColor: 'rgb(26, 42, 67)' }]])
  assert.equal(await page.locator('.sidebar').evaluate(column => column.getBoundingClientRect().top), 32)
})

test('pinned counters go with the top bar, and stay one strip whatever is tried meanwhile', async () => {
  const page = await appearance({ kpi: { preset: 'month', visible: true, pinned: true, metrics: ['count'] } })
  const together = page.locator('.workspace-header .kpi-strip')
  const alone = page.locator('.workspace-header + .kpi-strip')
  const strips = async () => [await together.count(), await alone.count(), await page.locator('.kpi').allInnerTexts()]
  await together.getByText('Invoices issued').waitFor()
  await page.getByLabel('Keep top bar visible').uncheck()
  assert.deepEqual(await strips(), [0, 1, ['Invoices issued\n1']])
  await page.evaluate(() => {
    fake.state.data.clients.length = 1
    fake.push('state-changed')
  })
  await page.getByText('Clients: 1').waitFor()
  assert.deepEqual((await strips()).slice(0, 2), [0, 1])
  await page.getByRole('button', { name: 'Cancel' }).click()
  assert.deepEqual((await strips()).slice(0, 2), [1, 0])
})
