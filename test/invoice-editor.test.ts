import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { docInput, type DocumentInput } from '../app/records/documents/drafts.ts'
import { M } from '../app/shared/builders.ts'
import type { BusinessRecords, Client } from '../app/shared/records.ts'
import { sampleRecords } from '../app/ui/sample.fake.ts'
import { answerReview, asked, press, preview, runAction } from './preview.ts'

const open = preview()

/** Opens the page with some changed clients, by their place in the sample. */
async function openWith(clients: Partial<Client>[], sample = '') {
  const page = await open(sample)
  await page.evaluate(async clients => {
    clients.forEach((client, i) => Object.assign(fake.state.data.clients[i] ?? {}, client))
    fake.answers['record-change'] = () => fake.state
    fake.answers['document-preview'] = () => ''
    fake.push('state-changed')
    await new Promise(done => setTimeout(done, 50))
  }, clients)
  return page
}

const newInvoice = async (clients: Partial<Client>[] = []) => {
  const page = await openWith(clients)
  await runAction(page, 'new-document')
  return page
}

/** What was last sent to be saved. */
const sent = (page: Page) =>
  page.evaluate(() => fake.calls.findLast(([name, action]) => name === 'record-change' && action === 'document')?.[2] as DocumentInput)

const focused = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.id)
const totals = (page: Page) => page.locator('#editorTotals b').allInnerTexts()
const dialog = (page: Page) => page.getByRole('dialog')
const question = (page: Page) => page.getByRole('alertdialog')

test('three lines by keyboard alone, and the total on the screen is the one that is saved', async () => {
  const page = await newInvoice()
  const { keyboard } = page
  await keyboard.type('priya')
  await keyboard.press('Enter')
  for (const [description, quantity, price] of [
    ['Hedge cutting', '6,5', '33.33'],
    ['Lawn renovation', '1', '£1,420.50'],
    ['Bark mulch', '12.125', '8,95'],
  ] as const) {
    await keyboard.type(description)
    await keyboard.press('Tab')
    await keyboard.type(quantity)
    await keyboard.press('Tab')
    await keyboard.press('Tab')
    await keyboard.type(price)
    await keyboard.press('Enter')
  }
  assert.equal(await focused(page), 'Description 4')
  await keyboard.press('Enter')
  const shown = await totals(page)
  await keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Review your document' }).waitFor()

  const saved = docInput(sampleRecords() as unknown as BusinessRecords, await sent(page))
  assert.deepEqual(
    saved.lines.map(({ quantity, price }) => [quantity, price]),
    [
      [6.5, 33.33],
      [1, 1420.5],
      [12.125, 8.95],
    ],
  )
  assert.deepEqual(shown, [M(saved.net), M(saved.vat), M(saved.total)])
})

test('a double click takes away one line, not the next one too', async () => {
  const page = await newInvoice()
  // So long an invoice doesn't move when it gets shorter: the next line comes under the pointer.
  await page.setViewportSize({ width: 1320, height: 600 })
  for (let i = 0; i < 2; i++) await runAction(page, 'add-line')
  await page.getByRole('button', { name: 'Remove item' }).first().dblclick()
  assert.equal(await page.getByRole('button', { name: 'Remove item' }).count(), 2)
})

test('wrong input is named at its field, stays there, and nothing is sent', async () => {
  const page = await newInvoice()
  const client = page.getByLabel('Who is this for?')
  const [, ...names] = await client.locator('option').allInnerTexts()
  assert.deepEqual([names[0], names.at(-1)], ['Ewa Kowalczyk-Thompson', 'Tom Ridley'], 'by name')
  await client.selectOption('Priya Nair')
  await page.getByLabel('Description 1').fill('Work')
  const wrong = [
    ['Discount value', '101', 'Discount cannot exceed 100%.'],
    ['Search clients', 'Nobody Ltd', 'Choose a client'],
    ['Payment due', '2020-01-01', 'Due date cannot precede the document date.'],
    ['Quantity 1', 'twelve', 'Enter a number such as 1234.50.'],
    ['Quantity 1', '0', 'Enter 0.001 or more.'],
    ['Price 1', '1,234', 'Enter a number such as 1234.50.'],
    ['Price 1', '-5', 'Enter 0 or more.'],
    ['Price 1', '10.1234', 'Enter a number with fewer digits after the decimal point.'],
  ] as const
  await page.getByText('Discount / PO / reference').click()
  for (const [label, typed, sentence] of wrong) {
    const field = page.getByLabel(label, { exact: true })
    const right = await field.inputValue()
    await field.fill(typed)
    await field.press('Tab')
    const place = page.locator('.field', { has: field })
    assert.equal(await place.getByRole('alert').innerText(), sentence, label)
    // A new drawing of the form keeps both.
    await runAction(page, 'add-line')
    assert.deepEqual([await field.inputValue(), await place.getByRole('alert').innerText()], [typed, sentence])
    await page.getByRole('button', { name: 'Remove item' }).last().click()
    await page.getByRole('button', { name: 'Save & preview' }).click()
    assert.equal(await field.evaluate(element => element === document.activeElement), true, label)
    await field.fill(right)
    assert.equal(await place.getByRole('alert').count(), 0)
  }
  for (const nothing of ['', ' ']) {
    await page.getByLabel('Description 1').fill(nothing)
    await page.getByRole('button', { name: 'Save & preview' }).click()
    await page.getByText('Fill in this field.').waitFor()
  }
  assert.equal(await sent(page), undefined)
})

test('of two clients with one name neither is billed by mistake', async () => {
  const page = await newInvoice([
    { name: 'Acme Ltd', address: '1 High St' },
    { name: 'acme ltd', address: '2 Low Rd' },
  ])
  const chosen = () => page.getByLabel('Who is this for?').inputValue()
  const search = page.getByLabel('Search clients')
  await search.fill('ACME LTD')
  await search.press('Enter')
  assert.deepEqual([await chosen(), await focused(page)], ['', 'clientLookup'])
  await search.fill('acme ltd · 2 Low Rd')
  await search.press('Enter')
  assert.deepEqual([await chosen(), await focused(page)], ['priya-nair', 'Description 1'])
})

test('an untouched line follows the client; a price that somebody typed stays', async () => {
  const page = await newInvoice([{ hourlyRate: 4550 }, { hourlyRate: 0 }, { hourlyRate: 3000 }])
  const ids = await page.evaluate(() => fake.state.data.clients.map(({ id }) => id))
  const choose = (nth: number) => page.getByLabel('Who is this for?').selectOption(ids[nth] ?? '')
  const line = async () => [await page.getByLabel('Unit 1').inputValue(), await page.getByLabel('Price 1').inputValue()]
  const lines = []
  for (const nth of [0, 1, 2]) {
    await choose(nth)
    lines.push(await line())
  }
  assert.deepEqual(lines, [
    ['hours', '45.50'],
    ['service', '0.00'],
    ['hours', '30.00'],
  ])
  await page.getByLabel('Description 1').fill('Work')
  await choose(0)
  assert.deepEqual(await line(), ['hours', '45.50'])
  await page.getByLabel('Price 1').fill('50')
  await choose(2)
  assert.deepEqual(await line(), ['hours', '50'])
  await page.getByText('Client changed. Check your custom hourly prices.').waitFor()
  await page.getByLabel('Unit 1').selectOption('items')

  // The next invoice for this client begins with what was chosen for the last.
  await page.getByRole('button', { name: 'Cancel' }).click()
  await question(page).getByRole('button', { name: 'Discard' }).click()
  await runAction(page, 'client-invoice', { id: 'northgate-dental-practice' })
  assert.deepEqual([await line(), await focused(page)], [['items', '0.00'], 'Description 1'])
})

test('a date typed by hand is the day that was meant, or named as wrong', async () => {
  const page = await newInvoice()
  const work = page.getByLabel('Work date 1')
  const { keyboard } = page
  const results = []
  for (const typed of ['1/12/2026', '5.6.26', '151026', '2026-10-09', '31/2/2026', '1/13/2026', '15101826']) {
    await work.fill('')
    await work.focus()
    await keyboard.type(typed)
    await page.getByLabel('Description 1').click()
    await page.evaluate(() => new Promise(done => setTimeout(done)))
    results.push([typed, await work.inputValue(), ...(await page.getByRole('alert').allInnerTexts())])
  }
  assert.deepEqual(results, [
    ['1/12/2026', '2026-12-01'],
    ['5.6.26', '2026-06-05'],
    ['151026', '2026-10-15'],
    ['2026-10-09', '2026-10-09'],
    ['31/2/2026', '', 'Check this date.'],
    ['1/13/2026', '', 'Check this date.'],
    ['15101826', '1826-10-15', 'Choose 1\u00a0Jan\u00a01900 or a later day.'],
  ])

  // No message comes and goes while the year is still being typed.
  await page.getByLabel('Payment due').focus()
  await keyboard.type('0101202')
  assert.equal(
    await page
      .locator('.field', { has: page.getByLabel('Payment due') })
      .getByRole('alert')
      .count(),
    0,
  )
})

test('a date that is half typed stays in its field while lines come and go', async () => {
  const page = await newInvoice()
  await page.getByLabel('Description 1').fill('Hedge cutting')
  await page.locator('summary', { hasText: 'Date of service / supply' }).click()
  const supply = page.locator('[name="supply"]')
  const isHalfTyped = () => supply.evaluate((field: HTMLInputElement) => field.validity.badInput)
  await supply.press('Delete')
  await page.getByRole('button', { name: 'Add work / item' }).click()
  assert.ok(await isHalfTyped())
  await page.getByRole('button', { name: 'Remove item' }).last().click()
  assert.ok(await isHalfTyped())

  await page.getByText('Form layout').click()
  await supply.focus()
  await page.getByRole('button', { name: 'Show / hide sections' }).click()
  await page.keyboard.press('Escape')
  assert.equal(await focused(page), 'supply')
  await page.keyboard.press('Escape')
  await question(page).waitFor()
})

test('the days of supply and payment follow the document until somebody sets them; the first also once it is emptied', async () => {
  const page = await newInvoice()
  await page.getByText('Date of service / supply').first().click()
  const date = page.getByLabel('Document date')
  const supply = page.locator('#supply')
  const due = page.getByLabel('Payment due')
  const steps = []
  for (const [field, value] of [
    [date, '2026-10-01'],
    [supply, '2026-09-20'],
    // The last day that there is
    [date, '9999-12-31'],
    [date, '2026-10-02'],
    [due, '2026-10-31'],
    [supply, ''],
    [date, '2026-10-03'],
  ] as const) {
    await field.fill(value)
    steps.push([await supply.inputValue(), await due.inputValue()])
  }
  assert.deepEqual(steps, [
    ['2026-10-01', '2026-10-15'],
    ['2026-09-20', '2026-10-15'],
    ['2026-09-20', '9999-12-31'],
    ['2026-09-20', '2026-10-16'],
    ['2026-09-20', '2026-10-31'],
    ['', '2026-10-31'],
    ['2026-10-03', '2026-10-31'],
  ])
})

test('in a draft that was made before the work, the days of supply and payment follow the document’s date, unless somebody had set them', async () => {
  const page = await openWith([])
  await page.evaluate(() => {
    const [draft] = fake.state.data.documents.filter(({ issued }) => !issued)
    Object.assign(fake.state.data, { jobs: [{ id: 'hedge', clientId: draft?.clientId }] })
    fake.answers['record-change'] = (action, input) => {
      const { id = '' } = input as { id?: string }
      const made = action === 'job-invoice' ? { jobInvoiceKey: `job|${id}|1` } : { sourceQuoteId: id }
      const days = { date: '2026-10-15', supply: '2026-10-15', due: '2026-10-29' }
      const document = { ...draft, id: action, kind: 'invoice', ...days, ...made } as typeof draft & object
      fake.state.data.documents.push(document)
      return fake.state
    }
    fake.push('state-changed')
  })
  const [date, supply, due] = [page.getByLabel('Document date'), page.locator('#supply'), page.getByLabel('Payment due')]
  const moved = async (action: string, id: string) => {
    await runAction(page, action, { id })
    await date.fill('2026-09-30')
    const days = [await supply.inputValue(), await due.inputValue()]
    await page.keyboard.press('Escape')
    await question(page).getByRole('button', { name: 'Discard' }).click()
    await dialog(page).waitFor({ state: 'detached' })
    return days
  }
  assert.deepEqual(await moved('wf-job-bill', 'hedge'), ['2026-09-30', '2026-10-14'])
  assert.deepEqual(await moved('wf-quote-convert', 'Q-00017'), ['2026-09-30', '2026-10-14'])
  assert.deepEqual(await moved('edit-document', 'job-invoice'), ['2026-09-30', '2026-10-14'])
  await page.evaluate(() => {
    Object.assign(fake.state.data.documents.at(-1) ?? {}, { supply: '2026-10-14', due: '2026-10-31' })
    fake.push('state-changed')
  })
  assert.deepEqual(await moved('edit-document', 'quote-convert'), ['2026-10-14', '2026-10-31'])
})

test('pasted lines become one, and what doesn’t fit is told', async () => {
  const page = await newInvoice()
  const [description, note] = [page.getByLabel('Description 1'), page.getByLabel('Note for the client')]
  await page.getByText('Client note').click()
  const paste = async (text: string) => {
    await note.fill(text)
    await note.press('Control+a')
    await note.press('Control+x')
    await description.press('Control+a')
    await description.press('Control+v')
    return description.inputValue()
  }
  assert.equal(await paste('Hedge 🌿\nand lawn'), 'Hedge 🌿 and lawn')
  assert.equal(await page.getByRole('alert').count(), 0)
  assert.equal((await paste('Lawn '.repeat(300))).length, 1000)
  await page.getByText('so the end was cut off. You can enter up to 1000 characters.').waitFor()
})

test('typing a description draws nothing anew, which would leave Ctrl+Z only the last letter', async () => {
  const page = await newInvoice()
  await page.getByLabel('Description 1').focus()
  const changed = page.evaluateHandle(() => {
    const places: unknown[] = []
    const form = document.querySelector('[data-form="document"]')
    new MutationObserver(all => places.push(...all.map(({ target }) => target.nodeName))).observe(form as Node, {
      childList: true,
      subtree: true,
    })
    return places
  })
  await page.keyboard.type('Hedge')
  assert.deepEqual(await (await changed).jsonValue(), [])
})

test('leaving asks only if something would be lost', async () => {
  const page = await newInvoice()
  await page.getByLabel('Description 1').fill('Work')
  await page.getByLabel('Description 1').fill('')
  await page.keyboard.press('Escape')
  await dialog(page).waitFor({ state: 'detached' })

  await runAction(page, 'new-document')
  await page.getByLabel('Description 1').fill('Work')
  await page.keyboard.press('Escape')
  await question(page).getByText('Discard unsaved invoice changes?').waitFor()
  await page.keyboard.press('Escape')
  assert.equal(await page.getByLabel('Description 1').inputValue(), 'Work')
})

test('a repeat is dated today, always asks before it is lost, and its hours change by a click', async () => {
  const page = await openWith([])
  await page.evaluate(() => {
    const line = fake.state.data.documents.find(({ id }) => id === 'INV-00131')?.lines[0]
    Object.assign(line ?? {}, { unit: 'hours', quantity: 1, workDate: '2026-10-10' })
    fake.push('state-changed')
  })
  await runAction(page, 'new-document')
  await page.getByLabel('Who is this for?').selectOption('Harbour & Vale Property Ltd')
  // Only the client was chosen, which the repeat keeps: nothing to ask about.
  await page.getByRole('button', { name: 'Repeat last invoice · INV-00131' }).click()
  await page.getByText('Repeated from INV-00131').waitFor()
  const [date, work] = [await page.getByLabel('Document date').inputValue(), await page.getByLabel('Work date 1').inputValue()]
  assert.equal(Date.parse(date) - Date.parse(work), 2 * 86_400_000)
  await page.getByRole('button', { name: '−0.5 h' }).click()
  assert.equal(await page.getByLabel('Quantity 1').inputValue(), '0.5')
  assert.equal(await page.getByRole('button', { name: '−0.5 h' }).isDisabled(), true)
  await page.keyboard.press('Escape')
  await question(page).waitFor()
})

test('a payment option or another layout on the way costs nothing that was typed', async () => {
  const page = await newInvoice()
  await page.getByLabel('Who is this for?').selectOption('Tom Ridley')
  await page.getByLabel('Work date 1').focus()
  await page.keyboard.type('13')
  await page.getByText('Client note').click()
  const note = page.getByLabel('Note for the client')
  await note.fill('Side gate is open')
  await note.evaluate((element: HTMLTextAreaElement) => element.setSelectionRange(5, 5))
  await page.getByText('Form layout').click()
  await page.getByRole('button', { name: 'Show / hide sections' }).click()
  await page.getByRole('button', { name: 'Save layout' }).waitFor()
  assert.equal(await page.evaluate(() => ZRNExit.inspect().dirty), true)
  assert.equal(await note.count(), 0, 'who asks changes nothing')
  await page.keyboard.press('Escape')
  await note.waitFor()
  assert.deepEqual(
    await page.evaluate(() => {
      const { id, selectionStart } = document.activeElement as HTMLTextAreaElement
      const date = document.querySelector<HTMLInputElement>('[data-line="workDate"]')
      return [id, selectionStart, date?.validity.badInput]
    }),
    ['notes', 5, true],
  )
  await page.getByText('Client note').click()
  await page.getByRole('button', { name: 'Show / hide sections' }).press('Enter')
  await page.keyboard.press('Escape')
  assert.equal(await page.evaluate(() => document.activeElement?.textContent), 'Show / hide sections', 'the note is folded away')

  await page.getByText('Payment details').click()
  await page.getByRole('button', { name: 'Save payment option' }).click()
  await page.getByLabel('Option name').fill('Cash')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      const numbers = { accountName: '', bankName: '', accountNumber: '', sortCode: '' }
      fake.state.data.company.paymentMethods = [{ id: 'cash', label: 'Cash', type: 'cash', text: '', ...numbers }]
      return fake.state
    }
  })
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  assert.equal(await page.getByLabel('Saved payment instructions').inputValue(), 'cash')
  assert.deepEqual([await note.inputValue(), await page.locator('#clientId').inputValue()], ['Side gate is open', 'tom-ridley'])
})

test('ready descriptions and saved services fill the waiting line, and keep what stands beside it', async () => {
  const page = await openWith([], '?mode=full')
  await page.evaluate(() => {
    fake.state.data.mode = 'advanced'
    fake.state.data.services = [{ id: 's', description: 'Gutter cleaning', price: 85, pricePence: 8500, vat: 5 }]
    fake.push('state-changed')
  })
  await runAction(page, 'new-document')
  await page.getByLabel('Work date 1').fill('2026-10-13')
  await page.getByLabel('Quantity 1').fill('3')
  await page.getByLabel('Add a saved service').selectOption('s')
  await page.getByText('Work descriptions').click()
  await page.getByLabel('Business activity').selectOption('Gardening')
  await page.getByRole('button', { name: 'Hedge trimming' }).click()
  assert.equal(await focused(page), 'Quantity 2')
  await page.getByRole('button', { name: 'Save & preview' }).click()
  await page.getByLabel('Who is this for?').selectOption('Tom Ridley')
  await page.getByRole('button', { name: 'Save & preview' }).click()
  const { lines } = await sent(page)
  assert.deepEqual(lines, [
    { description: 'Gutter cleaning', workDate: '2026-10-13', quantity: '3', price: '85.00', vat: '5', unit: 'service' },
    { description: 'Hedge trimming', workDate: '', quantity: '1', price: '0.00', vat: '20', unit: 'service' },
  ])
})

test('a quotation has no supply date, and a hidden section keeps what it holds', async () => {
  const page = await openWith([])
  await page.evaluate(() => {
    const { documents, preferences } = fake.state.data
    preferences.sections = { easy: { vat: 'open', discount: 'hidden' } }
    Object.assign(documents.find(({ issued }) => !issued) ?? {}, { kind: 'quote', discountValue: 12.5 })
    fake.push('state-changed')
  })
  await runAction(page, 'edit-document', { id: 'draft-2026-10-11' })
  await page.getByRole('dialog', { name: 'Create a quotation' }).waitFor()
  assert.equal(
    await page
      .getByText(/Date of service|Discount/)
      .filter({ visible: true })
      .count(),
    0,
  )
  await page.getByRole('button', { name: 'Save & preview' }).click()
  const { kind, supply, discountValue } = await sent(page)
  assert.deepEqual([kind, supply, discountValue], ['quote', '2026-10-11', '12.5'])
})

test('the issue review comes back once the client has what was missing, unless the draft has moved on', async () => {
  for (const issued of [false, true]) {
    const page = await openWith([])
    await answerReview(page, { required: [{ code: 'CLIENT_ADDRESS', target: 'client', field: 'address', rule: 'clientAddress' }] })
    await page.evaluate(issued => {
      const draft = fake.state.data.documents.find(({ issued }) => !issued)
      fake.answers['record-change'] = () => {
        if (draft) draft.issued = issued
        return fake.state
      }
    }, issued)
    await runAction(page, 'issue', { id: 'draft-2026-10-11' })
    const review = page.getByRole('dialog', { name: 'Ready to issue?' })
    await review.getByRole('button', { name: 'Complete Missing Details' }).click()
    await page.getByRole('button', { name: 'Save client' }).click()
    await page.getByText('Client saved').waitFor()
    await page.getByText('Working…').waitFor({ state: 'detached' })
    assert.equal(await review.count(), issued ? 0 : 1)
  }
})

test('the list below the search is the program’s own: arrows choose, Escape closes only the list', async () => {
  const page = await newInvoice()
  const search = page.getByLabel('Search clients')
  await search.pressSequentially('rid')
  assert.deepEqual(await page.locator('.suggestions strong').allInnerTexts(), ['Tom Ridley'])
  await page.keyboard.press('Escape')
  assert.equal(await page.getByRole('listbox').count(), 0)
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  assert.deepEqual([await search.inputValue(), await page.locator('#clientId').inputValue()], ['Tom Ridley', 'tom-ridley'])

  await search.fill('')
  await search.pressSequentially('n')
  await page.locator('.suggestions').getByText('Priya Nair').click()
  assert.equal(await page.locator('#clientId').inputValue(), 'priya-nair')
  assert.equal(await page.getByRole('listbox').count(), 0)

  await page.addStyleTag({ content: '.suggestions { max-height: 2rem }' })
  await search.fill('')
  await search.pressSequentially('n')
  await page.keyboard.press('Tab')
  assert.equal(await focused(page), 'clientId', 'a list that scrolls is no stop on the way')
})

test('the settings stop waiting for a draft that was issued elsewhere', async () => {
  const page = await openWith([])
  await answerReview(page, { required: [{ code: 'companyAddress', target: 'company', field: 'address', rule: 'sellerAddress' }] })
  await runAction(page, 'issue', { id: 'draft-2026-10-11' })
  await page.getByRole('button', { name: 'Complete Missing Details' }).click()
  const back = page.locator('main [data-id="draft-2026-10-11"]')
  await back.waitFor()
  await page.evaluate(() => {
    for (const document of fake.state.data.documents) document.issued = true
    fake.push('state-changed')
  })
  await back.waitFor({ state: 'detached' })
})

test('a way to pay that a draft lacked leads back to the draft, chosen there', async () => {
  const page = await openWith([])
  const gap = (code: 'logo' | 'paymentDetails', field: string) => ({ code, target: 'company', field, rule: 'optional' }) as const
  await answerReview(page, { optional: [gap('logo', 'logo'), gap('paymentDetails', 'bank')] })
  await page.evaluate(() => {
    for (const document of fake.state.data.documents) document.paymentMethodId = ''
    fake.push('state-changed')
    fake.answers['record-change'] = () => {
      Object.assign(fake.state.data.company, { paymentMethods: [{ id: 'card', label: 'Card', type: 'card', text: 'By card' }] })
      return fake.state
    }
  })
  await runAction(page, 'issue', { id: 'draft-2026-10-11' })
  await page.getByRole('button', { name: 'Complete Missing Details' }).click()
  const add = page.getByRole('button', { name: 'Add payment option' })
  assert.equal(await add.evaluate(button => button === document.activeElement), true, 'where to pay comes before a logo')
  await add.click()
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  await add.click()
  await page.getByLabel('Option name').fill('Card')
  await page.getByLabel('Payment type').selectOption('card')
  await page.getByLabel('Instructions for the client').fill('By card')
  await page.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }).click()
  await page.getByLabel('Description 1').waitFor()
  assert.equal(await page.getByLabel('Saved payment instructions').inputValue(), 'card')
})

test('private hours keep their identity and their line while the invoice around them changes', async () => {
  const page = await openWith([], '?mode=full')
  await page.evaluate(async () => {
    const { documents } = fake.state.data
    const draft = documents.find(({ issued }) => !issued)
    const [line] = draft?.lines ?? []
    if (!draft || !line) throw new Error('The sample has no draft.')
    draft.lines = ['Hedge', 'Lawn', 'Beds'].map(description => ({ ...line, description }))
    draft.workerIds = ['sam-okafor']
    const rise = (date: string, rate: number) => ({ date, rate })
    const sam = fake.state.data.workers.find(({ id }) => id === 'sam-okafor')
    Object.assign(sam ?? {}, { rateHistory: [rise('2025-04-01', 1325), rise('2026-10-01', 1400)] })
    const saved = { workEntryId: 'w1', sourceId: 'w1', originId: 'invoice|w1', approvalState: 'approved', location: '' } as const
    draft.staffWork = [{ ...saved, workerId: 'sam-okafor', date: '2026-10-09', hours: 4, rate: 1875, lineIndex: 1 }]
    fake.push('state-changed')
    await new Promise(done => setTimeout(done, 50))
  })
  await runAction(page, 'edit-document', { id: 'draft-2026-10-11' })
  const row = (worker: string, name: string) => page.getByRole('region', { name: worker }).getByRole('group', { name })

  // A day follows its line until there are hours, and the wage is that of the day.
  const wage = row('Sam Okafor', '3. Beds').getByLabel('Worker wage')
  await page.getByLabel('Work date 3').fill('2026-09-30')
  assert.equal(await wage.inputValue(), '13.25')
  await page.getByLabel('Work date 3').fill('2026-10-10')
  assert.equal(await row('Sam Okafor', '3. Beds').getByLabel('Date').inputValue(), '2026-10-10')
  await row('Sam Okafor', '3. Beds').getByLabel('Hours').fill('2,5')
  await page.getByLabel('Work date 3').fill('2026-10-08')
  await page.getByRole('searchbox', { name: 'Find a worker' }).fill('meg')
  assert.equal(await page.getByRole('checkbox', { name: 'Sam Okafor' }).isVisible(), false)
  await page.keyboard.press('Enter')
  await page.keyboard.press('Space')
  assert.equal(await page.getByRole('checkbox', { name: 'Megan Price' }).isChecked(), true)
  await row('Megan Price', '1. Hedge').getByLabel('Hours').fill('8')
  await page.getByRole('button', { name: 'Remove item' }).first().click()
  await page.getByRole('button', { name: 'Save & preview' }).click()

  const { workerIds, staffWork } = (await sent(page)) as { workerIds: string[]; staffWork: Record<string, string>[] }
  assert.deepEqual(workerIds, ['sam-okafor', 'megan-price'])
  const told = staffWork.filter(({ hours }) => Number(hours) > 0)
  assert.deepEqual(
    told.map(({ workEntryId, lineIndex, date, hours, rateGBP }) => [workEntryId, lineIndex, date, hours, rateGBP]),
    [
      ['w1', 0, '2026-10-09', '4', '18.75'],
      [undefined, 1, '2026-10-10', '2.5', '14.00'],
    ],
  )
})

test('a client who isn’t there yet is added on the way, and nothing that was typed is lost', async () => {
  const page = await newInvoice([{ hourlyRate: 4550 }])
  await page.evaluate(() => {
    fake.answers['record-change'] = (_action, input) => {
      const { clients } = fake.state.data
      clients.push({ ...(clients[0] as Client), ...(input as Partial<Client>), id: 'new', active: true, hourlyRate: 3800 })
      return fake.state
    }
  })
  await page.getByLabel('Who is this for?').selectOption({ index: 1 })
  await page.getByLabel('Description').first().fill('Hedge cutting')
  await page.getByLabel('Search clients').fill('')
  await page.keyboard.type('Mabel Finch')
  await page.getByText('No client with this name yet').waitFor()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  assert.equal(await page.getByLabel('Client name').inputValue(), 'Mabel Finch')
  await page.getByRole('button', { name: 'Save client' }).click()
  await page.getByRole('dialog', { name: 'Create an invoice' }).waitFor()
  assert.equal(await page.getByLabel('Who is this for?').locator('option:checked').innerText(), 'Mabel Finch')
  assert.equal(await page.getByLabel('Description').first().inputValue(), 'Hedge cutting')
  // Not at the rate of the client who was chosen before.
  assert.deepEqual([await page.getByLabel('Price 1').inputValue(), (await totals(page)).at(-1)], ['38.00', '£45.60'])
})

test('what stands in the way of saving is said in the form, also where an empty line was begun', async () => {
  const page = await newInvoice([{}, { hourlyRate: 0 }])
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw Object.assign(new Error('Review and accept the current terms in Help before making changes.'), {
        code: 'LEGAL_REVIEW_REQUIRED',
      })
    }
  })
  await page.getByLabel('Who is this for?').selectOption('Priya Nair')
  await page.getByLabel('Description 1').fill('Hedge cutting')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Save & preview' }).click()
  await dialog(page).getByRole('button', { name: 'Review terms' }).waitFor()
  assert.equal(((await sent(page)).lines as unknown[]).length, 1)
})

test('whoever typed another year is asked before the date of an invoice is fixed', async () => {
  const page = await openWith([])
  await page.clock.setFixedTime('2026-10-15T12:00:00Z')
  await answerReview(page)
  const id = 'draft-2026-10-11'
  for (const [date, supply, asked] of [
    ['2026-11-15', '2025-11-20', ''],
    ['2025-10-14', '2025-10-14', '14\u00a0Oct\u00a02025'],
    ['2026-10-14', '2062-10-14', '14\u00a0Oct\u00a02062'],
  ] as const) {
    await page.evaluate(
      ([id, date, supply]) => {
        Object.assign(fake.state.data.documents.find(document => document.id === id) ?? {}, { date, supply })
        fake.push('state-changed')
      },
      [id, date, supply] as const,
    )
    await runAction(page, 'issue', { id })
    const dialog = page.getByRole('dialog', { name: 'Ready to issue?' })
    await dialog.waitFor()
    assert.equal(/Check the year of this date: ([^.]+)\./.exec(await dialog.innerText())?.[1] ?? '', asked)
    await page.keyboard.press('Escape')
    await dialog.waitFor({ state: 'detached' })
  }

  // One for work of a closed quarter was forgotten: reopening that alone would leave its VAT out of every return.
  for (const [vat, vatBasis, missing] of [
    [2000, 'standard', 1],
    [2000, 'cash', 0],
    [0, 'standard', 0],
  ] as const) {
    await page.evaluate(
      ([id, vat, vatBasis]) => {
        const { documents, tax } = fake.state.data
        Object.assign(documents.find(document => document.id === id) ?? {}, { date: '2026-09-30', supply: '2026-09-30', vat })
        Object.assign(tax, { vatBasis })
        fake.state.data.periodLocks = [{ id: 'q', from: '2026-07-01', to: '2026-09-30', reason: 'VAT return' }] as never
        fake.push('state-changed')
      },
      [id, vat, vatBasis] as const,
    )
    await runAction(page, 'issue', { id })
    await page.getByText('period is closed. Reopen it').waitFor()
    assert.equal(await page.getByText('If you have sent that VAT return already').count(), missing, `${vat} ${vatBasis}`)
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
})

test('whoever bills another client with an issued invoice reads that the first one needs a credit note', async () => {
  const page = await openWith([])
  await runAction(page, 'x-financial-edit', { id: 'INV-00127' })
  await page.getByLabel('Reason').fill('Wrong client')
  await page.getByLabel('I understand and confirm').check()
  await page.getByRole('button', { name: 'Continue' }).click()
  const client = page.getByLabel('Who is this for?')
  const first = (await client.locator('option:checked').textContent()) ?? ''
  const told = page.getByText(`${first} gets no credit note this way.`)
  await client.selectOption('Priya Nair')
  await told.waitFor()
  const price = page.getByLabel('Price 1')
  const before = await price.inputValue()
  await price.fill('1')
  await told.waitFor({ state: 'detached' })
  await price.fill(before)
  await told.waitFor()
  await client.selectOption(first)
  await told.waitFor({ state: 'detached' })
})

test('when the program locks by itself, an invoice that is being written becomes a draft, and its user is told', async () => {
  const page = await newInvoice()
  await page.evaluate(() => ZRNExit.keepDraft())
  assert.deepEqual(await asked(page, 'record-change'), [], 'nothing was typed')
  await page.getByLabel('Who is this for?').selectOption('Priya Nair')
  await page.getByLabel('Description 1').fill('Hedge cutting')
  await page.getByLabel('Work date 1').focus()
  await page.keyboard.type('13')
  await runAction(page, 'editor-client-new')
  await page.getByLabel('Client name').fill('Half a na')
  await page.evaluate(() => ZRNExit.keepDraft(Date.now()))
  assert.deepEqual(await asked(page, 'record-change'), [], 'a page that hung finds the business locked')
  await page.evaluate(() => ZRNExit.keepDraft())
  const [line] = (await sent(page)).lines as { description: string; workDate: string }[]
  assert.deepEqual([line?.description, line?.workDate], ['Hedge cutting', ''])
  assert.deepEqual(await asked(page, 'record-change'), ['document'], 'the client is not')

  const told = page.getByText('What you were writing was saved as a draft.')
  for (const times of [1, 0]) {
    await page.evaluate(() => fake.desktop.sessionLock())
    await page.locator('#password').fill('correct horse')
    await page.keyboard.press('Enter')
    await page.locator('#workspaceMain').waitFor()
    assert.equal(await told.count(), times)
  }
})

test('when the program locks by itself, an invoice that can’t be a draft yet opens again after the login, with all that was typed', async () => {
  const page = await newInvoice()
  await page.getByLabel('Description 1').fill('Hedge cutting')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw new Error('Choose a client.')
    }
  })
  const heldUp = await page.evaluate(() => ZRNExit.keepDraft(undefined, { isHeldUp: true }))
  assert.deepEqual([heldUp?.lines[0]?.description, await asked(page, 'record-change')], ['Hedge cutting', []])
  const kept = await page.evaluate(() => ZRNExit.keepDraft())
  await page.evaluate(kept => {
    fake.answers['unfinished-document'] = () => kept
    return fake.desktop.sessionLock()
  }, kept)
  await page.locator('#password').fill('correct horse')
  assert.equal(await page.getByText('Hedge cutting').count(), 0)
  await page.keyboard.press('Enter')
  await page.getByText('You were writing this when the program locked.').waitFor()
  assert.equal(await page.getByLabel('Description 1').inputValue(), 'Hedge cutting')
  await page.keyboard.press('Escape')
  await page.getByText('Discard unsaved invoice changes?').waitFor()
})

test('when the program locks by itself, a correction of an issued invoice is not made', async () => {
  const page = await openWith([])
  await runAction(page, 'x-financial-edit', { id: 'INV-00127' })
  await page.getByLabel('Reason').fill('Agreed price')
  await page.getByLabel('I understand and confirm').check()
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByLabel('Price 1').fill('1')
  const kept = await page.evaluate(() => ZRNExit.keepDraft())
  assert.deepEqual(await asked(page, 'record-change'), [])

  // Somebody else has corrected it before its user comes back to it, or nobody has.
  for (const isOther of [false, true]) {
    await page.evaluate(
      ([kept, isOther]) => {
        fake.answers['unfinished-document'] = () => kept
        const invoice = fake.state.data.documents.find(({ number }) => number === 'INV-00127')
        if (invoice && isOther) invoice.notes = 'Agreed with Ben'
        return fake.desktop.sessionLock()
      },
      [kept, isOther] as const,
    )
    await page.locator('#password').fill('correct horse')
    await page.keyboard.press('Enter')
    await page.getByText('You were writing this when the program locked.').waitFor()
    assert.equal(await page.getByLabel('Price 1').inputValue(), '1')
    assert.equal(await page.getByText('Someone has since changed this.').count(), Number(isOther))
    if (!isOther) await page.evaluate(() => ZRNExit.keepDraft())
  }
  await press(page, 'Save & preview')
  await page.getByText('your version replaces theirs', { exact: false }).waitFor()
  assert.deepEqual(await asked(page, 'record-change'), [])
})
