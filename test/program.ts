// Starts the program and uses it as a person would.

import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setImmediate as nextTurn, setTimeout as wait } from 'node:timers/promises'
import { type Browser, type ConnectOverCDPTransport, chromium, type Page } from 'playwright-core'
import { buildPage } from '../tools/build-page.ts'

export interface Running {
  /** The main window. Dialog windows are further pages of `page.context()`. */
  page: Page
  process: ChildProcess
  /** The user data folder, removed at the end unless it was given. */
  folder: string
  /** What the program has printed. */
  printed(): string
  /** Waits until the program has ended by itself; answers its exit status. The click that ends it is perhaps never answered. */
  ended(by?: Promise<unknown>): Promise<number | null>
  /** Ends it by force, for `after`. */
  end(): Promise<void>
}

export interface ProgramOptions {
  /** From the project's root; the program itself if none is given. */
  entry?: string
  folder?: string
  /** A home folder, in which it finds its own place, as on a user's computer. */
  home?: string
  args?: string[]
  env?: Record<string, string>
  /** Milliseconds that it has to itself before the test joins in and slows it down. */
  alone?: number
}

const root = resolve(import.meta.dirname, '..')
/** A program that ends is noticed at once. On a busy computer it may only be slow, above all under wine. */
const LIMIT = 90_000

export async function startProgram({
  entry = 'app/main.ts',
  folder,
  home,
  args = [],
  env,
  alone = 0,
}: ProgramOptions = {}): Promise<Running> {
  await buildPage()
  const data = folder ?? home ?? mkdtempSync(join(tmpdir(), 'zrn-test-'))
  const place = home === undefined ? ['--user-data-dir', data] : []
  const own = home === undefined ? {} : { HOME: home, XDG_CONFIG_HOME: undefined }
  const main = fork(join(root, entry), [...place, ...args], {
    cwd: root,
    execArgv: ['--import', import.meta.resolve('./share-pipe.ts')],
    env: { ...process.env, ...own, ...env, NODE_OPTIONS: `${process.env['NODE_OPTIONS'] ?? ''} ${env?.['NODE_OPTIONS'] ?? ''}` },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  })
  let printed = ''
  for (const stream of [main.stdout, main.stderr])
    stream?.on('data', data => {
      printed += data
    })
  const over = once(main, 'exit').then(([status]) => status as number | null)

  const ended = (by?: Promise<unknown>) => {
    by?.catch(() => {})
    return over
  }
  const end = async () => {
    if (main.exitCode === null && main.signalCode === null) main.kill('SIGKILL')
    await over
    if (!folder && !home) rmSync(data, { recursive: true, force: true, maxRetries: 5 })
  }

  try {
    const died = over.then((status): never => {
      throw new Error(`The program has ended with status ${status}:\n${printed}`)
    })
    died.catch(() => {})
    const page = await Promise.race([
      wait(alone).then(() =>
        connect(
          message => main.connected && main.send({ browser: message }),
          hear => main.on('message', ({ browser }: { browser?: object }) => browser && hear(browser)),
        ),
      ),
      died,
    ])
    return {
      page,
      process: main,
      folder: data,
      printed: () => printed,
      ended,
      end,
    }
  } catch (error) {
    await end()
    throw error
  }
}

/** No port is open: the messages go through the program's own pipe. */
export async function connect(send: (message: object) => void, listen: (hear: (message: object) => void) => void): Promise<Page> {
  const transport: ConnectOverCDPTransport = { send, close() {} }
  // Several messages can come at once, but playwright listens for what follows an answer only in the next turn.
  let turn = Promise.resolve()
  listen(message => {
    turn = turn.then(() => nextTurn()).then(() => transport.onmessage?.(message))
  })
  return firstPage(await chromium.connectOverCDP(transport, { timeout: LIMIT }))
}

async function firstPage(browser: Browser): Promise<Page> {
  const [context] = browser.contexts()
  if (!context) throw new Error('The browser has no window.')
  context.setDefaultTimeout(LIMIT)
  // Otherwise playwright answers "leave" when the window is closed, and what was typed is gone.
  context.on('page', page => page.on('dialog', () => {}))
  for (const page of context.pages()) page.on('dialog', () => {})
  const page = context.pages()[0] ?? (await context.waitForEvent('page'))
  await page.waitForURL(/index\.html$/)
  return page
}
