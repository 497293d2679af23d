import assert from 'node:assert/strict'
import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { after, before, test } from 'node:test'
import type { Page } from 'playwright-core'
import { homeFolder } from './home.ts'
import { type Running, startProgram } from './program.ts'
import { until } from './screen.ts'

const home = homeFolder()
const documents = join(home, 'Documents')
let program: Running

before(async () => {
  mkdirSync(join(documents, 'Invoices'), { recursive: true })
  mkdirSync(join(home, 'Desktop'))
  for (const name of ['INV-9.pdf', 'INV-10.pdf', 'photo.png', '.hidden.pdf', 'Invoices/INV-11.pdf'])
    writeFileSync(join(documents, name), '')
  symlinkSync(join(documents, 'Invoices'), join(documents, 'Latest'))
  program = await startProgram({ entry: 'test/dialogs-program.ts', env: { HOME: home } })
})
after(() => program.end())

/** Opens a dialog; `box` is its window, `answer` what the program gets. */
async function ask(dialog: string, options: object, language = 'en') {
  const opened = program.page.context().waitForEvent('page')
  const call = `desktop.ask(${JSON.stringify([dialog, options, language]).slice(1, -1)})`
  const answer = program.page.evaluate(call)
  const box = await opened
  await box.getByRole('button').last().waitFor()
  return { box, answer }
}
/** The window may go before the key is up again. */
const press = (box: Page, key: string) => box.keyboard.press(key).catch(() => {})
const files = (box: Page) =>
  box
    .getByRole('listbox')
    .getByRole('option')
    .evaluateAll(rows => rows.map(row => row.querySelector('.name')?.textContent))
const PDF = { name: 'PDF', extensions: ['pdf'] }

test('a file is opened by keyboard: into a folder by its first letters, then by its name', async () => {
  const { box, answer } = await ask('showOpenDialog', { filters: [PDF] })
  await box.getByRole('option').first().waitFor()
  assert.deepEqual(await files(box), ['Invoices', 'Latest', 'INV-9.pdf', 'INV-10.pdf'])
  assert.match(await box.getByRole('listbox').getByRole('option').last().innerText(), /\d\s\p{L}+\s20\d\d, \d\d:\d\d/u)
  await box.keyboard.type('la')
  await press(box, 'Enter')
  await box.getByRole('option', { name: 'INV-11.pdf' }).waitFor()
  await press(box, 'ArrowDown')
  await press(box, 'Enter')
  assert.deepEqual(await answer, { canceled: false, filePaths: [join(documents, 'Latest/INV-11.pdf')] })
})

test('an existing file is only replaced after a yes', async () => {
  const { box, answer } = await ask('showSaveDialog', { defaultPath: join(documents, 'INV-12.pdf'), filters: [PDF] })
  await box.getByRole('option').first().waitFor()
  await box.keyboard.type('INV-10')
  await press(box, 'Enter')
  const question = box.getByRole('alertdialog', { name: 'Replace “INV-10.pdf”?' })
  await question.waitFor()
  await press(box, 'Escape')
  await question.waitFor({ state: 'detached' })
  await press(box, 'Enter')
  await question.waitFor()
  await question.getByRole('button', { name: 'Replace' }).click()
  assert.deepEqual(await answer, { canceled: false, filePath: join(documents, 'INV-10.pdf') })
})

test('a new folder is made and chosen; a name that is taken is said at the field', async () => {
  const { box, answer } = await ask('showOpenDialog', { directory: true, createDirectory: true, defaultPath: documents }, 'de')
  await box.getByRole('button', { name: 'Neuer Ordner' }).click()
  const name = box.getByLabel('Name des neuen Ordners')
  await name.fill('Invoices')
  await press(box, 'Enter')
  await box.getByText('Hier gibt es schon eine Datei oder einen Ordner „Invoices“.').waitFor()
  await name.fill('2026')
  await press(box, 'Enter')
  // The question goes first, then the folder is read.
  await until(async () => (await box.getByLabel('Gewählter Ordner').inputValue()) === join(documents, '2026'))
  await box.getByRole('button', { name: 'Ordner wählen' }).click()
  assert.deepEqual(await answer, { canceled: false, filePaths: [join(documents, '2026')] })
  assert.ok(existsSync(join(documents, '2026')))
})
