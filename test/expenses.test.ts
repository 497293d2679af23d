import assert from 'node:assert/strict'
import { test } from 'node:test'
import { preview, runAction } from './preview.ts'
import { workingYear } from './working-year.ts'

const open = preview()

/** The form of the one expense that isn't paid yet: £264 on 9 October. */
async function hire() {
  const page = await open('?mode=full')
  await page.clock.setFixedTime('2026-10-15T12:00:00Z')
  const { data } = workingYear()
  await page.evaluate(data => {
    Object.assign(fake.state, { data })
    fake.push('state-changed')
  }, data)
  const hire = data.expenses.find(({ taxPaid }) => taxPaid === false)
  await runAction(page, 'wf-expense-edit', { id: hire?.id ?? '' })
  await page.getByRole('dialog').waitFor()
  return page
}

test('a corrected amount takes the place of the old one', async () => {
  const page = await hire()
  await page.keyboard.type('270')
  assert.equal(await page.getByLabel('Amount GBP').inputValue(), '270')
})

test('a section that is closed again says what was written and chosen in it, not what it held before', async () => {
  const page = await hire()
  const [payment, notes] = [page.locator('summary', { hasText: 'Payment method' }), page.locator('summary', { hasText: 'Notes' })]
  const before = await notes.innerText()
  await notes.click()
  await page.getByLabel('Notes').fill('Two days')
  await notes.click()
  assert.deepEqual([before, await notes.innerText()], ['Notes—', 'NotesTwo days'])
  await payment.click()
  await page.getByLabel('Date paid').fill('2026-10-12')
  await page.getByLabel('Payment method').selectOption('Cash')
  await payment.click()
  assert.equal(await payment.innerText(), 'Payment methodCash · 12\u00a0Oct\u00a02026')
})

test('an expense that is ticked as paid later was paid on that day, not on its own', async () => {
  const page = await hire()
  const [paid, day] = [page.getByLabel('This expense has been paid'), page.getByLabel('Date paid')]
  await paid.check()
  assert.equal(await day.inputValue(), '2026-10-15')
  await day.fill('2026-10-12')
  await paid.uncheck()
  assert.equal(await day.inputValue(), '')
})

test('in January last year’s date is asked about, but not for each of many old receipts', async () => {
  const page = await hire()
  await page.keyboard.press('Escape')
  await page.clock.setFixedTime('2027-01-05T12:00:00Z')
  await page.evaluate(() => {
    Object.assign(globalThis, { saved: [] })
    fake.answers['record-change'] = (_, input) => {
      ;(globalThis as unknown as { saved: unknown[] }).saved.push((input as { date: string }).date)
      return fake.state
    }
  })
  const question = page.getByRole('alertdialog')
  const enter = async (day: string, answer = '') => {
    await runAction(page, 'new-expense')
    const dialog = page.getByRole('dialog', { name: 'Add expense' })
    await dialog.getByLabel('Amount GBP').fill('12')
    await dialog.getByLabel('Date', { exact: true }).fill(day)
    await dialog.getByRole('button', { name: 'Save expense' }).click()
    if (answer) {
      await question.getByText('Check the year of this date: 4\u00a0Jan\u00a02026.').waitFor()
      await question.getByRole('button', { name: answer }).click()
    }
    if (answer === 'Cancel') {
      await question.waitFor({ state: 'detached' })
      await dialog.getByLabel('Date', { exact: true }).fill('2027-01-04')
      await dialog.getByRole('button', { name: 'Save expense' }).click()
    }
    await dialog.waitFor({ state: 'detached' })
  }
  await enter('2026-01-04', 'Cancel')
  await enter('2026-12-30')
  await enter('2026-01-04', 'Continue')
  await enter('2026-01-03')
  const saved = await page.evaluate(() => (globalThis as unknown as { saved: unknown[] }).saved)
  assert.deepEqual(saved, ['2027-01-04', '2026-12-30', '2026-01-04', '2026-01-03'])
})

test('whoever finds a receipt after its quarter was closed reads how to enter it all the same', async () => {
  const page = await hire()
  await page.keyboard.press('Escape')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw new Error('This expense or payment period is closed. Use reversal/correction in an open period.')
    }
  })
  await runAction(page, 'new-expense')
  const dialog = page.getByRole('dialog', { name: 'Add expense' })
  await dialog.getByLabel('Amount GBP').fill('12')
  await dialog.getByLabel('Date', { exact: true }).fill('2026-09-30')
  for (const _ of [1, 2]) {
    await dialog.getByRole('button', { name: 'Save expense' }).click()
    await dialog.getByRole('alert').getByText('enter it with today’s date, and its own date under “Notes”').waitFor()
  }
  assert.equal(await dialog.getByLabel('Amount GBP').inputValue(), '12')

  // A sole trader's cost of last year belongs into last year's return.
  await page.evaluate(() => {
    fake.state.data.tax.businessType = 'sole'
    fake.state.data.periodLocks = [{ id: 'y', from: '2025-04-06', to: '2026-04-05', reason: 'Return' }] as never
    fake.push('state-changed')
  })
  await dialog.getByLabel('Date', { exact: true }).fill('2026-04-05')
  await dialog.getByRole('button', { name: 'Save expense' }).click()
  await dialog.getByRole('alert').getByText('Reopen it with a reason first. The VAT then counts in that period.').waitFor()
  assert.equal(await dialog.getByText('enter it with today’s date').count(), 0)
})
