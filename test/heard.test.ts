// For those who hear the page, or use it without a mouse.
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { asked, happens, press, preview, runAction } from './preview.ts'

const open = preview()

const spoken = (page: Page) => page.locator('#spoken').textContent()
test('an objection is heard with its field, and no longer once that is put right', async () => {
  const page = await open()
  await press(page, 'Clients')
  await press(page, 'Add client')
  await press(page, 'Save client')
  const name = page.getByLabel('Client name')
  const described = () => name.evaluate(field => field.ariaDescribedByElements?.map(({ textContent }) => textContent) ?? [])
  assert.ok((await described()).includes('Fill in this field.'))
  await name.fill('Ann')
  assert.ok(!(await described()).includes('Fill in this field.'))
})

test('how many were found is said, and so is a record that its dialog saved without a word', async () => {
  const page = await open()
  await press(page, 'Clients')
  await page.getByPlaceholder('Search clients').fill('Tom')
  assert.equal(await spoken(page), 'Search results: 1')
  await page.getByLabel('Show', { exact: true }).selectOption('Inactive')
  assert.equal(await spoken(page), 'Search results: 0')
  await press(page, 'Invoices & quotes')
  await page.getByLabel('Filter documents').selectOption('Paid invoices')
  assert.equal(await spoken(page), 'Search results: 2')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
  })
  await runAction(page, 'new-service')
  await page.getByRole('dialog').getByLabel('Description').fill('Hedge')
  await page.getByRole('dialog').locator('[type="submit"]').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.locator('#spoken', { hasText: 'Record saved' }).waitFor()
})

test('what a refusal said stays in the dialog when its message has gone, until the next try', async () => {
  const page = await open()
  await page.clock.install()
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw new Error('Wait before retrying password verification.')
    }
  })
  await runAction(page, 'new-service')
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Description').fill('Hedge')
  await dialog.locator('[type="submit"]').click()
  await page.locator('.toast').waitFor()
  assert.equal(await dialog.locator('[data-refused]').count(), 0)
  await page.clock.fastForward(7000)
  assert.equal(await page.locator('.toast').count(), 0)
  await dialog.locator('.actions [data-refused]').waitFor()
})

test('a refusal also stays at the form of a page', async () => {
  const page = await open()
  await press(page, 'Settings')
  await page.clock.install()
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw new Error('Wait before retrying password verification.')
    }
  })
  await page.getByLabel('Phone').first().fill('01904 555000')
  await press(page, 'Save business details')
  await page.locator('.toast').waitFor()
  await page.clock.fastForward(7000)
  await page.locator('[data-form="company"] [data-refused]').waitFor()
})

test('the Tab key stays in the search, whatever is offered below its field', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['workflow-search'] = () => []
  })
  await page.keyboard.press('Control+k')
  await page.keyboard.type('Tom')
  await page.locator('#workflowSearchResults [role="option"]').first().waitFor()
  for (const key of ['Tab', 'Tab', 'Shift+Tab']) {
    await page.keyboard.press(key)
    assert.ok(await page.evaluate(() => document.activeElement?.closest('.modal')), key)
  }
})

test('the Tab key leads into a panel and out of it, and the panel never lies over what has the focus', async () => {
  const page = await open()
  const panel = page.locator('#contextPopover')
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('data-action'))
  await page.getByRole('button', { name: 'How to' }).press('Enter')
  await page.keyboard.press('Tab')
  assert.ok(await page.evaluate(() => document.activeElement?.closest('#contextPopover')))
  await page.keyboard.press('Shift+Tab')
  assert.equal(await focused(), 'wf-how')
  await panel.getByRole('button', { name: 'Close' }).press('Tab')
  assert.equal(await panel.count(), 0)
  assert.ok(await page.evaluate(() => document.activeElement?.closest('main') && !document.activeElement.matches('[data-action="wf-how"]')))

  // What is ticked there isn't saved yet.
  await press(page, 'Choose counters')
  await panel.getByLabel('Average invoice').first().check()
  await panel.getByRole('button', { name: 'Cancel' }).press('Tab')
  assert.equal(await focused(), 'x6-kpi-settings')
  assert.ok(await panel.getByLabel('Average invoice').first().isChecked())
})

test('a form that is sent while other work runs is sent after it, and once; then the lock that was pressed closes', async () => {
  const page = await open()
  await press(page, 'Settings')
  await page.evaluate(() => {
    fake.answers['company-logo-choose'] = () => new Promise(done => addEventListener('chosen', () => done(false)))
    fake.answers['record-change'] = () => fake.state
  })
  await page.getByLabel('Phone').first().fill('01904 555000')
  void runAction(page, 'logo')
  await press(page, 'Save business details')
  await press(page, 'Save business details')
  await press(page, 'Switch user / Lock')
  assert.deepEqual(await asked(page, 'record-change'), [])
  await happens(page, 'chosen')
  await page.waitForFunction(() => fake.calls.some(([name]) => name === 'session-lock'))
  assert.deepEqual(await asked(page, 'record-change'), ['company'])
})

test('what fails after somebody has pressed the lock is read before it closes', async () => {
  const page = await open()
  await press(page, 'Settings')
  await page.evaluate(() => {
    fake.answers['company-logo-choose'] = () =>
      new Promise((_, refuse) => addEventListener('chosen', () => refuse(new Error('Choose an image.'))))
  })
  void runAction(page, 'logo')
  await press(page, 'Switch user / Lock')
  await happens(page, 'chosen')
  await page.getByText('Check the entered fields').waitFor()
  assert.deepEqual(await asked(page, 'session-lock'), [])
})
