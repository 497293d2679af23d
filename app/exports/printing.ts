import type { Main } from '../contract.ts'
import { type AppWindow, type Host, inHiddenWindow, type Page, type PrintResult } from '../host/host.ts'

/** Lets the user choose a printer for a page. Nobody has to choose before the business can be locked, and after that nothing is printed. */
export function printer(main: Main, host: Host): (page: Page) => Promise<PrintResult> {
  let printing: AppWindow | undefined
  main.onLock(() => printing?.destroy())
  return page =>
    inHiddenWindow(host, page, window => {
      main.requireOpen()
      printing = window
      return main.asking(() => window.print())
    })
}
