// What the program's helper does on a Windows desktop, asked as the program asks it.

import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { after, before, describe, test } from 'node:test'
import { commandLine, windowsDesktop } from '../../app/host/chromium/windows/desktop.ts'
import { buildHelpers, helperFile } from '../../tools/helpers.ts'
import { wineEnvironment, windowsPath } from '../../tools/wine.ts'
import { PIXEL } from '../printer.ts'
import { until } from '../screen.ts'
import { startWindows } from './own-windows.ts'

const env = wineEnvironment()
const program = helperFile('ZRNDesktop')
const icon = join(import.meta.dirname, '../../app/ui/brand-icon.png')

describe('the desktop helper', { skip: !env && 'needs wine' }, () => {
  const desktop = windowsDesktop(['wine', program])
  const ends: (() => void)[] = []
  let windows: Awaited<ReturnType<typeof startWindows>>

  before(async () => {
    buildHelpers()
    windows = await startWindows({ after: end => void ends.unshift(end) }, env ?? {})
    Object.assign(process.env, windows.env)
    await desktop.start()
    await until(() => desktop.ready)
  })
  after(() => {
    for (const end of ends) end()
  })

  test('a line that makes no sense harms nothing, and the end of the program is its end', async () => {
    const helper = spawn('wine', [program], { stdio: ['pipe', 'pipe', 'ignore'] })
    const nonsense = [
      String.raw`
        {
        []
        null
        {}
        {"id":1
        {"id":2,}
        {"id":3 "do":"untray"}
        {"id":4,"do":{"a":1}}
        {"id":-5}
        {"id":6,"do":"untray
        {"id":7,"do":"\
        {"id":8,"do":"\u12
        {"id":9,"do":"\x41"}
        {"id":10,"menu":["a",
        {"id":11,"do":"un\u0000tray"}
        {"id":12} {"id":13}`,
      '{"id":14,"do":"un\0tray"}',
      `{"id":${'1'.repeat(40)}}`,
      `{"id":15${',"a":"b"'.repeat(50)}}`,
    ]
    const read = [
      '{"id":20}',
      '{"id":21,"do":"fly"}',
      ' { "id" : 22 , "do" : "\\u0075ntray", "menu" : [ ] , "a" : [ "" , "b" ] } ',
      `{"id":23,"do":"tray","tip":"${'😀'.repeat(500_000)}","icon":"${'x'.repeat(40_000)}"}`,
      '{"id":24,"do":"show","window":987654321}',
    ]
    for (const line of [...nonsense, ...read]) helper.stdin.write(`${line}\n`)
    // Broken UTF-8 in a text, and then in a line's place
    helper.stdin.write(Buffer.concat([Buffer.from('{"id":25,"do":"'), Buffer.from([0xff, 0xc3, 0x28, 0xed, 0xa0]), Buffer.from('"}\n')]))
    helper.stdin.end(Buffer.from([0xff, 0xfe, 0x0a, 0x1a, 0x00, 0x0a]))
    let said = ''
    helper.stdout.on('data', data => {
      said += data
    })
    const [status] = (await once(helper, 'close')) as [number]
    const answers = said
      .trim()
      .split('\n')
      .map(line => JSON.parse(line) as object)
    assert.deepEqual(answers, [
      { event: 'ready', index: 0 },
      { id: 20, ok: false, error: 1 },
      { id: 21, ok: false, error: 1 },
      { id: 22, ok: true },
      { id: 23, ok: true },
      { id: 24, ok: false, error: 1400 },
      { id: 25, ok: false, error: 1 },
    ])
    assert.equal(status, 0)
  })

  test('the icon beside the clock opens the program, has its menu, and goes', async () => {
    const chosen: string[] = []
    const menu = ['Open ZRN Pane', 'Lock records', 'Quit'].map(label => ({ label, click: () => void chosen.push(label) }))
    const tray = desktop.tray({ icon, tooltip: 'ZRN Pane', menu, doubleClick: () => void chosen.push('double click') })
    const bar = await until(windows.icons)
    const place = ['mousemove', '--window', bar, '10', '10']
    await until(() => {
      if (!chosen.length) windows.desktop(...place, 'click', '--repeat', '2', '--delay', '50', '1')
      return chosen.length
    })
    assert.equal(chosen[0], 'double click')
    windows.desktop(...place, 'click', '3')
    const entry = await until(() => {
      windows.desktop('mousemove', '--window', bar, '30', '35', 'click', '1')
      return chosen.find(what => what !== 'double click')
    })
    assert.equal(entry, 'Lock records')
    tray.destroy()
    await until(() => !windows.icons())
  })

  test('a notice brings an icon of its own', async () => {
    desktop.notify({ title: 'ZRN Pane reminder', text: 'You have a saved reminder.'.repeat(20), silent: true, click() {} })
    await until(windows.icons)
  })

  test('the program starts with Windows, or not', async () => {
    const item = () => windows.wine('reg', 'query', String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Run`, '/v', 'ZRN Pane')
    const command = commandLine(String.raw`C:\My programs\ZRNPane.exe`, '--background')
    desktop.startWithWindows(command)
    await until(() => item().includes(String.raw`"C:\My programs\ZRNPane.exe" --background`))
    desktop.startWithWindows('')
    await until(() => !item().includes('ZRN Pane'))
  })

  test('what can’t be opened is said, and no program is started in a folder’s place', async () => {
    for (const path of [windowsPath('/no such folder'), String.raw`C:\windows\notepad.exe`, String.raw`C:\windows\notepad`])
      assert.equal(await desktop.open(path, true), false, path)
    assert.equal(await desktop.open('no-such-kind:anything', false), false)
  })

  test('a window goes out of sight and comes back', async t => {
    const notepad = spawn('wine', ['notepad'])
    t.after(() => notepad.kill())
    const visible = () => windows.desktop('search', '--onlyvisible', '--name', 'Notepad')
    await until(visible)
    const [, id = ''] = /([0-9a-f]{8}) .*'notepad\.exe'/.exec(windows.wine('winedbg', '--command', 'info process')) ?? []
    const window = await desktop.window(Number.parseInt(id, 16))
    assert.ok(window)
    await window.hide()
    await until(() => !visible())
    await window.show()
    await until(visible)
    assert.deepEqual(await desktop.window(Number.parseInt(id, 16), window), undefined, 'it has no other')
  })

  test('all pages are printed, or none', async () => {
    assert.deepEqual(await desktop.printers(), [])
    windows.addPrinter('Büro')
    assert.deepEqual(await desktop.printers(), ['Büro'])
    assert.equal((await desktop.print('Büro', [PIXEL, 'no picture'])).accepted, false)
    assert.equal((await desktop.print('Another', [PIXEL])).accepted, false)
    assert.deepEqual(await desktop.print('Büro', [PIXEL, PIXEL]), { accepted: true })
    assert.match(windows.paper(), /%%Page: 2 2[^]*%%Pages: 2\n/)
  })
})
