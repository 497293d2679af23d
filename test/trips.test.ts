import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { TravelSummary } from '../app/shared/travel.ts'
import { asked, happens, press, preview, runAction } from './preview.ts'

const open = preview()

/** The business goes away, or is back. */
const becomes = (page: Page, travel: Partial<TravelSummary>) =>
  page.evaluate(travel => {
    fake.state = { ...fake.state, travel: { ...fake.state.travel, ...travel } }
  }, travel)

test('somebody takes the business along, and brings it home after a look', async () => {
  const page = await open()
  const dialog = page.getByRole('dialog')
  await runAction(page, 'nav', { view: 'travel' })
  await press(page, 'Prepare USB')
  await page.evaluate(() => {
    fake.answers['usb-prepare'] = () => null
  })
  await page.keyboard.type('secret')
  await page.keyboard.press('Enter')
  await page.waitForFunction(() => fake.calls.some(([name]) => name === 'usb-prepare'))
  await page.getByRole('progressbar').waitFor({ state: 'detached' })
  assert.ok(await dialog.isVisible(), 'whoever closes the list of folders can open it again')

  await page.evaluate(() => {
    fake.answers['usb-prepare'] = () =>
      new Promise(done =>
        addEventListener('prepared', () => done({ destination: 'E:\\ZRN-Pane-Travel', state: fake.state }), { once: true }),
      )
  })
  await press(page, 'Choose USB folder')
  await page.getByRole('progressbar').waitFor()
  const MB = 1_048_576
  const progress = { phase: 'copying', copiedFiles: 3, totalFiles: 3, copiedBytes: MB, totalBytes: MB, elapsedSeconds: 9 } as const
  await page.evaluate(progress => fake.push('usb-progress', progress), progress)
  await page.getByText('99% · 3 / 3 files · 1.0 / 1.0 MB').waitFor()
  await becomes(page, { status: 'away', preparedAt: '2026-10-15T08:00:00.000Z' })
  await happens(page, 'prepared')
  await page.getByText('Away · office read-only').waitFor()

  await page.evaluate(() => {
    const line = { key: 'clients', label: 'Clients', added: 2, updated: 0, removed: 1 }
    const order = { key: 'services.order', label: 'Services order', added: 0, updated: 1, removed: 0 }
    const same = { key: 'jobs', label: 'Jobs', added: 0, updated: 0, removed: 0 }
    const review = { token: 't', tripId: 'i', destination: 'E:\\ZRN-Pane-Travel', historyVerified: true as const }
    fake.answers['usb-return-open'] = () => ({ ...review, changes: [line, order, same] })
    fake.answers['usb-return-merge'] = () => ({ state: fake.state, usbMarked: false, message: '' })
  })
  await press(page, 'Return USB work')
  assert.match(await dialog.innerText(), /Clients\s+2\s+0\s+1\s+Services order\s+0\s+1\s+0\s+No changes: Jobs/)
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })
  assert.equal((await asked(page, 'usb-return-clear')).length, 1, 'the drive is free again')

  await press(page, 'Return USB work')
  await becomes(page, { status: 'available' })
  await dialog.waitFor()
  await page.keyboard.type('secret')
  await page.keyboard.press('Enter')
  await page.getByText('Do not continue work in the old USB copy.').waitFor()
  await press(page, 'Close')
  assert.deepEqual(await asked(page, 'usb-return-merge'), [{ token: 't', password: 'secret', confirm: true }])
})
