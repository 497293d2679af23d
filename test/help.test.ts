import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { languages } from '../app/shared/languages.ts'
import { preview, runAction } from './preview.ts'

const open = preview()

const found = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll<HTMLDetailsElement>('details[data-topic]')]
      .filter(topic => !topic.hidden)
      .map(topic => `${topic.dataset['topic']}${topic.open ? ' open' : ''}`),
  )

test('help is found by people’s own words, in whatever language they type them', async () => {
  const page = await open('?mode=full')
  await page.keyboard.press('F1')
  const search = page.locator('#help-topic-search:focus')
  const all = await found(page)
  for (const [typed, ...topics] of [
    ['PDF  invoice who owes', 'payments'],
    ['employee', 'workers'],
    ['chase late', 'payments'],
    ['mileage', 'expenses'],
    ['contractor CIS', 'payments'],
    ['reverse charge', 'payments'],
    ['takings', 'expenses'],
    ['partnership', 'estimates'],
    ['card fee', 'payments'],
    ['returned goods', 'expenses'],
    ['deposit', 'quote'],
    ['text size', 'start'],
    ['recycle', 'delete'],
    ['close quarter', 'finance'],
    ['credit note', 'invoice'],
    ['ZAPOMNIALEM hasla', 'backup'],
    ['computer died', 'backup'],
    ['restore receipts', 'backup'],
    ['счет сделать', 'invoice'],
    ['xyzzy'],
  ]) {
    await search.fill(typed ?? '')
    assert.deepEqual(
      await found(page),
      topics.map(topic => `${topic} open`),
      typed,
    )
  }
  assert.match(await page.locator('main').innerText(), /Matching topics: 0 \/ \d+\s+No matching help topic/)
  await search.press('Escape')
  assert.deepEqual(await found(page), all)
  assert.equal(await page.locator('[data-action="help-clear"]').isDisabled(), true)
})

test('help remembers what was opened and searched until somebody else or another language comes', async () => {
  const page = await open('?mode=full')
  await runAction(page, 'nav', { view: 'help' })
  await page.locator('[data-topic="start"] summary').click()
  await page.locator('#help-topic-search').fill('backup')
  // Closed by hand while a search holds it open.
  await page.locator('[data-topic="start"] summary').click()
  await runAction(page, 'nav', { view: 'clients' })
  await runAction(page, 'nav', { view: 'help' })
  assert.equal(await page.locator('#help-topic-search').inputValue(), 'backup')
  await page.locator('[data-action="help-clear"]').click()
  assert.deepEqual(
    (await found(page)).filter(topic => topic.endsWith('open')),
    ['start open'],
  )
  await page.evaluate(() => {
    fake.state.currentUser.id = 'somebody-else'
    fake.push('state-changed')
  })
  await page.waitForFunction(() => !document.querySelector('details[data-topic][open]'))
})

test('a topic leads to its screen, and says so where the view mode hides that', async () => {
  const page = await open('?mode=simple')
  await runAction(page, 'nav', { view: 'help' })
  await page.locator('[data-topic="quote"] summary').click()
  assert.match(await page.locator('[data-topic="quote"]').innerText(), /hidden in your current view/)
  await page.locator('[data-topic="import"] summary').click()
  await page.locator('[data-topic="import"] [data-action="nav"]').click()
  assert.equal(await page.locator('main h1').innerText(), 'Your clients')
})

test('the topic about trips leads there in every view mode', async () => {
  for (const mode of ['simple', 'full']) {
    const page = await open(`?mode=${mode}`)
    await page.evaluate(() => {
      fake.state = { ...fake.state, workspace: { ...fake.state.workspace, isInstalled: true } }
      fake.push('state-changed')
    })
    await runAction(page, 'nav', { view: 'help' })
    await page.locator('[data-topic="usb"] summary').click()
    await page.locator('[data-topic="usb"] [data-action="nav"]').click()
    assert.equal(await page.locator('main h1').innerText(), 'Work on USB', mode)
  }
})

test('in an archived business a topic leads to the pages that are left there', async () => {
  const page = await open('?mode=full')
  await page.evaluate(() => {
    fake.state.businessLifecycle.archived = true
    fake.push('state-changed')
  })
  await runAction(page, 'nav', { view: 'help' })
  const led = await page
    .locator('main details [data-action="nav"]')
    .evaluateAll(all => all.map(one => (one as HTMLElement).dataset['view'] ?? ''))
  assert.deepEqual([...new Set(led)].toSorted(), ['clients', 'documents', 'storage'])
  await page.locator('[data-topic="storage"] summary').click()
  await page.locator('[data-topic="storage"] [data-action="nav"]').click()
  assert.equal(await page.locator('main h1').innerText(), 'Storage')
})

test('the activity history’s “How to” finds its topic in every language', async () => {
  for (const language of languages) {
    const page = await open(`?mode=full&language=${language}`)
    await runAction(page, 'nav', { view: 'history' })
    await page.locator('main [data-action="wf-how"]').click()
    assert.deepEqual(await found(page), ['backup open'], language)
  }
})

test('whoever is refused a page on the internet, since the business works offline, gets the way there', async () => {
  const page = await open('?language=de')
  await page.evaluate(() => {
    fake.state.data.preferences.offline = true
    fake.push('state-changed')
    fake.answers['product-site-open'] = () => {
      throw Object.assign(new Error('Turn off Offline mode to open online instructions.'), { code: 'INSTRUCTIONS_OFFLINE' })
    }
  })
  const toast = page.locator('#toastroot')
  await runAction(page, 'x-product-site')
  await toast.getByText('Schalten Sie den Offline-Modus aus').waitFor()
  assert.equal(await toast.getByRole('button').getAttribute('data-action'), 'x-internet-mode')
})
