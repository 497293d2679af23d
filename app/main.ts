import { chromiumHost } from './host/chromium/host.ts'
import type { Dialogs } from './host/host.ts'
import { commandLine } from './main/command-line.ts'
import { configure } from './main/window/cursor-policy.ts'
import { emptyWindow } from './main/window/colours.ts'

const dialogs = {} as Dialogs
const host = chromiumHost({ dialogs: () => dialogs })
const { folders, platform } = host
configure(host, platform)

const launch = commandLine(host.launch.args)
if (launch.fault) {
  await host.errorBox('ZRN Pane could not start', launch.fault)
  process.exit(1)
}
if (launch.folder) folders.userData = launch.folder

// Both are for tests of the whole program.
const { FERNLIGHT_QA_MODE, FERNLIGHT_QA_DATA } = process.env
if (FERNLIGHT_QA_MODE !== '1' && !(await host.singleInstance(folders.userData))) process.exit(0)
if (FERNLIGHT_QA_DATA) folders.userData = FERNLIGHT_QA_DATA

// The browser takes its time, so the rest of the program is read meanwhile. Should it fail, the window's creation says so.
host.start({ background: emptyWindow(folders.userData) }).catch(() => {})
const [{ createProcess }, { startUp }, { programDialogs }] = await Promise.all([
  import('./main/process.ts'),
  import('./main/start-up.ts'),
  import('./dialogs/program-dialogs.ts'),
])
const state = createProcess({
  folder: folders.userData,
  platform,
  protection: host.protectedStrings,
  workspace: { startupAvailable: platform === 'win32' && !launch.folder },
})
const language = () => state.meta.locale ?? 'en'
Object.assign(dialogs, programDialogs(host, language))
if (await startUp(host, state, launch)) {
  // What is saved is whole at any moment, and a half-filled form is worth more than a clean end.
  for (const fault of ['uncaughtException', 'unhandledRejection']) process.on(fault, error => console.error(error))
} else process.exitCode = 1
