import assert from 'node:assert/strict'
import { test } from 'node:test'
import { preview, runAction } from './preview.ts'
import { workingYear } from './working-year.ts'

const open = preview()

test('an expense that is ticked as paid later was paid on that day, not on its own', async () => {
  const page = await open('?mode=full')
  await page.clock.setFixedTime('2026-10-15T12:00:00Z')
  const { data } = workingYear()
  await page.evaluate(data => {
    Object.assign(fake.state, { data })
    fake.push('state-changed')
  }, data)
  const hire = data.expenses.find(({ taxPaid }) => taxPaid === false)
  await runAction(page, 'wf-expense-edit', { id: hire?.id ?? '' })
  const [paid, day] = [page.getByLabel('This expense has been paid'), page.getByLabel('Date paid')]
  await paid.check()
  assert.deepEqual([hire?.date, await day.inputValue()], ['2026-10-09', '2026-10-15'])
  await day.fill('2026-10-12')
  await paid.uncheck()
  assert.equal(await day.inputValue(), '')
})
