import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { languages } from '../app/shared/languages.ts'
import { preview } from './preview.ts'

const open = preview()

/** Texts that are wider than their place, choices of a closed list included. */
const cut = (page: Page) =>
  page.evaluate(() => {
    const ruler = document.createElement('canvas').getContext('2d')
    const wide = (element: HTMLElement) => {
      if (!(element instanceof HTMLSelectElement) || !ruler) return element.scrollWidth > element.clientWidth + 2
      const { font, fieldSizing } = getComputedStyle(element) as CSSStyleDeclaration & { fieldSizing: string }
      // It is as wide as each choice.
      if (fieldSizing === 'content') return false
      ruler.font = font
      return [...element.options].some(({ text }) => ruler.measureText(text).width > element.clientWidth - 30)
    }
    const places = [...document.querySelectorAll<HTMLElement>('button, select, h1, h2, label, .pill, .table')]
    return places.filter(place => place.offsetParent && wide(place)).map(place => place.textContent?.slice(0, 100))
  })

for (const language of languages) {
  test(`every page has its texts in "${language}", and they fit`, async () => {
    const page = await open(`?locked&language=${language}`)
    assert.deepEqual(await cut(page), [], 'locked')
    await page.goto(page.url().replace('locked', 'mode=full'))
    const entries = page.locator('nav [data-action="nav"]')
    await entries.first().waitFor()
    await page.evaluate(() => {
      fake.state.data.preferences.offline = false
      fake.push('state-changed')
    })
    await page.locator('.topbar .online').waitFor()
    assert.ok(((await page.locator('.topbar').boundingBox())?.height ?? 0) < 60, 'the top bar takes one line')
    for (let i = 0; i < (await entries.count()); i++) {
      await entries.nth(i).click()
      assert.deepEqual(await cut(page), [], (await entries.nth(i).textContent()) ?? '')
    }
    assert.deepEqual(
      await page.evaluate(() =>
        (globalThis as unknown as { FernLightLanguages: { missingKeys(): string[] } }).FernLightLanguages.missingKeys(),
      ),
      [],
    )
  })
}

test('the top bar keeps to one line, and says how many clients there are where the window is wide enough', async () => {
  const long = 'Harrington, Hedge Layers and Wrought-Iron Gate Makers of Llanfairpwllgwyngyll'
  for (const language of languages) {
    const page = await open(`?google&language=${language}`)
    for (const width of [1320, 1600, 1920]) {
      await page.setViewportSize({ width, height: 900 })
      for (const [label, offline] of [
        ['Rowan Garden Care', true],
        ['Rowan Garden Care', false],
        [long, false],
      ] as const) {
        const [height, told] = await page.evaluate(
          async ([label, offline]) => {
            fake.state.data.preferences.offline = offline
            for (const business of fake.state.businesses) business.label = label
            fake.push('state-changed')
            await new Promise(done => setTimeout(done, 20))
            const facts = document.querySelector('.facts')
            const end = facts?.getBoundingClientRect().bottom ?? 0
            const seen = [...(facts?.children ?? [])].filter(fact => fact.getBoundingClientRect().top < end)
            return [document.querySelector('.topbar')?.clientHeight ?? 0, seen.map(fact => fact.textContent?.replace(/.*: /, ''))]
          },
          [label, offline] as const,
        )
        assert.ok(height < 60, `${language}, ${width}, ${label}`)
        if (width === 1920 && offline) assert.equal(told[0], '5', language)
      }
    }
  }
})
