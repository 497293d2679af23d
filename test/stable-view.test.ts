import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { preview } from './preview.ts'

const open = preview()

interface Drawing {
  content: string
  header?: string
  identity?: string
  view?: string
}

/** Draws a workspace with this page in it; answers whether the page area got new content. */
const draw = (page: Page, drawing: Drawing) =>
  page.evaluate(async ({ content, header = '', identity = 'anna', view = 'documents' }) => {
    const path = '/stable-view.js'
    const { mount } = await import(path)
    const workspace = `<div class="shell"><aside class="sidebar"><button data-view="documents">Documents</button></aside>
      <div class="workspace-content"><div class="workspace-header">${header}</div><main class="content" id="workspaceMain" tabindex="-1">${content}</main></div></div>`
    return mount({ [Symbol.for('markup')]: workspace }, { identity, view }).contentChanged as boolean
  }, drawing)

const rows = (count: number, first = 'Anna') =>
  `<div class="table" style="width: 200px"><table style="width: 900px">${Array.from(
    { length: count },
    (_, i) =>
      `<tr><td>${i === 0 ? first : `Client ${i}`}</td><td><button data-action="open-document" data-id="${i}">Open</button></td></tr>`,
  ).join('')}</table></div>`
const search = (value = '') => `<input type="search" id="search" aria-label="Search" value="${value}">`

/** Where the user is: the focused element, what is typed and selected there, and how far the table is scrolled. */
const place = (page: Page) =>
  page.evaluate(() => {
    const { id, dataset, value, selectionStart } = document.activeElement as HTMLInputElement
    return { focused: id || dataset['id'], typed: value, caret: selectionStart, scrolled: document.querySelector('.table')?.scrollLeft }
  })

test('what changes in the background disturbs nobody who is typing', async () => {
  const page = await open()
  await draw(page, { content: search() + rows(3) })
  await page.getByLabel('Search').pressSequentially('Harbour')
  await page.keyboard.press('ArrowLeft')
  await page.evaluate(() => document.querySelector('.table')?.scrollTo({ left: 120 }))

  assert.equal(await draw(page, { content: search() + rows(3, 'Anna Smith') }), true)
  assert.deepEqual(await place(page), { focused: 'search', typed: 'Harbour', caret: 6, scrolled: 120 })
  assert.equal(await draw(page, { content: search() + rows(3, 'Anna Smith'), header: 'Saved' }), false, 'only the header is new')
  assert.deepEqual(await place(page), { focused: 'search', typed: 'Harbour', caret: 6, scrolled: 120 })
})

test('a long page stays where it is when it is drawn again', async () => {
  const page = await open()
  const cards = (first: string) =>
    Array.from(
      { length: 9 },
      (_, i) => `<section style="height: 300px">${i === 0 ? first : ''}<button data-id="${i}">Save</button></section>`,
    )
  await draw(page, { content: cards('Anna').join('') })
  await page.evaluate(() => scrollTo(0, 1900))
  await page.locator('[data-id="7"]').focus()
  const scrolled = () => page.evaluate(() => scrollY)
  const before = await scrolled()
  await draw(page, { content: cards('Anna Smith').join('') })
  assert.equal(await scrolled(), before)
})

test('the Tab key goes on from where it was, also when the pressed button is gone', async () => {
  const page = await open()
  await draw(page, { content: rows(3) })
  await page.locator('[data-id="2"]').focus()
  await draw(page, { content: rows(4, 'Anna Smith') })
  assert.equal((await place(page)).focused, '2')
  // Its row is gone: the next one has moved up, or there is only the one before.
  await draw(page, { content: rows(2) })
  assert.equal((await place(page)).focused, '1')
  await draw(page, { content: rows(2), view: 'unpaid' })
  await page.keyboard.press('Tab')
  assert.equal((await place(page)).focused, '0')
})

test('what was typed for one record never turns up in the form of another', async () => {
  const page = await open()
  const form = (id: string) => `<form><input type="hidden" name="id" value="${id}"><input id="note" aria-label="Note"></form>`
  await draw(page, { content: form('anna') })
  await page.getByLabel('Note').fill('Pays late')
  await draw(page, { content: form('ben') })
  assert.equal(await page.getByLabel('Note').inputValue(), '')
})

test('another user or business gets a workspace of their own', async () => {
  const page = await open()
  await draw(page, { content: search() })
  await page.getByLabel('Search').fill('Harbour')
  assert.equal(await draw(page, { content: search(), identity: 'ben' }), true)
  assert.equal(await page.getByLabel('Search').inputValue(), '')
  await assert.rejects(
    page.evaluate(async () => {
      const path = '/stable-view.js'
      const { mount } = await import(path)
      mount({ [Symbol.for('markup')]: '<p>Nothing</p>' }, { identity: 'ben', view: '' })
    }),
    /Invalid workspace layout\./,
  )
})

test('a part that is marked so goes on through every repaint, also while somebody types into it', async () => {
  const page = await open()
  const kept = '<div data-keep="calculator"><input aria-label="Sum"></div>'
  await draw(page, { content: kept })
  await page.getByLabel('Sum').pressSequentially('200')
  await draw(page, { content: `<p>Saved</p>${kept}` })
  await page.keyboard.type('+1')
  assert.equal(await page.getByLabel('Sum').inputValue(), '200+1')
})
