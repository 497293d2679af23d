import { mkdirSync } from 'node:fs'
import { chromiumHost } from './host/chromium/host.ts'
import type { Dialogs } from './host/host.ts'
import { commandLine } from './main/command-line.ts'
import { configure } from './main/cursor-policy.ts'

const dialogs = {} as Dialogs
const host = chromiumHost({ dialogs: () => dialogs })
const launch = commandLine(host.launch.args)
const { folders, platform } = host
configure(host, platform)
if (launch.folder) folders.userData = launch.folder

const { FERNLIGHT_QA_MODE, FERNLIGHT_QA_DATA } = process.env
if (FERNLIGHT_QA_MODE !== '1' && !(await host.singleInstance(folders.userData))) process.exit(0)
if (FERNLIGHT_QA_DATA) folders.userData = FERNLIGHT_QA_DATA
mkdirSync(folders.userData, { recursive: true, mode: 0o700 })

// The browser takes its time, so the rest of the program is read meanwhile. Should it fail, the window's creation says so.
host.start().catch(() => {})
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
await startUp(host, state, launch)
