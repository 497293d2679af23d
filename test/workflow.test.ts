import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { SearchResult } from '../app/shared/summaries.ts'
import { answerReview, press, preview, runAction } from './preview.ts'

const open = preview()

test('who types fast and presses Enter opens what was typed, not what was found before', async () => {
  const page = await open('?mode=full')
  const { keyboard } = page
  await page.evaluate(() => {
    fake.answers['workflow-search'] = async (typed): Promise<SearchResult[]> => {
      const client = fake.state.data.clients.find(({ name }) => name.toLowerCase().startsWith(typed))
      return client ? [{ type: 'client', id: client.id, title: client.name, subtitle: '' }] : []
    }
  })
  const [first = '', second = ''] = await page.evaluate(() => fake.state.data.clients.map(({ name }) => name.toLowerCase()))
  await keyboard.press('Control+k')
  await keyboard.type(first)
  const found = page.getByRole('dialog').getByRole('option')
  await found.waitFor()
  await page.evaluate(() => fake.push('state-changed'))
  await page.waitForFunction(() => fake.calls.filter(([name]) => name === 'workflow-search').length > 1)
  await found.waitFor()
  await page.getByRole('combobox', { name: 'Search' }).fill(second)
  await keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Client card' }).waitFor()
  assert.equal((await page.getByRole('dialog').getByRole('heading', { level: 2 }).nth(1).innerText()).toLowerCase(), second)

  await keyboard.press('Control+k')
  await keyboard.type('backup')
  await page.getByRole('option', { name: 'Search instructions' }).waitFor()
  for (const key of ['ArrowDown', 'Enter']) await keyboard.press(key)
  assert.equal(await page.locator('#help-topic-search').inputValue(), 'backup', 'who looks for no record is led on to help')
})

test('a job for another client doesn’t keep the address of the last one’s site', async () => {
  const page = await open('?mode=full')
  const [first = '', second = ''] = await page.evaluate(() => {
    const { clients } = fake.state.data
    Object.assign(clients[0] ?? {}, { sites: [{ id: 'yard', name: 'Yard', address: '1 Far Away', notes: '' }] })
    Object.assign(clients[1] ?? {}, { address: '5 High Street' })
    fake.push('state-changed')
    return clients.map(({ name }) => name)
  })
  await runAction(page, 'wf-job-new')
  const [client, address] = [page.getByLabel('Client', { exact: true }), page.getByLabel('Address')]
  await client.selectOption(first)
  await page.getByLabel('Site', { exact: true }).selectOption('Yard')
  assert.equal(await address.inputValue(), '1 Far Away')
  await client.selectOption(second)
  assert.equal(await address.inputValue(), '5 High Street')
})

test('a repeat that has come due since its dates were shown is not skipped unseen', async () => {
  const page = await open('?mode=full')
  const due = (...dates: string[]) =>
    page.evaluate(dates => {
      const [invoice] = fake.state.data.documents
      const schedule = { frequency: 'weekly', interval: 7, next: dates[0], dueDays: 14, active: true }
      const catchup = { dates, count: dates.length, truncated: false, blocked: '' }
      fake.state.data.recurring = [{ id: 'care', template: invoice, ...schedule, catchup }] as never
      fake.push('state-changed')
      return new Promise(done => setTimeout(done, 50))
    }, dates)
  await due('2026-10-01', '2026-10-08')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
  })
  await runAction(page, 'wf-catchup', { id: 'care' })
  await due('2026-10-01', '2026-10-08', '2026-10-15')
  await page.getByLabel('8 Oct 2026').uncheck()
  await page.getByRole('button', { name: 'Create selected drafts' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const changes = await page.evaluate(() => fake.calls.findLast(([name]) => name === 'record-change')?.[2])
  assert.deepEqual(changes, { id: 'care', dates: ['2026-10-01'], skip: ['2026-10-08'], confirm: true })
})

test('another filter, and another client, begin at the first page; a list below a dialog stays at its own', async () => {
  const page = await open('?mode=full')
  const ids = await page.evaluate(() => {
    const { clients, documents, jobs } = fake.state.data
    const [invoice, job] = [documents[0], jobs[0]]
    const many = <R>(row: R | undefined, more: object) => Array.from({ length: 120 }, (_, i) => ({ ...row, id: `${i}`, ...more })) as R[]
    fake.state.data.jobs = many(job, { title: 'Hedge', address: '', clientId: '', status: 'planned' })
    fake.state.data.documents = [...many(invoice, { clientId: clients[0]?.id }), ...many(invoice, { clientId: clients[1]?.id })]
    fake.push('state-changed')
    return clients.map(({ id }) => id)
  })
  /** Where a list stands once its page is turned, and then after something else was chosen. */
  const turned = async (list: string, choose: () => Promise<void>) => {
    const pager = page.locator(`[data-list="${list}"] .pager`)
    await pager.getByRole('button', { name: 'Next' }).click()
    const before = await pager.getByRole('status').innerText()
    await choose()
    return [before, await pager.getByRole('status').innerText()].map(text => /\d \/ \d/.exec(text)?.[0])
  }
  await page.getByRole('button', { name: 'Jobs', exact: true }).click()
  assert.deepEqual(await turned('job', () => page.getByRole('button', { name: /^Open \d/ }).click()), ['2 / 3', '1 / 3'])

  const client = (i: number) => runAction(page, 'wf-client-open', { id: ids[i] ?? '' })
  await client(0)
  const next = async () => {
    await page.keyboard.press('Escape')
    await client(1)
  }
  assert.deepEqual(await turned('client-document', next), ['2 / 3', '1 / 3'])

  // It stays where it is below a document, and what is done with that.
  const further = async () => {
    await page.getByRole('dialog').getByRole('row').nth(1).click()
    await runAction(page, 'x5-document', { id: '0' })
    for (let i = 0; i < 2; i++) await page.keyboard.press('Escape')
  }
  assert.deepEqual(await turned('client-document', further), ['2 / 3', '2 / 3'])
})

test('whoever may change a job but not see its client leaves it with that client', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
    const job = { id: 'hedge', name: 'Hedge', title: 'Hedge', clientId: 'hidden', siteId: 'yard', address: '', status: 'planned' }
    Object.assign(fake.state.data, { clients: [], jobs: [job] })
    fake.state.permissions = fake.state.permissions.filter(right => right !== 'clients.view')
    fake.push('state-changed')
  })
  await runAction(page, 'wf-job-edit', { id: 'hedge' })
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const sent = await page.evaluate(() => Object.keys(fake.calls.findLast(([name]) => name === 'record-change')?.[2] ?? {}))
  assert.deepEqual([sent.includes('address'), sent.includes('clientId'), sent.includes('siteId')], [true, false, false])
})

test('a deposit on the job is named wherever the whole sum of its quotation is charged', async () => {
  const page = await open('?mode=full')
  await answerReview(page)
  await page.evaluate(() => {
    fake.answers['document-preview'] = () => ''
    const { documents } = fake.state.data
    const [quote, deposit, draft] = ['Q-00017', 'INV-00127', 'draft-2026-10-11'].map(
      id => documents.find(document => document.id === id) ?? {},
    )
    Object.assign(quote ?? {}, { jobId: 'roof', lifecycle: 'accepted', acceptedVersion: { number: 1 }, discountCents: 5000 })
    Object.assign(deposit ?? {}, { jobId: 'roof' })
    Object.assign(draft ?? {}, { jobId: 'roof', sourceQuoteId: 'Q-00017' })
    fake.push('state-changed')
  })
  const known = page.getByRole('dialog').getByText('Already invoiced for this job: £180.00 (INV-00127).')
  for (const [action, id] of [
    ['open-document', 'Q-00017'],
    ['open-document', 'draft-2026-10-11'],
    ['edit-document', 'draft-2026-10-11'],
    ['issue', 'draft-2026-10-11'],
  ] as const) {
    await runAction(page, action, { id })
    await known.waitFor()
    // Only where it can be deducted, and together with the discount whose place it takes.
    const way = page.getByRole('dialog').getByText('To deduct all of it, choose “£” under “Discount / PO / reference” and enter £200.00.')
    assert.equal(await way.count(), action === 'edit-document' ? 1 : 0)
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }

  // A discount takes VAT off at the rates of all lines, so with two rates it isn't the VAT of the deposit. And the invoice of another
  // quotation for the job may have deducted it already.
  for (const [rate, otherQuote, ways] of [
    [20, '', 1],
    [5, '', 0],
    [20, 'Q-00016', 0],
  ] as const) {
    await page.evaluate(
      ([rate, sourceQuoteId]) => {
        const { documents } = fake.state.data
        const [line] = documents.find(({ id }) => id === 'Q-00017')?.lines ?? []
        if (line) line.vat = rate
        Object.assign(documents.find(({ id }) => id === 'INV-00131') ?? {}, { jobId: sourceQuoteId && 'roof', sourceQuoteId })
        fake.push('state-changed')
      },
      [rate, otherQuote] as const,
    )
    await runAction(page, 'edit-document', { id: 'draft-2026-10-11' })
    await known.waitFor()
    assert.equal(await page.getByText('To deduct all of it').count(), ways, `${rate}% ${otherQuote}`)
    const [above, below] = await page
      .locator('#quoteTerms .notice')
      .evaluateAll(all => all.map(one => one.getBoundingClientRect().toJSON()))
    assert.ok(above.bottom <= below.top + 1, 'one notice lies on the other')
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }

  // Nobody is told to deduct it twice.
  await page.evaluate(() => {
    const draft = fake.state.data.documents.find(({ id }) => id === 'draft-2026-10-11')
    Object.assign(draft ?? {}, { discountType: 'amount', discountValue: 200, total: 714_000 })
    fake.push('state-changed')
  })
  for (const action of ['edit-document', 'issue']) {
    await runAction(page, action, { id: 'draft-2026-10-11' })
    await known.waitFor()
    assert.equal(await page.getByText('Deduct what was part').count(), 0, action)
    const hint = page.getByText('Name INV-00127 under “Client note”')
    await hint.waitFor()
    if (action === 'issue') await page.getByText('The quote comes to £7,320.00, this invoice to £7,140.00.').waitFor()
    else {
      await page.locator('summary', { hasText: 'Client note' }).click()
      await page.getByLabel('Note for the client').fill('Your deposit (INV-00127) is deducted.')
      await hint.waitFor({ state: 'detached' })
      await page.getByLabel('Note for the client').fill('')
    }
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
})

test('the job for a deposit can be made from a quotation until its own invoice is issued', async () => {
  const page = await open('?mode=full')
  for (const [issued, ways] of [
    [false, 1],
    [true, 0],
  ] as const) {
    await page.evaluate(issued => {
      const [quote, invoice] = ['Q-00017', 'INV-00127'].map(id => fake.state.data.documents.find(document => document.id === id) ?? {})
      Object.assign(quote ?? {}, { lifecycle: 'converted' })
      Object.assign(invoice ?? {}, { sourceQuoteId: 'Q-00017', issued })
      fake.push('state-changed')
    }, issued)
    await runAction(page, 'open-document', { id: 'Q-00017' })
    await page.getByText('Other actions').waitFor()
    assert.equal(await page.getByText('Create job', { exact: true }).count(), ways)
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
})

test('whoever may not see what repeats is told so, and not led to set it up again', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    fake.state.permissions = fake.state.permissions.filter(right => right !== 'reports.view')
    fake.push('state-changed')
  })
  await press(page, 'Repeat invoices')
  const main = page.getByRole('main')
  await main.getByText('You may not see repeat invoices').waitFor()
  assert.equal(await main.getByText('No repeat invoices yet').count(), 0)
  assert.equal(await main.locator('[data-list="recurring"]').getByRole('button').count(), 0)
})

test('a client who owes nothing for certain, but has old invoices of which nobody knows, has that on the card', async () => {
  const page = await open('?mode=full')
  const id = await page.evaluate(() => {
    const [client] = fake.state.data.clients
    Object.assign(client ?? {}, { summary: { outstanding: 0, historicalInvoiceCount: 2, unknownHistoricalBalances: 2 } })
    fake.push('state-changed')
    return client?.id ?? ''
  })
  await runAction(page, 'wf-client-open', { id })
  await page.getByRole('dialog', { name: 'Client card' }).getByText('Old invoices with unknown payment status: 2').waitFor()
})
