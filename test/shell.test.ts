import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { preview, runAction } from './preview.ts'

const open = preview()

const asked = (page: Page, name: string) => page.evaluate(name => fake.calls.filter(call => call[0] === name).length, name)
const text = (page: Page) => page.locator('body').innerText()

test('a person finds the pages by keyboard: a new one has the focus and names the window', async () => {
  const page = await open()
  await page.getByRole('button', { name: 'About ZRN Pane' }).focus()
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { level: 1, name: 'About ZRN Pane' }).waitFor()
  const { focused, title } = await page.evaluate(() => ({ focused: document.activeElement?.ariaLabel, title: document.title }))
  assert.deepEqual([focused, title], ['About ZRN Pane', 'About ZRN Pane — ZRN Pane'])
  await page.getByRole('button', { name: 'Home' }).press('Enter')
  await page.getByRole('heading', { level: 1, name: 'About ZRN Pane' }).waitFor({ state: 'detached' })
})

test('the word that a backup failed leads to the reason', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.storageSafety.backup = { errors: [{ location: '/media/stick', error: '' }], verifiedAt: null }
    fake.push('state-changed')
  })
  await page.getByRole('button', { name: 'backup needs review' }).click()
  await page.getByText('/media/stick').waitFor()
})

test('a second click does nothing while the first is at work, but a lock comes once that is done', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['quit-request'] = () => new Promise(done => addEventListener('at-work-no-more', () => done(true)))
  })
  await page.getByRole('button', { name: 'Exit' }).dblclick()
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.evaluate(() => dispatchEvent(new Event('at-work-no-more')))
  await page.waitForFunction(() => fake.calls.some(([name]) => name === 'session-lock'))
  assert.deepEqual([await asked(page, 'quit-request'), await asked(page, 'session-lock')], [1, 1])
})

test('a form is sent once, however long Enter is held and however often its button is clicked', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['record-change'] = () => fake.state
  })
  await page.getByRole('button', { name: 'Settings' }).click()
  const plan = page.locator('[data-form="x-rates-plan"]')
  await plan.getByLabel('All workers').check()
  await plan.getByRole('button').dblclick()
  await page.getByText('Rate settings saved').waitFor()
  assert.equal(await asked(page, 'record-change'), 1)
  await plan.getByLabel('All workers').check()
  await plan.getByLabel('Increase amount').focus()
  for (let i = 0; i < 3; i++) await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  assert.equal(await asked(page, 'record-change'), 2)
})

test('a lock leaves nothing of the business on the page, and a login brings it back', async () => {
  const page = await open()
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.getByRole('button', { name: 'Unlock ZRN Pane' }).waitFor()
  assert.equal(await page.locator('.shell').count(), 0)
  await page.getByLabel('Password').fill('correct horse')
  await page.keyboard.press('Enter')
  await page.getByText('Clients: 5').waitFor()
})

test('a change by somebody else appears, but a late answer never replaces a newer one', async () => {
  const page = await open()
  await page.evaluate(async () => {
    const older = structuredClone(fake.state)
    older.data.clients.length = 1
    let answer = (_state: typeof older) => {}
    fake.answers['public-state'] = () => new Promise(done => (answer = done))
    fake.push('state-changed')
    await new Promise(done => setTimeout(done))
    fake.answers['public-state'] = () => fake.state
    fake.state.data.clients.length = 2
    fake.push('state-changed')
    await new Promise(done => setTimeout(done, 50))
    answer(older)
  })
  await page.getByText('Clients: 2').waitFor()
  await page.waitForTimeout(50)
  assert.match(await text(page), /Clients: 2/)

  await page.evaluate(() => {
    for (const length of [4, 3]) {
      fake.state.data.clients.length = length
      fake.push('state-changed')
    }
  })
  await page.getByText('Clients: 3').waitFor()
})

test('when another workspace opens, the dialog of the one before is gone first', async () => {
  const page = await open()
  await runAction(page, 'restore')
  await page.getByRole('dialog').waitFor()
  await page.evaluate(() => {
    fake.state.business = { ...fake.state.business, id: 'other', label: 'Other Ltd' }
    fake.state.businesses.push(fake.state.business)
    fake.push('google-start-changed', { opened: true })
  })
  await page.locator('option:checked', { hasText: 'Other Ltd' }).waitFor({ state: 'attached' })
  assert.equal(await page.getByRole('dialog').count(), 0)

  const locked = await open('?new')
  await locked.getByRole('button', { name: 'Create business' }).click()
  await locked.evaluate(() => {
    fake.boot = { ...fake.boot, sessionOpen: true }
    fake.push('google-start-changed', { opened: true })
  })
  await locked.locator('.shell').waitFor()
  assert.equal(await locked.getByRole('dialog').count(), 0)
})

test('names are text, whatever they look like', async () => {
  const page = await open()
  const name = '<button data-action="lock">Ben</button>'
  await page.evaluate(name => {
    fake.state.currentUser.name = name
    fake.push('state-changed')
  }, name)
  await page.getByText(name).click()
  assert.equal(await asked(page, 'session-lock'), 0)
})

test('what stands in the way of a form is said in it, once', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw Object.assign(new Error('Review and accept the current terms in Help before making changes.'), {
        code: 'LEGAL_REVIEW_REQUIRED',
      })
    }
    const [form, button] = [document.createElement('form'), document.createElement('button')]
    form.dataset['form'] = 'x-numbering'
    button.textContent = 'Save'
    form.append(button)
    document.querySelector('main')?.append(form)
  })
  for (const _ of [1, 2]) {
    await page.getByRole('button', { name: 'Save' }).click()
    await page.locator('form [role=alert]').waitFor()
  }
  assert.equal(await page.locator('form [role=alert]').count(), 1)
  await page.evaluate(() => {
    fake.answers['legal-texts'] = () => ({ version: '1', date: '2026-10-01', hash: 'h', reviewRequired: false, documents: [] })
    fake.answers['legal-accept'] = () => fake.state
  })
  await page.getByRole('button', { name: 'Review terms' }).press('Enter')
  await page.getByLabel('I have read').press('Space')
  await page.getByRole('button', { name: 'Record acceptance' }).press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  assert.equal(await page.locator('form [role=alert]').count(), 0)
})

test('without an answer of the main side the page says why it is empty', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['boot-state'] = () => {
      throw new Error('Operation failed.')
    }
    fake.push('session-locked')
  })
  await page.getByRole('alert').waitFor()
  assert.match(await page.getByRole('alert').innerText(), /ZRN Pane\s+.*\[FAILED\]/s)
})

test('the network can be cut off while something waits for it, and nothing else on the page moves', async () => {
  const page = await open()
  const allowed = page.getByRole('button', { name: 'Internet allowed' })
  await page.evaluate(() => {
    fake.answers['connection-mode-set'] = ({ offline }) => {
      fake.state.data.preferences.offline = offline
      return fake.state
    }
    fake.answers['quit-request'] = () => new Promise(done => addEventListener('at-work-no-more', () => done(true)))
    fake.state.data.preferences.offline = false
    fake.push('state-changed')
  })
  await allowed.waitFor()
  await page.getByRole('button', { name: 'Exit' }).click()
  await page.getByRole('status').getByRole('button', { name: 'Offline' }).click()
  await allowed.waitFor({ state: 'detached' })
  assert.equal(await page.getByRole('button', { name: 'Offline' }).count(), 1)
  await page.getByRole('button', { name: 'Offline' }).click()
  await page.evaluate(() => dispatchEvent(new Event('at-work-no-more')))
  await page.getByText('Working…').waitFor({ state: 'detached' })
  assert.equal(await asked(page, 'connection-mode-set'), 1, 'back online only when nothing is under way')
  await page.getByRole('button', { name: 'Offline' }).press('Enter')
  await allowed.waitFor()
  assert.equal(await page.evaluate(() => document.activeElement?.textContent), 'Internet allowed')
})

test('another page asks for no figures that are known', async () => {
  const page = await open()
  await page.locator('.kpi').first().waitFor()
  for (const name of ['Clients', 'Invoices & quotes', 'Home']) await page.getByRole('button', { name, exact: true }).click()
  assert.equal(await asked(page, 'business-figures'), 1)
  await page.evaluate(() => fake.push('state-changed'))
  await page.waitForFunction(() => fake.calls.filter(([name]) => name === 'business-figures').length === 2)
})

test('in the morning the page shows what has come due overnight', async () => {
  const page = await open('', { beside: true })
  await page.clock.install({ time: '2026-10-15T22:30:00Z' })
  await page.reload()
  await page.getByText('Clients: 5').waitFor()
  await page.evaluate(() => {
    fake.state.data.clients.length = 2
  })
  await page.clock.fastForward('01:00:00')
  await page.getByText('Clients: 2').waitFor()
})
