import assert from 'node:assert/strict'
import { test } from 'node:test'
import { asked, happens, press, preview, runAction } from './preview.ts'

const open = preview()

test('many PDFs are saved at once; the window tells how far it is, and can stop it for good', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['document-archive-cancel'] = () => true
    fake.answers['document-archive-export'] = () =>
      new Promise(done => {
        fake.push('archive-progress', { done: 0, total: 2 })
        addEventListener('saved', () => done(2), { once: true })
        addEventListener('stopped', () => done(false), { once: true })
      })
  })
  await press(page, 'Invoices & quotes')
  await page.getByRole('checkbox', { name: 'INV-00131' }).check()
  await page.getByRole('checkbox', { name: 'INV-00130' }).check()
  const progress = page.getByRole('dialog', { name: 'Invoice PDFs' })

  await press(page, 'Download selected PDFs')
  await page.evaluate(() => fake.push('archive-progress', { done: 1, total: 2 }))
  await progress.getByText('1 of 2').waitFor()
  await happens(page, 'saved')
  await page.getByText('PDF archive saved: 2').waitFor()
  assert.equal(await progress.count(), 0)
  assert.deepEqual(await asked(page, 'document-archive-cancel'), [])

  await press(page, 'Download selected PDFs')
  await progress.getByRole('button', { name: 'Cancel' }).click()
  // On its way already when it was stopped.
  await page.evaluate(() => fake.push('archive-progress', { done: 1, total: 2 }))
  await happens(page, 'stopped')
  assert.equal(await progress.count(), 0)
  assert.equal((await asked(page, 'document-archive-cancel')).length, 1)
  assert.deepEqual((await asked(page, 'document-archive-export')).at(-1), { ids: ['INV-00131', 'INV-00130'] })
})

test('the history shows what was asked for last, and nothing of it to the next user', async () => {
  const page = await open()
  await page.evaluate(() => {
    const entry = (action: string) => ({ at: '2026-10-15T09:00:00.000Z', action, actor: { name: 'Ann', role: 'Owner' }, entityId: '' })
    fake.answers['history-page'] = async ({ query = '' }) => {
      if (query) await new Promise(done => addEventListener(query, done, { once: true }))
      const rows = [entry(`Found ${query || 'everything'}`)]
      return {
        total: 120,
        offset: 0,
        limit: 50,
        verified: true,
        users: [{ id: 'ann', name: 'Ann' }],
        rows,
        includeRetained: false,
      } as never
    }
  })
  await press(page, 'Activity history')
  await page.getByText('Found everything').waitFor()
  await page.getByText('1–1 / 120').waitFor()
  const search = page.getByLabel('Search history')
  for (const query of ['slow', 'quick']) {
    await search.fill(query)
    await search.press('Enter')
  }
  await happens(page, 'quick')
  await happens(page, 'slow')
  await page.getByText('Found quick').waitFor()
  assert.equal(await search.inputValue(), 'quick')
  await press(page, 'Reset')
  await page.getByText('Found everything').waitFor()
  assert.equal(await search.inputValue(), '')
  // By keyboard, the next page is read from its top.
  await page.getByRole('button', { name: 'Next' }).press('Enter')
  await page.waitForFunction(() => document.activeElement?.textContent === 'Details')

  await page.evaluate(() => {
    fake.answers['history-page'] = () => new Promise(() => {})
    fake.state.currentUser = { ...fake.state.currentUser, id: 'somebody-else' }
    fake.push('state-changed')
  })
  await search.waitFor({ state: 'detached' })
  await press(page, 'Activity history')
  await page.getByText('Loading history…').waitFor()
  assert.equal(await page.getByText('Found everything').count(), 0)
  assert.equal(await search.inputValue(), '')
})

test('the calendar follows a day that is typed by hand, and many notes come page by page', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    const note = { kind: 'note', due: '', priority: 'normal', linkType: 'general', linkId: '', completed: false, pinned: false }
    fake.state.data.notebook = Array.from({ length: 120 }, (_, i) => ({ ...note, id: `n${i}`, text: `Note ${i}` })) as never
    fake.push('state-changed')
  })
  await press(page, 'Notebook')
  const day = page.getByLabel('Calendar date')
  await day.focus()
  await page.keyboard.type('29022028', { delay: 20 })
  await page.getByText('1 Feb 2028 — 29 Feb 2028').waitFor()
  assert.equal(await day.inputValue(), '2028-02-29')
  await press(page, 'Next')
  await page.getByText('51–100 / 120').waitFor()
  assert.equal(await page.getByRole('button', { name: 'Done / reopen' }).count(), 50)
})

test('an archived business offers nothing that it would refuse', async () => {
  const page = await open()
  const ids = await page.evaluate(() => {
    fake.answers['document-preview'] = () => '<p>Preview</p>'
    fake.state.businessLifecycle.archived = true
    fake.push('state-changed')
    return fake.state.data.documents.map(({ id }) => id)
  })
  await page.getByRole('heading', { name: 'Archived business' }).waitFor()
  const offered = new Set<string>()
  for (const id of ids) {
    await runAction(page, 'open-document', { id })
    await page.getByRole('dialog').getByRole('button', { name: 'Print' }).waitFor()
    for (const text of await page.locator('.modalbody button').allTextContents()) offered.add(text)
  }
  assert.deepEqual([...offered].toSorted(), ['Delete', 'Print', 'Save PDF', 'View source'])
})

test('who owes money is told client by client, also when there are many', async () => {
  const page = await open()
  await page.evaluate(() => {
    const { data } = fake.state
    const invoice = data.documents.find(({ id }) => id === 'INV-00131')!
    const owed = (i: number) => ({
      ...invoice,
      id: `i${i}`,
      clientId: `c${i}`,
      client: { ...invoice.client, name: `Client ${i}` },
      payments: [],
    })
    data.documents = Array.from({ length: 51 }, (_, i) => owed(i + 1))
    data.documents.push({ ...owed(51), id: 'second' }, { ...owed(52), deletedAt: invoice.created }, { ...owed(53), archived: true })
    fake.push('state-changed')
  })
  await press(page, 'Unpaid')
  await page.getByText('Page 1 / 2 · 1–50 / 51').waitFor()
  await press(page, 'Next')
  assert.match((await page.locator(':focus').textContent()) ?? '', /^Client 51 · 2/)
})

test('a correction that is refused for what the invoice lacks is still there afterwards', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      const required = [{ code: 'companyAddress', target: 'company', field: 'address', rule: 'sellerAddress' }]
      const invoiceReadiness = { documentId: 'INV-00131', issued: true, required, optional: [] }
      throw Object.assign(new Error('Incomplete'), { code: 'INVOICE_DETAILS_REQUIRED', invoiceReadiness })
    }
  })
  await runAction(page, 'x-correct-document', { id: 'INV-00131' })
  const reason = page.getByLabel('Reason for correction')
  await reason.fill('Spelling')
  await press(page, 'Save corrected version')
  const review = page.getByRole('dialog', { name: 'Ready to issue?' })
  await review.getByText('Seller address', { exact: true }).waitFor()
  await review.getByRole('button', { name: 'Cancel' }).click()
  assert.equal(await reason.inputValue(), 'Spelling')
})

test('nobody writes a correction in vain: what stands in its way is said before, with the way on', async () => {
  const page = await open()
  await page.evaluate(() => {
    const invoice = fake.state.data.documents.find(({ id }) => id === 'INV-00131')!
    const { date } = invoice
    invoice.emailSchedule = { when: '2026-11-01T09:00:00.000Z', status: 'pending' }
    fake.state.data.periodLocks = [{ id: 'q', from: date, to: date, reason: 'VAT return' }] as typeof fake.state.data.periodLocks
    fake.push('state-changed')
  })
  await runAction(page, 'x-correct-document', { id: 'INV-00131' })
  assert.ok(await page.getByRole('button', { name: 'Save corrected version' }).isDisabled())
  await page.getByLabel('Reason for correction').fill('Spelling')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      const { data } = structuredClone(fake.state)
      delete data.documents.find(({ id }) => id === 'INV-00131')?.emailSchedule
      fake.state = { ...fake.state, data }
      return fake.state
    }
  })
  await press(page, 'Cancel schedule')
  await page.getByRole('button', { name: 'Save corrected version' }).and(page.locator(':enabled')).waitFor()
  assert.equal(await page.getByLabel('Reason for correction').inputValue(), 'Spelling')
  await runAction(page, 'x-financial-edit', { id: 'INV-00131' })
  assert.ok(await page.getByRole('button', { name: 'Continue' }).isDisabled())
  const reason = page.getByLabel('Reason')
  await reason.fill('Shorter than agreed')
  await press(page, 'Reopen period')
  await reason.fill('A credit note')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => ({ ...fake.state, data: { ...fake.state.data, periodLocks: [] } })
  })
  await reason.press('Enter')
  await page.getByRole('button', { name: 'Continue' }).and(page.locator(':enabled')).waitFor()
  assert.equal(await reason.inputValue(), 'Shorter than agreed')
})

test('what belongs to a closed period is refused with the way on, and nothing that was typed is lost', async () => {
  const page = await open('?mode=full&sole')
  await page.setViewportSize({ width: 640, height: 480 })
  await page.evaluate(() => {
    const reason = 'VAT return'
    fake.state.data.periodLocks = [{ id: 'q', from: '2026-07-01', to: '2026-09-30', reason }] as never
    fake.answers['record-change'] = () => {
      throw new Error('It is closed.')
    }
    fake.push('state-changed')
  })
  for (const [action, data] of [
    ['payment', { id: 'INV-00131' }],
    ['x-sole-entry', { id: 'income' }],
    ['x-timesheet', {}],
    ['x-worker-payment', {}],
  ] as const) {
    await runAction(page, action, data)
    const dialog = page.getByRole('dialog')
    await dialog.locator('[name="date"]').fill('2026-09-30')
    for (const field of await dialog.locator(':is(input, textarea)[required]:not([type="checkbox"], [type="date"])').all())
      await field.fill('7')
    for (const box of await dialog.locator('[type="checkbox"][required]').all()) await box.check()
    await dialog.locator('[type="submit"]').click()
    const told = dialog.getByText(/period is closed\. Reopen it/)
    await told.waitFor()
    const isSeen = await told.evaluate(notice => {
      const { left, top } = notice.getBoundingClientRect()
      return notice.contains(document.elementFromPoint(left + 5, top + 5))
    })
    assert.ok(isSeen, `${action}: a low window shows only the lower part of the form`)
    await press(page, 'Reopen period')
    await page.getByLabel('Reason').waitFor()
    await page.keyboard.press('Escape')
    assert.equal(await page.locator('[name="date"]').inputValue(), '2026-09-30', action)
    await page.keyboard.press('Escape')
    await press(page, 'Discard')
    await dialog.waitFor({ state: 'detached' })
  }
})
