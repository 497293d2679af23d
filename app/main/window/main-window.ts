import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { AppWindow, Host } from '../../host/host.ts'
import * as displays from './place.ts'
import { pageBridge } from '../page/bridge.ts'
import { pageStorage } from '../page/storage.ts'
import { releaseLabel, version } from '../release.ts'
import { HEIGHT } from './title-bar.ts'
import { colours } from './colours.ts'

/** Groups the program's windows in the task bar of Windows. */
export const APP_ID = 'uk.zrnpane.desktop'

/** The program's window, still empty. */
export async function createMainWindow(host: Host, folder: string, { outOfSight }: { outOfSight: boolean }): Promise<AppWindow> {
  const [dark, { minWidth, minHeight, ...bounds }] = await Promise.all([
    host.prefersDark(),
    displays.initial(host.displays, { width: 1320, height: 900 }),
  ])
  const { background, overlay } = colours[dark ? 'dark' : 'light']
  const window = host.window({
    kind: 'main',
    title: `ZRN Pane - ${releaseLabel}`,
    bounds,
    minimum: { width: minWidth, height: minHeight },
    background,
    outOfSight,
    ...(host.platform === 'win32' && { overlay: { ...overlay, height: HEIGHT } }),
    bridge: pageBridge,
    storage: pageStorage(folder),
  })
  displays.watch(host.displays, window)
  if (host.platform === 'win32') window.setTaskbarDetails?.({ id: APP_ID, icon: taskbarIcon(host.launch.executable), iconIndex: 0 })
  return window
}

/** The installer puts the icon of each version beside the program. */
function taskbarIcon(executable: string): string {
  const icon = join(dirname(executable), `ZRNPane-${version}.ico`)
  return existsSync(icon) ? icon : executable
}
