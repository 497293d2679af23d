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

test('an expense that is ticked as paid later was paid on that day, not on its own', async () => {
  const page = await hire()
  const [paid, day] = [page.getByLabel('This expense has been paid'), page.getByLabel('Date paid')]
  await paid.check()
  assert.equal(await day.inputValue(), '2026-10-15')
  await day.fill('2026-10-12')
  await paid.uncheck()
  assert.equal(await day.inputValue(), '')
})
