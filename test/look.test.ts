import assert from 'node:assert/strict'
import { join } from 'node:path'
import { after, before, test } from 'node:test'
import { pathToFileURL } from 'node:url'
import type { Browser, Page } from 'playwright-core'
import { languages } from '../app/shared/languages.ts'
import { isSmall } from '../app/ui/shell/compact-navigation.ts'
import { scenes, writeGallery } from '../tools/gallery.ts'
import { cutOff, faint, nameless } from './look-checks.ts'
import { preview, runAction, startPages } from './preview.ts'
import { workingYear } from './working-year.ts'

let browser: Browser
let page: Page
let folder: string

before(async () => {
  folder = await writeGallery()
  browser = await startPages()
  page = await browser.newPage()
})
after(() => browser.close())

const program = preview()

const open = (scene: string) => page.goto(pathToFileURL(join(folder, `${scene}.html`)).href)

/**
 * Looks at the page after each change of it, all in one go: between two looks from outside the browser would draw each change, which takes
 * most of the time.
 */
const afterEach = <Change, Found>(page: Page, changes: readonly Change[], change: (change: Change) => void, look: () => Found) =>
  page.evaluate<Found[]>(`${JSON.stringify(changes)}.map(change => {
    (${change.toString()})(change)
    return (${look.toString()})()
  })`)

test('every text can be read in every theme', async () => {
  const marks = ['light', 'dark', 'blue', 'teal', 'warm'].flatMap(theme =>
    ['false', 'true'].flatMap(comfort => ['simple', 'full', 'custom'].map(mode => ({ theme, comfort, mode }))),
  )
  for (const scene of ['blocks', 'figures', 'settings']) {
    await open(scene)
    const found = await afterEach(
      page,
      marks,
      marks => {
        Object.assign(document.body.dataset, marks)
        document.querySelector('.shell')?.setAttribute('data-workspace-mode', marks.mode)
      },
      faint,
    )
    for (const [i, faint] of found.entries()) assert.deepEqual({ scene, ...marks[i], faint }, { scene, ...marks[i], faint: [] })
  }
})

/** In small and large windows, with usual and with large text. */
async function fits(page: Page, scene: string) {
  for (const [width, height] of [
    [1318, 624],
    [1320, 868],
    [640, 480],
  ] as const) {
    await page.setViewportSize({ width, height })
    const sizes = [16, 22].map(size => ({ size, small: isSmall(width, height, size) }))
    const found = await afterEach(
      page,
      sizes,
      ({ size, small }) => {
        document.documentElement.style.setProperty('--user-font-size', `${size}px`)
        // The program does so itself; a drawing has no scripts.
        document.documentElement.classList.toggle('small-window', small)
      },
      cutOff,
    )
    for (const [i, cutOff] of found.entries()) {
      assert.deepEqual({ scene, width, ...sizes[i], cutOff }, { scene, width, ...sizes[i], cutOff: [] })
    }
  }
}

/** By day and by night. */
async function canBeRead(page: Page) {
  // Buttons change their colours slowly, and would be looked at on the way from one theme to the other.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const found = await afterEach(page, ['light', 'dark'], theme => void Object.assign(document.body.dataset, { theme }), faint)
  assert.deepEqual(found, [[], []])
}

test('every screen fits its window, with large text too', async () => {
  for (const scene of Object.keys(scenes)) {
    await open(scene)
    await fits(page, scene)
  }
})

test('the way in fits its window in every language, and can be read by day and by night', async () => {
  for (const language of languages) {
    for (const start of ['?new', '?locked']) {
      const page = await program(`${start}&language=${language}`)
      await fits(page, `${start} ${language}`)
      await canBeRead(page)
    }
  }
})

test('the invoice editor holds long names and large amounts in every language, and can be read by day and by night', async () => {
  for (const language of languages) {
    const page = await program(`?mode=full&language=${language}`)
    await page.evaluate(async () => {
      const { data } = fake.state
      const [client] = data.clients
      const draft = data.documents.find(({ issued }) => !issued)
      if (!client || !draft) return
      Object.assign(client, {
        name: `${client.name}, Hedge Layers and Wrought-Iron Gate Makers of Llanfairpwllgwyngyll`,
        series: 'HARBOUR',
      })
      draft.clientId = client.id
      draft.discountValue = 12.5
      draft.lines = [1, 2, 3].flatMap(() => draft.lines.map(line => ({ ...line, quantity: 9876.543, pricePence: 9999999 })))
      fake.push('state-changed')
      await new Promise(done => setTimeout(done, 50))
    })
    await runAction(page, 'edit-document', { id: 'draft-2026-10-11' })
    await page.getByRole('dialog').waitFor()
    await page.evaluate(() => {
      for (const fold of document.querySelectorAll('.modal details')) fold.setAttribute('open', '')
    })
    await fits(page, `editor ${language}`)
    await canBeRead(page)
  }
})

test('the screens that a business sets once hold their longest texts, and can be read by day and by night', async () => {
  const screens: [view: string, ...pressed: string[]][] = [
    ['settings'],
    ['settings', '[data-tab="security"]'],
    ['settings', '[data-action="x6-document-settings"]'],
    ['appearance'],
    ['users', '[data-action="x4-user-new"]', 'summary'],
    ['workers', '[data-action="x-profile"]'],
    ['workers', 'main [data-action="x-worker"]', '.modal summary'],
  ]
  for (const language of ['de', 'ru']) {
    const page = await program(`?mode=full&language=${language}`)
    for (const [view, ...pressed] of screens) {
      await page.setViewportSize({ width: 1320, height: 868 })
      await page.reload()
      await page.locator(`[data-view="${view}"]`).click()
      for (const button of pressed) await page.locator(button).first().click()
      await fits(page, `${view} ${pressed.join()} ${language}`)
      await canBeRead(page)
    }
  }
})

test('every field and button of every page has a name', async () => {
  const page = await program('?mode=full&sole')
  const views = await page.locator('[data-action="nav"]').evaluateAll(entries => entries.map(entry => entry.dataset['view'] ?? ''))
  for (const view of views) {
    await runAction(page, 'nav', { view })
    assert.deepEqual({ view, nameless: await page.evaluate(nameless) }, { view, nameless: [] })
  }
})

test('the small edition holds its texts, and can be read by day and by night', async () => {
  for (const language of ['de', 'ru']) {
    const page = await program(`?mini&language=${language}`)
    const screens: [action: string, view?: string][] = [['nav', 'workers'], ['nav', 'clients'], ['nav', 'documents'], ['mini-seller']]
    for (const [action, view = ''] of screens) {
      await runAction(page, action, { view })
      await fits(page, `${action} ${view} ${language}`)
      await canBeRead(page)
    }
  }
})

test('the screens of the working year hold their texts in every language, and can be read by day and by night', async () => {
  const { ids, ...year } = workingYear()
  const screens: [action: string, data: Record<string, string>][] = [
    ...['dashboard', 'jobs', 'quotes', 'expenses', 'recurring', 'notebook'].map(view => ['nav', { view }] as [string, { view: string }]),
    ['wf-job', { id: ids.job }],
    ['wf-client-open', { id: ids.client }],
    ['open-document', { id: ids.quote }],
    ['new-expense', {}],
    ['wf-expense', { id: ids.reversed }],
    ['wf-reverse', { id: ids.expense }],
    ['wf-expense-paid', { id: ids.expense }],
    ['wf-deadlines', {}],
    ['x4-note-edit', { id: ids.note }],
    ['wf-search', {}],
  ]
  for (const language of ['de', 'ru']) {
    const page = await program(`?mode=full&language=${language}`)
    await page.clock.setFixedTime('2026-10-15T13:00:00Z')
    await page.evaluate(year => {
      Object.assign(fake.state, year)
      fake.push('state-changed')
    }, year)
    await runAction(page, 'nav', { view: 'dashboard' })
    await page.locator('main .ways').waitFor()
    const deadline = page.locator('.ways [data-action="wf-deadlines"]')
    assert.match(await deadline.innerText(), /7(\.11\.|\sнояб\.\s)2026/)
    assert.match((await deadline.locator('.pill').getAttribute('class')) ?? '', /amber/, 'its day is still to come')
    for (const [action, data] of screens) {
      await runAction(page, action, data)
      await fits(page, `${action} ${JSON.stringify(data)} ${language}`)
      await canBeRead(page)
    }
  }
})

test('figures, calculators, tax and help hold their longest texts with everything unfolded, and can be read by day and by night', async () => {
  for (const language of ['de', 'ru']) {
    for (const [sample, ...views] of [
      ['sole', 'sole', 'reports', 'calculators', 'accountant'],
      ['', 'taxTools', 'help'],
    ]) {
      const page = await program(`?mode=full&${sample}&language=${language}`)
      for (const view of views) {
        await page.setViewportSize({ width: 1320, height: 868 })
        await runAction(page, 'nav', { view })
        await page.locator('main h1').waitFor()
        await page.evaluate(() => {
          for (const closed of document.querySelectorAll('main details')) closed.setAttribute('open', '')
          for (const panel of document.querySelectorAll('main [role="tabpanel"]')) panel.removeAttribute('hidden')
        })
        await fits(page, `${view} ${language}`)
        await canBeRead(page)
      }
    }
  }
})

test('an original and what is entered from it hold their texts at every step, and can be read by day and by night', async () => {
  for (const language of ['de', 'ru']) {
    const page = await program(`?mode=full&language=${language}`)
    const step = async (name: string) => {
      await page.evaluate(() => {
        for (const fold of document.querySelectorAll('.modal details')) fold.setAttribute('open', '')
      })
      await fits(page, `${name} ${language}`)
      await canBeRead(page)
    }
    await runAction(page, 'nav', { view: 'bank' })
    await fits(page, `bank ${language}`)
    await runAction(page, 'ev-export-choice', { id: 'statement' })
    await step('export')
    await runAction(page, 'ev-open', { id: 'northern-timber-14-oct-pdf' })
    await step('receipt')
    await runAction(page, 'ev-open', { id: 'statement-sept-2026-pdf' })
    await step('recorded')
    await runAction(page, 'ev-open', { id: 'statement-aug-2026-pdf' })
    await page.locator('[name="sterling"]').check()
    await page.locator('[data-form="ev-statement-read"] [type="submit"]').click()
    await page.locator('.modal tbody').waitFor()
    await step('statement')
    await runAction(page, 'ev-statement-row', { id: 'harbour' })
    await step('payment')
    await page.locator('[name="confirm"]').check()
    await page.locator('.modal .actions .primary').click()
    await page.locator('.modal .headline').waitFor()
    await step('review')
  }
})

test('old invoices hold their texts at every step, and can be read by day and by night', async () => {
  const screens: [action: string, data: Record<string, string>][] = [
    ['nav', { view: 'documents' }],
    ['historical-list', {}],
    ['historical-open', { id: 'a-102' }],
    ['historical-open', { id: 'a-103' }],
    ['migration-open-manual', {}],
    ['historical-imports', {}],
    ['historical-import-review', { id: 'batch' }],
    ['historical-import-remove-all', {}],
    ['migration-open', {}],
    ['migration-file', {}],
    ['migration-fill', { id: '3' }],
    ['migration-open', {}],
    ['migration-folder-choose', {}],
    ['migration-folder-item', { id: 'unclear' }],
    ['migration-sales-batch', {}],
  ]
  for (const language of ['de', 'ru']) {
    const page = await program(`?mode=full&old&language=${language}`)
    for (const [action, data] of screens) {
      await runAction(page, action, data)
      await fits(page, `${action} ${JSON.stringify(data)} ${language}`)
      await canBeRead(page)
    }
  }
})
