import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { PeriodComparison } from '../app/shared/state.ts'
import { happens, preview } from './preview.ts'
import { workingYear } from './working-year.ts'

const open = preview()

/** The last change of the records: its name and the sent form. */
const sent = async (page: Page) => {
  const call = await page.evaluate(() => fake.calls.findLast(([name]) => name === 'record-change'))
  return [call?.[1], call?.[2] ?? {}] as [name: string, form: Record<string, string>]
}

const counters = async (page: Page) => (await page.locator('.kpi').allInnerTexts()).map(text => text.replace(/\s*\n\s*/, ': '))

test('figures that come late never replace those of the period chosen since', async () => {
  const page = await open()
  await page.getByText('£1,842.00').waitFor()
  await page.evaluate(() => {
    const figures = (fake.answers['business-figures'] as () => PeriodComparison)()
    fake.answers['business-figures'] = async input => {
      const slow = input?.preset === 'year'
      if (slow) await new Promise(done => addEventListener('late', done))
      return { ...figures, current: { ...figures.current, count: slow ? 99 : 7 } }
    }
  })
  const period = page.getByLabel('Period', { exact: true })
  await period.selectOption('This year')
  await period.selectOption('This quarter')
  await page.getByText('7', { exact: true }).waitFor()
  await happens(page, 'late')
  assert.equal((await counters(page))[0], 'Invoices issued: 7')

  await page.evaluate(() => {
    fake.state.business = fake.state.businesses[1] ?? fake.state.business
    fake.push('google-start-changed', { opened: true })
  })
  await page.locator('.shell[data-help-scope^="second"]').waitFor()
  assert.equal(await period.inputValue(), 'month', 'another business begins with its own period')
})

test('counters are tried while they are chosen, and the focus comes back to the button', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
  })
  const choose = page.getByRole('button', { name: 'Choose counters' })
  await choose.press('Enter')
  await page.getByLabel('Invoices issued', { exact: true }).uncheck()
  await page.getByLabel('Average invoice', { exact: true }).check()
  await page.getByLabel('Position: Average invoice').fill('0')
  await page.locator('.kpi', { hasText: 'Average invoice' }).waitFor()
  assert.deepEqual(await counters(page), [
    'Average invoice: £1,842.00',
    'Invoiced · gross: £1,842.00',
    'Received · gross: £315.60',
    'Outstanding at period end: £2,322.00',
  ])
  await page.keyboard.press('Escape')
  await page.locator('.kpi', { hasText: 'Invoices issued' }).waitFor()
  assert.equal(await choose.evaluate(button => button === document.activeElement), true)

  await choose.press('Enter')
  await page.getByLabel('Pin counters while scrolling').check()
  await page.getByRole('button', { name: 'Save counters' }).press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  assert.equal(await choose.evaluate(button => button === document.activeElement), true)
  const [name, form] = await sent(page)
  const { pinned, count, average, 'order-count': place } = form
  assert.deepEqual([name, pinned, count, average, place], ['kpi-settings', 'on', 'on', undefined, '1'])
})

test('a user sees the counters of their rights, and none without reports', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.permissions = ['invoices.view', 'reports.view', 'workers.view']
    fake.state.data.preferences.kpi = { preset: 'month', visible: true, pinned: false, metrics: ['expenseVat', 'payroll', 'count'] }
    fake.push('state-changed')
  })
  await page.locator('.kpi', { hasText: 'Payroll cost' }).waitFor()
  assert.deepEqual(await counters(page), ['Payroll cost: £400.00', 'Invoices issued: 1'])
  await page.evaluate(() => {
    fake.state.permissions = ['invoices.view']
    fake.push('state-changed')
  })
  await page.locator('.kpi-strip').waitFor({ state: 'detached' })
})

test('the own choice of modules comes back after a look at the other modes', async () => {
  const page = await open('?mode=custom')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
    fake.state.data.preferences.moduleVisibility = { jobs: false } as never
    fake.push('state-changed')
  })
  await page.getByRole('button', { name: 'Features' }).click()
  const mode = page.getByLabel('Workspace mode')
  const services = page.getByRole('checkbox', { name: 'Saved services' })
  await services.uncheck()
  await mode.selectOption('full')
  assert.deepEqual([await services.isChecked(), await services.isDisabled()], [true, true])
  await mode.selectOption('custom')
  assert.deepEqual([await services.isChecked(), await services.isDisabled()], [false, false])
  await page.getByRole('button', { name: 'Save workspace' }).click()
  await page.getByText('Working…').waitFor({ state: 'detached' })
  const [name, form] = await sent(page)
  const { mode: saved, services: ticked, bank, jobs } = form
  assert.deepEqual([name, saved, ticked], ['presentation', 'custom', undefined])
  assert.deepEqual([bank, jobs], ['on', undefined], 'modules without a page yet keep their choice')

  await page.keyboard.press('Escape')
  await page.getByRole('heading', { level: 1, name: 'Home' }).waitFor()
})

test('a choice of modules that was let go of doesn’t come back with the other mode', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      fake.state.data.preferences.uiMode = 'simple'
      return fake.state
    }
  })
  await page.getByRole('button', { name: 'Features' }).click()
  const mode = page.getByLabel('Workspace mode')
  await mode.selectOption('custom')
  await page.getByRole('checkbox', { name: 'Bank' }).uncheck()
  await page.getByRole('button', { name: 'Simple', exact: true }).click()
  await page.getByRole('button', { name: 'Discard' }).click()
  await page.getByText('Working…').waitFor({ state: 'detached' })
  assert.equal(await mode.inputValue(), 'simple')
  await page.getByRole('button', { name: 'Home', exact: true }).click()
  await page.getByRole('heading', { level: 1, name: 'Your invoices, made simple' }).waitFor()
})

test('the simple view, too, says that new records have no copy elsewhere, also to somebody who writes no invoices', async () => {
  const page = await open('?mode=simple')
  const place = page.getByRole('button', { name: 'Choose second backup location' })
  await place.waitFor()
  const keepCash = (entries: object[]) =>
    page.evaluate(entries => {
      Object.assign(fake.state.data, { documents: [], sole: { ...fake.state.data.sole, entries } })
      fake.push('state-changed')
    }, entries)
  await keepCash([])
  await place.waitFor({ state: 'detached' })
  await keepCash([{ id: 'cash', kind: 'income', date: '2026-10-01', amount: 4000, vat: 0, description: 'Hedge' }])
  await place.waitFor()
})

test('home names nothing that waits on a page somebody has left out', async () => {
  const page = await open()
  const { data, overview } = workingYear()
  Object.assign(data.preferences, { uiMode: 'custom', moduleVisibility: { ...data.preferences.moduleVisibility, jobs: false } })
  await page.evaluate(
    year => {
      Object.assign(fake.state, year)
      fake.push('state-changed')
    },
    { data, overview },
  )
  await page.locator('main .ways').waitFor()
  const waiting = await page.locator('main .ways button strong').allInnerTexts()
  assert.ok(waiting.includes('Quotes to follow up') && !waiting.includes('Completed jobs to invoice'), waiting.join())
})

test('the simple mode has no page for repeat invoices, but says when one is due', async () => {
  const page = await open()
  const { data, overview } = workingYear()
  data.preferences.uiMode = 'simple'
  await page.evaluate(
    year => {
      fake.answers['record-change'] = () => fake.state
      Object.assign(fake.state, year)
      fake.push('state-changed')
    },
    { data, overview },
  )
  const notice = page.locator('main .notice', { hasText: /^Repeat invoices due: 1/ })
  await notice.getByRole('button', { name: 'Full' }).click()
  await page.waitForFunction(() => fake.calls.some(([name]) => name === 'record-change'))
  assert.deepEqual(await sent(page), ['workspace-mode', { mode: 'full' }])
})
