import assert from 'node:assert/strict'
import { test } from 'node:test'
import { accountService } from '../app/cloud/account-service.fake.ts'
import { identityServer } from '../app/google/identity-server.fake.ts'
import { GOOGLE } from '../app/google/network.fake.ts'
import { accountService as SERVICE } from '../app/main/release.ts'
import { googleBrowser } from './google-browser.ts'
import { billed, createBusiness } from './new-business.ts'
import { startProgram } from './program.ts'

test('an Owner puts his business online, gives that up when the answer is lost, issues on, and gets it there another time', {
  timeout: 280_000,
}, async t => {
  const google = identityServer()
  const service = accountService({ live: true })
  const answer: typeof google.answer = (asked, reply, body) =>
    (asked.headers.host === SERVICE ? service : google).answer(asked, reply, body)
  const { env, signIn } = await googleBrowser(t, google, answer, [...GOOGLE, SERVICE])
  const program = await startProgram({ env: { ...env, WITH_ACCOUNTS: 'yes' } })
  t.after(program.end)
  const { page } = program
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
  const dialog = page.getByRole('dialog')
  const agree = async () => {
    await dialog.getByRole('checkbox').check()
    await press('Verify backup and connect')
  }

  await press('Local account / offline')
  await createBusiness(page)
  assert.deepEqual(await billed(page, { Acme: 100 }), ['INV-00001'])
  await press('Google sign-in')
  await press('Allow internet')
  await signIn(() => press('Connect this business to Cloud'))
  service.faults.drops = route => route === 'push'
  await agree()
  await page.locator('main').getByText('The account service is unavailable', { exact: false }).waitFor()
  await assert.rejects(billed(page, { Bell: 100 }), /on its way to the cloud/)

  await press('Keep on this computer')
  await dialog.getByText('Next invoice: INV-10002', { exact: false }).waitFor()
  await dialog.getByRole('button', { name: 'Keep on this computer' }).click()
  await dialog.waitFor({ state: 'detached' })
  assert.deepEqual(await billed(page, { Cole: 100 }), ['INV-10002'])

  service.faults.drops = () => false
  await press('Connect this business to Cloud')
  await agree()
  await page.getByText('Cloud records up to date').first().waitFor()
  // Elsewhere both stand side by side.
  await page.getByText('open “Rowan Garden Care (2)”', { exact: false }).waitFor()
  assert.deepEqual(
    [...service.companies.values()].map(({ name, versions }) => [name, versions.length]),
    [
      ['Rowan Garden Care', 1],
      ['Rowan Garden Care (2)', 1],
    ],
  )
})
