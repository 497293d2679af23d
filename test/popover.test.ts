import assert from 'node:assert/strict'
import { test } from 'node:test'
import { preview } from './preview.ts'

const open = preview()

test('help goes away by itself once nobody looks at it, and its button closes it', async () => {
  const page = await open()
  // Time passes only as told, however busy the computer is.
  await page.clock.install({ time: '2026-10-15T12:00:00' })
  await page.clock.pauseAt('2026-10-15T12:00:01')
  await page.evaluate(async () => {
    const path = '/renderer.js'
    const { createShell } = await import(path)
    const shell = createShell()
    const text = { [Symbol.for('markup')]: '<p>Choose a client first.</p>' }
    const dialog = () => ({ entry: { title: 'How to', popover: 'help', draw: () => text }, context: shell.ux })
    shell.registry = { ...shell.registry, dialog }
    shell.page.state = fake.state
    const button = document.createElement('button')
    button.textContent = 'How to'
    button.dataset['action'] = 'none'
    button.addEventListener('click', () => shell.open({ type: 'wf-how', id: 'documents' }))
    document.querySelector('main')?.append(button)
  })
  const [button, help] = [page.locator('[data-action="none"]'), page.getByRole('dialog', { name: 'How to' })]
  const isOpen = () => help.isVisible()

  await button.click()
  await help.getByText('Choose a client first.').waitFor()
  assert.equal(await button.getAttribute('aria-expanded'), 'true')
  await button.click()
  assert.deepEqual([await isOpen(), await button.getAttribute('aria-expanded')], [false, 'false'])
  assert.equal(await page.evaluate(() => document.activeElement?.textContent), 'How to')

  await button.click()
  await page.clock.runFor(6000)
  await help.hover()
  await page.clock.runFor(20_000)
  assert.equal(await isOpen(), true, 'it stays under the pointer')
  await page.mouse.move(5, 5)
  await page.clock.runFor(2000)
  assert.equal(await isOpen(), true)
  await page.clock.runFor(2100)
  assert.equal(await isOpen(), false)
})

test('the way from the short help to the whole one leaves nothing behind, and the keyboard goes on there', async () => {
  const page = await open('?mode=full')
  const help = page.getByRole('dialog', { name: 'How to' })
  const focused = () => page.evaluate(() => document.activeElement?.id)
  await page.getByRole('button', { name: 'How to' }).press('Enter')
  await help.getByRole('button', { name: 'Help' }).press('Enter')
  await page.getByRole('heading', { level: 1, name: 'Help' }).waitFor()
  assert.deepEqual([await help.count(), await focused()], [0, 'workspaceMain'])

  await page.locator('.navgroup').getByRole('button', { name: 'Clients' }).press('Enter')
  await page.getByRole('button', { name: 'How to' }).press('Enter')
  await page.keyboard.press('F1')
  assert.deepEqual([await help.count(), await focused()], [0, 'help-topic-search'])
})
