import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { preview, press, runAction } from './preview.ts'

const open = preview()

/** The last change that was sent. */
const sent = (page: Page) =>
  page.evaluate(() => (fake.calls.findLast(([name]) => name === 'record-change')?.slice(1) ?? []) as [string, Record<string, unknown>])

/** Priya Nair has a draft and a job, Tom Ridley an invoice; neither has a card any more. */
async function withoutCards() {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    const { data } = fake.state
    data.clients = data.clients.filter(({ name }) => !/Priya|Tom/.test(name))
    const job = { id: 'hedge', name: 'Hedge', title: 'Hedge', clientId: 'priya-nair', siteId: '', address: '', status: 'planned' }
    data.jobs = [job as (typeof data.jobs)[0]]
    fake.answers['record-change'] = () => fake.state
    fake.answers['document-preview'] = () => ''
    fake.push('state-changed')
  })
  return page
}

test('the documents of a deleted client stay theirs, whichever way they are opened again', async () => {
  const page = await withoutCards()
  const ways = [
    ['edit-document', 'draft-2026-10-11', 'priya-nair'],
    ['duplicate', 'INV-00127', 'tom-ridley'],
    ['x-financial-edit', 'INV-00127', 'tom-ridley'],
  ] as const
  for (const [action, id, client] of ways) {
    await runAction(page, action, { id })
    if (action === 'x-financial-edit') {
      await page.getByLabel('Reason').fill('Typing error')
      await page.getByLabel('I understand and confirm').check()
      await press(page, 'Continue')
    }
    const chosen = page.getByLabel('Who is this for?')
    assert.equal(await chosen.inputValue(), client, action)
    assert.match(await chosen.locator('option:checked').innerText(), /client deleted/i)
    await press(page, 'Save & preview')
    await page.waitForFunction(() => !document.querySelector('[data-form="document"]'))
    assert.equal((await sent(page))[1]['clientId'], client, action)
  }
})

test('a job whose client was deleted asks for another one before it is billed', async () => {
  const page = await withoutCards()
  await runAction(page, 'wf-job-bill', { id: 'hedge' })
  const client = page.getByRole('dialog').getByLabel('Client', { exact: true })
  assert.equal(await client.evaluate(field => field === document.activeElement), true)
  assert.equal(await client.locator('option:checked').innerText(), 'Priya Nair · Client deleted')
  await client.selectOption('Ewa Kowalczyk-Thompson')
  await press(page, 'Save')
  assert.equal((await sent(page))[1]['clientId'], 'ewa-kowalczyk-thompson')
})

test('what a draft lacks of a deleted client is completed in their own details, not in those of a new one', async () => {
  const page = await withoutCards()
  await page.evaluate(() => {
    fake.answers['document-readiness'] = ({ id }) =>
      ({
        documentId: id,
        documentKind: 'invoice',
        required: [{ code: 'clientAddress', target: 'client', field: 'address', rule: 'buyerAddress' }],
        optional: [],
        canContinue: false,
      }) as never
  })
  await runAction(page, 'inv115-details', { id: 'draft-2026-10-11' })
  await page.getByLabel('Billing address').fill('3 Low Road, York')
  await press(page, 'Save client')
  const [action, card] = await sent(page)
  assert.partialDeepStrictEqual([action, card], ['client', { id: 'priya-nair', name: 'Priya Nair', address: '3 Low Road, York' }])
  assert.equal('additionalAddress' in card, false, 'what no document knows stays as it is stored')
})
