import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { preview } from './preview.ts'

const open = preview()
const LAPTOP = { width: 1318, height: 624 }

async function laptop() {
  const page = await open()
  await page.setViewportSize(LAPTOP)
  await page.locator('.sidebar[inert]').waitFor({ state: 'attached' })
  return page
}

const focused = (page: Page) =>
  page.evaluate(() => {
    const { dataset, id } = document.activeElement as HTMLElement
    return dataset['view'] ?? dataset['action'] ?? id
  })

const drawer = (page: Page) => page.getByRole('dialog', { name: 'Main navigation' })

test('in a small window the keyboard opens the menu, stays in it and comes back', async () => {
  const page = await laptop()
  const menu = page.getByRole('button', { name: 'Menu', exact: true })
  await page.getByRole('button', { name: 'Settings' }).waitFor({ state: 'detached' })
  await menu.press('Enter')
  assert.equal(await focused(page), 'nav117-close')
  await page.keyboard.press('Shift+Tab')
  assert.equal(await focused(page), 'about')
  await page.keyboard.press('Tab')
  assert.equal(await focused(page), 'nav117-close')
  await page.keyboard.press('Escape')
  await drawer(page).waitFor({ state: 'detached' })
  assert.equal(await focused(page), 'nav117-toggle')
  assert.equal(await menu.getAttribute('aria-expanded'), 'false')
})

test('a page chosen in the drawer is shown with the focus on it; the way past the menu leads there too', async () => {
  const page = await laptop()
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('heading', { level: 1, name: 'Settings' }).waitFor()
  assert.deepEqual([await drawer(page).count(), await focused(page)], [0, 'workspaceMain'])
  await page.getByRole('button', { name: 'Menu', exact: true }).press('Enter')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  assert.deepEqual([await drawer(page).count(), await focused(page)], [0, 'workspaceMain'])

  // A question that was asked from the drawer finds it closed.
  await page.getByLabel('Business address').fill('1 New Street')
  await page.getByRole('button', { name: 'Menu', exact: true }).press('Enter')
  await page.getByRole('button', { name: 'Switch user / Lock' }).press('Enter')
  await page.getByRole('alertdialog').waitFor()
  // The drawer closes a moment later, and nobody presses a key that fast.
  await page.locator('html:not(.nav117-open)').waitFor({ state: 'attached' })
  await page.keyboard.press('Escape')
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  assert.equal(await focused(page), 'workspaceMain')
})

test('a repaint leaves the open drawer as it is, a wider window closes it', async () => {
  const page = await laptop()
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  await page.evaluate(() => {
    fake.state.data.clients.length = 2
    fake.push('state-changed')
  })
  await page.getByText('Clients: 2').waitFor({ state: 'attached' })
  assert.equal(await drawer(page).count(), 1)
  await page.setViewportSize({ width: 1101, height: 651 })
  await drawer(page).waitFor({ state: 'detached' })
  assert.equal(await focused(page), 'dashboard')
  await page.getByRole('button', { name: 'Settings' }).click()
})

test('the larger the text, the sooner the menu makes room for the page', async () => {
  const page = await open()
  await page.setViewportSize({ width: 1366, height: 768 })
  for (const [fontSize, isDrawer] of [
    [22, true],
    [16, false],
  ] as const) {
    await page.evaluate(fontSize => {
      fake.state.data.preferences.fontSize = fontSize
      fake.push('state-changed')
    }, fontSize)
    await page.locator(isDrawer ? '.sidebar[inert]' : '.sidebar:not([inert])').waitFor({ state: 'attached' })
    assert.equal(await page.getByRole('button', { name: 'Menu', exact: true }).count(), Number(isDrawer))
  }
})

test('with every page in the menu, a laptop still shows the whole lower list', async () => {
  const page = await open()
  await page.setViewportSize({ width: 1366, height: 768 })
  const hidden = await page.evaluate(() => {
    const fill = (list: string, count: number) => {
      const all = document.querySelector(list)
      const [first] = all?.children ?? []
      if (first) all?.replaceChildren(...Array.from({ length: count }, () => first.cloneNode(true)))
      return [...(all?.children ?? [])]
    }
    fill('.navgroup', 20)
    const leaving = document.querySelector('.leaving')?.getBoundingClientRect().top ?? 0
    return fill('.utility', 9).filter(entry => entry.getBoundingClientRect().bottom > leaving).length
  })
  assert.equal(hidden, 0)
})
