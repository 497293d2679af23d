import { existsSync } from 'node:fs'
import { findBrowser } from '../app/host/chromium/find.ts'
import { installPackages, isDebian } from './debian.ts'

const TEXTS = '/usr/lib/chromium/locales'

/** Debian keeps the browser's British texts in a package of their own; without them date fields show the month first. */
const complete = () => findBrowser() !== undefined && (!existsSync(TEXTS) || existsSync(`${TEXTS}/en-GB.pak`))

/** Installs the browser that draws the windows where that is possible; otherwise names the command and stops. */
export function prepareBrowser() {
  if (complete()) return
  installPackages('Chromium, which draws the windows', 'chromium', 'chromium-l10n')
  if (complete()) return
  console.error(
    isDebian()
      ? 'Chromium draws the windows of ZRN Pane. Install it with:\n  sudo apt-get update && sudo apt-get install chromium chromium-l10n'
      : 'ZRN Pane draws its windows with Chromium, Google Chrome or Microsoft Edge. Install one of them, then start again.',
  )
  process.exit(1)
}
