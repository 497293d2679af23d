import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { mailState, samplePreview } from '../app/ui/email/sample.fake.ts'
import type { PublicState } from '../app/shared/state.ts'
import { cutOff } from './look-checks.ts'
import { asked, preview, runAction } from './preview.ts'

const open = preview()

/** The e-mail centre on the day of its sample, with a main side that knows what would go out. */
async function centre(state: PublicState = mailState(), sample = ''): Promise<Page> {
  const page = await open(sample)
  await page.clock.setFixedTime('2026-10-15T13:00:00Z')
  const documents = state.data.documents.filter(({ sentAt }) => !sentAt)
  await page.evaluate(
    ({ state, answer }) => {
      fake.state = state
      Object.assign(fake.answers, {
        'email-queue-preview': ({ ids }: { ids: string[] }) => ({ ...answer, items: answer.items.filter(({ id }) => ids.includes(id)) }),
        'email-queue-confirm': () => state,
        'email-queue-action': () => state,
        'record-change': () => state,
      })
      fake.push('state-changed')
    },
    { state, answer: samplePreview(documents) },
  )
  await page
    .getByRole('button', { name: /Queue|Warteschlange/ })
    .or(page.locator('main'))
    .first()
    .waitFor()
  await runAction(page, 'nav', { view: 'email' })
  return page
}

test('a document is chosen, checked and queued with the keyboard alone, and only as it was seen', async () => {
  const page = await centre()
  await page.getByRole('button', { name: 'Choose documents · 2' }).press('Enter')
  assert.ok(await page.getByRole('checkbox', { name: 'INV-00057' }).isDisabled(), 'nobody can be reached there')
  await page.getByRole('checkbox', { name: 'INV-00056' }).press('Space')
  await page.getByRole('button', { name: 'Preview recipients and content' }).press('Enter')
  const dialog = page.getByRole('dialog', { name: 'Review every recipient' })
  const confirm = dialog.getByRole('button', { name: 'Confirm and queue' })

  await confirm.press('Enter')
  assert.deepEqual(await asked(page, 'email-queue-confirm'), [], 'the recipient wasn’t confirmed')

  const subject = dialog.getByRole('textbox', { name: 'Subject INV-00056' })
  await subject.fill('Your garden')
  assert.ok(await confirm.isDisabled(), 'nobody has seen it with this subject')
  await subject.press('Enter')
  await confirm.and(page.locator(':enabled')).waitFor()
  await dialog.getByRole('checkbox', { name: 'I checked every recipient' }).press('Space')
  await page.keyboard.press('Enter')
  await dialog.waitFor({ state: 'detached' })
  const input = { ids: ['INV-00056'], kind: 'document', when: null, subjects: { 'INV-00056': 'Your garden' } }
  assert.deepEqual(await asked(page, 'email-queue-confirm'), [{ ...input, hash: 'a'.repeat(64), confirm: true }])
  assert.equal(await page.locator('.btn.primary').innerText(), 'Resume queue', 'the next step')
})

test('while approved messages lie in the queue, nobody reads that everything is sent', async () => {
  const state = mailState()
  const { data } = state
  const messages = data.email?.messages.filter(({ status }) => status === 'queued') ?? []
  data.documents = data.documents.filter(({ id }) => messages.some(({ documentId }) => documentId === id))
  Object.assign(data.email ?? {}, { messages })
  const page = await centre(state)
  await page.getByRole('button', { name: 'Choose documents', exact: true }).click()
  await page.getByRole('heading', { name: 'Emails waiting to be sent' }).waitFor()
  await page.getByRole('main').getByRole('button', { name: 'Message log' }).last().click()
  await page.getByRole('row', { name: /INV-00052/ }).waitFor()
})

test('documents ticked in their list are reviewed together', async () => {
  const page = await centre()
  await runAction(page, 'nav', { view: 'documents' })
  for (const number of ['INV-00056', 'INV-00052']) await page.getByRole('checkbox', { name: number }).check()
  await page.getByRole('button', { name: 'Email', exact: true }).click()
  const dialog = page.getByRole('dialog', { name: 'Review every recipient' })
  assert.deepEqual(await dialog.locator('tbody tr > :first-child strong').allInnerTexts(), ['client2@post.example', 'client6@post.example'])
})

test('where none of the chosen documents can go out, the reasons stand there and nothing can be queued', async () => {
  const page = await centre()
  await page.evaluate(
    answer => {
      fake.answers['email-queue-preview'] = () => answer
    },
    samplePreview(mailState().data.documents.slice(-1)),
  )
  await runAction(page, 'email-send', { id: 'INV-00057' })
  const dialog = page.getByRole('dialog', { name: 'Review every recipient' })
  await dialog.getByText('Add the recipient email to send by email.').waitFor()
  assert.equal(await dialog.getByRole('button', { name: 'Confirm and queue' }).count(), 0)
})

test('an unknown outcome stands first, and is recorded only with an answer', async () => {
  const page = await centre()
  const first = page.getByRole('row').nth(1)
  assert.match(await first.innerText(), /INV-00050[^]*Check with provider[^]*Check the provider before sending again\./)
  await first.getByRole('button', { name: 'Record provider outcome' }).click()
  const dialog = page.getByRole('dialog', { name: 'Record provider outcome · INV-00050' })
  await dialog.getByRole('button', { name: 'I checked with the provider' }).click()
  assert.deepEqual(await asked(page, 'email-queue-action'), [])
  await dialog.getByRole('radio', { name: 'It was never sent' }).check()
  await dialog.getByRole('button', { name: 'I checked with the provider' }).click()
  await dialog.waitFor({ state: 'detached' })
  const answer = { action: 'resolve', id: 'message-INV-00050', outcome: 'not-sent', confirm: true }
  assert.deepEqual(await asked(page, 'email-queue-action'), [answer])
})

test('what has changed since it was refused is reviewed again before it is tried again', async () => {
  const page = await centre()
  await page.evaluate(() => {
    const preview = fake.answers['email-queue-preview']!
    Object.assign(fake.answers, {
      'email-queue-preview': () => preview({ ids: ['INV-00056'] }),
      'email-queue-action': () => {
        throw new Error('Preview changed. Review recipients, sender and amounts again before confirming.')
      },
    })
  })
  await page.getByText('The mail server refused this address.').waitFor()
  await page.getByRole('button', { name: 'Retry' }).click()
  await page.getByRole('dialog', { name: 'Review every recipient' }).waitFor()
  assert.deepEqual(await asked(page, 'email-queue-preview'), [{ ids: ['INV-00051'], kind: 'document', offset: null }])
})

test('what was approved and then dropped is told, with the way to send it after all', async () => {
  const page = await centre()
  await page.getByText('Approved, but not sent: 1').waitFor()
  await page.getByRole('button', { name: 'Review and send' }).first().click()
  await page.getByRole('dialog', { name: 'Review every recipient' }).getByText('client6@post.example').waitFor()
  assert.deepEqual(await asked(page, 'email-queue-preview'), [{ ids: ['INV-00056'], kind: 'document' }])
})

test('from the simple mode one click leads to sending', async () => {
  const state = mailState()
  state.data.preferences.uiMode = 'simple'
  const page = await centre(state)
  await page.evaluate(() => {
    const { data } = fake.state
    fake.answers['record-change'] = () => ({ ...fake.state, data: { ...data, preferences: { ...data.preferences, uiMode: 'full' } } })
  })
  await runAction(page, 'email-options', { id: 'INV-00056' })
  const dialog = page.getByRole('dialog')
  await dialog.getByText('Advanced mode adds direct email sending.').waitFor()
  await dialog.getByRole('button', { name: 'Full' }).click()
  await dialog.getByRole('button', { name: 'Preview' }).waitFor()
})

test('in Offline mode, as every business begins, the way to the internet stands where it is missed', async () => {
  const state = mailState()
  state.data.preferences.offline = true
  const page = await centre(state)
  const allow = page.locator('main').getByRole('button', { name: 'Allow internet' })
  await allow.waitFor()
  await page.getByRole('button', { name: 'Set up email' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Account username').fill('ann')
  await page.evaluate(() => {
    const { data } = fake.state
    fake.answers['connection-mode-set'] = () => ({ ...fake.state, data: { ...data, preferences: { ...data.preferences, offline: false } } })
  })
  await dialog.getByRole('button', { name: 'Allow internet' }).click()
  await dialog.getByRole('button', { name: 'Allow internet' }).waitFor({ state: 'detached' })
  assert.equal(await dialog.getByLabel('Account username').inputValue(), 'ann')
})

test('without an account every way to send leads to setting one up, and what is typed there stays', async () => {
  const state = mailState()
  state.data.smtp = { ...state.data.smtp, host: '', user: '', from: '', hasPassword: false }
  state.emailDelivery = { provider: 'smtp', sender: '' }
  const page = await centre(state)
  await page.getByRole('button', { name: 'Choose documents · 2' }).click()
  await page.getByRole('checkbox', { name: 'INV-00056' }).check()
  await page.getByRole('button', { name: 'Preview recipients and content' }).click()
  const dialog = page.getByRole('dialog', { name: 'Set up email' })
  await dialog.getByLabel('Account username').fill('ann@gmail.com')
  await dialog.getByRole('button', { name: 'Use Gmail settings' }).click()
  const typed = async () => [await dialog.getByLabel('SMTP server').inputValue(), await dialog.getByLabel('Account username').inputValue()]
  assert.deepEqual(await typed(), ['smtp.gmail.com', 'ann@gmail.com'])
  await dialog.getByRole('button', { name: 'Use provider settings' }).click()
  assert.deepEqual(await typed(), ['', 'ann@gmail.com'])
})

test('the answer of a connection test stands beside its button', async () => {
  const page = await centre()
  await page.getByRole('button', { name: 'Set up email' }).click()
  const test = page.getByRole('dialog').getByRole('button', { name: 'Test saved connection' })
  const result = page.getByRole('dialog').locator('#smtpTestResult')
  await page.evaluate(() => {
    fake.answers['smtp-test'] = () => ({ ok: false, code: 'AUTH', messageSent: false, deliveryConfirmed: false })
  })
  await test.click()
  await result.getByText('Login rejected.').waitFor()
  await page.evaluate(() => {
    fake.answers['smtp-test'] = () => {
      throw new Error('Turn off Offline mode to test SMTP.')
    }
  })
  await test.click()
  await result.getByText('Turn off Offline mode').waitFor()
})

test('each template is written by itself, and what is typed isn’t lost in passing', async () => {
  const page = await centre()
  await page.evaluate(() => {
    fake.answers['email-template-preview'] = ({ subject }) => ({ subject: `Filled in: ${String(subject)}`, text: '' })
    fake.answers['email-template-save'] = () => fake.state
  })
  await page.getByRole('button', { name: 'Email templates' }).click()
  const subject = page.getByLabel('Subject')
  await subject.fill('Our invoice')
  await page.getByRole('button', { name: 'Preview with an example' }).click()
  await page.getByText('Filled in: Our invoice').waitFor()
  assert.equal(await subject.inputValue(), 'Our invoice')

  await page.getByRole('button', { name: 'Payment reminder', exact: true }).click()
  await page.getByRole('button', { name: 'Stay here' }).click()
  assert.equal(await subject.inputValue(), 'Our invoice')
  await page.getByRole('button', { name: 'Payment reminder', exact: true }).click()
  await page.getByRole('button', { name: 'Discard' }).click()
  await page.locator('[name="kind"][value="reminder"]').waitFor({ state: 'attached' })
  assert.notEqual(await subject.inputValue(), 'Our invoice')
  await subject.fill('Please pay')
  await page.getByLabel('Message').fill('Thank you')
  await page.getByRole('button', { name: 'Save template' }).click()
  await page.getByText('Template saved').waitFor()
  assert.deepEqual(await asked(page, 'email-template-save'), [{ kind: 'reminder', subject: 'Please pay', text: 'Thank you' }])
})

test('a draft goes to where its client is reached today, and asks for an address that was taken out', async () => {
  const page = await open()
  for (const [email, shown] of [
    ['new@post.example', 'new@post.example'],
    ['', 'No email in this document'],
  ] as const) {
    await page.evaluate(email => {
      const { clients, documents } = fake.state.data
      const draft = documents.find(({ id }) => id === 'draft-2026-10-11')
      if (draft) draft.client.email = 'old@post.example'
      for (const client of clients) if (client.id === draft?.clientId) client.email = email
      fake.push('state-changed')
    }, email)
    await page.waitForTimeout(50)
    await runAction(page, 'email-options', { id: 'draft-2026-10-11' })
    const dialog = page.getByRole('dialog')
    await dialog.getByText(`Recipient: ${shown}`).waitFor()
    assert.equal(await dialog.getByRole('button', { name: 'Edit client' }).count(), email ? 0 : 1)
    await page.keyboard.press('Escape')
    await dialog.waitFor({ state: 'detached' })
  }
})

test('nothing is cut off, in German and large text', async () => {
  const page = await centre(mailState(), '?language=de')
  for (const [width, height] of [
    [1318, 624],
    [640, 480],
  ] as const) {
    await page.setViewportSize({ width, height })
    for (const tab of ['log', 'choose', 'reminders', 'templates', 'suppression']) {
      await page.locator(`.tabs [data-id="${tab}"]`).click()
      await page.evaluate(() => document.documentElement.style.setProperty('--user-font-size', '22px'))
      assert.deepEqual({ tab, width, cutOff: await page.evaluate(cutOff) }, { tab, width, cutOff: [] })
    }
  }
})

test('home names the messages that somebody approved but that did not leave', async () => {
  const page = await centre()
  await runAction(page, 'nav', { view: 'dashboard' })
  const ways = page.locator('main .ways button')
  await ways.first().waitFor()
  const lines = (await ways.allInnerTexts()).map(text => text.replaceAll(/\s*\n\s*/g, ' '))
  assert.deepEqual(lines.slice(0, 2), ['3 Emails to check client0@post.example', '2 Emails waiting to be sent Queue paused'])
  await ways.nth(1).click()
  await page.getByRole('button', { name: 'Resume queue' }).waitFor()
})
