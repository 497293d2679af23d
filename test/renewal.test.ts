import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { countIn } from '../app/main/session/memory.fake.ts'
import { newBusiness } from './new-business.ts'
import { asked, press, preview } from './preview.ts'

const open = preview()

test('once nobody is at the locked screen, no record can be read in the memory of the page', {
  skip: process.platform !== 'linux',
}, async t => {
  const { page, process: main } = await newBusiness(t)
  await press(page, 'Clients')
  await press(page, 'Add client')
  await page.getByLabel('Client name').fill('Zq7Canary Ltd')
  await press(page, 'Save client')
  await page.getByLabel('Show').selectOption('Inactive')

  const browser = await page.context().browser()?.newBrowserCDPSession()
  const isThere = async () => {
    const { processInfo } = (await browser?.send('SystemInfo.getProcessInfo')) ?? { processInfo: [] }
    const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id)
    return [main.pid, ...pages].some(id => countIn(id, 'Zq7Canary ') > 0)
  }
  assert.ok(await isThere())
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.waitForEvent('framenavigated', frame => frame.url().endsWith('index.html'))
  await page.locator('#password:focus').waitFor()
  while (await isThere()) await wait(500)

  await page.keyboard.type('correct horse')
  await page.keyboard.press('Enter')
  await press(page, 'Clients')
  assert.equal(await page.getByLabel('Show').locator('option:checked').innerText(), 'Inactive')
})

test('whoever is logging in isn’t disturbed, also while looking for the recovery key', async () => {
  const page = await open()
  await page.clock.install()
  await page.reload()
  const renewals = async () => (await asked(page, 'page-renew')).length
  await page.clock.runFor(60_000)
  assert.equal(await renewals(), 0, 'a business is open')
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.clock.runFor(9000)
  assert.equal(await renewals(), 0, 'the message that came with a lock can be read')
  await page.keyboard.type('c')
  await page.clock.runFor(300_000)
  assert.equal(await renewals(), 0)
  await page.clock.runFor(301_000)
  assert.equal(await renewals(), 1)
})
