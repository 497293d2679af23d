import { mkdirSync } from 'node:fs'
import { chromiumHost } from './host/chromium/host.ts'
import type { Dialogs } from './host/host.ts'
import { commandLine } from './main/command-line.ts'

const dialogs = {} as Dialogs
const host = chromiumHost({ dialogs: () => dialogs })
const launch = commandLine(host.launch.args)
if (launch.folder) host.folders.userData = launch.folder
if (!(await host.singleInstance(host.folders.userData))) process.exit(0)
mkdirSync(host.folders.userData, { recursive: true, mode: 0o700 })
host.on('all-windows-closed', () => host.quit())

// The browser takes its time: meanwhile the rest of the program is read.
const desktop = host.start()
const [{ createProcess }, { startUp }, { programDialogs }] = await Promise.all([
  import('./main/process.ts'),
  import('./main/start-up.ts'),
  import('./dialogs/program-dialogs.ts'),
])
const state = createProcess({ folder: host.folders.userData, protection: host.protectedStrings })
Object.assign(
  dialogs,
  programDialogs(host, () => state.meta.locale ?? 'en'),
)
try {
  await desktop
  await state.writes.run(() => startUp(host, state, launch))
} catch (error) {
  await host.errorBox('ZRN Pane could not start', (error as Error).message)
  process.exit(1)
}
