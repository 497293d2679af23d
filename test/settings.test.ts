import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { happens, preview, runAction } from './preview.ts'

const open = preview()

async function settings(tab = 'My business', sample = '') {
  const page = await open(sample)
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('button', { name: tab }).click()
  return page
}

/** What was sent to change the records, newest last. */
const sent = (page: Page) => page.evaluate(() => fake.calls.filter(([name]) => name === 'record-change').map(([, ...change]) => change))

const accept = (page: Page) =>
  page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
  })

test('the next number follows the chosen series, and what is typed goes to that series', async () => {
  const page = await open()
  await page.evaluate(() => {
    Object.assign(fake.state.data.clients[0] ?? {}, { series: 'HV', nextInvoice: 7 })
    Object.assign(fake.state.data.clients[1] ?? {}, { type: 'individual', series: 'PN' })
    fake.push('state-changed')
  })
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      Object.assign(fake.state.data.clients[0] ?? {}, { nextInvoice: 612 })
      return fake.state
    }
  })
  await page.getByRole('button', { name: 'Settings' }).click()
  const series = page.getByLabel('Document series')
  const next = page.getByLabel('Next number')
  assert.deepEqual(await series.locator('option').allInnerTexts(), ['INV · Invoices', 'Q · Quotes', 'B-HV · Harbour & Vale Property Ltd'])
  assert.equal(await next.inputValue(), '132')
  await series.selectOption('Q · Quotes')
  assert.equal(await next.inputValue(), '18')
  await series.selectOption('B-HV · Harbour & Vale Property Ltd')
  assert.equal(await next.inputValue(), '7')
  await next.fill('501')
  await next.press('Enter')
  await page.getByText('Next document number saved').waitFor()
  assert.deepEqual(await sent(page), [['numbering', { series: 'harbour-vale-property-ltd', next: '501' }]])
  assert.equal(await next.inputValue(), '612', 'this computer had given 611 already')
})

test('the kind of business is free until it has a history; a sole trader is asked for the legal name', async () => {
  const page = await settings()
  const [type, name] = [page.getByLabel('Business type', { exact: true }), page.getByLabel('Sole trader legal full name')]
  await type.selectOption('sole')
  const change = page.getByRole('dialog', { name: 'Move activity to a new business' })
  assert.equal(await change.getByLabel('Legal business type').inputValue(), 'sole')
  await change.getByRole('button', { name: 'Cancel' }).click()
  assert.deepEqual([await type.inputValue(), await name.isVisible()], ['limited', false])
  await page.getByText('choose “Move activity to a new business” below').waitFor()
  const vat = page.getByLabel('My business is VAT registered')
  await vat.uncheck()
  await page.getByRole('alert').getByText('If your VAT registration begins or ends').waitFor()
  // The save would answer that nobody may go on under another VAT status.
  await accept(page)
  await page.getByRole('button', { name: 'Save business details' }).click()
  await page.getByRole('alert').getByText('If your VAT registration begins or ends').waitFor()
  assert.deepEqual(await sent(page), [])
  await vat.check()
  await page.getByRole('button', { name: 'Save business details' }).click()
  await page.getByText('Business details saved').waitFor()

  await page.evaluate(() => {
    fake.state.businessLifecycle.hasFinancialHistory = false
    fake.push('state-changed')
  })
  await type.selectOption('sole')
  await name.fill('Rowan Ashe')
  await type.selectOption('limited')
  assert.equal(await name.isVisible(), false)

  // Before it is ticked, since whoever sells children's clothes would bill VAT on them.
  const raised = page.getByText('saved services at 0% change to 20%')
  assert.equal(await raised.count(), 0)
  await page.evaluate(() => {
    const { data } = fake.state
    Object.assign(data.company, { vatRegistered: false })
    Object.assign(data, { documents: [], services: [{ id: 'coat', description: 'Coat', pricePence: 2000, vat: 0 }] })
    fake.push('state-changed')
  })
  await raised.waitFor()
})

test('whoever moves to a new business reads whether numbers go on, what stays unpaid and which tax return is left', async () => {
  const page = await settings()
  await page.evaluate(() => {
    Object.assign(fake.answers, { 'business-transition-preview': (asked: object) => ({ ...asked, newLabel: 'Rowan VAT' }) })
  })
  const dialog = page.getByRole('dialog')
  for (const [before, type, goesOn, isLeft] of [
    ['limited', 'sole', 0, 0],
    ['limited', 'limited', 1, 0],
    ['sole', 'limited', 0, 1],
  ] as const) {
    await page.evaluate(businessType => {
      const { company, tax } = fake.state.data
      Object.assign(company, { businessType })
      Object.assign(tax, { businessType })
      fake.push('state-changed')
    }, before)
    await page.getByRole('button', { name: 'Move activity to a new business' }).click()
    await dialog.getByLabel('New business name').fill('Rowan VAT')
    await dialog.getByLabel('Legal business type').selectOption(type)
    await page.keyboard.press('Enter')
    await dialog.getByText(/^Unpaid invoices stay in the current business: £[1-9]/).waitFor()
    assert.equal(await dialog.getByText('so your invoice numbers continue').count(), goesOn)
    assert.equal(await dialog.getByText('a tax return for your time as a sole trader').count(), isLeft)
    await dialog.getByRole('button', { name: 'Cancel' }).click()
  }
})

test('a sole trader stays one when somebody saves the details who may not see tax', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.data.company.businessType = 'sole'
    fake.push('state-changed')
  })
  await accept(page)
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByLabel('Sole trader legal full name').fill('Rowan Ashe')
  await page.getByRole('button', { name: 'Save business details' }).click()
  await page.getByText('Business details saved').waitFor()
  const [, company] = (await sent(page))[0] as [string, Record<string, unknown>]
  assert.equal(company['businessType'], 'sole')
})

test('the new language is on the page as soon as it is saved', async () => {
  const page = await settings('Interface language')
  await accept(page)
  await page.getByLabel('Interface language').selectOption('Deutsch')
  await page.getByRole('button', { name: 'Save language' }).click()
  await page.getByText('Einstellungen gespeichert').waitFor()
  await page.getByRole('heading', { level: 1, name: 'Einstellungen' }).waitFor()
})

test('after a question and in another language the Tab key goes on in the page', async () => {
  const page = await settings()
  await accept(page)
  const focused = () => page.evaluate(() => (document.activeElement as HTMLElement).dataset['tab'] ?? document.activeElement?.id)
  await page.getByLabel('Business address').fill('1 New Street')
  await page.getByRole('button', { name: 'Interface language' }).press('Enter')
  await page.getByRole('button', { name: 'Discard' }).press('Enter')
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  assert.equal(await focused(), 'language')
  await page.getByLabel('Interface language').selectOption('Deutsch')
  await page.getByRole('button', { name: 'Save language' }).press('Enter')
  await page.getByText('Einstellungen gespeichert').waitFor()
  assert.equal(await focused(), 'workspaceMain')
})

test('a changed password doesn’t stay in its fields', async () => {
  const page = await settings('Password & backup')
  await page.evaluate(() => {
    fake.answers['password-change'] = () => ({ recoveryPending: false })
  })
  const fields = ['Current password', 'New password · 4+ characters', 'Repeat new password'].map(label => page.getByLabel(label))
  for (const field of fields) await field.fill('correct horse')
  await fields[0]?.press('Enter')
  await page.getByText('Password changed.').waitFor()
  assert.deepEqual(await Promise.all(fields.map(field => field.inputValue())), ['', '', ''])
})

test('who signs in with Google has no password here to change, and no backup with a password to restore', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.authMode = 'google'
    fake.push('state-changed')
  })
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('button', { name: 'Password & backup' }).click()
  await page.getByText('Offline password', { exact: true }).waitFor()
  assert.deepEqual(await page.locator('main .btn:not([data-action="wf-how"])').allInnerTexts(), [
    'Save backup',
    'Save / replace recovery key',
    'Choose second backup location',
  ])
})

test('a document style is tried on an example: the newest choice wins, and a size brings its width', async () => {
  const page = await settings()
  await page.evaluate(() => {
    fake.answers['document-style-preview'] = async ({ documentStyle, logoWidth }) => {
      if (documentStyle === 'clean') await new Promise(done => addEventListener('late', done))
      return `<p>${documentStyle as string} ${logoWidth as string}</p>`
    }
    fake.answers['record-change'] = (_action, input) => {
      Object.assign(fake.state.data.company, input)
      return fake.state
    }
  })
  await page.getByRole('button', { name: 'Document appearance' }).click()
  const example = page.frameLocator('#stylePreview').locator('p')
  await example.getByText('classic 130').waitFor()
  await page.getByLabel('Template').selectOption('clean')
  await page.getByLabel('Template').selectOption('bold')
  await page.getByLabel('Logo size').selectOption('Medium')
  await example.getByText('bold 170').waitFor()
  await happens(page, 'late')
  assert.equal(await example.innerText(), 'bold 170')
  // A width that won't do keeps nobody in its field.
  const focused = () => page.evaluate(() => (document.activeElement as HTMLInputElement).name)
  await page.getByLabel('Logo width').fill('5000')
  await page.getByLabel('Logo width').press('Tab')
  assert.equal(await focused(), 'color')
  await page.getByLabel('Logo size').selectOption('Large')
  await example.getByText('bold 240').waitFor()
  await page.getByLabel('Logo width').fill('180')
  await page.getByLabel('Logo width').press('Tab')
  assert.equal(await page.getByLabel('Logo size').inputValue(), 'custom')
  await page.getByRole('button', { name: 'Save for future documents' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const [, style] = (await sent(page)).at(-1) as [string, Record<string, string>]
  assert.deepEqual([style['documentStyle'], style['logoWidth'], style['documentLanguage']], ['bold', '180', 'en'])
})

test('what is typed into the business details stays while other things are set', async () => {
  const page = await settings()
  await page.evaluate(() => {
    fake.answers['company-logo-choose'] = () => {
      fake.state.data.company.logo = 'data:image/png;base64,iVBORw0KGgo='
      return fake.state
    }
    fake.answers['record-change'] = (_action, input) => {
      fake.state.data.company.paymentMethods = [{ ...(input as object), id: 'new' } as never]
      return fake.state
    }
  })
  await page.getByLabel('Business address').fill('1 New Street')
  await page.getByRole('button', { name: 'Add or replace logo' }).click()
  await page.getByAltText('Company logo').waitFor()
  assert.equal(await page.getByLabel('Business address').inputValue(), '1 New Street')
  await page.getByRole('button', { name: 'Add payment option' }).click()
  await page.getByLabel('Option name').fill('Cash on the day')
  await page.getByRole('button', { name: 'Save', exact: true }).first().click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.getByText('Cash on the day').waitFor()
  await page.evaluate(() => {
    fake.answers['document-style-preview'] = () => ''
  })
  await page.getByRole('button', { name: 'Document appearance' }).click()
  await page.getByRole('button', { name: 'Reset appearance' }).click()
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByText('Working…').waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  assert.equal(await page.getByLabel('Business address').inputValue(), '1 New Street')
})

test('without background mode nothing of it is saved, and an impossible lock delay is refused at its field', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['background-settings-save'] = () => fake.state
  })
  const saved = () => page.evaluate(() => fake.calls.findLast(([name]) => name === 'background-settings-save')?.[1])
  const [mode, start, minutes] = ['Allow background mode', 'Start with Windows', 'Inactivity lock'].map(name => page.getByLabel(name))
  await page.getByRole('button', { name: 'Background' }).click()
  assert.equal(await start?.isVisible(), false)
  await mode?.check()
  await page.getByLabel('When background mode is allowed').selectOption('Ask every time')
  await start?.check()
  await minutes?.fill('241')
  await minutes?.press('Enter')
  assert.equal(await saved(), undefined)
  await minutes?.fill('20')
  await minutes?.press('Enter')
  await page.getByText('Preferences saved').waitFor()
  const kept = { autoLock: true, notificationSounds: false, lockMinutes: '20' }
  assert.deepEqual(await saved(), { ...kept, background: true, closeAction: 'ask', startWithWindows: true })

  await mode?.uncheck()
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await page.waitForFunction(() => fake.calls.filter(([name]) => name === 'background-settings-save').length === 2)
  assert.deepEqual(await saved(), { ...kept, background: false, closeAction: 'exit', startWithWindows: false })
})

test('what is typed stays when something else on the page changes, and what nobody touched is new', async () => {
  const page = await open()
  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  const [phone, website] = [page.getByLabel('Phone'), page.getByRole('textbox', { name: 'Website' })]
  await phone.fill('01904 555000')
  await page.getByRole('button', { name: 'Save language' }).waitFor({ state: 'detached' })
  await page.evaluate(() => {
    fake.state.data.company.website = 'https://harbour.example'
    fake.push('state-changed')
  })
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#website')?.value === 'harbour.example')
  assert.deepEqual([await phone.inputValue(), await website.inputValue()], ['01904 555000', 'harbour.example'])
  assert.equal(await page.evaluate(() => ZRNExit.inspect().dirty), true)

  // Whoever lets go of it and comes back finds what is saved.
  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  await page.getByRole('button', { name: 'Discard' }).click()
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#phone')?.value !== '01904 555000')
  assert.equal(await page.evaluate(() => ZRNExit.inspect().dirty), false)
})

test('what somebody types on while a form is being saved stays, and is still to be saved', async () => {
  const page = await settings()
  await page.evaluate(() => {
    fake.answers['record-change'] = async (_action, input) => {
      await new Promise(saved => addEventListener('saved', saved, { once: true }))
      Object.assign(fake.state.data.company, input)
      return fake.state
    }
  })
  const [phone, number] = [page.getByLabel('Phone'), page.getByLabel('Company number')]
  await phone.fill('01904 555000')
  await phone.press('Enter')
  await number.fill('07654321')
  await happens(page, 'saved')
  await page.getByText('Business details saved').waitFor()
  assert.deepEqual([await phone.inputValue(), await number.inputValue()], ['01904 555000', '07654321'])
  assert.equal(await page.evaluate(() => ZRNExit.inspect().dirty), true)
  await number.fill('')
  assert.equal(await page.evaluate(() => ZRNExit.inspect().dirty), false, 'the rest is saved')
})

test('on the way out of the settings nothing typed is dropped without a question', async () => {
  const page = await settings()
  const address = page.getByLabel('Business address')
  await address.fill('2 New Street')
  await page.getByRole('button', { name: 'Deleted & cleanup' }).click()
  await page.getByText('Discard unsaved changes?').waitFor()
  await page.keyboard.press('Escape')
  assert.equal(await address.inputValue(), '2 New Street')
  await page.getByRole('button', { name: 'Deleted & cleanup' }).click()
  await page.getByRole('button', { name: 'Discard' }).click()
  await page.getByRole('heading', { name: 'Invoices & quotes' }).waitFor()
})

test('once the internet is allowed, the dialog with updates says nothing of Offline any more', async () => {
  const page = await open()
  await page.evaluate(() => {
    const { data } = fake.state
    const preferences = (offline: boolean) => ({ ...fake.state, data: { ...data, preferences: { ...data.preferences, offline } } })
    fake.state = preferences(true)
    fake.answers['connection-mode-set'] = () => preferences(false)
    fake.answers['update-check'] = () => ({ current: '1.0.0', latest: null, configured: true, offline: true, rollbackAvailable: false })
    fake.push('state-changed')
  })
  await page.getByRole('button', { name: 'Offline' }).waitFor()
  await runAction(page, 'x5-update')
  const dialog = page.getByRole('dialog', { name: 'Updates' })
  await dialog.getByRole('button', { name: 'Allow internet' }).click()
  await dialog.getByText('Offline mode').waitFor({ state: 'detached' })
  assert.ok(await dialog.getByRole('button', { name: 'Update ZRN Pane' }).isEnabled())
})
