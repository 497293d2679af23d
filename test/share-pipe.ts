// Loaded into the program before its own code: the test gets a session of its own in the program's browser.

import { switches } from '../app/host/chromium/browser.ts'
import { type Message, shareWith } from '../app/host/chromium/pipe.ts'

if (!process.env['TEST_WITH_WINDOW']) {
  switches.set('headless', '')
  switches.set('screen-info', '{1366x768}')
}

const ATTACH = 1_000_000_000
const ids = new Map<number, number | undefined>()
const sessions = new Set<string | undefined>()
const early: Message[] = []
let root: string | undefined
let last = ATTACH
let write: (message: Message) => void

const ask = (message: Message) => {
  if (!root) return early.push(message)
  ids.set(++last, message.id)
  return write({ ...message, id: last, sessionId: message.sessionId ?? root })
}
process.on('message', ({ browser }: { browser?: Message }) => browser && ask(browser))

shareWith(given => {
  // The browser for hidden pages comes second, and is nobody's business. But the first one may not start.
  if (root) return undefined
  write = given
  write({ id: ATTACH, method: 'Target.attachToBrowserTarget', params: {} })

  return message => {
    if (message.id === ATTACH) {
      root = (message.result as { sessionId: string }).sessionId
      sessions.add(root)
      for (const waiting of early) ask(waiting)
      return true
    }
    if (message.id === undefined ? !sessions.has(message.sessionId) : !ids.has(message.id)) return false
    if (message.method === 'Target.attachedToTarget') sessions.add((message.params as { sessionId: string }).sessionId)
    const { id, sessionId, ...rest } = message
    const own = { ...rest, ...(id !== undefined && { id: ids.get(id) }), ...(sessionId !== root && { sessionId }) }
    if (id !== undefined) ids.delete(id)
    process.send?.({ browser: own })
    return true
  }
})
