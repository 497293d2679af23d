import assert from 'node:assert/strict'
import { test } from 'node:test'
import { cutOff } from './look-checks.ts'
import { asked, preview, press, runAction } from './preview.ts'

const open = preview()

test('who signs in beside existing records is led to them, and not into an empty program', async () => {
  const page = await open('?locked&google')
  await press(page, 'Continue with Google')
  await page.getByText('Complete sign-in in your browser.').waitFor()
  const password = page.getByLabel('Existing ZRN Pane password')
  await password.waitFor()
  assert.ok(await password.evaluate(field => field === document.activeElement))
  assert.equal(await page.locator('.btn.primary:visible').textContent(), 'Open and link to Google')

  // Each business has its own people, and one that can't be linked isn't offered.
  const businesses = page.getByLabel('Existing business')
  assert.deepEqual(await businesses.locator('option').allTextContents(), ['Rowan Garden Care', 'Harper & Daughters Ltd'])
  await businesses.selectOption('other')
  assert.deepEqual(await page.getByLabel('Local account').locator('option').allTextContents(), ['Jo Harper'])
  await password.fill('wrong')
  await password.press('Enter')
  await page.getByText('The password did not open the selected local account.').waitFor()
  assert.deepEqual([await password.inputValue(), await businesses.inputValue()], ['', 'other'])
  await password.fill('right')
  await password.press('Enter')
  await page.locator('#workspaceMain').waitFor()
  const sent = await asked(page, 'personal-google-link')
  assert.deepEqual(sent.at(-1), { profileId: 'other', userId: 'harper', password: 'right', confirm: true })
})

test('whose records can’t be reached now is led to them all the same', async () => {
  const page = await open('?locked&google')
  await page.evaluate(() => {
    // Their drive isn't connected.
    const profiles = [{ id: 'legacy', label: 'Rowan Garden Care', canLink: false, users: [] }]
    fake.answers['personal-google-choices'] = () => ({ profiles, canCreateSeparate: true })
  })
  await press(page, 'Continue with Google')
  await page.getByText('Open your local records or recovery options below.').waitFor()
  assert.deepEqual(await page.locator('.btn.primary:visible').allTextContents(), ['Open local records without linking'])
})

test('where the records of this computer can’t be listed for once, that is said and tried again', async () => {
  const page = await open('?locked&google')
  await page.evaluate(() => {
    const list = fake.answers['personal-google-choices']!
    fake.answers['personal-google-choices'] = () => {
      fake.answers['personal-google-choices'] = list
      throw new Error('busy')
    }
  })
  await press(page, 'Continue with Google')
  const alert = page.getByRole('alert')
  await alert.waitFor()
  assert.equal(await page.getByText('There is no room for another profile').count(), 0)
  await press(page, 'Retry connection')
  await page.getByLabel('Existing ZRN Pane password').waitFor()
  assert.equal(await alert.count(), 0)
})

test('in the test release whoever has no company makes one, or asks for access', async () => {
  const page = await open('?locked&google=none')
  const name = page.getByLabel('Company name')
  await name.waitFor()
  // Whoever has a company can make another one.
  await page.evaluate(async () => {
    const status = await fake.answers['google-start-status']!()
    const own = { id: 'c1', name: 'Rowan Garden Care Ltd', role: 'owner' } as const
    fake.push('google-start-changed', { ...status, companies: [own], nextAction: 'choose-company' })
  })
  await page.getByText('Choose your company').waitFor()
  assert.ok(!(await name.isVisible()))
  await page.getByText('Create a separate new company').click()
  await name.waitFor()

  await page.evaluate(async () => {
    const status = await fake.answers['google-start-status']!()
    fake.push('google-start-changed', { ...status, canCreate: false })
  })
  await press(page, 'Request cloud access')
  await page.getByText('ABCD-1234').waitFor()
  assert.equal(await page.locator('.btn.primary:visible').textContent(), 'Retry connection')

  await press(page, 'Retry connection')
  await name.fill(' Harper Ltd ')
  await press(page, 'Create my company')
  await page.locator('#workspaceMain').waitFor()
  assert.deepEqual(
    (await asked<{ name: string }>(page, 'cloud-company-create')).map(({ name }) => name),
    ['Harper Ltd'],
  )
})

test('after a start the account of an open business is checked without anybody asking', async () => {
  const page = await open('?google=companies&cloud')
  await page.evaluate(() => {
    const status = fake.answers['google-start-status']!
    fake.answers['google-start-status'] = async () => ({ ...(await status()), needsRefresh: true })
  })
  await runAction(page, 'ga-open')
  await page.getByText('maria.rowan@post.example').first().waitFor()
  assert.deepEqual(await asked(page, 'google-start-resume'), [{ intent: 'personal' }])
  assert.equal(await page.getByRole('button', { name: 'Retry connection' }).count(), 0)
})

test('a sign-in can be cancelled, and the local login is one click away and back', async () => {
  const page = await open('?locked&google')
  // She agrees in her browser after a moment, in which a busy computer may not get to the next button.
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 60_000)
  await press(page, 'Continue with Google')
  await press(page, 'Cancel sign-in')
  await press(page, 'Local account / offline')
  await page.getByLabel('Password', { exact: true }).waitFor()
  await press(page, 'Back to Google sign-in')
  await page.getByRole('button', { name: 'Continue with Google' }).waitFor()
  // What was cancelled doesn't come back by itself.
  await page.clock.runFor(1600)
  assert.equal(await page.getByLabel('Existing ZRN Pane password').count(), 0)
})

test('a separate profile is begun only after its question', async () => {
  const page = await open('?locked&google=choice')
  await page.getByText('Start a separate empty profile').first().click()
  await press(page, 'Start a separate empty profile')
  await page.getByText('Existing business records will stay separate').waitFor()
  await press(page, 'Cancel')
  assert.deepEqual(await asked(page, 'personal-google-create'), [])
})

test('every step can be read in German on a small window', async () => {
  for (const step of ['choice', 'companies', 'lost']) {
    const page = await open(`?locked&google=${step}&language=de`)
    await page.setViewportSize({ width: 640, height: 480 })
    await page.locator('[data-google-welcome] h1').waitFor()
    await page.getByText('Maria Rowan').first().waitFor()
    assert.deepEqual(await page.evaluate(cutOff), [], step)
  }
})

test('the shipped release starts at the local login', async () => {
  const page = await open('?locked')
  await page.getByLabel('Password', { exact: true }).waitFor()
  assert.equal(await page.getByText('Google').count(), 0)
})
