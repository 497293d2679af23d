// What the program's helper does on a Windows desktop, asked as the program asks it.

import assert from 'node:assert/strict'
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, before, describe, test } from 'node:test'
import { commandLine, windowsDesktop } from '../../app/host/chromium/windows/desktop.ts'
import { buildHelpers, helperFile } from '../../tools/helpers.ts'
import { wineEnvironment, windowsPath } from '../../tools/wine.ts'
import { PIXEL } from '../printer.ts'
import { noScreen, startScreen, until } from '../screen.ts'

const env = noScreen ? undefined : wineEnvironment()
/** Settings and a desktop of its own, since other tests run at the same time; the files are theirs too. */
const windows = mkdtempSync(join(tmpdir(), 'zrn-windows-'))
const program = helperFile('ZRNDesktop')
const icon = join(import.meta.dirname, '../../app/ui/brand-icon.png')

describe('the desktop helper', { skip: noScreen || (!env && 'needs wine') }, () => {
  const wine = (...args: string[]) => spawnSync('wine', args, { encoding: 'utf8' }).stdout
  const desktop = windowsDesktop(['wine', program])
  const ends: (() => void)[] = []
  let look: Awaited<ReturnType<typeof startScreen>>['desktop']

  before(async () => {
    buildHelpers()
    const screen = await startScreen({ after: end => void ends.push(end) })
    look = screen.desktop
    const shared = String(env?.['WINEPREFIX'])
    for (const file of ['system.reg', 'user.reg', 'userdef.reg', '.update-timestamp']) cpSync(join(shared, file), join(windows, file))
    for (const folder of ['drive_c', 'dosdevices']) symlinkSync(join(shared, folder), join(windows, folder))
    Object.assign(process.env, env, { DISPLAY: screen.display, WINEPREFIX: windows })
    // What the first program starts stays, and would hold the pipes of the others.
    spawnSync('wine', ['cmd', '/c', 'exit'], { stdio: 'ignore' })
    await desktop.start()
    assert.ok(desktop.ready)
  })

  after(() => {
    spawnSync('wineserver', ['--kill'])
    for (const end of ends) end()
    rmSync(windows, { recursive: true, maxRetries: 5 })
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
    // Without a task bar, wine keeps such icons in a small window.
    const bar = () => look('search', '--onlyvisible', '--class', 'explorer.exe').split('\n')[0]
    const place = ['mousemove', '--window', await until(bar), '10', '10']
    await until(() => {
      if (!chosen.length) look(...place, 'click', '--repeat', '2', '--delay', '50', '1')
      return chosen.length
    })
    assert.equal(chosen[0], 'double click')
    look(...place, 'click', '3')
    await until(() => {
      look('mousemove_relative', '20', '25', 'click', '1')
      return chosen.at(-1) !== 'double click'
    })
    assert.equal(chosen.at(-1), 'Lock records')
    tray.destroy()
    await until(() => !bar())
  })

  test('a notice brings an icon of its own', async () => {
    desktop.notify({ title: 'ZRN Pane reminder', text: 'You have a saved reminder.'.repeat(20), silent: true, click() {} })
    const seen = () => look('search', '--onlyvisible', '--class', 'explorer.exe')
    await until(seen)
  })

  test('the program starts with Windows, or not', async () => {
    const item = () => wine('reg', 'query', String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Run`, '/v', 'ZRN Pane')
    const command = commandLine(String.raw`C:\My programs\ZRNPane.exe`, '--background')
    desktop.startWithWindows(command)
    await until(() => item().includes(String.raw`"C:\My programs\ZRNPane.exe" --background`))
    desktop.startWithWindows('')
    await until(() => !item().includes('ZRN Pane'))
  })

  test('what can’t be opened is said', async () => {
    assert.equal(await desktop.open(windowsPath('/no such folder'), true), false)
    assert.equal(await desktop.open('no-such-kind:anything', false), false)
  })

  test('a window goes out of sight and comes back', async t => {
    const notepad = spawn('wine', ['notepad'])
    t.after(() => notepad.kill())
    const visible = () => look('search', '--onlyvisible', '--name', 'Notepad')
    await until(visible)
    const [, id = ''] = /([0-9a-f]{8}) .*'notepad\.exe'/.exec(wine('winedbg', '--command', 'info process')) ?? []
    const window = await desktop.window(Number.parseInt(id, 16))
    assert.ok(window)
    await window.hide()
    await until(() => !visible())
    await window.show()
    await until(visible)
    assert.deepEqual(await desktop.window(Number.parseInt(id, 16), window), undefined, 'it has no other')
  })

  test('all pages are printed, or none', async () => {
    const folder = join(windows, 'drive_c/windows/system32/spool/drivers/x64/3')
    const paper = join(windows, 'paper.ps')
    assert.deepEqual(await desktop.printers(), [])
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, 'test.ppd'), PRINTER)
    const settings = join(folder, 'test.reg')
    writeFileSync(settings, `\uFEFF${registry(paper)}`, 'utf16le')
    wine('regedit', '/S', windowsPath(settings))

    assert.deepEqual(await desktop.printers(), ['Büro'])
    assert.equal((await desktop.print('Büro', [PIXEL, 'no picture'])).accepted, false)
    assert.equal((await desktop.print('Another', [PIXEL])).accepted, false)
    assert.deepEqual(await desktop.print('Büro', [PIXEL, PIXEL]), { accepted: true })
    assert.match(readFileSync(paper, 'latin1'), /%%Page: 2 2[^]*%%Pages: 2\n/)
  })
})

const PRINTER = `*PPD-Adobe: "4.3"
*LanguageLevel: "3"
*ColorDevice: True
*DefaultResolution: 300dpi
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4: "<</PageSize[595 842]>>setpagedevice"
*CloseUI: *PageSize
*DefaultImageableArea: A4
*ImageableArea A4: "12 12 583 830"
*DefaultPaperDimension: A4
*PaperDimension A4: "595 842"
*DefaultFont: Courier
*Font Courier: Standard "(1)" Standard ROM
`

const registry = (paper: string) => String.raw`Windows Registry Editor Version 5.00

[HKEY_LOCAL_MACHINE\System\CurrentControlSet\Control\Print\Environments\Windows x64\Drivers\Version-3\Test]
"Configuration File"="wineps.drv"
"Data File"="test.ppd"
"Driver"="wineps.drv"
"Version"=dword:00000003

[HKEY_LOCAL_MACHINE\System\CurrentControlSet\Control\Print\Printers\Büro]
"Name"="Büro"
"Port"="${paper}"
"Printer Driver"="Test"
"Print Processor"="winprint"
"Datatype"="RAW"
"Attributes"=dword:00000040

[HKEY_CURRENT_USER\Software\Microsoft\Windows NT\CurrentVersion\Devices]
"Büro"="wineps.drv,LPT1:"
`
