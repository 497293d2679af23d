import assert from 'node:assert/strict'
import { globSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { test } from 'node:test'
import { accountService } from '../app/cloud/account-service.fake.ts'
import { identityServer } from '../app/google/identity-server.fake.ts'
import { GOOGLE } from '../app/google/network.fake.ts'
import { accountService as SERVICE } from '../app/main/release.ts'
import { googleBrowser } from './google-browser.ts'
import { createBusiness } from './new-business.ts'
import { startProgram } from './program.ts'

test('somebody with records signs in with Google, links them once, and opens them with a click from then on', {
  timeout: 280_000,
}, async t => {
  const google = identityServer()
  const service = accountService({ live: true })
  const secrets = new Set<string>()
  const answer: typeof google.answer = (asked, reply, body) => {
    if (asked.headers.host !== SERVICE) {
      google.answer(asked, reply, body)
      return
    }
    const end = reply.end.bind(reply) as (content?: unknown) => typeof reply
    reply.end = ((content?: unknown) => {
      for (const [, secret = ''] of String(content).matchAll(/"(?:access|refresh)Token":"([^"]+)"/g)) secrets.add(secret)
      return end(content)
    }) as typeof reply.end
    service.answer(asked, reply, body)
  }
  const { env, signIn } = await googleBrowser(t, google, answer, [...GOOGLE, SERVICE])
  const program = await startProgram({ env: { ...env, WITH_ACCOUNTS: 'yes' } })
  t.after(program.end)
  const { page, folder } = program
  const press = (name: string) => page.getByRole('button', { name }).first().click()
  const workspace = page.locator('#workspaceMain')

  await press('Local account / offline')
  await createBusiness(page)
  await press('Switch user / Lock')
  await press('Back to Google sign-in')

  const returnPage = text(await signIn(() => press('Continue with Google')))
  await page.getByLabel('Existing ZRN Pane password').fill('correct horse')
  await page.keyboard.press('Enter')
  await workspace.waitFor()
  await page.locator('option:checked', { hasText: 'Rowan Garden Care' }).first().waitFor({ state: 'attached' })
  assert.match(await returnPage, /__zrnComplete/)

  // No password, and no word to the service.
  await press('Switch user / Lock')
  const before = service.asked.length
  await press('Continue to my workspace')
  await workspace.waitFor()
  assert.equal(service.asked.length, before)

  assert.ok(secrets.size >= 2)
  for (const file of globSync('**/*', { cwd: folder }).map(name => join(folder, name))) {
    if (!statSync(file, { throwIfNoEntry: false })?.isFile()) continue
    const content = readFileSync(file, 'latin1')
    for (const secret of [...secrets, ...google.secrets]) assert.ok(!content.includes(secret), `${file} tells a token`)
  }
})
