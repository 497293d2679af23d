import assert from 'node:assert/strict'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { temporaryFolder } from '../../../vault/folder.fake.ts'
import { commandLine, windowsDesktop } from './desktop.ts'

// Stands in for the helper: keeps what it is asked, and dies of a print.
const HELPER = `
  const { appendFileSync } = require('node:fs')
  console.log('{"event":"ready"}')
  require('node:readline').createInterface({ input: process.stdin }).on('line', line => {
    appendFileSync(process.argv[2], line + '\\n')
    const { id, do: what } = JSON.parse(line)
    if (what === 'print') process.exit()
    console.log(JSON.stringify({ id, ok: true }))
    if (what === 'tray') console.log('{"event":"menu","index":1}')
  }).on('close', () => process.exit())`

test('a helper that ends by itself costs nothing but its answers, and the icon comes back with the next one', async t => {
  const folder = temporaryFolder(t)
  const [program, asked] = [join(folder, 'helper.cjs'), join(folder, 'asked')] as const
  writeFileSync(program, HELPER)
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] })

  const desktop = windowsDesktop([process.execPath, program, asked])
  assert.equal(await desktop.open('https://example.com/', false), false, 'not started yet')
  await desktop.start()
  const clicks = Promise.withResolvers<void>()
  let again = clicks
  const menu = [
    { label: 'Bread & butter', click: () => assert.fail() },
    { label: 'Lock', click: () => again.resolve() },
  ]
  desktop.tray({ icon: 'icon.png', tooltip: 'ZRN Pane', menu, doubleClick() {} })
  await clicks.promise

  assert.equal((await desktop.print('Office', [])).accepted, false)
  assert.equal(desktop.ready, false)
  again = Promise.withResolvers<void>()
  t.mock.timers.tick(59_000)
  await nextTurn()
  assert.equal(desktop.ready, false, 'not at once')
  t.mock.timers.tick(1_000)
  await again.promise
  const icons = readFileSync(asked, 'utf8').match(/"do":"tray".*"menu":\["Bread && butter","Lock"\]/g)
  assert.equal(icons?.length, 2)
})

test('a program that can’t be started is no helper', async t => {
  const folder = temporaryFolder(t)
  const damaged = join(folder, 'damaged.exe')
  writeFileSync(damaged, '')
  // The last one fails at once on Linux, as the damaged one does on Windows.
  for (const program of ['/no such program', damaged, join(damaged, 'below')]) {
    const desktop = windowsDesktop([program])
    await desktop.start()
    assert.deepEqual([desktop.ready, await desktop.printers()], [false, []])
  }
})

test('Windows splits a command line where it should', () => {
  const command = commandLine(String.raw`C:\Program Files\ZRN Pane\ZRNPane.exe`, '--background')
  assert.equal(command, String.raw`"C:\Program Files\ZRN Pane\ZRNPane.exe" --background`)
})
