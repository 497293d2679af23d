import { spawn } from 'node:child_process'
import { mkdirSync, mkdtempSync, statSync, writeFileSync } from 'node:fs'
import { lstat, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { refusal } from '../../shared/refusal.ts'
import { openPipe, type Pipe } from './pipe.ts'
import { bestWay, SETTINGS } from './ways.ts'

/**
 * Switches that the program itself adds or changes before the browser starts. Each window that could show an address bar would start
 * two processes for the suggestions below it.
 */
export const switches = new Map([['disable-features', 'IsolateSandboxedIframes,WebUIOmniboxPopup,WebUIOmniboxAimPopup']])
// Nothing comes from a network, so that needs no process of its own: it took a quarter of the browser's start. Not tried on Windows.
if (process.platform === 'linux') switches.set('enable-features', 'NetworkServiceInProcess2')

const SWITCHES = [
  // A closed port: the browser would otherwise talk to its maker. Intercepted requests don't get this far.
  '--proxy-server=127.0.0.1:9',
  // Calls between browsers go around the proxy, and a page could tell things in them.
  '--webrtc-ip-handling-policy=disable_non_proxied_udp',
  '--no-first-run',
  '--deny-permission-prompts',
  // A minimised page still saves, counts and answers.
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  // A page that is gone would stay in memory for a while.
  '--disable-back-forward-cache',
  '--disable-extensions',
  '--class=zrn-pane',
  '--lang=en-GB',
  // On Windows it would otherwise start itself anew, without the pipe, when it has old settings or an administrator's rights.
  '--edge-skip-compat-layer-relaunch',
  '--do-not-de-elevate',
]

/** A browser that hangs at its end would hold the program, which then couldn't be started again. */
const PATIENCE = 5_000

const PROFILE = /^zrn-pane-(\d+)-\w{6}$/

const isFolder = (path: string) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false

/**
 * A new profile for each start: one of an earlier start could hold a lock. In memory where the system allows it, since a
 * crash dump holds what was on the page. Except on Windows, a path of more than 60 characters would stop the browser.
 */
function temporary() {
  if (isFolder('/dev/shm')) return '/dev/shm'
  return process.platform === 'win32' || tmpdir().length <= 40 ? tmpdir() : '/tmp'
}

const remove = (folder: string) => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 })

/** Profiles are left behind only when the program was killed. */
async function removeOldProfiles() {
  for (const name of await readdir(temporary())) {
    const owner = Number(PROFILE.exec(name)?.[1])
    const folder = join(temporary(), name)
    // On Windows each user has a temporary folder.
    const theirs = async () => process.getuid !== undefined && (await lstat(folder)).uid !== process.getuid()
    if (!owner || runs(owner) || (await theirs())) continue
    await remove(folder)
  }
}

function runs(id: number): boolean {
  try {
    return process.kill(id, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

export interface Browser extends Pipe {
  /** The process that its windows belong to. */
  process: number
  version: string
  headless: boolean
  /** Lets the running browser open one more window without address bar. */
  openWindow(address: string, size: { width?: number | undefined; height?: number | undefined }): void
  end(): Promise<void>
  /** For a browser that doesn't answer any more. Its windows close. */
  kill(): void
}

export async function startBrowser(options: { page?: string; headless?: boolean }): Promise<Browser> {
  const way = bestWay()
  if (!way) throw refusal('ZRN Pane needs Chromium, Google Chrome or Microsoft Edge on this computer to show its window.')
  const { program, privately } = way
  const profile = mkdtempSync(join(temporary(), `zrn-pane-${process.pid}-`))
  mkdirSync(join(profile, 'Default'))
  writeFileSync(join(profile, 'Default/Preferences'), SETTINGS)
  const headless = options.headless || switches.has('headless')
  const root = process.getuid?.() === 0
  const shared = [
    `--user-data-dir=${profile}`,
    ...privately,
    ...SWITCHES,
    ...Array.from(switches, ([name, value]) => (value ? `--${name}=${value}` : `--${name}`)),
    ...(headless && !switches.has('headless') ? ['--headless'] : []),
    // Root can't have the browser's sandbox, and without `--test-type` a warning covers the page's top.
    ...(root ? ['--no-sandbox', '--test-type'] : []),
  ]
  const env = {
    ...process.env,
    // Date fields show the day first.
    LANGUAGE: 'en_GB',
    // Otherwise crash dumps go to the user's own browser.
    BREAKPAD_DUMP_LOCATION: profile,
    // Windows' settings for old programs, which it hands on to whatever this one starts.
    __COMPAT_LAYER: undefined,
  }
  const child = spawn(
    program,
    ['--remote-debugging-pipe', ...shared, ...(options.page ? ['--start-maximized', `--app=${options.page}`] : ['--no-startup-window'])],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      env,
    },
  )
  const ended = new Promise<void>(resolve => child.once('exit', () => resolve()).once('error', () => resolve()))
  const pipe = openPipe(child.stdio[3] as never, child.stdio[4] as never)
  const clean = async () => {
    await ended
    await remove(profile)
  }

  void pipe.closed.then(clean)
  removeOldProfiles().catch(() => {})

  try {
    // After switching on a slow computer it takes its time. One that can't start ends by itself.
    const { product } = await pipe.browser.send<{ product: string }>('Browser.getVersion', {}, 60_000)
    return {
      ...pipe,
      process: child.pid ?? 0,
      version: product.replace(/^.*\//, ''),
      headless,
      openWindow(address, { width, height }) {
        const size = width && height ? [`--window-size=${width},${height}`] : []
        spawn(program, [...shared, ...size, `--app=${address}`], { stdio: 'ignore', env }).on('error', () => {})
      },
      async end() {
        const timer = setTimeout(() => child.kill('SIGKILL'), PATIENCE)
        pipe.browser.send('Browser.close').catch(() => {})
        await clean()
        clearTimeout(timer)
      },
      kill: () => void child.kill('SIGKILL'),
    }
  } catch (error) {
    child.kill('SIGKILL')
    await clean()
    throw new Error('The window could not be opened. ZRN Pane needs a desktop to start on.', { cause: error })
  }
}
