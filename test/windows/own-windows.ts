import { spawnSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { windowsPath } from '../../tools/wine.ts'
import { startScreen } from '../screen.ts'

/** A Windows with a screen and settings of its own, so that tests can run at the same time. The files are everybody's. */
export async function startWindows(t: { after(end: () => void): void }, shared: NodeJS.ProcessEnv) {
  const { display, desktop } = await startScreen(t)
  const folder = mkdtempSync(join(tmpdir(), 'zrn-windows-'))
  const from = String(shared['WINEPREFIX'])
  for (const file of ['system.reg', 'user.reg', 'userdef.reg', '.update-timestamp']) cpSync(join(from, file), join(folder, file))
  for (const name of ['drive_c', 'dosdevices']) symlinkSync(join(from, name), join(folder, name))
  const env = { ...shared, DISPLAY: display, WINEPREFIX: folder }
  t.after(() => {
    spawnSync('wineserver', ['--kill'], { env })
    rmSync(folder, { recursive: true, maxRetries: 5 })
  })
  // What the first program starts stays, and would hold the pipes of the others.
  spawnSync('wine', ['cmd', '/c', 'exit'], { env, stdio: 'ignore' })
  const wine = (...args: string[]) => spawnSync('wine', args, { env, encoding: 'utf8' }).stdout
  const paper = join(folder, 'paper.ps')

  return {
    env,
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
