import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { DeletionReview } from '../app/shared/privacy.ts'
import { asked, press, preview, runAction } from './preview.ts'

const open = preview()

/** The pretended main side deletes the business. */
const deletes = (page: Page, more: Partial<DeletionReview> = {}) =>
  page.evaluate(more => {
    const look = fake.answers['local-deletion-preview'] as () => DeletionReview
    fake.answers['local-deletion-preview'] = () => ({ ...look(), ...more })
    fake.answers['local-deletion-confirm'] = () => {
      const businesses = [{ id: 'other', label: 'Rowan Tree Surgery', status: 'active' as const, vaultCreated: true }]
      fake.boot = { ...fake.boot, sessionOpen: false, businesses, activeBusinessId: 'other' }
      return { localRecordsDeleted: true, kept: ['D:\\ZRNPane\\holiday.jpg'], boot: fake.boot } as never
    }
  }, more)

const toPage = (page: Page) => runAction(page, 'nav', { view: 'privacy' })

test('the Owner reads what goes, confirms it by keyboard, and stands before the login of the next business', async () => {
  const page = await open()
  await deletes(page)
  await toPage(page)
  await press(page, 'Review permanent deletion')
  const dialog = page.getByRole('dialog')
  assert.match(await dialog.innerText(), /Clients\s+38\s+Invoices\s+214\s+Workers\s+2/)
  await page.keyboard.type('secret')
  await page.keyboard.press('Enter')
  assert.deepEqual(await asked(page, 'local-deletion-confirm'), [], 'not without the tick')
  // The tick is what is missing, so it has the focus.
  await page.keyboard.press('Space')
  await page.keyboard.press('Enter')
  await page.getByText(/was deleted from this computer/).waitFor()
  assert.deepEqual(await asked(page, 'local-deletion-confirm'), [{ token: 'a'.repeat(64), password: 'secret', confirm: true }])
  const login = await page.locator('main').innerText()
  assert.match(login, /holiday\.jpg/)
  assert.ok(await page.locator('#password:focus').count(), 'the next one can be opened at once')
})

test('what was looked at and isn’t true any more leads to another look, and work on USB comes back first', async () => {
  const page = await open()
  await deletes(page)
  await toPage(page)
  await press(page, 'Review permanent deletion')
  await page.evaluate(() => {
    fake.answers['local-deletion-confirm'] = () => {
      throw Object.assign(new Error('late'), { code: 'PRIVACY_REVIEW_EXPIRED' })
    }
  })
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Your login password').fill('secret')
  await dialog.getByRole('checkbox').check()
  await press(page, 'Delete permanently')
  await dialog.getByText(/expired after five minutes/).waitFor()
  await deletes(page, { activeUsbTrip: true })
  await dialog.getByRole('button', { name: 'Review permanent deletion' }).click()
  await dialog.getByText('Return USB work before deleting the office business.').waitFor()
  assert.equal(await dialog.getByRole('button', { name: 'Delete permanently' }).count(), 0)
})

test('nobody but the Owner is offered the deletion', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.currentUser.role = 'Admin'
    fake.push('state-changed')
  })
  await toPage(page)
  await page.getByText('Only the Owner can permanently remove this local business.').waitFor()
  assert.equal(await page.getByRole('button', { name: 'Review permanent deletion' }).count(), 0)
})

test('while a deletion is unfinished there is only the reason and the way out', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['boot-state'] = () => {
      throw Object.assign(new Error('pending'), { code: 'INSTALLER_ERASURE_PENDING' })
    }
    fake.push('session-locked')
  })
  await page.getByRole('heading', { name: 'Deletion is not finished yet' }).waitFor()
  assert.deepEqual(await page.getByRole('button').allInnerTexts(), ['Exit'])
})

test('the test service is asked once about the account, however often the page is drawn', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.state.releaseEnvironment = 'test'
    fake.answers['google-account-status'] = () => ({ status: 'expired', accountId: null, offline: false }) as never
    fake.state.data.preferences.offline = false
    fake.push('state-changed')
  })
  await toPage(page)
  await page.getByText(/Your ZRN account session has expired/).waitFor()
  await toPage(page)
  assert.equal((await asked(page, 'google-account-status')).length, 1)
  await page.evaluate(() => {
    fake.answers['google-account-status'] = () => ({ status: 'signed-in', accountId: 'a', offline: false }) as never
  })
  await press(page, 'Check connected account')
  await page.getByText(/To request help closing your ZRN online account/).waitFor()
})
