import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { preview, runAction } from './preview.ts'

const open = preview()

const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent || document.activeElement?.id)
const toast = (page: Page) => page.locator('.toast').innerText()

/** Asks a question of the page without waiting for it; `answers` tells what became of it. */
const ask = (page: Page, name: string, question: string) =>
  page.evaluate(`void (globalThis.answers ??= {}, answers.${name} = 'waiting', ${question})
    .then(answer => { answers.${name} = answer }, error => { answers.${name} = error.message })`)
const answers = (page: Page) => page.evaluate('answers')

test('of two questions only the upper one hears Escape and Tab, whichever came first', async () => {
  const page = await open()
  await ask(page, 'exit', 'ZRNExit.choose("unsaved")')
  await ask(page, 'remove', 'ZRNConfirm("Delete this client?")')
  for (const label of ['Continue', 'Cancel', 'Continue']) {
    await page.keyboard.press('Tab')
    assert.equal(await focused(page), label)
  }
  await page.keyboard.press('Escape')
  assert.deepEqual(await answers(page), { exit: 'waiting', remove: false })
  await page.getByText('Delete this client?').waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  assert.deepEqual(await answers(page), { exit: 2, remove: false })
})

test('a second question is refused at once, and only the same question about leaving shares its answer', async () => {
  const page = await open()
  await ask(page, 'first', 'ZRNConfirm("One?")')
  await ask(page, 'second', 'ZRNConfirm("Two?")')
  await ask(page, 'reason', 'ZRNInput106.ask("Why?")')
  await ask(page, 'other', 'ZRNInput106.ask("Why not?")')
  for (const [name, kind] of Object.entries({ unsaved: 'unsaved', again: 'unsaved', close: 'close', unknown: 'restart' }))
    await ask(page, name, `ZRNExit.choose("${kind}")`)
  assert.deepEqual(await answers(page), {
    first: 'waiting',
    second: false,
    reason: 'waiting',
    other: null,
    unsaved: 'waiting',
    again: 'waiting',
    close: 0,
    unknown: null,
  })
  assert.equal(await page.getByText('Two?').count(), 0)
  await page.getByRole('alertdialog', { name: 'Please confirm' }).getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('button', { name: 'Discard and exit' }).click()
  await page.getByLabel('Why?').fill('  typo ')
  await page.keyboard.press('Enter')
  assert.deepEqual(await answers(page), {
    first: true,
    second: false,
    reason: '  typo ',
    other: null,
    unsaved: 1,
    again: 1,
    close: 0,
    unknown: null,
  })
})

test('the password is typed again before an export, and counts only for the session it was asked in', async () => {
  const page = await open()
  await runAction(page, 'restore')
  const start = page.getByRole('button', { name: 'Choose backup & restore' })
  const password = page.getByLabel('Current password')
  await page.getByLabel('Password used for the backup').fill('battery')
  await page.getByLabel('I understand').check()
  await start.click()
  await password.waitFor()
  await ask(page, 'close', 'ZRNExit.choose("close")')
  await page.getByRole('button', { name: 'Keep in tray' }).click()
  assert.deepEqual([await answers(page), await focused(page)], [{ close: 1 }, 'exportPassword'])
  await page.keyboard.press('Escape')
  assert.equal(await toast(page), 'Cancelled')
  assert.equal(await page.getByRole('dialog').count(), 1, 'the dialog below stays')

  await start.click()
  await password.fill('correct horse')
  await page.evaluate(() => {
    fake.boot.sessionOpen = false
    fake.push('session-locked')
  })
  await page.getByRole('heading', { name: 'Welcome back' }).waitFor()
  await password.press('Enter')
  await page.getByText('The session changed. Open the action again.').waitFor()
  assert.equal(await page.evaluate(() => fake.calls.some(([name]) => name === 'backup-restore')), false)
})

test('unsaved work is asked about before it is left, and saved on the way out', async () => {
  const page = await open()
  await page.evaluate(() => {
    fake.answers['record-change'] = (_action, input) => {
      Object.assign(fake.state.data.company, input)
      return fake.state
    }
  })
  const name = page.locator('[data-form="company"] [name="name"]')
  const status = () => page.evaluate(() => ZRNExit.inspect())
  const save = () => page.evaluate(() => ZRNExit.save())

  await page.getByRole('button', { name: 'Settings' }).click()
  const before = await name.inputValue()
  await name.fill('Rowan Tree Care')
  await name.fill(before)
  assert.deepEqual(await status(), { dirty: false, busy: false }, 'changed and changed back')

  const email = page.locator('[data-form="company"] [name="email"]')
  await email.fill('hello')
  await page.getByRole('button', { name: 'Home' }).click()
  await page.getByText('Discard unsaved changes? Your saved records will not change.').waitFor()
  await page.keyboard.press('Escape')
  assert.equal(await email.inputValue(), 'hello')
  assert.equal(await save(), false)
  await page.getByText('Enter an email address such as name@example.com.').waitFor()
  await email.fill('hello@rowan.example')

  await name.fill('Rowan Tree Care')
  await page.evaluate(() => fake.push('state-changed'))
  assert.equal(await name.inputValue(), 'Rowan Tree Care', 'a change by somebody else keeps it')
  assert.deepEqual(await status(), { dirty: true, busy: false })
  assert.equal(await save(), true)
  assert.deepEqual(await status(), { dirty: false, busy: false })
  assert.equal(await page.evaluate(() => fake.state.data.company.name), 'Rowan Tree Care')

  await name.fill('Rowan')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      throw new Error('Operation failed.')
    }
  })
  assert.equal(await save(), false, 'a refused save keeps the program open')
  assert.deepEqual(await status(), { dirty: true, busy: false })
})

test('a client who seems to be there already is still unsaved work once that is doubted', async () => {
  const page = await open()
  const name = await page.evaluate(() => fake.state.data.clients[0]?.name ?? '')
  await runAction(page, 'new-client')
  await page.getByLabel('Client name').fill(name)
  await page.keyboard.press('Enter')
  await page.getByText('A similar client already exists.').waitFor()
  await page.keyboard.press('Escape')
  await page.locator('.question-back').waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  await page.getByText('Discard unsaved changes?').waitFor()
})

test('notes typed on a client’s card wait there while a contact is added, and are asked about before a quotation takes their place', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    fake.answers['record-change'] = () => {
      Object.assign(fake.state.data.clients[0] ?? {}, { contacts: [{ id: 'jo', name: 'Jo Marsh', role: '', email: '', phone: '' }] })
      return fake.state
    }
  })
  await runAction(page, 'wf-client-open', { id: await page.evaluate(() => fake.state.data.clients[0]?.id ?? '') })
  const notes = page.locator('[data-form="wf-client-notes"] textarea')
  await page.getByRole('dialog').locator('summary', { hasText: 'Notes' }).click()
  await notes.fill('Never before nine')
  await page.getByRole('button', { name: 'Add contact' }).click()
  await page.getByLabel('Name').fill('Jo Marsh')
  await page.getByRole('dialog', { name: 'Contact' }).getByRole('button', { name: 'Save' }).click()
  await page.getByText('Jo Marsh').first().waitFor()
  assert.equal(await notes.inputValue(), 'Never before nine')
  await page.getByRole('button', { name: 'New quote' }).click()
  await page.getByText('Discard unsaved changes? Your saved records will not change.').waitFor()
})
