import { spawnSync } from 'node:child_process'
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import { windowsPath } from '../../tools/wine.ts'
import { startScreen } from '../screen.ts'

/**
 * A Windows with a screen of its own, so that tests can run at the same time. What is in its files is everybody's until it changes, so no
 * test may write in the shared one: its files would get second names in the middle of their work.
 */
export async function startWindows(t: { after(end: () => void): void }, shared: NodeJS.ProcessEnv) {
  const { display, desktop } = await startScreen(t)
  const from = String(shared['WINEPREFIX'])
  // Beside it, since the copy consists of links to its files, but for the registry.
  const folder = mkdtempSync(`${from}-`)
  spawnSync('cp', ['--archive', '--link', `${from}/.`, folder])
  for (const file of ['system.reg', 'user.reg', 'userdef.reg']) {
    rmSync(join(folder, file))
    copyFileSync(join(from, file), join(folder, file))
  }
  // Wine has made links of them, to the folders of whoever runs the tests.
  const home = join(folder, 'drive_c/users', userInfo().username)
  for (const { name, parentPath } of readdirSync(home, { withFileTypes: true }).filter(entry => entry.isSymbolicLink())) {
    rmSync(join(parentPath, name))
    mkdirSync(join(parentPath, name))
  }
  const env = { ...shared, DISPLAY: display, WINEPREFIX: folder }
  t.after(() => {
    spawnSync('wineserver', ['--kill'], { env })
    rmSync(folder, { recursive: true, maxRetries: 5 })
  })
  // Otherwise this Windows ends with each program, and the next one takes four seconds longer to start it anew.
  spawnSync('wineserver', ['--persistent'], { env, stdio: 'ignore' })
  // What the first program starts stays, and would hold the pipes of the others.
  spawnSync('wine', ['cmd', '/c', 'exit'], { env, stdio: 'ignore' })
  const wine = (...args: string[]) => spawnSync('wine', args, { env, encoding: 'utf8' }).stdout
  const paper = join(folder, 'paper.ps')

  return {
    env,
    /** The user's folder. */
    home,
    wine,
    /** Clicks and looks for windows. */
    desktop,
    /** Where the icons beside the clock are: without a task bar, wine keeps them in a small window. */
    icons: () => desktop('search', '--onlyvisible', '--class', 'explorer.exe').split('\n')[0],
    addPrinter(name: string) {
      const drivers = join(folder, 'drive_c/windows/system32/spool/drivers/x64/3')
      mkdirSync(drivers, { recursive: true })
      writeFileSync(join(drivers, 'test.ppd'), DRIVER)
      const settings = join(folder, 'printer.reg')
      writeFileSync(settings, `\uFEFF${SETTINGS.replaceAll('PRINTER', name).replace('PAPER', paper)}`, 'utf16le')
      wine('regedit', '/S', windowsPath(settings))
    },
    /** What the printer has put on paper last. */
    paper: () => readFileSync(paper, 'latin1'),
  }
}

const DRIVER = `*PPD-Adobe: "4.3"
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

const SETTINGS = String.raw`Windows Registry Editor Version 5.00

[HKEY_LOCAL_MACHINE\System\CurrentControlSet\Control\Print\Environments\Windows x64\Drivers\Version-3\Test]
"Configuration File"="wineps.drv"
"Data File"="test.ppd"
"Driver"="wineps.drv"
"Version"=dword:00000003

[HKEY_LOCAL_MACHINE\System\CurrentControlSet\Control\Print\Printers\PRINTER]
"Name"="PRINTER"
"Port"="PAPER"
"Printer Driver"="Test"
"Print Processor"="winprint"
"Datatype"="RAW"
"Attributes"=dword:00000040

[HKEY_CURRENT_USER\Software\Microsoft\Windows NT\CurrentVersion\Devices]
"PRINTER"="wineps.drv,LPT1:"
`
