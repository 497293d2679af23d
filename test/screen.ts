import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'

const missing = ['Xvfb', 'openbox', 'xdotool'].filter(tool => spawnSync('which', [tool]).status !== 0)

/** Why a test that needs a real screen can't run here, or false. */
export const noScreen = missing.length > 0 && `needs ${missing.join(', ')}`

let screens = 0

/** A screen of its own with a window manager, a keyboard and a mouse. */
export async function startScreen(t: { after(end: () => void): void }) {
  // Left to choose, two that start at once can take the same number, and the keyboard of one types into the other.
  const own = `:${process.pid * 10 + screens++}`
  const screen = spawn('Xvfb', [own, '-displayfd', '3', '-screen', '0', '1366x768x24'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  t.after(() => screen.kill())
  const [number] = (await once(screen.stdio[3] as Readable, 'data')) as [Buffer]
  const display = `:${String(number).trim()}`
  const env = { ...process.env, DISPLAY: display }
  const manager = spawn('openbox', { env, stdio: 'ignore' })
  t.after(() => manager.kill())
  /** Types, clicks and looks for windows; answers what `xdotool` says, nothing when it finds none. */
  const desktop = (...words: string[]) => spawnSync('xdotool', words, { env, encoding: 'utf8' }).stdout.trim()
  // A window that opens before the manager is there never gets the keyboard.
  await until(() => desktop('get_num_desktops') !== '0')
  return { display, desktop }
}

/** Fails only when the test's own time is over. */
export async function until<T>(found: () => T | Promise<T>): Promise<NonNullable<T>> {
  for (;;) {
    const value = await found()
    if (value) return value
    await wait(50)
  }
}
