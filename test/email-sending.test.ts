import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { pathToFileURL } from 'node:url'
import { certificate, mailServer, PASSWORD } from '../app/email/mail-server.fake.ts'
import type { Desktop } from '../app/ui/desktop.ts'
import { homeFolder } from './home.ts'
import { issueInvoice } from './issue-invoice.ts'
import { newBusiness } from './new-business.ts'
import { wordsOf } from './printer.ts'

declare const desktop: Desktop

test('an account is set up and tried, and the client gets the invoice that was reviewed', async t => {
  const { account, messages, close } = await mailServer()
  t.after(close)
  const trusted = join(homeFolder(), 'mail-server.pem')
  writeFileSync(trusted, certificate)
  const { page } = await newBusiness(t, {
    env: {
      MAIL_PORT: String(account.port),
      NODE_EXTRA_CA_CERTS: trusted,
      NODE_OPTIONS: `--import ${pathToFileURL(join(import.meta.dirname, 'mail-port.ts')).href}`,
    },
  })
  await issueInvoice(page)
  await page.evaluate(async () => {
    const online = await desktop.connectionModeSet({ offline: false })
    if (!online.ok) throw new Error(online.error)
  })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click()
  await press('Full')
  await press('Email centre')
  await press('Set up email')
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('SMTP server').fill(account.host)
  await dialog.getByLabel('Secure connection').selectOption('587 · STARTTLS')
  await dialog.getByLabel('Account username').fill(account.user)
  await dialog.getByLabel('Sender email').fill(account.from)
  await dialog.getByLabel('App password').fill(PASSWORD)
  await dialog.getByRole('button', { name: 'Save email settings' }).click()
  await dialog.getByRole('button', { name: 'Test saved connection' }).click()
  await dialog.getByText('Connection and login verified.').waitFor()
  await dialog.getByRole('button', { name: 'Close' }).last().click()

  await press(/^Choose documents/)
  await page.getByRole('checkbox', { name: 'INV-00001' }).check()
  await press('Preview recipients and content')
  await dialog.getByText('priya@post.example').waitFor()
  await dialog.getByLabel('I checked every recipient').check()
  await dialog.getByRole('button', { name: 'Confirm and queue' }).click()
  assert.deepEqual(messages, [])
  await press(/^Message log/)
  await press('Resume queue')
  await page.getByText('Accepted by SMTP', { exact: true }).waitFor()

  assert.equal(messages.length, 1)
  const [, encoded = ''] = /filename=INV-00001\.pdf\r\n\r\n([\w+/=\r\n]+)/.exec(messages[0] ?? '') ?? []
  const text = await wordsOf(Buffer.from(encoded, 'base64'))
  assert.match(text, /Hedge trimming/)
  assert.match(text, /INV-00001/)
})
