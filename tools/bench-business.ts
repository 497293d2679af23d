// What a person waits for in a business with years of records: from the key or click to the painted screen, in the real program.

import { scryptSync } from 'node:crypto'
import { cpSync, existsSync, mkdtempSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { PASSWORD, program } from '../app/main/program.fake.ts'
import { COSTS } from '../app/vault/password-key.ts'
import { switches } from '../app/host/chromium/browser.ts'
import { startProgram } from '../test/program.ts'
import { bareBrowser } from './bench-program.ts'
import { prepareBrowser } from './browser.ts'
import type { Desktop } from '../app/ui/desktop.ts'
import { buildPage } from './build-page.ts'
import { median } from './median.ts'
import { sampleBusiness } from './sample-business.ts'

declare const desktop: Desktop

const SIZES = [300, 3000, 30_000]
const OPENINGS = 3
const CHANGES = 5
const REST = 40_000
/** As many as the program takes at once. */
const ARCHIVE = 500

/** In the page: does something and answers how long it takes until the screen shows it. */
const DRIVER = `globalThis.bench = {
  until: (act, done) => new Promise(resolve => {
    const start = performance.now()
    const look = () => done() && (observer.disconnect(), requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start))))
    const observer = new MutationObserver(look)
    setTimeout(() => resolve(NaN), 60_000)
    observer.observe(document.body, { subtree: true, childList: true, characterData: true, attributes: true })
    act()
  }),
  press(action, data = {}) {
    const button = document.createElement('button')
    Object.assign(button.dataset, { action, ...data })
    document.querySelector('main').append(button)
    button.click()
    button.remove()
  },
  unlock: () => bench.until(() => document.querySelector('form[data-form="unlock"]').requestSubmit(), () => document.querySelector('.shell')),
  go: view => bench.until(() => document.querySelector('[data-action="nav"][data-view="' + view + '"]').click(),
    () => document.querySelector('[data-view="' + view + '"][aria-current="page"]')),
  all: () => bench.until(() => {
    const list = document.querySelector('[name="contactFilter"]')
    list.value = 'all'
    list.dispatchEvent(new Event('change', { bubbles: true }))
  }, () => true),
  client() {
    const button = () => document.querySelector('[data-action="client-active"]')
    const before = button().textContent
    return bench.until(() => button().click(), () => button() && button().textContent !== before)
  },
  async payment(id) {
    const form = () => document.querySelector('form[data-form="payment"]')
    await bench.until(() => bench.press('payment', { id }), form)
    form().amount.value = '0.01'
    for (const box of form().querySelectorAll('[type="checkbox"]')) box.checked = true
    return bench.until(() => form().requestSubmit(), () => !form())
  },
  async unpaid() {
    const { value } = await desktop.publicState()
    const paid = ({ payments }) => payments.reduce((sum, { amount }) => sum + amount, 0)
    return value.data.documents.find(document => document.issued && !document.cancelled && paid(document) < document.total - 100).id
  },
}; 0`

/** A folder in which the program finds such a business. Making one takes minutes, so it is kept. */
export async function business(invoices: number): Promise<string> {
  const folder = join(import.meta.dirname, '../build/bench', String(invoices))
  const made = join(folder, 'made')
  const source = readFileSync(join(import.meta.dirname, 'sample-business.ts'), 'utf8')
  if (existsSync(made) && readFileSync(made, 'utf8') === source) return folder
  rmSync(folder, { recursive: true, force: true })
  const { open, save, state, lock } = await program({ after() {} }, { folder })
  await open()
  const { session } = state
  if (!session) throw new Error('No business is open.')
  const { installationId, access } = session.db
  session.db = { ...sampleBusiness({ invoices }), installationId, access }
  await save(({ company }) => {
    company.phone = '0113 496 0001'
  })
  await lock()
  writeFileSync(made, source)
  return folder
}

interface Times {
  [what: string]: number[]
}

interface Measured {
  times: Times
  /** Right after all that, and once the program has tidied up while nobody does anything: as it is for most of the day. */
  memory: { atWork: number; atRest: number }
  written: number
  vault: number
}

async function measure(source: string): Promise<Measured> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  cpSync(source, folder, { recursive: true })
  const running = await startProgram({ folder, alone: 1000, env: { HOME: folder } })
  try {
    const { page, process } = running
    const times: Times = {}
    const time = async (what: string, script: string) => (times[what] ??= []).push(await page.evaluate<number>(`bench.${script}`))
    await page.evaluate(DRIVER)
    for (let opening = 0; opening < OPENINGS; opening++) {
      await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
      // A program that has just started is slower at everything than one that was only locked.
      const when = opening === 0 ? 'just started' : 'after a lock'
      await time(`unlock, ${when}`, 'unlock()')
      await page.evaluate(`bench.go('clients')`)
      await page.evaluate('bench.all()')
      await quiet(page)
      await time(`first save, ${when}`, 'client()')
      await quiet(page)
      if (opening < OPENINGS - 1) {
        await page.getByRole('button', { name: 'Switch user / Lock' }).first().click()
        await page.getByLabel('Password', { exact: true }).waitFor()
        await page.evaluate(DRIVER)
      }
    }
    const before = writtenBy(process.pid)
    for (let change = 0; change < CHANGES; change++) {
      await time('later save', 'client()')
      await quiet(page)
    }
    const written = (writtenBy(process.pid) - before) / CHANGES
    const id = await page.evaluate<string>('bench.unpaid()')
    for (let change = 0; change < CHANGES; change++) {
      await time('payment', `payment('${id}')`)
      await quiet(page)
    }
    await page.keyboard.press('Escape')
    for (const view of ['documents', 'clients', 'dashboard', 'documents', 'clients', 'dashboard', 'documents'])
      await time('page change', `go('${view}')`)
    const atWork = memoryOf(process.pid)
    await page.waitForTimeout(REST)
    const atRest = memoryOf(process.pid)
    for (let run = 0; run < OPENINGS; run++) {
      const { opened, saved } = await saveAs(page, id => desktop.documentPdfSave(id), id, join(folder, `${run}.pdf`))
      ;(times['PDF, to the choice of a place'] ??= []).push(opened)
      ;(times['PDF, from there to the file'] ??= []).push(saved)
    }
    const ids = await page.evaluate(async most => {
      const state = await desktop.publicState()
      if (!state.ok) throw new Error(state.error)
      return state.value.data.documents.flatMap(({ id, issued }) => (issued ? [id] : [])).slice(0, most)
    }, ARCHIVE)
    const { saved } = await saveAs(page, ids => desktop.documentArchiveExport({ ids }), ids, join(folder, 'invoices.zip'))
    times[`ZIP of up to ${ARCHIVE} invoices`] = [saved]
    return { times, memory: { atWork, atRest }, written, vault: statSync(join(folder, 'business.flvault')).size }
  } finally {
    await running.end()
    rmSync(folder, { recursive: true, force: true })
  }
}

/** Has the program save a file: the time until its window asks where, and from the answer until all is done. */
async function saveAs<T>(page: Page, save: (what: T) => Promise<unknown>, what: T, file: string) {
  const window = page.context().waitForEvent('page')
  const start = performance.now()
  const done = page.evaluate(save as never, what)
  const asking = await window
  await asking.getByRole('button', { name: 'Save', exact: true }).waitFor()
  const opened = performance.now() - start
  // Somebody looks for the place meanwhile.
  await quiet(page)
  await asking.getByLabel('File name').fill(file)
  const answered = performance.now()
  await asking.keyboard.press('Enter')
  await done
  if (!existsSync(file)) throw new Error(`${file} was not saved.`)
  return { opened, saved: performance.now() - answered }
}

/** A person takes a moment before the next thing. */
const quiet = (page: Page) => page.waitForTimeout(700)

const from = (pid: number | undefined, file: string, name: string) =>
  Number(new RegExp(`^${name}:\\s+(\\d+)`, 'm').exec(readFileSync(`/proc/${pid}/${file}`, 'utf8'))?.[1])
const writtenBy = (pid: number | undefined) => from(pid, 'io', 'write_bytes')
export const memoryOf = (pid: number | undefined) => from(pid, 'status', 'VmRSS') * 1024

/** What the same computer takes for work that never changes, so that two runs can be compared. */
function units(): Record<string, number> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'))
  const content = Buffer.alloc(10_000_000, 'ledger')
  const time = (work: () => void) =>
    median(
      Array.from({ length: 7 }, () => {
        const start = performance.now()
        work()
        return performance.now() - start
      }),
    )
  const write = time(() => {
    writeFileSync(join(folder, 'next'), content, { flush: true })
    renameSync(join(folder, 'next'), join(folder, 'file'))
  })
  const key = time(() => void scryptSync(PASSWORD, 'sixteen bytes in', 32, COSTS.keySlot))
  rmSync(folder, { recursive: true })
  return { 'write and flush 10 MB': write, 'one password key': key }
}

export async function benchBusiness(sizes: readonly number[] = SIZES) {
  prepareBrowser()
  await buildPage()
  const line = (name: string, values: string[]) => console.log(name.padEnd(25), ...values.map(value => value.padStart(15)))
  const ms = (time: number) => `${time.toFixed(0)} ms`
  const mb = (bytes: number) => `${(bytes / 1e6).toFixed(1)} MB`
  switches.set('headless', '')
  const alone: number[] = []
  for (let run = 0; run < 3; run++) alone.push(await bareBrowser())
  for (const [name, time] of Object.entries({ ...units(), 'the bare browser': median(alone) })) line(name, [ms(time)])
  const all: Measured[] = []
  for (const invoices of sizes) all.push(await measure(await business(invoices)))
  line(
    '',
    sizes.map(invoices => `${invoices} invoices`),
  )
  const row = (name: string, value: (measured: Measured) => string) => line(name, all.map(value))
  for (const what of Object.keys(all[0]?.times ?? {})) row(what, ({ times }) => ms(median(times[what] ?? [])))
  row('written in one save', ({ written }) => mb(written))
  row('vault file', ({ vault }) => mb(vault))
  row('main side at work', ({ memory }) => mb(memory.atWork))
  row('main side at rest', ({ memory }) => mb(memory.atRest))
}
