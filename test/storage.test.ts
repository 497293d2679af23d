import assert from 'node:assert/strict'
import { test } from 'node:test'
import { preview, runAction } from './preview.ts'

const open = preview()

test('the Owner moves the business to another drive; an Admin sees where it is', async () => {
  const page = await open()
  await runAction(page, 'nav', { view: 'storage' })
  await page.getByText('Folder and file details').click()
  await page.getByText('business.flvault').waitFor()
  await page.getByRole('button', { name: 'Change storage folder' }).click()
  const question = page.getByText('Copy this encrypted business to the new folder?')
  assert.match((await question.textContent()) ?? '', /From: \/home.+\nTo: \/media\/maria\/Stick/)
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByText('Storage folder changed after verification.').waitFor()
  const sent = await page.evaluate(() => fake.calls.findLast(([name]) => name === 'storage-folder-move')?.[1])
  assert.deepEqual(sent, { token: 'a'.repeat(64), confirm: true })

  await page.evaluate(() => {
    fake.state = { ...fake.state, currentUser: { ...fake.state.currentUser, role: 'Admin' } }
    fake.push('state-changed')
  })
  await page.locator('[data-action="workspace-folder-change"]').waitFor({ state: 'detached' })
  await page.locator('[data-action="workspace-folder-open"]').waitFor({ state: 'attached' })
})

test('a business whose drive is away says so, and opens once that is there again', async () => {
  const page = await open('?locked')
  await page.evaluate(() => {
    fake.boot = {
      ...fake.boot,
      awayFolder: '/media/maria/Stick',
      error: 'The business storage folder is unavailable. Reconnect its drive; no empty replacement was created.',
    }
    fake.push('session-locked')
  })
  await page.getByRole('heading', { name: 'Connect the drive with this business' }).waitFor()
  await page.evaluate(() => {
    delete fake.boot.awayFolder
  })
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByRole('heading', { name: 'Welcome back' }).waitFor()
})
