import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { add, taxPeriod } from '../app/shared/business-date.ts'
import { shortDate } from '../app/shared/dates.ts'
import { KNOWN } from '../app/shared/tax-year.ts'
import { asked, happens, press, preview } from './preview.ts'

const program = preview()

async function open(name: string, sample = '?mode=full'): Promise<Page> {
  const page = await program(sample)
  await page.locator('.navgroup').getByRole('button', { name, exact: true }).press('Enter')
  await page.getByRole('heading', { level: 1 }).waitFor()
  return page
}

/** Records were saved elsewhere, and the whole page is drawn again. */
const repaint = (page: Page) =>
  page.evaluate(async () => {
    fake.state.data.company.name += ' & Sons'
    fake.state.business = { ...fake.state.business, label: `${fake.state.business.label}.` }
    fake.push('state-changed')
    await new Promise(done => setTimeout(done, 50))
  })

test('a sole trader reads in the reports why the profit for the tax can be another', async () => {
  const page = await open('Charts & reports')
  const why = page.getByText('Your taxable profit can differ')
  assert.equal(await why.count(), 0)
  await page.evaluate(() => {
    fake.state.data.tax.businessType = 'sole'
    fake.push('state-changed')
  })
  await why.waitFor()
})

test('sales of a shop are not saved before somebody has said what VAT they hold', async () => {
  const page = await open('Sole trader', '?mode=full&sole')
  await page.evaluate(() => {
    fake.state.data.company.vatRegistered = true
    fake.push('state-changed')
  })
  await press(page, 'Income without invoice')
  await page.getByLabel('Total received £').fill('420.60')
  await page.getByLabel('Record date').fill('2026-07-01')
  await page.getByLabel('Description').fill('Till')
  await page.getByLabel('This sale/payment is NOT already in my invoices').check()
  await page.getByLabel('Description').press('Enter')
  await page.locator('[name="vat"]:focus').waitFor()
  assert.deepEqual(await asked(page, 'record-change'), [])

  await page.evaluate(() => {
    fake.state.data.sole.entries = [{ id: 'till', kind: 'income', date: '2026-07-01', amount: 42_060, vat: 7010 }] as never
    fake.push('state-changed')
  })
  await page.keyboard.type('70.10')
  await page.keyboard.press('Enter')
  await page.getByText('Income of £420.60 on 1\u00a0Jul\u00a02026 is already recorded.').waitFor()
})

test('the calculator reckons by keyboard, and a repaint takes nothing of it', async () => {
  const page = await open('Calculators')
  const expression = page.getByLabel('Expression')
  const answer = page.locator('[data-answer]')
  await expression.fill('200 × 10%')
  await expression.press('Enter')
  assert.equal(await answer.innerText(), '20')

  // On a key, digits type; after a result they begin anew, and a sign goes on.
  await page.getByRole('button', { name: '7', exact: true }).focus()
  await page.keyboard.press('+')
  await page.keyboard.type('5')
  assert.equal(await expression.inputValue(), '20+5')
  await page.getByRole('button', { name: 'M+' }).press('Enter')
  await page.getByRole('tab', { name: 'Calculator' }).press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await page.getByLabel('Amount £', { exact: true }).fill('1,250.50')

  await repaint(page)
  assert.equal(await page.getByLabel('Amount £', { exact: true }).inputValue(), '1,250.50')
  await page.getByLabel('Amount £', { exact: true }).press('Enter')
  await page.getByText('£1,500.60').first().waitFor()
  // What it comes to can be reckoned on with.
  await page.getByRole('button', { name: /VAT £1,500.60/ }).press('Enter')
  assert.deepEqual([await expression.inputValue(), await page.locator('[data-memory]').innerText()], ['1500.6', 'Memory: 25'])
  assert.equal(await expression.evaluate(field => field === document.activeElement), true)
  await page.getByRole('button', { name: 'Square root' }).press('Enter')
  await expression.fill('2+')
  await expression.press('Enter')
  await page.getByRole('alert').getByText('Enter valid numbers in every field.').waitFor()
  await page.keyboard.press('Escape')
  assert.equal(await expression.inputValue(), '')

  // What was added to the memory can be taken out of it again.
  await press(page, 'MC')
  for (const amount of ['0.1', '0.2']) {
    await expression.fill(amount)
    await press(page, 'M+')
  }
  await press(page, 'MR')
  assert.equal(await expression.inputValue(), '0.3')
  await press(page, 'M−')
  await page.getByText('Memory empty').waitFor()
  await press(page, 'M+')

  // Whoever leaves the page takes nothing along.
  await page.locator('.navgroup').getByRole('button', { name: 'Home' }).press('Enter')
  await page.locator('.navgroup').getByRole('button', { name: 'Calculators' }).press('Enter')
  await page.getByText('Memory empty').waitFor()
})

test('of a burst of choices only the last chart is asked for, and a late one never takes its place', async () => {
  const page = await open('Charts & reports')
  await page.getByRole('img', { name: /Monthly profit before tax · Columns/ }).waitFor()
  await page.evaluate(() => {
    const answer = fake.answers['chart-data']
    fake.answers['chart-data'] = async input => {
      if (input.type === 'hours') await new Promise(done => addEventListener('late', done, { once: true }))
      return (answer as (given: typeof input) => never)(input)
    }
    fake.calls.length = 0
  })
  const asked = () =>
    page.evaluate(() => fake.calls.filter(([name]) => name === 'chart-data').map(([, input]) => (input as { type: string }).type))
  const choose = (name: string) => page.getByRole('button', { name, exact: true }).press('Enter')
  await page.evaluate(() => {
    for (const type of ['revenue', 'expenses', 'hours'])
      document.querySelector<HTMLElement>(`[data-action="x-chart-type"][data-id="${type}"]`)?.click()
  })
  await page.waitForFunction(() => fake.calls.some(([name]) => name === 'chart-data'))
  assert.deepEqual(await asked(), ['hours'])
  await choose('VAT to pay / credit')
  await page.getByRole('heading', { name: 'VAT working estimate' }).waitFor()
  await happens(page, 'late')
  await page.getByRole('heading', { name: 'VAT working estimate' }).waitFor()

  // A tax forecast is about a whole tax year, and needs a figure.
  await page.getByText('Period and appearance').press('Enter')
  await page.getByLabel('Metric').first().selectOption('Tax forecast — your scenario')
  await page.getByText('Enter the expected taxable profit for the full year').waitFor()
  assert.match(await page.getByLabel('Start date', { exact: true }).inputValue(), /-04-06$/)
  await page.getByLabel('Start date', { exact: true }).fill('2026-01-01')
  assert.equal(await page.getByLabel('Quick period').inputValue(), 'custom')

  // A date that is missing or doesn't exist is said, until a period fills it in.
  const from = page.getByLabel('Start date', { exact: true })
  const wrong = page.locator('[name="from"][aria-invalid]')
  await from.fill('')
  await choose('Print chart')
  await wrong.waitFor()
  await page.getByLabel('Quick period').selectOption('This month')
  await wrong.waitFor({ state: 'detached' })
  await from.focus()
  await page.keyboard.type('31/02/2026')
  await page.getByRole('heading', { level: 1 }).click()
  await wrong.waitFor()
  await page.getByLabel('Quick period').selectOption('Previous month')
  await wrong.waitFor({ state: 'detached' })
  assert.equal(await from.evaluate((field: HTMLInputElement) => field.validity.valid), true)
})

test('a tax bill that is paid is ticked off among the deadlines, and gone from Home', async () => {
  const page = await program('?mode=full&sole')
  await page.clock.setFixedTime('2027-01-15T12:00:00Z')
  await page.evaluate(() => {
    fake.answers['record-change'] = (action, input) => {
      const state = structuredClone(fake.state)
      const { taxReminders } = state.data
      if (action === 'tax-reminder') taxReminders.push({ id: 'bill', done: false, ...input } as never)
      else Object.assign(taxReminders.find(({ id }) => id === (input as { id: string }).id) ?? {}, input)
      return (fake.state = state)
    }
    fake.push('state-changed')
  })
  const bill = page.locator('main').getByRole('button', { name: 'Tax return and payment' })
  await bill.waitFor()
  // On the day after, it is no less owed.
  await page.clock.setFixedTime('2027-02-01T12:00:00Z')
  await page.evaluate(() => fake.push('state-changed'))
  await bill.waitFor()
  await press(page, 'Deadlines')
  const dialog = page.getByRole('dialog')
  await dialog.getByText('Overdue').waitFor()
  await dialog.getByText('31\u00a0Jan\u00a02027 · 2025/26 · £4,803.51').waitFor()
  await dialog.getByRole('button', { name: 'Done' }).click()
  await dialog.getByRole('button', { name: 'Reopen' }).waitFor()
  assert.equal(await dialog.getByText('Tax return and payment').count(), 1)
  assert.equal(await bill.count(), 0)

  // Somebody who reads the program in German has ticked off the same bill.
  await page.evaluate(() => {
    const state = structuredClone(fake.state)
    for (const reminder of state.data.taxReminders) reminder.title = 'Steuererklärung und Zahlung'
    fake.state = state
    fake.push('state-changed')
  })
  await dialog.getByText('Steuererklärung und Zahlung').waitFor()
  assert.equal(await bill.count(), 0)
  await dialog.getByRole('button', { name: 'Close' }).last().click()
  await page.locator('.navgroup').getByRole('button', { name: 'Sole trader', exact: true }).press('Enter')
  await page.locator('.headline').first().getByText('31\u00a0Jul\u00a02027').waitFor()
})

test('the simple view, in which every business begins, names a tax bill that is near, and where it is ticked off', async () => {
  const page = await program('?mode=simple&sole')
  const bill = page.locator('main').getByText('Tax return and payment: 31\u00a0Jan\u00a02027')
  for (const [time, told] of [
    ['2026-12-20T12:00:00Z', 0],
    ['2027-01-15T12:00:00Z', 1],
  ] as const) {
    await page.clock.setFixedTime(time)
    await page.evaluate(async () => {
      fake.push('state-changed')
      await new Promise(done => setTimeout(done, 20))
    })
    assert.equal(await bill.count(), told, time)
  }
  await press(page, 'Deadlines')
  await page.getByRole('dialog').getByRole('button', { name: 'Done' }).waitFor()
})

test('whoever is new here reads when last year’s return is due, if the old invoices show that there was business', async () => {
  const page = await program('?mode=full&sole&old')
  await page.clock.setFixedTime('2027-01-15T12:00:00Z')
  const bill = page.locator('main').getByRole('button', { name: 'Tax return and payment' })
  const issuedOn = (day: string) =>
    page.evaluate(issuedOn => {
      Object.assign(fake.state.soleReports?.[2025] ?? {}, { turnover: 0, costs: 0, january: 0, july: 0 })
      for (const invoice of fake.state.data.historicalReceivables ?? []) Object.assign(invoice, { issuedOn })
      fake.push('state-changed')
    }, day)
  await issuedOn('2026-04-05')
  await bill.getByText('2025/26', { exact: true }).waitFor()
  await issuedOn('2026-04-06')
  await bill.waitFor({ state: 'detached' })

  // What is paid on account in July follows from that return, too.
  await page.clock.setFixedTime('2027-07-10T12:00:00Z')
  await issuedOn('2026-04-05')
  await page.locator('main').getByRole('button', { name: 'Tax: second payment on account' }).click()
  assert.equal(await page.locator('.headline').first().innerText(), 'Next due, for the tax year 2025/26\n31\u00a0Jul\u00a02027')
  await page.getByText('Your HMRC statement shows whether a payment on account is due by this day.').waitFor()
})

test('whoever began to use the program after a year that nobody has entered reads that payments on account for the next one are not deducted', async () => {
  const page = await open('Sole trader', '?mode=full&sole')
  const unknown = page.getByText('If you have paid part of the tax for 2026/27 in advance').first()
  assert.equal(await unknown.isVisible(), false)
  await page.evaluate(() => {
    Object.assign(fake.state.soleReports?.[2025] ?? {}, { turnover: 0, costs: 0, balance: 0, advance: 0, january: 0, july: 0 })
    fake.push('state-changed')
  })
  await unknown.waitFor()
})

test('in January a sole trader reads what is due next and the figures for that return, also where another tax year is shown', async () => {
  const page = await program('?mode=full&sole')
  await page.clock.setFixedTime('2027-01-15T12:00:00Z')
  await page.evaluate(() => fake.push('state-changed'))
  await page.getByRole('button', { name: 'Tax return and payment' }).click()
  const due = page.locator('.headline').first()
  const said = 'Next due, for the tax year 2025/26\n31\u00a0Jan\u00a02027\nAbout\n£4,803.51'
  assert.equal(await due.innerText(), said)
  await page.getByText(/^Of this, £[\d,.]+ is paid in advance for the next tax year/).waitFor()
  // Nobody knows here what was due in the years before the program was used.
  await page.getByText('If you have paid part of the tax for 2025/26 in advance').first().waitFor()
  const shown = page.locator('[name="soleYear"]')
  assert.equal(await shown.inputValue(), '2025')
  await shown.selectOption('2026/27')
  assert.equal(await due.innerText(), said)
  await page.getByText('The figures below are for 2026/27.').waitFor()
  await page.getByText('The January payment assumes £3,202.34 paid in advance for 2026/27.').waitFor()
  await page.locator('summary', { hasText: 'Other income, credits and deduction settings' }).click()
  assert.equal(await page.getByLabel('Self Assessment payments already paid').inputValue(), '')
  await page.getByText('If you paid nothing, enter 0.').waitFor()
  const recordDate = async () => {
    await press(page, 'Income without invoice')
    const date = await page.getByLabel('Record date').inputValue()
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    return date
  }
  assert.equal(await recordDate(), '2027-01-15')
  await press(page, 'Show 2025/26')
  await page.getByText('The figures below are for').waitFor({ state: 'detached' })
  assert.equal(await shown.inputValue(), '2025')
  assert.equal(await recordDate(), '', 'today would put it into another year than the one that is being completed')
  await press(page, 'Expense / receipt')
  const [date, paid] = [page.getByLabel('Date', { exact: true }), page.getByLabel('Date paid')]
  assert.deepEqual([await date.inputValue(), await paid.inputValue()], ['', ''])
  await date.fill('2026-02-03')
  await page.getByLabel('Amount GBP').fill('1')
  assert.equal(await paid.inputValue(), '2026-02-03')
  await page.keyboard.press('Escape')
  await press(page, 'Discard')

  // Whoever has missed the day finds it here, too.
  await page.clock.setFixedTime('2027-02-01T12:00:00Z')
  await page.evaluate(() => fake.push('state-changed'))
  await due.getByText('Overdue').waitFor()
  await due.getByText('31\u00a0Jan\u00a02027').waitFor()

  // The second payment is reckoned from one year, and paid for the next.
  await page.clock.setFixedTime('2027-03-15T12:00:00Z')
  await page.evaluate(() => fake.push('state-changed'))
  await due.getByText('31\u00a0Jul\u00a02027').waitFor()
  await page.getByText(/^Of this, £[\d,.]+ is paid in advance for the next tax year/).waitFor()
  await page.clock.setFixedTime('2027-01-15T12:00:00Z')

  // A year that nobody has entered has its date, too, but no amount.
  await page.evaluate(() => {
    Object.assign(fake.state.soleReports?.[2025] ?? {}, { turnover: 0, costs: 0, january: 0, july: 0 })
    fake.push('state-changed')
  })
  await page.getByText('No income or costs of 2025/26 are recorded here').waitFor()
  assert.equal(await due.innerText(), 'Next due, for the tax year 2025/26\n31\u00a0Jan\u00a02027')
  await shown.selectOption('2026/27')
  assert.equal(await page.getByText('The figures below are for').count(), 0, 'there is nothing to show of it')
  await page.clock.setFixedTime('2027-02-01T12:00:00Z')
  await page.evaluate(() => fake.push('state-changed'))
  // Nobody is late who has not traded.
  await due.getByText('31\u00a0Jan\u00a02028').waitFor()
})

test('fuel that is deducted beside the miles is named, since their rate contains it', async () => {
  const page = await program('?mode=full&sole')
  await page.locator('.navgroup').getByRole('button', { name: 'Sole trader', exact: true }).press('Enter')
  const deducted = (mileageTotal: number) =>
    page.evaluate(mileageTotal => {
      for (const report of Object.values(fake.state.soleReports ?? {}))
        Object.assign(report, { categories: { vehicle: 6240 }, mileageTotal })
      fake.push('state-changed')
    }, mileageTotal)
  await deducted(23_100)
  const twice = page.getByText('Mileage and £62.40 of actual vehicle costs are both deducted.')
  await twice.waitFor()
  await deducted(0)
  await twice.waitFor({ state: 'detached' })
})

test('a sole trader who went on in a new business, or is new here, reads where the profit from before belongs: the tax bill is for the whole year', async () => {
  const page = await program('?mode=full&sole')
  await page.locator('.navgroup').getByRole('button', { name: 'Sole trader', exact: true }).press('Enter')
  const before = page.getByText('The records here begin on 1\u00a0Jul\u00a02026.')
  const changed = (effectiveDate: string, entered = {}) =>
    page.evaluate(
      ([effectiveDate, entered]) => {
        Object.assign(fake.state.businessLifecycle, { effectiveDate })
        fake.state.business.company = 'one'
        for (const report of Object.values(fake.state.soleReports ?? {}))
          if ('plan' in report) Object.assign(report.plan, { otherTradingProfit: 0, adjustment: 0, ...entered })
        fake.push('state-changed')
      },
      [effectiveDate, entered] as const,
    )
  for (const entered of [{ otherTradingProfit: 1_500_000 }, { adjustment: 1_500_000 }]) {
    await changed('2026-07-01')
    await before.waitFor()
    await changed('2026-07-01', entered)
    await before.waitFor({ state: 'detached' })
  }

  const firstInvoice = (date: string, adjustment = 0) =>
    page.evaluate(
      ([date, adjustment]) => {
        Object.assign(fake.state.businessLifecycle, { effectiveDate: null })
        for (const report of Object.values(fake.state.soleReports ?? {})) {
          Object.assign(report, { invoiceRows: [{ id: 'i', number: 'INV-1', date, net: 100, vat: 0 }], expenseRows: [], entries: [] })
          if ('plan' in report) Object.assign(report.plan, { otherTradingProfit: 0, adjustment })
        }
        fake.push('state-changed')
      },
      [date, adjustment] as const,
    )
  await firstInvoice('2026-07-01')
  await before.waitFor()
  await firstInvoice('2026-07-01', 1_500_000)
  await before.waitFor({ state: 'detached' })
  await firstInvoice('2026-07-01')
  await before.waitFor()
  // Ten years of old invoices hold neither its costs nor what was sold over the counter.
  await page.evaluate(() => {
    const old = {
      issuedOn: '2026-05-01',
      originalPence: 50_000,
      openingPence: 0,
      outstandingPence: 0,
      payments: [],
      paymentIssuedInvoiceId: null,
    }
    fake.state.data.historicalReceivables = [old] as never
    fake.push('state-changed')
  })
  await before.waitFor()
  assert.equal(await page.getByText('received on old invoices').count(), 0, 'it would be entered twice')
  await firstInvoice('2026-05-01')
  await before.waitFor({ state: 'detached' })
})

test('another tax year shows other figures, and asks first about those that are typed', async () => {
  const page = await program('?mode=full&sole')
  await page.locator('.navgroup').getByRole('button', { name: 'Sole trader', exact: true }).press('Enter')
  const year = page.locator('[name="soleYear"]')
  const shown = await year.inputValue()
  const withheld = page.locator('[name="taxWithheld"]')
  await withheld.evaluate(field => field.closest('details')?.setAttribute('open', ''))
  await withheld.fill('120')
  await year.selectOption('2025/26')
  await page.getByText('Discard unsaved changes?').waitFor()
  await page.keyboard.press('Escape')
  await page.getByText('Discard unsaved changes?').waitFor({ state: 'detached' })
  assert.deepEqual([await withheld.inputValue(), await year.inputValue()], ['120', shown])
  await year.selectOption('2025/26')
  await page.getByRole('button', { name: 'Discard' }).click()
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('[name="taxWithheld"]')?.value !== '120')
})

test('beyond the known tax years a sole trader still records and sees income and costs, but no tax', async () => {
  const page = await program('?mode=full&sole')
  const [last, next] = [taxPeriod(KNOWN.to), taxPeriod(add(KNOWN.to, 5))]
  await page.clock.setFixedTime(`${add(KNOWN.to, 5)}T12:00:00Z`)
  await page.evaluate(
    ([last, next]) => {
      const { soleReports } = fake.state
      const later = { ...soleReports?.[2026], ...next }
      Reflect.deleteProperty(later, 'totalTax')
      Object.assign(soleReports ?? {}, { [last.year]: { ...soleReports?.[2026], ...last }, [next.year]: later })
      fake.push('state-changed')
    },
    [last, next] as const,
  )
  await page.locator('.navgroup').getByRole('button', { name: 'Sole trader', exact: true }).press('Enter')
  await page.getByText(`These figures go up to ${shortDate('en', KNOWN.to)}.`).waitFor()
  assert.match(await page.locator('.stats.sum').innerText(), /£31,840.00[^]*£6,953.30[^]*£24,886.70/)
  await page.getByRole('button', { name: 'Income without invoice' }).waitFor()
  for (const text of ['How much to put aside', 'Annual tax estimate', 'Give the records to your accountant']) {
    assert.equal(await page.getByText(text).count(), 0, text)
  }
  await page.locator('[name="soleYear"]').selectOption(last.label)
  await page.getByText('How much to put aside').waitFor()
})

test('a tax estimate stays over new records, also one that could not be remembered, and goes with the values that it was reckoned with', async () => {
  const page = await open('Tax planning')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw new Error('Not enough disk space.')
    }
  })
  await page.getByLabel('This is a full 12-month').check()
  await page.getByRole('button', { name: 'Calculate estimate' }).press('Enter')
  const estimate = page.getByText('Adjusted profit estimate')
  await estimate.waitFor()
  await repaint(page)
  assert.equal(await estimate.count(), 1)
  await page.getByLabel('Period end').fill('2026-12-31')
  assert.equal(await estimate.count(), 0)
})

test('a company reads what a change of its VAT method does to unpaid invoices before it saves that', async () => {
  const page = await open('Tax planning')
  await page.locator('summary', { hasText: 'Tax settings' }).click()
  const hint = page.locator('#vatBasis-hint')
  const told = (vatBasis: 'standard' | 'cash', vatRegistered = true) =>
    page.evaluate(
      ([vatBasis, vatRegistered]) => {
        Object.assign(fake.state.data.tax, { vatBasis })
        Object.assign(fake.state.data.company, { vatRegistered })
        fake.push('state-changed')
      },
      [vatBasis, vatRegistered] as const,
    )
  await told('standard')
  await hint.getByText('unpaid invoices (up to £387.00 now) and expenses would count again').waitFor()
  await told('cash')
  await hint.getByText('unpaid invoices (up to £387.00 now) and expenses would be in no return').waitFor()
  await told('cash', false)
  await hint.waitFor({ state: 'detached' })
  await told('cash')
  await hint.waitFor()
  // Of a new business nothing has been declared yet.
  await page.evaluate(() => {
    fake.state.businessLifecycle.hasFinancialHistory = false
    fake.push('state-changed')
  })
  await hint.waitFor({ state: 'detached' })
})

test('an accountant gets the financial year that runs, not all since its start was saved', async () => {
  const page = await program('?mode=full')
  await page.clock.setFixedTime('2026-10-15T12:00:00Z')
  await page.evaluate(() => {
    fake.state.data.company.financialYearStart = '2023-11-01'
    fake.push('state-changed')
  })
  for (const [view, label, to] of [
    ['For accountant', 'Period start', '2026-10-15'],
    ['Tax planning', 'Period start', '2026-10-31'],
  ] as const) {
    await page.locator('.navgroup').getByRole('button', { name: view, exact: true }).press('Enter')
    await page.getByRole('heading', { level: 1, name: view === 'Tax planning' ? 'UK tax planning' : view }).waitFor()
    assert.deepEqual([await page.getByLabel(label).inputValue(), await page.getByLabel('Period end').inputValue()], ['2025-11-01', to])
  }
})

test('somebody with few rights is offered what they may do', async () => {
  const page = await program('?mode=full&sole')
  await page.evaluate(() => {
    fake.state.permissions = ['tax.view', 'reports.view', 'invoices.view']
    fake.push('state-changed')
  })
  await page.locator('.navgroup').getByRole('button', { name: 'Sole trader', exact: true }).press('Enter')
  await page.getByRole('heading', { name: 'Your self-employed workspace' }).waitFor()
  await page.getByText('Profile, accounting method and MTD check').press('Enter')
  await page.getByText('Review expenses and business use').press('Enter')
  const buttons = await page.locator('main button:visible').allInnerTexts()
  assert.deepEqual(
    buttons.filter(text => text),
    ['Show 2025/26', 'Save PDF', 'HMRC payment guidance', 'Official MTD guidance'],
  )
  await page.locator('.navgroup').getByRole('button', { name: 'Charts & reports' }).press('Enter')
  await page.getByRole('heading', { name: 'Choose what you want to see' }).waitFor()
  assert.equal(await page.getByRole('button', { name: 'Worker hours' }).count(), 0)
  assert.equal(await page.getByRole('button', { name: 'Export invoices CSV' }).count(), 0)

  // It would lead to a page that isn't theirs.
  await page.evaluate(() => {
    fake.state.permissions = ['reports.view']
    fake.push('state-changed')
  })
  await page.locator('.navgroup').getByRole('button', { name: 'Calculators' }).press('Enter')
  await page.getByRole('tab', { name: 'Calculator' }).waitFor()
  assert.equal(await page.getByRole('tab', { name: 'Business taxes' }).count(), 0)
})
