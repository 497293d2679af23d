import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { mkdirSync, realpathSync } from 'node:fs'
import { createServer, connect } from 'node:net'
import { userInfo } from 'node:os'
import { resolve } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { refusal } from '../../shared/refusal.ts'
import { letOthersComeForward } from './windows/foreground.ts'

/** How long the other process may take to show itself, or to end. */
const PATIENCE = 20_000

/** What this process has claimed. */
const claimed = new Set<string>()

/** What a process says when its window is in sight. One that can't show it ends instead, and says nothing. */
const SHOWN = 'shown'

/** The folder itself, by whatever name it was given: two programs on one folder would write over each other's records. */
function folderItself(folder: string): string {
  // Windows doesn't tell large letters from small ones.
  const fold = (path: string) => (process.platform === 'win32' ? path.toLowerCase() : path)
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    return fold(realpathSync.native(folder))
  } catch {
    // The start says what is wrong with it.
    return fold(resolve(folder))
  }
}

/**
 * True when this process is the first for the folder; otherwise the first one hears of it. The name leaves no file and is
 * free again the moment its process ends. Other users of the computer can reach it, so it means "show yourself" and nothing else.
 */
export async function claim(folder: string, show: () => Promise<unknown>): Promise<boolean> {
  const id = createHash('sha256').update(folderItself(folder)).digest('hex').slice(0, 32)
  const { uid, username } = userInfo()
  const name = process.platform === 'win32' ? String.raw`\\.\pipe\zrn-pane-${username}-${id}` : `\0zrn-pane-${uid}-${id}`

  if (claimed.has(name)) return true
  for (const end = Date.now() + PATIENCE; Date.now() < end; await wait(50)) {
    // Nobody answers a first start.
    if ((await heard(name, end - Date.now())) === SHOWN) return false
    const server = createServer(other => {
      other.on('error', () => {})
      show().then(
        () => other.end(SHOWN),
        () => {},
      )
    }).unref()
    try {
      await once(server.listen(name), 'listening')
      claimed.add(name)
      return true
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    }
  }
  throw refusal('ZRN Pane is already running, but its window does not answer. Restart the computer, then open it again.')
}

/** What the process that has the name says until it hangs up. */
async function heard(name: string, limit: number): Promise<string> {
  if (process.platform === 'win32') letOthersComeForward()
  const other = connect(name).setEncoding('utf8')
  let said = ''
  other.on('data', text => {
    said += text
  })
  await once(other, 'close', { signal: AbortSignal.timeout(limit) }).catch(() => {})
  other.destroy()
  return said
}
