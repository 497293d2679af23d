import type { Message } from '../app/host/chromium/pipe.ts'

const ATTACH = 1_000_000_000

/** A test in the program's browser: it has a session of its own, and its messages go between those of the program. */
export function guest(tell: (message: object) => void) {
  const asked = new Map<number, Message>()
  const sessions = new Set<string | undefined>()
  const early: Message[] = []
  let root: string | undefined
  let last = ATTACH
  let write: (message: Message) => void

  const ask = (message: Message) => {
    if (!root) return early.push(message)
    asked.set(++last, message)
    return write({ ...message, id: last, sessionId: message.sessionId ?? root })
  }

  /** A click that closes its window is perhaps never answered. It has happened all the same. */
  function endClicks(closed: string) {
    for (const [own, { id, method, sessionId }] of asked) {
      if (sessionId !== closed || !method?.startsWith('Input.')) continue
      asked.delete(own)
      tell({ id, sessionId, result: {} })
    }
  }

  return {
    ask,
    isIn: () => root !== undefined,
    /** Answers what sees each message of the browser first, and says whether it was meant for the test. */
    enter(way: typeof write) {
      write = way
      write({ id: ATTACH, method: 'Target.attachToBrowserTarget', params: {} })

      return (message: Message) => {
        if (message.id === ATTACH) {
          root = (message.result as { sessionId: string }).sessionId
          sessions.add(root)
          for (const waiting of early) ask(waiting)
          return true
        }
        if (message.id === undefined ? !sessions.has(message.sessionId) : !asked.has(message.id)) return false
        if (message.method === 'Target.attachedToTarget') sessions.add((message.params as { sessionId: string }).sessionId)
        if (message.method === 'Target.detachedFromTarget') endClicks((message.params as { sessionId: string }).sessionId)
        const { id, sessionId, ...rest } = message
        const own = { ...rest, ...(id !== undefined && { id: asked.get(id)?.id }), ...(sessionId !== root && { sessionId }) }
        if (id !== undefined) asked.delete(id)
        tell(own)
        return true
      }
    },
  }
}
