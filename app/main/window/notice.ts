import type { Host } from '../../host/host.ts'
import type { Text } from '../../shared/texts/index.ts'
import { translator } from '../../shared/texts/translator.ts'
import type { ProcessState } from '../process.ts'
import { liveWindow, showWindow } from './lifecycle.ts'

/** Tells the user of something on the desktop, unless the window is there to show it. */
export function desktopNotice(host: Host, { window, session, meta }: ProcessState, title: Text, text: Text): void {
  if (!host.supports.notices || (liveWindow(window) && window.visible && !window.minimised)) return
  const T = translator(meta.locale ?? 'en')
  const { notificationSounds, reduceMotion } = session?.db.preferences ?? {}
  host.notify({
    title: T(title),
    text: T(text),
    silent: !notificationSounds || reduceMotion === true,
    click: () => void showWindow(window),
  })
}
