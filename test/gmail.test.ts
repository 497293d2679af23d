import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { GmailStatus } from '../app/shared/gmail.ts'
import { cutOff } from './look-checks.ts'
import { asked, preview, runAction } from './preview.ts'

const open = preview()

/** The page of Google in a program that can connect Gmail. */
async function gmailPage(gmail: Partial<GmailStatus> = {}, sample = '') {
  const page = await open(sample)
  await page.evaluate(gmail => {
    fake.state.workspace = { ...fake.state.workspace, accountsAvailable: true }
    fake.state.data.preferences.offline = true
    Object.assign(fake.answers, {
      'gmail-status': () => gmail,
      'gmail-connect': () => ({ ...gmail, busy: true, errorCode: null }),
      'gmail-connect-cancel': () => gmail,
      'gmail-disconnect': () => ({ connected: false }),
      'connection-mode-set': () => ({
        ...fake.state,
        data: { ...fake.state.data, preferences: { ...fake.state.data.preferences, offline: false } },
      }),
    })
    fake.push('state-changed')
  }, gmail)
  await page.locator('.sidebar [data-action="ga-open"]').click()
  await page.locator('[data-gmail="known"]').waitFor()
  return page
}

test('whoever connects Gmail is led on by one button at a time', async () => {
  const page = await gmailPage({ connected: false, errorCode: 'GMAIL_PERMISSION_REQUIRED' })
  await page.getByText('tick the box that lets ZRN Pane send email').waitFor()
  const connect = page.getByRole('button', { name: 'Connect Gmail' })
  assert.equal(await connect.count(), 1)
  await connect.click()
  await page.getByText('Allow this company to use internet').waitFor()
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByText('Complete sign-in in your browser.').waitFor()
  assert.equal(await connect.count(), 0)
  await page.evaluate(() => {
    Object.assign(fake.answers, { 'gmail-status': () => ({ connected: true, email: 'ann@gmail.example' }) })
    fake.push('gmail-changed')
  })
  await page.getByText('ann@gmail.example').waitFor()
  await page.getByRole('button', { name: 'Disconnect Gmail' }).click()
  await page.getByText('stops sending from ann@gmail.example').waitFor()
  await page.getByRole('button', { name: 'Cancel' }).click()
  assert.deepEqual(await asked(page, 'gmail-disconnect'), [])
})

test('what is said elsewhere of Gmail leads there, and without it nothing does', async () => {
  const page = await gmailPage()
  await runAction(page, 'x5-mail-setup')
  const dialog = page.getByRole('dialog')
  assert.equal(await dialog.getByText('are not connected in this desktop version').count(), 0)
  await page.keyboard.press('Escape')

  // Whoever has connected it isn't asked again.
  await page.evaluate(() => {
    Object.assign(fake.state, { gmailConnected: true, emailDelivery: { provider: 'gmail', sender: 'ann@gmail.example' } })
    fake.push('state-changed')
  })
  await runAction(page, 'x5-mail-setup')
  await dialog.getByText('through your Gmail: ann@gmail.example').waitFor()
  assert.equal(await dialog.getByRole('button', { name: 'Connect Gmail' }).count(), 0)
  await page.keyboard.press('Escape')
  await page.evaluate(() => {
    Object.assign(fake.state, { gmailConnected: false })
    fake.state.workspace = { ...fake.state.workspace, accountsAvailable: false }
    fake.push('state-changed')
  })
  await page.getByRole('heading', { name: 'Google & Gmail' }).waitFor({ state: 'detached' })
  assert.equal(await page.getByText('Google').count(), 0)
})

test('whoever connects Gmail on the way to a letter is back at their invoice afterwards', async () => {
  const page = await gmailPage({ connected: false })
  const { id, number } = await page.evaluate(() => fake.state.data.documents.find(({ issued }) => issued)!)
  await runAction(page, 'x5-document', { id })
  await runAction(page, 'email-options', { id })
  await runAction(page, 'x5-mail-setup')
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: 'Connect Gmail' }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await dialog.getByText('Not connected').waitFor()
  await dialog.getByRole('button', { name: 'Connect Gmail' }).click()
  await page.getByRole('button', { name: 'Continue' }).click()
  await dialog.getByText('Complete sign-in in your browser.').waitFor()
  await page.evaluate(() => {
    Object.assign(fake.answers, { 'gmail-status': () => ({ connected: true, email: 'ann@gmail.example' }) })
    fake.push('gmail-changed')
  })
  await dialog.getByText('ann@gmail.example').waitFor()
  await dialog.getByRole('button', { name: 'Close' }).last().click()
  await dialog.getByText(number!).first().waitFor()
})

test('nothing is cut off, in German and large text', async () => {
  const page = await gmailPage({ connected: false, errorCode: 'GMAIL_PERMISSION_REQUIRED' }, '?language=de')
  await page.evaluate(() => document.documentElement.style.setProperty('--user-font-size', '22px'))
  for (const width of [1318, 640]) {
    await page.setViewportSize({ width, height: 480 })
    assert.deepEqual(await page.evaluate(cutOff), [])
  }
})
