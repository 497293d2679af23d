import assert from 'node:assert/strict'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { test } from 'node:test'
import { identityServer } from '../app/google/identity-server.fake.ts'
import { googleBrowser } from './google-browser.ts'
import { issueInvoice } from './issue-invoice.ts'
import { newBusiness } from './new-business.ts'
import { wordsOf } from './printer.ts'

test('somebody connects Gmail in their browser, and their invoice goes out from their own address', async t => {
  const google = identityServer()
  const { env, signIn } = await googleBrowser(t, google)
  const { page, folder } = await newBusiness(t, { env })
  await issueInvoice(page)
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click()
  await press('Google sign-in')
  const returned = await signIn(async () => {
    await press('Connect Gmail')
    await press('Continue')
    await page.getByText('Complete sign-in in your browser.').waitFor()
  })
  assert.match(await text(returned), /__zrnComplete\("connected"\)/)
  await page.getByText('ann@gmail.example').waitFor()

  await press('Open Email centre')
  await press(/^Choose documents/)
  await page.getByRole('checkbox', { name: 'INV-00001' }).check()
  await press('Preview recipients and content')
  const dialog = page.getByRole('dialog')
  await dialog.getByText('ann@gmail.example').waitFor()
  await dialog.getByLabel('I checked every recipient').check()
  await dialog.getByRole('button', { name: 'Confirm and queue' }).click()
  await press('Resume queue')
  await page.getByText('Accepted by Gmail', { exact: true }).waitFor()
  assert.equal(google.messages.length, 1)
  const [message = ''] = google.messages
  assert.match(message, /^From: .*<ann@gmail\.example>\r?$/m)
  const [, encoded = ''] = /filename=INV-00001\.pdf\r?\n\r?\n([\w+/=\r\n]+)/.exec(message) ?? []
  assert.match(await wordsOf(Buffer.from(encoded, 'base64')), /Hedge trimming/)

  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(file => file.isFile())
  for (const { parentPath, name } of files) {
    const content = readFileSync(join(parentPath, name))
    for (const secret of google.secrets) assert.ok(!content.includes(secret), `${name} holds a token`)
  }
})
