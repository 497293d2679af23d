import { hash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { AppWindow, Host } from '../../host/host.ts'
import * as displays from './place.ts'
import type { ProcessState } from '../process.ts'
import { pageBridge } from '../page/bridge.ts'
import { pageStorage } from '../page/storage.ts'
import { releaseLabel, version } from '../release.ts'
import { HEIGHT } from './title-bar.ts'
import { colours } from './colours.ts'

/** What the window is called, and what groups it in the task bar of Windows: nobody shall take a test for the real program. */
export function identity({ mini, sandbox }: Pick<ProcessState, 'mini' | 'sandbox'>) {
  const id = 'uk.zrnpane.desktop'
  if (mini) return { id: `${id}.mini.preview`, title: 'ZRN Pane MINI — preview' }
  if (!sandbox) return { id, title: `ZRN Pane - ${releaseLabel}` }
  const { kind, label, profileName } = sandbox
  return { id: `${id}.${kind}qa.${hash('sha256', profileName).slice(0, 16)}`, title: label, fixedTitle: true }
}

/** The program's window, still empty. */
export async function createMainWindow(host: Host, state: ProcessState, { outOfSight }: { outOfSight: boolean }): Promise<AppWindow> {
  const { id, ...named } = identity(state)
  const [dark, { minWidth, minHeight, ...bounds }] = await Promise.all([
    host.prefersDark(),
    displays.initial(host.displays, { width: 1320, height: 900 }),
  ])
  const { background, overlay } = colours[dark ? 'dark' : 'light']
  const window = host.window({
    kind: 'main',
    ...named,
    bounds,
    minimum: { width: minWidth, height: minHeight },
    background,
    outOfSight,
    ...(host.platform === 'win32' && { overlay: { ...overlay, height: HEIGHT } }),
    bridge: pageBridge,
    storage: pageStorage(state.folder),
  })
  displays.watch(host.displays, window)
  if (host.platform === 'win32') window.setTaskbarDetails?.({ id, icon: taskbarIcon(host.launch.executable), iconIndex: 0 })
  return window
}

/** The installer puts the icon of each version beside the program. */
function taskbarIcon(executable: string): string {
  const icon = join(dirname(executable), `ZRNPane-${version}.ico`)
  return existsSync(icon) ? icon : executable
}
