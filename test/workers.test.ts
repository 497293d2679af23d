import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { asked, happens, preview, runAction } from './preview.ts'

const open = preview()

/** The dialog of a worker on 15 October 2026. The records take every change, or throw what `refusal` says. */
async function dialog(action: string, { id = 'sam-okafor', refusal = '' } = {}) {
  const page = await open()
  await page.clock.setFixedTime('2026-10-15T10:00:00Z')
  await page.evaluate(refusal => {
    fake.answers['record-change'] = () => {
      if (refusal) throw new Error(refusal)
      return fake.state
    }
    const rise = (date: string, rate: number) => ({ date, rate })
    for (const worker of fake.state.data.workers) {
      Object.assign(worker, { rate: 1650, rateHistory: [rise('2025-04-01', 1400), rise('2026-10-01', 1650)], holidayReviewed: true })
    }
    fake.push('state-changed')
  }, refusal)
  await page.getByRole('button', { name: 'Workers', exact: true }).click()
  await runAction(page, action, { id })
  await page.getByRole('dialog').waitFor()
  return page
}

const press = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).press('Enter')
/** What the records were asked to take, last. */
const sent = (page: Page) => page.evaluate(() => fake.calls.findLast(([name]) => name === 'record-change')?.slice(1))

test('hours are valued by the rate of their day, until somebody types another one', async () => {
  const page = await dialog('x-timesheet')
  const [date, rate] = [page.getByLabel('Date'), page.getByLabel('Hourly rate £')]
  assert.equal(await rate.inputValue(), '16.5')
  await date.fill('2026-09-30')
  assert.equal(await rate.inputValue(), '14')
  await press(page, 'Save')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const [action, hours] = (await sent(page)) as [string, object]
  assert.deepEqual([action, 'rate' in hours], ['timesheet', false])

  await runAction(page, 'x-timesheet', { id: 'sam-okafor' })
  await rate.fill('20')
  await date.fill('2026-09-30')
  assert.equal(await rate.inputValue(), '20')
  // What was wrong with a typed rate goes with it.
  await rate.fill('2o')
  await page.getByLabel('Worker', { exact: true }).selectOption('Megan Price')
  assert.equal(await rate.inputValue(), '14')
  await press(page, 'Save')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  assert.equal('rate' in ((await sent(page)) as [string, object])[1], false)
})

test('a section of a worker’s form that is closed again still says what holds, and no day or number without its name', async () => {
  const page = await dialog('x-worker')
  const arrangement = page.locator('summary', { hasText: 'Employment arrangement' })
  await arrangement.click()
  await page.getByLabel('Reason / status note').fill('Back in May')
  await arrangement.click()
  assert.equal(await arrangement.innerText(), 'Employment arrangementCurrently working · Back in May · Permanent')
})

test('a National Insurance number that can’t be right is refused at its field', async () => {
  const refusal = 'A worker with this National Insurance number already exists. Open the existing worker profile.'
  const page = await dialog('x-worker', { refusal })
  const number = page.getByLabel('National Insurance number')
  for (const typed of ['JK123456D', 'JK123456C']) {
    await page.getByLabel('Job title / role').fill(typed)
    await press(page, 'Save')
    await page.getByRole('alert').waitFor()
    assert.deepEqual(await page.getByRole('alert').allInnerTexts(), [refusal])
    assert.ok(await number.evaluate(field => field === document.activeElement))
    await number.fill(typed)
    assert.equal(await page.getByRole('alert').count(), 0)
  }
})

test('whoever changes what a holiday is reckoned with confirms it again', async () => {
  const page = await dialog('x-worker')
  const confirmed = page.locator('[name="holidayReviewed"]')
  await page.getByLabel('Hourly rate £').fill('17')
  assert.ok(await confirmed.isChecked())
  await page.getByLabel('Normal hours per week').fill('20')
  assert.ok(!(await confirmed.isChecked()))
  await press(page, 'Save')
  const [, worker] = (await sent(page)) as [string, object]
  assert.ok('holidayReviewed' in worker && worker.holidayReviewed === false)
})

test('a payment that may stand in the records already is only asked about once', async () => {
  const page = await dialog('x-worker-payment', { refusal: 'Possible duplicate payroll costs' })
  await page.getByLabel('Net paid to worker £').fill('400')
  await page.getByLabel('Total company cost £').fill('500')
  await press(page, 'Save')
  await press(page, 'Save')
  const separate = page.getByLabel('Checked: this is a separate cost')
  assert.equal(await separate.count(), 1)
  await separate.press('Space')
  await page.evaluate(() => (fake.answers['record-change'] = () => fake.state))
  await press(page, 'Save')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const [, payment] = (await sent(page)) as [string, object]
  assert.ok('confirmDuplicate' in payment && payment.confirmDuplicate === true)
})

test('a sole trader reads that her own pay is no cost before she records it', async () => {
  for (const [sample, told] of [
    ['?sole', 1],
    ['', 0],
  ] as const) {
    const page = await open(sample)
    await runAction(page, 'x-worker-payment', { id: 'sam-okafor' })
    await page.getByLabel('Net paid to worker £').waitFor()
    assert.equal(await page.getByText('Do not record your own pay here').count(), told)
  }
})

test('the average pay of a holiday: weeks from a table or pasted, and what is still missing', async () => {
  const page = await dialog('wr-reference')
  const result = page.locator('.outcome')
  for (const confirmed of await page.getByRole('dialog').getByRole('checkbox').all()) await confirmed.check()
  await page.getByLabel('Employment start').fill('2026-09-27')
  await press(page, 'Calculate reference pay')
  assert.match(await result.innerText(), /\[REF_MONEY\]$/)

  const weeks = page.getByRole('dialog').getByRole('row')
  for (const [i, gross] of ['300', '400.50'].entries()) {
    if (i > 0) await press(page, 'Add previous week')
    await weeks
      .nth(i + 1)
      .getByLabel('Gross eligible pay £')
      .fill(gross)
  }
  assert.deepEqual(
    await page.getByLabel('Week ending', { exact: true }).evaluateAll(fields => fields.map(field => (field as HTMLInputElement).value)),
    ['2026-10-10', '2026-10-03'],
  )
  await press(page, 'Calculate reference pay')
  assert.match(await result.innerText(), /£350\.25\s+Eligible paid weeks\s+2 \/ 52/)

  await page.getByLabel('History entry method').selectOption('Paste weekly CSV · advanced')
  const history = page.getByLabel('Weekly history: week ending, gross GBP, reason')
  await history.fill('2026-10-10,300.00,none')
  await press(page, 'Calculate reference pay')
  assert.match(await result.innerText(), /Missing complete weeks.* 3\sOct\s2026/s)
  await history.fill('2026-10-10,300.00,none\nnonsense')
  await press(page, 'Calculate reference pay')
  assert.match(await result.innerText(), /\[REF_ROW\]$/)
})

test('weeks of pay that somebody has typed don’t go without a question', async () => {
  const page = await dialog('wr-reference')
  await page.getByLabel('Gross eligible pay £').fill('300')
  await page.keyboard.press('Escape')
  await page.getByText('Discard unsaved changes?').waitFor()
})

test('a month that comes late doesn’t replace the chosen one, and what was opened stays open over new records', async () => {
  const page = await dialog('x-profile')
  const month = page.locator('[name="workerProfileMonth"]')
  const heading = page.getByText('Recorded hours · ')
  await page.getByText('UK payroll planning estimate').waitFor()
  await page.evaluate(() => {
    const answer = fake.answers['worker-month']
    fake.answers['worker-month'] = async input => {
      if (input.month === '2026-08') await new Promise(done => addEventListener('august', done))
      if (input.month === '2026-07') throw new Error('Unlock the app first.')
      return answer!(input)
    }
  })
  await month.fill('2026-08')
  await page.getByText('Loading worker records…').waitFor()
  await month.fill('2026-09')
  await page.getByText('UK payroll planning estimate').waitFor()
  await happens(page, 'august')
  assert.equal(await heading.innerText(), 'Recorded hours · September 2026')

  const before = (await asked(page, 'worker-month')).length
  await page.getByText('Payment history').press('Enter')
  await page.evaluate(() => fake.push('state-changed'))
  await page.waitForFunction(before => fake.calls.filter(([name]) => name === 'worker-month').length > before, before)
  assert.ok(await page.locator('details', { hasText: 'Payment history' }).evaluate(fold => (fold as HTMLDetailsElement).open))
  await month.fill('2026-07')
  await page.getByText('Unlock the app first.').waitFor()
})

test('a month that comes while something lies over the worker is there afterwards, and another can be typed by keyboard', async () => {
  const page = await dialog('x-profile')
  const { keyboard } = page
  await page.getByText('UK payroll planning estimate').waitFor()
  await page.evaluate(() => {
    const answer = fake.answers['worker-month']
    fake.answers['worker-month'] = async input => {
      if (input.month === '2026-11') await new Promise(done => addEventListener('november', done))
      return answer!(input)
    }
  })
  await page.locator('[name="workerProfileMonth"]').focus()
  await keyboard.press('ArrowUp')
  await press(page, 'Record hours')
  await happens(page, 'november')
  await keyboard.press('Escape')
  const heading = page.getByText('Recorded hours · November 2026')
  await heading.waitFor()
  assert.equal(await page.getByText('Loading worker records…').count(), 0)

  await page.locator('[name="workerProfileMonth"]').focus()
  for (const key of ['ArrowRight', '2', '0', '2', '5']) await keyboard.press(key)
  await page.getByText('Recorded hours · November 2025').waitFor()
  const months = (await asked<{ month: string }>(page, 'worker-month')).map(({ month }) => month)
  assert.equal(months.toSorted()[0], '2025-11')
})

test('whoever goes through the workers keeps the chart, and the month while it is the same worker', async () => {
  const page = await dialog('x-profile')
  const [month, chart] = [page.locator('[name="workerProfileMonth"]'), page.locator('[name="workerProfileChart"]')]
  await month.fill('2026-08')
  await chart.selectOption('Gross earnings')
  const seen = []
  for (const id of ['sam-okafor', 'megan-price', 'sam-okafor']) {
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await runAction(page, 'x-profile', { id })
    seen.push([await month.inputValue(), await chart.inputValue()])
  }
  assert.deepEqual(seen, [
    ['2026-08', 'earned'],
    ['2026-10', 'earned'],
    ['2026-10', 'earned'],
  ])
})

test('who gets holiday pay with every wage is not paid the work alone', async () => {
  const page = await dialog('x-profile')
  const missing = page.getByText('leave out the holiday pay of 12.07%')
  await page.evaluate(() => {
    const answer = fake.answers['worker-month']
    // Who is paid by the week has no estimate for a month.
    fake.answers['worker-month'] = async input => ({ ...(await answer!(input)), ...(input.month === '2026-08' && { planning: null }) })
    Object.assign(fake.state.data.workers[0] ?? {}, { holidayType: 'irregular', holidayPay: 'rolled' })
    fake.push('state-changed')
  })
  await page.locator('[name="workerProfileMonth"]').fill('2026-08')
  await missing.waitFor()
  await page.locator('[name="workerProfileMonth"]').fill('2026-09')
  await page.getByText('UK payroll planning estimate').waitFor()
  assert.equal(await missing.count(), 0)
})

test('rates only rise as somebody has seen them', async () => {
  const page = await dialog('x-profile')
  await page.keyboard.press('Escape')
  await runAction(page, 'nav', { view: 'settings' })
  const form = page.locator('[data-form="x-rates-bulk"]')
  await form.getByLabel('All workers').check()
  await form.getByLabel('I confirm these agreed rate increases.').check()
  const send = async (name: string) => {
    await form.getByRole('button', { name }).press('Enter')
    await form.getByRole('button', { name: 'Apply reviewed increases' }).waitFor()
  }
  await send('Preview agreed increases')
  await form.getByLabel('Increase amount · £ or %').fill('2')
  await send('Apply reviewed increases')
  assert.match(await form.getByRole('table').innerText(), /Sam Okafor\s+£16\.50 → £18\.50/)
  assert.equal(await sent(page), undefined)
  await form.getByRole('button', { name: 'Apply reviewed increases' }).press('Enter')
  await page.getByText('Rate settings saved').waitFor()
  const [action, rise] = (await sent(page)) as [string, { preview: unknown[][] }]
  assert.deepEqual([action, rise.preview[0]], ['rates-bulk', ['workers', 'sam-okafor', 1650, 1850]])
  // Another rise is another decision.
  await form.getByRole('button', { name: 'Preview agreed increases' }).waitFor()
  assert.deepEqual([await form.getByRole('table').count(), await form.getByRole('checkbox', { checked: true }).count()], [0, 0])
})

test('an invoice that is looked up for a worker leads back to them', async () => {
  const page = await dialog('x-profile')
  await page.evaluate(() => (fake.answers['document-preview'] = () => '<p>Preview</p>'))
  await page.getByRole('button', { name: 'INV-00130' }).press('Enter')
  await page.frameLocator('#docPreview').getByText('Preview').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('dialog', { name: 'Worker overview' }).getByText('INV-00130').waitFor()
})

test('who may only look at workers can save what there is, and change nothing', async () => {
  const page = await dialog('x-profile')
  await page.evaluate(() => {
    const document = {
      id: 'contract',
      name: 'Contract.pdf',
      type: 'application/pdf' as const,
      size: 52_000,
      addedAt: '2026-10-01T09:00:00.000Z',
    }
    for (const worker of fake.state.data.workers) worker.documents = [document]
    fake.state.permissions = ['workers.view']
    fake.push('state-changed')
  })
  await page.getByText('Contract.pdf').first().click()
  await page.getByText('51 KB · 1 Oct 2026').waitFor()
  const offered = await page.getByRole('dialog').getByRole('button').allInnerTexts()
  assert.deepEqual(offered, ['×', 'Save copy', 'Pay calculator', 'Holiday pay reference', 'Save worker PDF'])
})

test('a mistyped payment, leave and hours that count twice are put right where somebody sees them', async () => {
  const page = await dialog('x-profile')
  await page.evaluate(() => {
    const { data } = fake.state
    const [sam] = data.workers
    const same = { workerId: 'sam-okafor', date: '2026-10-05', jobId: '', hours: 7.5, rate: 1650 }
    const payment = {
      workerId: 'sam-okafor',
      jobId: '',
      date: '2026-10-09',
      amount: 400_000,
      companyCost: 400_000,
      notes: '',
      reference: 'Week 41',
    }
    const entry = (id: string, hours: number) => ({ ...same, id, hours, originId: `timesheet|${id}` })
    const row = { ...same, number: 'INV-00012', sourceRefs: [{ source: 'invoice', sourceId: 'row' }] }
    Object.assign(data, {
      timesheets: [entry('same', 7.5), entry('longer', 8)],
      workEntries: [row],
      workerPayments: [{ ...payment, id: 'p' }],
      leave: ['2026-09-30', '2026-10-12', '2026-10-13'].map(date => ({ id: date, workerId: 'sam-okafor', date, hours: 7.5, notes: '' })),
    })
    const warnings = ['same', 'longer'].map(id => ({ type: 'possible-duplicate', message: '', sourceIds: [id, 'row'] }))
    Object.assign(sam?.workSummary ?? {}, { warnings })
    fake.answers['record-change'] = action => {
      if (action === 'timesheet-link') Object.assign(sam?.workSummary ?? {}, { warnings: [] })
      return fake.state
    }
    fake.push('state-changed')
  })
  await page.getByText('Hours, rate or job differ: both count').waitFor()
  await press(page, 'Same work: count once')
  await page.getByRole('button', { name: 'Continue' }).press('Enter')
  await page.getByText('INV-00012').waitFor({ state: 'detached' })
  assert.deepEqual(await sent(page), ['timesheet-link', { id: 'same', sourceId: 'row' }])

  await page.getByText('Payment history').press('Enter')
  await press(page, 'Reverse payment')
  await page.getByLabel('Reason').fill('A nought too many')
  await press(page, 'Reverse payment')
  await page.getByText('Payment history').waitFor()
  assert.deepEqual(await sent(page), ['worker-payment-reverse', { id: 'p', reason: 'A nought too many', confirm: true }])

  // The invoice has the right hours: those made by hand go.
  await page.evaluate(() => {
    Object.assign(fake.state.data.workers[0]?.workSummary ?? {}, {
      warnings: [{ type: 'possible-duplicate', message: '', sourceIds: ['longer', 'row'] }],
    })
    fake.push('state-changed')
  })
  await press(page, 'Delete manual hours')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).press('Enter')
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  assert.deepEqual(await sent(page), ['timesheet-delete', { id: 'longer', confirm: true }])

  // Leave is no work: whoever reads the pay of the month must know that it is missing there.
  await page.getByText('This month’s pay leaves out 15 h of holiday.').waitFor()
  await page.locator('summary', { hasText: /^Holiday\s*3$/ }).press('Enter')
  await page.getByRole('listitem').filter({ hasText: '13 Oct' }).getByRole('button', { name: 'Delete' }).press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).press('Enter')
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  assert.deepEqual(await sent(page), ['leave-delete', { id: '2026-10-13', confirm: true }])
})
