import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { countIn } from '../app/main/session/memory.fake.ts'
import type { Desktop } from '../app/ui/desktop.ts'
import { newBusiness } from './new-business.ts'
import { asked, press, preview } from './preview.ts'

declare const desktop: Desktop

const open = preview()

test('once nobody is at the locked screen, no record can be read in the memory of the page', {
  skip: process.platform !== 'linux',
}, async t => {
  const { page, process: main } = await newBusiness(t)
  const renewed = () => page.waitForEvent('framenavigated', frame => frame.url().endsWith('index.html'))
  const logIn = async () => {
    await page.locator('#password:focus').waitFor()
    await page.keyboard.type('correct horse')
    await page.keyboard.press('Enter')
  }
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.locator('#password').waitFor()
  await page.clock.install()
  await Promise.all([renewed(), page.evaluate(() => void desktop.pageRenew({}))])
  await logIn()
  await press(page, 'Clients')
  await press(page, 'Add client')
  await page.getByLabel('Client name').focus()
  // Filled in at once, it would stand in the test's own message to the browser, which goes through the main program.
  await page.keyboard.type('Zq7Canary Ltd')
  await press(page, 'Save client')
  await page.getByLabel('Show').selectOption('Inactive')

  const browser = await page.context().browser()?.newBrowserCDPSession()
  const isThere = async () => {
    const { processInfo } = (await browser?.send('SystemInfo.getProcessInfo')) ?? { processInfo: [] }
    const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id)
    return [main.pid, ...pages].some(id => countIn(id, 'Zq7Canary ') > 0)
  }
  assert.ok(await isThere())
  const look = () => page.evaluate(() => [getComputedStyle(document.documentElement).fontSize, document.body.dataset['theme']])
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.locator('#password').waitFor()
  await page.evaluate(() => {
    document.documentElement.style.setProperty('--user-font-size', '21px')
    document.body.dataset['theme'] = 'blue'
  })
  await Promise.all([renewed(), page.clock.runFor(62_000).catch(() => {})])
  await page.locator('#password').waitFor()
  assert.deepEqual(await look(), ['21px', 'blue'])
  // The old process may end while it is looked into.
  while (await isThere().catch(() => true)) await wait(500)

  await logIn()
  await press(page, 'Clients')
  assert.equal(await page.getByLabel('Show').locator('option:checked').innerText(), 'Inactive')
})

test('whoever is logging in isn’t disturbed, also while looking for the recovery key', async () => {
  const page = await open()
  await page.clock.install()
  await page.reload()
  const renewals = async () => (await asked(page, 'page-renew')).length
  await page.clock.runFor(100_000)
  assert.equal(await renewals(), 0, 'a business is open')
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.clock.runFor(50_000)
  await page.mouse.move(300, 300)
  await page.clock.runFor(50_000)
  assert.equal(await renewals(), 0, 'somebody is there')

  const question = page.evaluate(() => ZRNExit.choose('close'))
  await page.getByText('Close ZRN Pane?').waitFor()
  await page.clock.runFor(700_000)
  assert.equal(await renewals(), 0, 'the main side waits for an answer')
  await press(page, 'Cancel')
  assert.equal(await question, 0)

  await page.evaluate(() => {
    fake.answers['vault-unlock'] = async () => {
      await new Promise(done => setTimeout(done, 3000))
      throw new Error('Wrong password.')
    }
  })
  await page.locator('#password').fill('c')
  await page.keyboard.press('Enter')
  await page.clock.runFor(300_000)
  assert.match(await page.locator('#loginError').innerText(), /Wrong/)
  assert.equal(await renewals(), 0, 'the login was refused')
  await page.clock.runFor(310_000)
  assert.equal(await renewals(), 1)
})
