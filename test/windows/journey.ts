// Runs on Windows' Node.js. Whoever has started it uses the icon beside the clock and looks at the paper.

import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { test } from 'node:test'
import type { Desktop } from '../../app/ui/desktop.ts'
import { draftInvoice, newBusiness } from '../new-business.ts'
import { until } from '../screen.ts'

declare const desktop: Desktop

test('an invoice is printed, and the closed window waits beside the clock', async t => {
  const { page } = await newBusiness(t)
  const id = await draftInvoice(page)
  const opened = page.context().waitForEvent('page')
  const printed = page.evaluate(id => desktop.documentPrint(id), id)
  await (await opened).getByRole('button', { name: 'Office' }).click()
  assert.deepEqual(await printed, { ok: true, value: true })

  await page.getByRole('button', { name: 'Background' }).click()
  await page.getByLabel('Allow background mode').check()
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await page.getByText('Preferences saved').waitFor()

  const browser = await page.context().newCDPSession(page)
  const state = async (wanted: string) => {
    const { windowId } = await browser.send('Browser.getWindowForTarget')
    await until(async () => (await browser.send('Browser.getWindowBounds', { windowId })).bounds.windowState === wanted)
  }
  await page.close({ runBeforeUnload: true })
  await state('minimized')
  writeFileSync(String(process.env['TEST_WAITS']), '')
  await state('maximized')
})
