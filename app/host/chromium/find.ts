import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const LINUX = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'microsoft-edge-stable', 'microsoft-edge']
const WINDOWS = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe']

/** The program files of the browsers that can draw the windows, the best first. */
export function findBrowsers(platform = process.platform, env = process.env): string[] {
  const { PATH = '', ProgramFiles, LOCALAPPDATA, 'ProgramFiles(x86)': programFiles32 } = env
  const [folders, names] = platform === 'win32' ? [[programFiles32, ProgramFiles, LOCALAPPDATA], WINDOWS] : [PATH.split(delimiter), LINUX]
  return names
    .flatMap(name => folders.filter(folder => folder !== undefined && folder !== '').map(folder => join(folder as string, name)))
    .filter(file => existsSync(file))
}

/** What its maker calls the browser of a program file. */
export const nameOf = (program: string): string =>
  /edge/i.test(program) ? 'Microsoft Edge' : /google/i.test(program) ? 'Google Chrome' : 'Chromium'

/** The browser that draws the windows, or nothing when this computer has none. */
export const findBrowser = () => findBrowsers()[0]
