import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { setFlagsFromString } from 'node:v8'
import { chromiumHost } from './host/chromium/host.ts'
import type { Dialogs } from './host/host.ts'
import { commandLine } from './main/command-line.ts'
import { takeOver } from './main/earlier-folder.ts'
import { environment } from './main/environment/environment.ts'
import { keepsOriginals } from './main/release.ts'
import { isPackaged, programFolder } from './program-folder.ts'
import * as cursorPolicy from './main/window/cursor-policy.ts'
import { emptyWindow } from './main/window/colours.ts'
import { findDrive } from './travel/drive.ts'

// Saves leave much behind that is soon of no use. Let it grow to less than half of what is needed, and not to twice as much.
setFlagsFromString('--heap-growing-percent=40')

const dialogs = {} as Dialogs
const host = chromiumHost({ dialogs: () => dialogs, packaged: isPackaged })
const { folders, platform } = host
cursorPolicy.configure(host, platform)

const launch = commandLine(host.launch.args)
if (launch.fault) await giveUp(launch.fault)
const tested = await environment(host, launch, import.meta.dirname).catch((error: Error) => giveUp(error.message))
const drive = await Promise.try(() => findDrive(launch.drive ?? programFolder)).catch((error: Error) => giveUp(error.message))
if (drive) {
  // The browser keeps its profile among the temporary files, and a power cut would leave it on somebody else's computer.
  folders.userData = drive.folder
  process.env['TEMP'] = process.env['TMP'] = join(drive.folder, 'Temp')
  mkdirSync(join(drive.folder, 'Temp'), { recursive: true })
} else if (launch.folder) folders.userData = launch.folder
else if (platform === 'win32' && !(await takeOver(host, 'zrn-pane').catch((error: Error) => giveUp(error.message)))) process.exit(0)

// Both are for tests of the whole program.
const { FERNLIGHT_QA_MODE, FERNLIGHT_QA_DATA } = process.env
const isFirst = FERNLIGHT_QA_MODE === '1' || (await host.singleInstance(folders.userData).catch((error: Error) => giveUp(error.message)))
if (!isFirst) process.exit(0)
if (FERNLIGHT_QA_DATA && !drive) folders.userData = FERNLIGHT_QA_DATA

const device = drive
  ? Promise.resolve(drive.code)
  : import('./vault/device-id.ts').then(({ deviceId }) => deviceId({ folder: folders.userData, protection: host.protectedStrings }))
device.catch(() => {})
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
  keepsOriginals,
  ...tested,
  // What is protected here couldn't be read on the next computer.
  protection: drive ? undefined : host.protectedStrings,
  drive,
  device,
})
const language = () => state.meta.locale ?? 'en'
Object.assign(dialogs, programDialogs(host, language))
if (await startUp(host, state, launch)) {
  // What is saved is whole at any moment, and a half-filled form is worth more than a clean end.
  for (const fault of ['uncaughtException', 'unhandledRejection']) process.on(fault, error => console.error(error))
} else process.exitCode = 1

/** Says why the program can't start, in the language in which it was used last. */
async function giveUp(reason: string): Promise<never> {
  const [{ text }, { languageIn }] = await Promise.all([import('./dialogs/native-dialog-locales.ts'), import('./vault/metadata-file.ts')])
  const language = languageIn(join(folders.userData, 'activation.json'), host.protectedStrings.decrypt)
  await host.errorBox(text(language, 'ZRN Pane could not start'), text(language, reason))
  process.exit(1)
}
