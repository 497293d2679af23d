// How long a typed letter takes until the invoice's new total stands on the screen.
import { chromium } from 'playwright-core'
import { findBrowser } from '../app/host/chromium/find.ts'
import { servePreview } from './preview.ts'

const LETTERS = 200
const SIZES = [1, 50, 1000]

/** In the page: opens a draft with so many lines and types prices into the last one. Answers the median in milliseconds. */
const typing = (lines: number) => `(async () => {
  const settled = () => new Promise(done => setTimeout(done, 100))
  const draft = fake.state.data.documents.find(document => !document.issued)
  draft.lines = Array(${lines}).fill(draft.lines[0])
  fake.push('state-changed')
  await settled()
  const button = document.createElement('button')
  Object.assign(button.dataset, { action: 'edit-document', id: draft.id })
  document.querySelector('main').append(button)
  button.click()
  await settled()

  const price = [...document.querySelectorAll('[data-line="price"]')].at(-1)
  const times = Array.from({ length: ${LETTERS} }, (_, letter) => {
    const start = performance.now()
    price.value = letter
    price.dispatchEvent(new InputEvent('input', { bubbles: true }))
    document.querySelector('#editorTotals').getBoundingClientRect()
    return performance.now() - start
  })
  return times.sort((a, b) => a - b)[${LETTERS >> 1}]
})()`

export async function benchEditor() {
  const { server, address } = await servePreview()
  const browser = await chromium.launch({ executablePath: findBrowser() ?? '' })
  const times: string[] = []
  for (const lines of SIZES) {
    const page = await browser.newPage()
    await page.goto(address)
    await page.waitForSelector('.shell')
    times.push(`${(await page.evaluate<number>(typing(lines))).toFixed(1)} ms with ${lines}`)
  }
  await browser.close()
  server.close()
  console.log(`letter to new total      ${times.join(', ')} lines`)
}

if (import.meta.main) await benchEditor()
