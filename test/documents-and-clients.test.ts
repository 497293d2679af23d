import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { InvoiceReadinessReview } from '../app/shared/readiness.ts'
import type { Permission } from '../app/shared/rights.ts'
import { answerReview, asked, press, preview } from './preview.ts'

const open = preview()

const numbers = (page: Page) => page.locator('tbody tr > :nth-child(2) strong').allInnerTexts()
const focused = (page: Page) => page.evaluate(() => (document.activeElement as HTMLElement).innerText || document.activeElement?.ariaLabel)

/** The page with as many documents, all of the sample's kinds. */
async function openWith(count: number) {
  const page = await open()
  await page.evaluate(count => {
    const { data } = fake.state
    const { documents } = data
    const numbered = (i: number) => ({ ...documents[i % documents.length], id: `${i}`, number: `INV-${1000 + i}` }) as (typeof documents)[0]
    data.documents = Array.from({ length: count }, (_, i) => numbered(i))
    fake.push('state-changed')
  }, count)
  await press(page, 'Invoices & quotes')
  return page
}

test('the list follows each typed letter, and begins anew when the page is opened again', async () => {
  const page = await openWith(120)
  await page.getByText('Page 1 / 3 · 1–50 / 120').waitFor()
  await press(page, 'Next')
  await page.getByText('Page 2 / 3 · 51–100 / 120').waitFor()
  assert.equal(await focused(page), 'INV-1069')

  const search = page.getByLabel('Search documents')
  await search.pressSequentially('inv-1007')
  assert.deepEqual(await numbers(page), ['INV-1007'])
  assert.equal(await focused(page), 'Search documents')
  await search.fill('nobody')
  await press(page, 'Show all documents')
  assert.equal(await search.inputValue(), '')
  await search.fill('inv-1007')
  await press(page, 'Invoices & quotes')
  await page.getByText('Page 1 / 3 · 1–50 / 120').waitFor()
  assert.equal(await search.inputValue(), '')
})

test('filter and order are chosen with the keyboard, and the focus stays there', async () => {
  const page = await open()
  await press(page, 'Invoices & quotes')
  await page.getByLabel('Filter documents').focus()
  await page.getByLabel('Filter documents').selectOption('Unpaid invoices')
  assert.deepEqual(await numbers(page), ['INV-00131', 'INV-00130', 'INV-00127'])
  assert.equal(await focused(page), await page.getByLabel('Filter documents').innerText())
  await page.getByLabel('Sort by').selectOption('Due date')
  assert.deepEqual(await numbers(page), ['INV-00127', 'INV-00130', 'INV-00131'])
  await page.getByRole('button', { name: 'Earliest due first' }).press('Enter')
  assert.deepEqual(await numbers(page), ['INV-00131', 'INV-00130', 'INV-00127'])
  assert.match((await focused(page)) ?? '', /Latest due first/)
})

test('after a payment the keyboard goes on at the invoice it was for', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['document-preview'] = () => ''
    fake.answers['record-change'] = () => {
      fake.state.data.documents.at(-1)?.payments.push({ id: 'new', amount: 100, date: '2026-10-15', method: 'Cash', note: '' })
      return fake.state
    }
  })
  await press(page, 'Invoices & quotes')
  await page.locator('[data-id="INV-00131"]').press('Enter')
  await page.getByRole('button', { name: 'Record payment' }).press('Enter')
  await page.getByLabel('I have already received').press('Space')
  await page.getByRole('button', { name: 'Save payment' }).press('Enter')
  await page.getByText('15 Oct 2026 · Cash').waitFor()
  await page.keyboard.press('Escape')
  assert.equal(await page.evaluate(() => (document.activeElement as HTMLElement).dataset['id']), 'INV-00131')
})

test('a payment that is dated a year before its invoice is asked about in January', async () => {
  const page = await open()
  await page.clock.setFixedTime('2027-01-05T12:00:00Z')
  await page.evaluate(() => {
    fake.answers['document-preview'] = () => ''
  })
  await press(page, 'Invoices & quotes')
  await page.locator('[data-id="INV-00131"]').press('Enter')
  await page.getByRole('button', { name: 'Record payment' }).press('Enter')
  await page.getByLabel('Payment date').fill('2026-01-04')
  await page.getByLabel('I have already received').press('Space')
  await page.getByRole('button', { name: 'Save payment' }).press('Enter')
  const question = page.getByRole('alertdialog')
  await question.getByText('Check the year of this date').waitFor()
  await question.getByRole('button', { name: 'Cancel' }).click()
  await question.waitFor({ state: 'detached' })
  assert.equal(await page.getByLabel('Payment date').inputValue(), '2026-01-04')
})

test('a document offers what its state and the user’s rights allow', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['document-preview'] = () => '<p>Preview</p>'
  })
  const all = [
    'View source',
    'Reverse / refund',
    'Record payment',
    'Save PDF',
    'Print',
    'Email',
    'Edit invoice',
    'Cancel invoice',
    'Correct wording / contacts',
    'Schedule email',
    'Mark as sent manually',
    'Repeat invoice — edit hours',
  ]
  // Other subjects add more, and test that themselves.
  const known = ['Issue document', 'Edit draft', 'Delete', ...all]
  const without = (...names: string[]) => all.filter(name => !names.includes(name))
  const cases: [number: string, rights: Permission[] | null, offered: string[]][] = [
    ['Draft', null, ['Issue document', 'Edit draft', 'Save PDF', 'Print', 'Email', 'Delete', 'Repeat invoice — edit hours']],
    ['INV-00130', null, without('Edit invoice', 'Cancel invoice')],
    ['INV-00131', null, without('View source', 'Reverse / refund')],
    ['INV-00126', null, without('Record payment', 'Edit invoice', 'Cancel invoice')],
    ['INV-00125', null, ['Save PDF', 'Print', 'Repeat invoice — edit hours']],
    ['Q-00017', null, ['Save PDF', 'Print', 'Email', 'Schedule email', 'Mark as sent manually']],
    ['Draft', ['invoices.view', 'reports.view'], ['Save PDF', 'Print', 'Email']],
    [
      'INV-00130',
      ['invoices.view', 'payments.record'],
      ['View source', 'Reverse / refund', 'Record payment', 'Save PDF', 'Print', 'Email'],
    ],
  ]
  for (const [number, rights, offered] of cases) {
    await page.evaluate(rights => {
      if (rights) fake.state.permissions = rights
      fake.push('state-changed')
    }, rights)
    await press(page, 'Invoices & quotes')
    await page.locator('tr', { hasText: number }).first().getByRole('button', { name: 'Open' }).click()
    await page.frameLocator('#docPreview').getByText('Preview').waitFor()
    const buttons = await page.locator('.modalbody button').allTextContents()
    assert.deepEqual(
      buttons.filter(name => known.includes(name)),
      offered,
      `${number} with ${rights?.join() ?? 'every right'}`,
    )
    if (number !== 'INV-00130') await press(page, 'Close')
    else {
      await press(page, 'View source')
      await page.getByRole('alertdialog', { name: '£315.60 · 1 Oct 2026' }).getByRole('button', { name: 'Close' }).click()
      await page.getByRole('alertdialog').waitFor({ state: 'detached' })
      await press(page, 'Close')
    }
  }
})

test('where no e-mail address is known, the way to enter it stands in the refusal', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['document-preview'] = () => '<p>Preview</p>'
    for (const { client } of fake.state.data.documents) client.email = ''
    for (const client of fake.state.data.clients) client.email = ''
    fake.push('state-changed')
  })
  for (const [number, way, dialog] of [
    ['INV-00130', 'Correct wording / contacts', 'Correct invoice'],
    ['Draft', 'Edit client', 'Client details'],
  ] as const) {
    await press(page, 'Invoices & quotes')
    await page.locator('tr', { hasText: number }).first().getByRole('button', { name: 'Open' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Email', exact: true }).click()
    const address = page.getByRole('dialog', { name: dialog }).getByLabel('Email')
    await page.getByRole('dialog', { name: 'Email this document' }).getByRole('button', { name: way }).click()
    assert.equal(await address.inputValue(), '')
    while (await page.getByRole('dialog').count()) await page.keyboard.press('Escape')
  }
})

test('a document that is being read stays at its place while something else is saved', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['document-preview'] = () => '<p>Preview</p>'
  })
  await press(page, 'Invoices & quotes')
  await page.locator('[data-id="INV-00131"]').click()
  await page.frameLocator('#docPreview').getByText('Preview').waitFor()
  const shown = await page.evaluateHandle(() => {
    const shown = { frame: document.querySelector('#docPreview'), loaded: 0 }
    shown.frame?.addEventListener('load', () => shown.loaded++)
    fake.state.data.documents.at(-1)?.payments.push({ id: 'new', amount: 100, date: '2026-10-15', method: 'Cash', note: '' })
    fake.push('state-changed')
    return shown
  })
  await page.getByText('15 Oct 2026 · Cash').waitFor()
  assert.deepEqual(await shown.evaluate(({ frame, loaded }) => [frame?.isConnected, loaded]), [true, 0])
})

test('before it is issued, a document is reviewed: what is required blocks, what is optional can be put away', async () => {
  const page = await open()
  const gap = (code: string, source?: string) => ({
    code,
    target: 'company',
    field: 'name',
    rule: 'sellerAddress',
    ...(source && { source }),
  })
  const vat = gap('companyAddress', 'https://www.gov.uk/guidance/record-keeping-for-vat-notice-70021')
  const cases: [review: Partial<InvoiceReadinessReview>, buttons: string[], ticks: number][] = [
    [{}, ['Issue now', 'Cancel'], 0],
    [{ optional: [gap('logo')] as never }, ['Continue Anyway', 'Complete Missing Details', 'Cancel'], 1],
    [{ optional: [gap('logo')] as never, warningsSuppressed: true }, ['Issue now', 'Cancel'], 0],
    [
      { required: [vat] as never, optional: [gap('logo')] as never },
      ['GOV.UK / HMRC', 'Complete Missing Details', 'Keep Draft', 'Cancel'],
      0,
    ],
    [{ required: [vat] as never, issued: true }, ['GOV.UK / HMRC', 'Keep Draft', 'Cancel'], 0],
  ]
  await page.evaluate(() => {
    fake.answers['document-preview'] = () => ''
    fake.answers['invoice-guidance-open'] = () => true
  })
  await press(page, 'Invoices & quotes')
  for (const [review, buttons, ticks] of cases) {
    await answerReview(page, review)
    await page.locator('tr', { hasText: 'Draft' }).getByRole('button', { name: 'Open' }).click()
    await press(page, 'Issue document')
    const dialog = page.getByRole('dialog', { name: 'Ready to issue?' })
    await dialog.waitFor()
    assert.deepEqual(await dialog.locator('.modalbody button').allInnerTexts(), buttons)
    assert.equal(await dialog.getByRole('checkbox').count(), ticks)
    if (buttons.includes('GOV.UK / HMRC')) await press(page, 'GOV.UK / HMRC')
    await press(page, 'Close')
  }
  assert.deepEqual(await asked(page, 'invoice-guidance-open'), ['vat', 'vat'])
})

test('clients are found by the beginning of their name, and nobody is entered twice by mistake', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
    Object.assign(fake.state.data.clients[1] ?? {}, { active: false, phone: '07700 900123' })
    fake.push('state-changed')
  })
  await press(page, 'Clients')
  const search = page.getByLabel('Search', { exact: true })
  const suggested = () => page.locator('[data-suggestions] button').allInnerTexts()
  await search.pressSequentially('Tom')
  assert.deepEqual(await suggested(), ['Tom Ridley'])
  await search.fill('York')
  assert.deepEqual([await page.locator('main li').count(), await suggested()], [4, []])
  await page.getByLabel('Show').focus()
  await page.getByLabel('Show').selectOption('Inactive')
  assert.equal(await search.inputValue(), '')
  assert.deepEqual(await page.locator('main li button:disabled').allInnerTexts(), ['Invoice'])

  await press(page, 'Add client')
  await page.getByLabel('Client name').fill('P. Nair')
  await page.getByLabel('Phone').fill('+44 7700 900123')
  await press(page, 'Save client')
  const question = page.getByRole('alertdialog')
  await question.getByText('A similar client already exists. Create a separate client?\nPriya Nair').waitFor()
  await question.getByRole('button', { name: 'Cancel' }).click()
  assert.equal(await page.getByLabel('Client name').inputValue(), 'P. Nair')
  assert.deepEqual(await asked(page, 'record-change'), [])
})

test('a click anywhere in a row opens it, but not where somebody marks its text', async () => {
  const page = await open()
  await press(page, 'Invoices & quotes')
  const client = page.locator('tbody tr').first().locator('td, th').nth(1)
  // Many click twice. Whatever then lies below the pointer wasn't meant.
  await client.dblclick()
  await page.getByRole('dialog').waitFor()
  assert.deepEqual(await asked(page, 'document-readiness'), [])
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const [from, to] = [await client.boundingBox(), await page.locator('tbody tr').first().locator('td, th').nth(2).boundingBox()]
  assert.ok(from && to)
  await page.mouse.move(from.x + 14, from.y + from.height / 2)
  await page.mouse.down()
  await page.mouse.move(to.x, to.y + to.height / 2)
  await page.mouse.up()
  assert.equal(await page.getByRole('dialog').count(), 0)
})

test('whoever deletes a client from their own card is led to the list, not back to the card', async () => {
  const page = await open()
  await press(page, 'Clients')
  await press(page, 'Open card')
  await press(page, 'Edit client')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('dialog', { name: 'Review selected clients' }).getByRole('button', { name: 'Delete', exact: true }).click()
  await page.getByLabel('Current password').fill('battery')
  await page.keyboard.press('Enter')
  await page.getByText('Clients deleted: 1').waitFor()
  assert.equal(await page.getByRole('dialog').count(), 0)
})
