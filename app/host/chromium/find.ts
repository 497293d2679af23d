import { existsSync, readdirSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'

/** The first version with all that the page uses: its calendar came last. */
const OLDEST = 144
export const isTooOld = (version: string) => Number.parseInt(version) < OLDEST

const LINUX = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'microsoft-edge-stable', 'microsoft-edge']
const WINDOWS = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe']

/** On Windows a browser lies beside a folder for its version, and perhaps one for the next, which counts from its next start on. */
function isOutdated(program: string): boolean {
  const versions = readdirSync(dirname(program)).filter(name => /^\d+(\.\d+){3}$/.test(name))
  return versions.length > 0 && versions.every(isTooOld)
}

/** The program files of the browsers that can draw the windows, the best first. */
export function findBrowsers(platform = process.platform, env = process.env): string[] {
  const { PATH = '', ProgramFiles, LOCALAPPDATA, 'ProgramFiles(x86)': programFiles32 } = env
  const [folders, names] = platform === 'win32' ? [[programFiles32, ProgramFiles, LOCALAPPDATA], WINDOWS] : [PATH.split(delimiter), LINUX]
  const found = names
    .flatMap(name => folders.filter(folder => folder !== undefined && folder !== '').map(folder => join(folder as string, name)))
    .filter(file => existsSync(file))
  // Started, an outdated one would show an empty window before the next one is tried.
  return platform === 'win32' ? found.toSorted((a, b) => Number(isOutdated(a)) - Number(isOutdated(b))) : found
}

/** What its maker calls the browser of a program file. */
export const nameOf = (program: string): string =>
  /edge/i.test(program) ? 'Microsoft Edge' : /google/i.test(program) ? 'Google Chrome' : 'Chromium'

/** The browser that draws the windows, or nothing when this computer has none. */
export const findBrowser = () => findBrowsers()[0]
