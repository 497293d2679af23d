import type { Message } from '../app/host/chromium/pipe.ts'

const ATTACH = 1_000_000_000

/** A test in the program's browser: it has a session of its own, and its messages go between those of the program. */
export function guest(tell: (message: object) => void) {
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
        if (message.id === undefined ? !sessions.has(message.sessionId) : !ids.has(message.id)) return false
        if (message.method === 'Target.attachedToTarget') sessions.add((message.params as { sessionId: string }).sessionId)
        const { id, sessionId, ...rest } = message
        const own = { ...rest, ...(id !== undefined && { id: ids.get(id) }), ...(sessionId !== root && { sessionId }) }
        if (id !== undefined) ids.delete(id)
        tell(own)
        return true
      }
    },
  }
}
