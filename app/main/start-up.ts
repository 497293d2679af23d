import { join } from 'node:path'
import * as dialogPage from '../dialogs/dialog-protocol.ts'
import * as textMenu from '../dialogs/text-context-menu.ts'
import type { Host } from '../host/host.ts'
import { can } from '../records/users.ts'
import { scripts, styles } from '../ui/scripts.ts'
import { createFrame, register } from './frame.ts'
import { presentOnFirstScreen, showWindow } from './lifecycle.ts'
import { createMainWindow } from './main-window.ts'
import { loadMeta } from './metadata.ts'
import { respond } from './page-files.ts'
import { currentUser, type ProcessState } from './process.ts'
import { shellHandlers } from './shell.ts'

/** Opens the installation's storage, then the window on it. */
export async function startUp(host: Host, state: ProcessState, { background }: { background: boolean }): Promise<void> {
  host.setAppUserModelId('uk.zrnpane.desktop')
  host.requests(createFrame(state, register(shellHandlers(host, state))))
  loadMeta(state)
  host.serve(
    respond({
      folder: join(import.meta.dirname, '../../build/page'),
      names: ['index.html', 'brand-icon.png', ...styles.map(({ name }) => `${name}.css`), ...scripts.map(({ name }) => `${name}.js`)],
      asset: () => undefined,
      dialog: dialogPage.respond(join(import.meta.dirname, '../../build/dialog')),
      locked: () => !can(currentUser(state), 'invoices.view'),
      document: () => undefined,
    }),
  )
  const window = await createMainWindow(host, state.folder)
  state.window = window
  textMenu.install(window, () => state.meta.locale ?? 'en')
  if (!background) presentOnFirstScreen(window, host.platform)
  window.load('fernlight://app/index.html').catch((error: Error) => console.error(error.message))
  host.on('second-launch', () => showWindow(window))
}
