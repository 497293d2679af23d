import assert from 'node:assert/strict'
import { test } from 'node:test'
import { preview } from './preview.ts'

const open = preview()

test('ticks stay while pages are turned, and go with what is no longer listed', async () => {
  const page = await open()
  const seen = await page.evaluate(async () => {
    const path = '/renderer.js'
    const { createShell } = await import(path)
    const shell = createShell()
    let rows = Array.from({ length: 60 }, (_, i) => `Job ${i + 1}`)
    const text = (markup: string) => ({ [Symbol.for('markup')]: markup })
    const source = (drawing: object) =>
      Object.getOwnPropertySymbols(drawing)
        .map(mark => (drawing as Record<symbol, string>)[mark])
        .join('')
    const entry = {
      rows: (_ux: unknown, found: (row: string) => boolean) => rows.filter(found),
      tick: (_ux: unknown, row: string) => row,
      draw: (_ux: unknown, shown: string[], boxes: { all(label: string): object; one(id: string, label: string): object }) =>
        text(`${source(boxes.all('All'))}<ul>${shown.map(row => `<li>${source(boxes.one(row, row))}</li>`).join('')}</ul>`),
    }
    Object.assign(shell, { registry: { ...shell.registry, list: () => ({ entry, context: () => shell }) } })
    const main = document.querySelector('main')
    if (main) main.innerHTML = source(shell.list('job'))
    const box = (name: string) => document.querySelector(`main input[aria-label="${name}"]`) as HTMLInputElement
    const tick = (name: string, checked = true) => {
      box(name).checked = checked
      shell.tickRow('job', box(name))
    }
    const steps: unknown[] = []
    const note = () => steps.push([shell.ticked('job').length, box('All').checked, box('All').indeterminate])
    tick('Job 2')
    note()
    shell.turnList('job', 1)
    note()
    tick('All')
    note()
    rows = rows.filter(row => row !== 'Job 2')
    shell.turnList('job', -1)
    note()
    shell.searchList('job', 'job 60')
    note()
    return [...steps, document.querySelectorAll('main li').length]
  })
  assert.deepEqual(seen, [[1, false, true], [1, false, false], [11, true, false], [10, false, true], [0, false, false], 1])
})

test('a row stays under the pointer when it is ticked, though buttons appear above the list', async () => {
  const page = await open('?mode=full')
  await page.setViewportSize({ width: 1400, height: 1200 })
  await page.locator('[data-view="documents"]').click()
  const box = page.locator('tbody input[type="checkbox"]').nth(1)
  const place = () => box.evaluate(box => box.getBoundingClientRect().top)
  const before = await place()
  await box.click()
  await page.getByText('Selected: 1').waitFor()
  assert.equal(await place(), before)
})
