// What a person waits for after a small change, on a business with years of records: from the click to the repainted screen.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { PASSWORD, program } from '../app/main/program.fake.ts'
import type { Sample } from '../app/main/saving/save-metrics.ts'
import { startProgram } from '../test/program.ts'
import { prepareBrowser } from './browser.ts'
import { buildPage } from './build-page.ts'
import { median } from './median.ts'
import { sampleBusiness } from './sample-business.ts'

const INVOICES = 3000
const RUNS = 9

interface Times {
  changes: number[]
  repaints: number[]
  saves: Sample[]
}

/** In the page: marks the first client inactive and active in turn; then only repaints the list, without the main side. */
const MEASURE = `(async () => {
  const until = (act, done) => new Promise(resolve => {
    const start = performance.now()
    new MutationObserver((_, observer) => {
      if (!done()) return
      observer.disconnect()
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)))
    }).observe(document.querySelector('#app'), { subtree: true, childList: true })
    act()
  })
  const button = () => document.querySelector('[data-action="client-active"]')
  const change = () => {
    const before = button().textContent
    return until(() => button().click(), () => button().textContent !== before)
  }
  const repaint = () => {
    const list = document.querySelector('[name="contactFilter"]')
    list.value = list.value === 'all' ? 'active' : 'all'
    return until(() => list.dispatchEvent(new Event('change', { bubbles: true })), () => true)
  }
  const times = { changes: [], repaints: [] }
  for (let run = 0; run < ${RUNS}; run++) {
    times.changes.push(await change())
    await new Promise(done => setTimeout(done, 300))
  }
  for (let run = 0; run < ${RUNS}; run++) times.repaints.push(await repaint())
  const { value } = await desktop.publicState()
  return { ...times, saves: value.storageSafety.performance.samples.slice(-${RUNS}) }
})()`

/** A folder in which the program finds such a business. */
async function business(folder: string) {
  const { open, save, state } = await program({ after() {} }, { folder })
  await open()
  const { session } = state
  if (!session) return
  const { installationId, access } = session.db
  session.db = { ...sampleBusiness({ invoices: INVOICES }), installationId, access }
  await save(({ company }) => {
    company.phone = '0113 496 0001'
  })
}

async function measure(folder: string): Promise<Times> {
  await business(folder)
  const running = await startProgram({ folder })
  try {
    const { page } = running
    await page.getByLabel('Password').fill(PASSWORD)
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: 'Clients' }).click()
    await page.getByLabel('Show').selectOption('All')
    return await page.evaluate<Times>(MEASURE)
  } finally {
    await running.end()
  }
}

export async function benchChange() {
  prepareBrowser()
  await buildPage()
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  try {
    const { changes, repaints, saves } = await measure(folder)
    const state = median(saves.map(({ phases }) => phases['stateProjection'] ?? 0))
    const save = median(saves.map(({ totalMs }) => totalMs)) - state
    const [all, paint] = [median(changes), median(repaints)]
    const shares = { save, state, transfer: all - save - state - paint, paint }
    const parts = Object.entries(shares).map(([name, ms]) => `${name} ${ms.toFixed(0)}`)
    console.log(`click to changed screen  ${all.toFixed(0)} ms with ${INVOICES} invoices: ${parts.join(', ')}`)
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

if (import.meta.main) {
  await benchChange()
  process.exit()
}
