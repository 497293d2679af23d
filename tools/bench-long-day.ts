// Whether the program needs more and more memory: 500 saves and 2,000 page changes, as in some weeks without a restart.

import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { PASSWORD } from '../app/main/program.fake.ts'
import { startProgram } from '../test/program.ts'
import { business, memoryOf } from './bench-business.ts'

const SAVES = 500
const PAGES = 2000
const PARTS = 5

/** In the page: so many changes of a client, or of the page. */
const save = (count: number) => `(async () => {
  for (let i = 0; i < ${count}; i++) {
    const [client] = state.value.data.clients
    const answer = await desktop.recordChange({ pageState: state.value.number }, i % 2 ? 'client-active' : 'client-inactive', { id: client.id, reason: '' })
    if (!answer.ok) throw new Error(answer.error)
    state.value.number = answer.value.number
  }
})()`
const walk = (count: number) => `(async () => {
  for (let i = 0; i < ${count}; i++) {
    document.querySelector('[data-action="nav"][data-view="' + ['documents', 'clients', 'dashboard'][i % 3] + '"]').click()
    await new Promise(requestAnimationFrame)
  }
})()`

export async function benchLongDay() {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  cpSync(await business(300), folder, { recursive: true })
  const running = await startProgram({ folder })
  try {
    const { page, process } = running
    await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
    await page.keyboard.press('Enter')
    await page.locator('.shell').waitFor()
    await page.evaluate('desktop.publicState().then(state => { globalThis.state = state })')
    const session = await page.context().newCDPSession(page)
    const memory = async () => {
      await session.send('HeapProfiler.collectGarbage')
      const { usedSize } = await session.send('Runtime.getHeapUsage')
      return `${(memoryOf(process.pid) / 1e6).toFixed(0)} + ${(usedSize / 1e6).toFixed(0)}`
    }
    const found = [await memory()]
    for (let part = 0; part < PARTS; part++) {
      await page.evaluate(save(SAVES / PARTS))
      await page.evaluate(walk(PAGES / PARTS))
      found.push(await memory())
    }
    console.log(`memory in MB, main side + page, at the start and after each fifth of ${SAVES} saves and ${PAGES} page changes:`)
    console.log(found.join(', '))
  } finally {
    await running.end()
    rmSync(folder, { recursive: true, force: true })
  }
}

if (import.meta.main) {
  await benchLongDay()
  process.exit()
}
