import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { asked, happens, preview, runAction } from './preview.ts'

const open = preview()

const text = (page: Page) => page.locator('body').innerText()
const focused = (page: Page) => page.evaluate(() => (document.activeElement as HTMLElement).id || document.activeElement?.textContent)

/** Goes on with the Tab key until that element has the focus. */
async function tabTo(page: Page, name: string) {
  for (let i = 0; i < 60; i++) {
    if ((await focused(page)) === name) return
    await page.keyboard.press('Tab')
  }
  assert.fail(`The Tab key never reaches "${name}".`)
}

test('a new user names the business, sets a password, saves the recovery key and accepts the terms, all by keyboard', async () => {
  const page = await open('?new')
  const { keyboard } = page
  await tabTo(page, 'Create business')
  await keyboard.press('Enter')
  await page.getByLabel('Business type').press('End')
  await keyboard.press('Tab')
  await keyboard.type('Rowan Garden Care')
  await keyboard.press('Enter')

  await page.getByRole('heading', { name: 'Protect your business' }).waitFor()
  assert.deepEqual(await asked(page, 'business-create'), [{ label: 'Rowan Garden Care', businessType: 'sole' }])
  await keyboard.type('correct horse')
  await keyboard.press('Tab')
  await keyboard.type('correct hose')
  await keyboard.press('Enter')
  await page.getByText('Passwords do not match.').waitFor()
  assert.deepEqual(await asked(page, 'vault-unlock'), [])
  assert.deepEqual([await focused(page), await page.getByLabel('Password', { exact: true }).inputValue()], ['password', ''])
  for (const key of ['Tab', 'Enter']) {
    await keyboard.type('correct horse')
    await keyboard.press(key)
  }

  await page.getByText('Save your recovery key before entering real data.').waitFor()
  assert.equal(
    await page.getByRole('combobox', { name: 'Business', exact: true }).locator('option:checked').innerText(),
    'Rowan Garden Care',
  )
  await keyboard.press('Tab')
  assert.equal(await focused(page), 'Save recovery key', 'the next step is the first that the Tab key reaches')
  await keyboard.press('Enter')
  await page.getByText('Recovery key saved. Keep it private.').waitFor()

  await tabTo(page, 'Review terms')
  await keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Product terms' }).waitFor()
  await keyboard.press('Enter')
  await page.locator('details[open] .plain-text').waitFor()
  await tabTo(page, 'Record acceptance')
  await keyboard.press('Enter')
  await page.getByText('Tick this box to go on.').waitFor()
  await keyboard.press('Space')
  await tabTo(page, 'Record acceptance')
  await keyboard.press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  assert.equal(await page.locator('main .notice.warm').count(), 0)
  const [accepted] = await asked(page, 'legal-accept')
  assert.deepEqual(accepted, { version: '2026-11-27-1', hash: 'a'.repeat(64), confirm: true })
})

test('a wrong password is refused at its field, and the wait that follows too', async () => {
  const page = await open('?locked')
  for (const [thrown, shown] of [
    ['Wrong password or damaged / incompatible file. Unsupported state. No empty records were created.', 'Check your password'],
    ['Too many attempts. Please wait a few seconds.', 'Too many attempts'],
  ] as const) {
    await page.evaluate(thrown => {
      fake.answers['vault-unlock'] = () => {
        throw new Error(thrown)
      }
    }, thrown)
    await page.keyboard.type('secret')
    await page.getByRole('button', { name: 'Unlock ZRN Pane' }).click()
    await page.getByRole('alert').filter({ hasText: shown }).waitFor()
    assert.deepEqual([await focused(page), await page.getByLabel('Password').inputValue()], ['password', ''])
  }
  assert.equal(await page.locator('.toast').count(), 0)

  await page.evaluate(() => {
    fake.boot.loginUsers.push({ id: 'sam', name: 'Sam' })
    fake.push('session-locked')
  })
  await page.getByLabel('Local account').getByText('Sam').waitFor({ state: 'attached' })
  await page.keyboard.type('meant for somebody else')
  await page.getByLabel('Local account').selectOption('Sam')
  assert.deepEqual([await focused(page), await page.getByLabel('Password').inputValue()], ['password', ''])
})

test('whoever clicks before the whole business is there waits for it, also where it comes only at the second try', async () => {
  const page = await open('?locked')
  await page.evaluate(() => {
    const { state } = fake
    fake.answers['vault-unlock'] = () => ({ ...state, number: 1, unfinished: true, data: { ...state.data, documents: [] } })
    const answers = [Promise.reject(new Error('Unlock the app first.')), { ...state, number: 2 }]
    fake.answers['public-state'] = () => new Promise(done => addEventListener('read', () => done(answers.shift() as never), { once: true }))
  })
  await page.getByLabel('Password').fill('correct horse')
  await page.keyboard.press('Enter')
  const invoices = page.locator('nav [data-view="documents"]')
  await invoices.click()
  await happens(page, 'read')
  await page.locator('.toast').waitFor()
  assert.equal(await invoices.getAttribute('aria-current'), null)
  await invoices.click()
  await happens(page, 'read')
  await page.locator('main tbody tr').first().waitFor()
})

test('a lock in the middle of typing leaves nothing behind', async () => {
  const page = await open()
  await runAction(page, 'x-payment-new')
  await page.getByRole('dialog').waitFor()
  await page.keyboard.type('Sort code 20-00-00')
  await page.evaluate(() => {
    void ZRNConfirm('Delete Priya Nair?')
    fake.boot.sessionOpen = false
    fake.push('session-locked')
  })
  await page.getByRole('button', { name: 'Unlock ZRN Pane' }).waitFor()
  await page.locator('.question').waitFor({ state: 'detached' })
  const left = await page.evaluate(() => document.body.innerHTML + [...document.querySelectorAll('input')].map(({ value }) => value).join())
  assert.doesNotMatch(left, /20-00-00|Priya|Harbour/)
  assert.equal(await focused(page), 'password')
})

test('a lock from the menu of a small window leaves a page that scrolls', async () => {
  const page = await open()
  await page.setViewportSize({ width: 640, height: 480 })
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.getByRole('button', { name: 'Unlock ZRN Pane' }).waitFor()
  await page.mouse.wheel(0, 300)
  await page.waitForFunction(() => scrollY > 0)
})

test('records of an older version are updated only with consent, and the password is forgotten without it', async () => {
  const page = await open('?locked')
  await page.evaluate(() => {
    fake.answers['vault-unlock'] = ({ confirmMigration }) =>
      confirmMigration ? fake.state : { migrationRequired: true, fromSchema: 7, toSchema: 9, message: '' }
  })
  for (const answer of ['Cancel', 'Back up and update']) {
    await page.getByLabel('Password').fill('correct horse')
    await page.keyboard.press('Enter')
    await page.getByRole('dialog', { name: 'Update saved records' }).getByText('7 → 9').waitFor()
    await page.getByRole('button', { name: answer }).click()
  }
  await page.locator('.shell').waitFor()
  assert.deepEqual(
    (await asked<{ confirmMigration?: boolean }>(page, 'vault-unlock')).map(({ confirmMigration }) => confirmMigration),
    [undefined, undefined, true],
  )
})

test('the recovery key opens the records again, after a warning', async () => {
  const page = await open('?locked')
  await page.evaluate(() => {
    fake.answers['recovery-login-reset'] = () => fake.state
  })
  await page.getByRole('button', { name: 'Forgot password? Use recovery key' }).click()
  const key = `FLR2${'-0A1B2C3D'.repeat(8)}`
  await page.keyboard.type(`Recovery key: ${key} `)
  await page.getByLabel('New password').fill('battery')
  await page.getByLabel('Repeat password').fill('battery')
  await page.keyboard.press('Enter')
  await page.getByText('Recovery resets local logins.').waitFor()
  assert.deepEqual(await asked(page, 'recovery-login-reset'), [])
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByText('Save your NEW recovery key.').waitFor()
  assert.deepEqual(await asked(page, 'recovery-login-reset'), [{ token: key, newPassword: 'battery', confirmResetUsers: true }])
})

test('a new computer gets a business back with one of its passwords, or with its recovery key', async () => {
  const key = `FLR2${'-0A1B2C3D'.repeat(8)}`
  for (const [fields, opener] of [
    [{ 'Password used for the backup': 'battery' }, { password: 'battery' }],
    [
      { 'Private recovery key': key, 'New password': 'staple', 'Repeat password': 'staple' },
      { token: key, newPassword: 'staple' },
    ],
  ] as const) {
    const page = await open('?new')
    await page.evaluate(() => {
      fake.answers['storage-recover'] = () => fake.state
    })
    const back = page.locator('details', { hasText: 'Bring a business back from a backup' })
    await back.locator('summary').click()
    if ('token' in opener) await back.getByRole('button', { name: 'Use recovery key' }).click()
    for (const [name, value] of Object.entries(fields)) await back.getByLabel(name).fill(value)
    await page.keyboard.press('Enter')
    if ('token' in opener) await page.getByRole('button', { name: 'Continue' }).click()
    await page.locator('.shell').waitFor()
    assert.deepEqual(await asked(page, 'storage-recover'), [{ ...opener, confirm: true }])
  }
})

test('where the recovery key fits and the records are damaged, it opens a copy of them', async () => {
  const page = await open('?locked')
  await page.evaluate(() => {
    fake.answers['recovery-login-reset'] = () => {
      throw Object.assign(new Error('Damaged.'), { code: 'LOCAL_OBJECT_RECORDS' })
    }
    fake.answers['storage-recover'] = () => fake.state
  })
  const key = `FLR2${'-0A1B2C3D'.repeat(8)}`
  await page.getByRole('button', { name: 'Forgot password? Use recovery key' }).click()
  await page.getByLabel('Private recovery key').fill(key)
  for (const name of ['New password', 'Repeat password']) await page.getByLabel(name).fill('staple')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('heading', { name: 'Bring your records back' }).waitFor()
  await page.getByRole('button', { name: 'Choose backup & restore' }).click()
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.locator('.shell').waitFor()
  assert.deepEqual(await asked(page, 'storage-recover'), [{ token: key, newPassword: 'staple', confirm: true }])
})

test('after a switch the login of the chosen business stands, whether its lock or its answer comes first', async () => {
  for (const order of ['lock first', 'answer first', 'refused after the lock']) {
    const page = await open()
    await page.evaluate(order => {
      fake.answers['business-switch'] = async id => {
        fake.boot = { ...fake.boot, sessionOpen: false, activeBusinessId: id, loginUsers: [] }
        if (order === 'answer first') addEventListener('late', () => fake.push('session-locked'))
        else fake.push('session-locked')
        await new Promise(done => setTimeout(done, 50))
        if (order === 'refused after the lock') throw new Error('Operation failed.')
        return fake.boot
      }
    }, order)
    await page.getByLabel('Business', { exact: true }).selectOption('Rowan Tree Surgery')
    await page.getByRole('heading', { name: 'Welcome back' }).waitFor()
    await page.keyboard.type('typed at once')
    await happens(page, 'late')
    assert.equal(await page.getByLabel('Password').inputValue(), 'typed at once', order)
    assert.equal(await page.locator('option:checked').first().innerText(), 'Rowan Tree Surgery')
    assert.match(await text(page), order === 'refused after the lock' ? /\[FAILED\]/ : /Welcome back/)
  }
})

test('by keyboard too a business is chosen before it opens, and not the next one at the first key', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.businesses = ['one', 'two', 'three'].map(id => ({ ...fake.state.business, id, label: id }))
    fake.state.business = { ...fake.state.business, id: 'one' }
    fake.answers['business-switch'] = id => ({ ...fake.boot, sessionOpen: false, activeBusinessId: id })
    fake.push('state-changed')
  })
  const list = page.getByRole('combobox', { name: 'Business', exact: true })
  await list.locator('option', { hasText: 'three' }).waitFor({ state: 'attached' })
  await list.focus()
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown']) await page.keyboard.press(key)
  assert.deepEqual(await asked(page, 'business-switch'), [])
  await page.keyboard.press('Enter')
  await page.getByLabel('Password', { exact: true }).waitFor()
  assert.deepEqual(await asked(page, 'business-switch'), ['three'])
})

test('the language of the locked screen goes round', async () => {
  const page = await open('?locked&language=de')
  for (const heading of ['Willkommen zurück', 'Croeso’n ôl', 'Welcome back', 'С возвращением']) {
    await page.getByRole('heading', { name: heading }).waitFor()
    await page.locator('[data-action="login-language"]').click()
  }
})

test('what is wrong with the settings is said in its own words from the first picture on', async () => {
  const page = await open('?locked')
  const DAMAGED = 'The saved settings are damaged. Your records remain available for reading, PDF, encrypted backup and export.'
  await page.route('**/fake.js', async route => {
    const response = await route.fetch()
    await route.fulfill({ response, body: `${await response.text()}; fake.boot.metadataError = ${JSON.stringify(DAMAGED)}` })
  })
  await page.reload()
  await page.locator('.login .notice').waitFor()
  await page.unroute('**/fake.js')
  assert.equal(await page.locator('.login .notice').innerText(), DAMAGED)
})
