import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { createServer, connect } from 'node:net'
import { userInfo } from 'node:os'
import { resolve } from 'node:path'

/** How long the other process may take to hear that it was started again. */
const HEARD = 5_000

/**
 * True when this process is the first for the folder; otherwise the first one hears of it. The name leaves no file and is
 * free again the moment its process ends. Other users of the computer can reach it, so it means "show yourself" and nothing else.
 */
export async function claim(folder: string, startedAgain: () => void): Promise<boolean> {
  const id = createHash('sha256').update(resolve(folder)).digest('hex').slice(0, 32)
  const { uid, username } = userInfo()
  const name = process.platform === 'win32' ? String.raw`\\.\pipe\zrn-pane-${username}-${id}` : `\0zrn-pane-${uid}-${id}`

  const server = createServer(other => {
    other.on('error', () => {}).end()
    startedAgain()
  }).unref()
  try {
    await once(server.listen(name), 'listening')
    return true
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  }
  const first = connect(name).resume()
  await once(first, 'close', { signal: AbortSignal.timeout(HEARD) }).catch(() => {})
  first.destroy()
  return false
}
