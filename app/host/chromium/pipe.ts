import type { Readable, Writable } from 'node:stream'

// The browser's own protocol over two pipes: JSON texts, each ended by a zero byte. No port is open to other programs.

export interface Message {
  id?: number
  sessionId?: string | undefined
  method?: string
  params?: unknown
  result?: unknown
  error?: { message: string }
}

interface Pending {
  method: string
  sessionId: string | undefined
  resolve(result: never): void
  reject(error: Error): void
  timer: NodeJS.Timeout | undefined
}

// biome-ignore lint: each event has its own shape
type Listener = (params: any) => void

/** The browser itself, one page or one frame. */
export interface Session {
  /** The browser has no time limits of its own; a limit of 0 means none. */
  send<R = unknown>(method: string, params?: object, limit?: number): Promise<R>
  on(method: string, listener: Listener): void
  /** Everything that still waits fails: the page behind it can't answer any more. */
  abandon(reason: string): void
}

export interface Pipe {
  readonly browser: Session
  session(id: string): Session
  forget(id: string): void
  readonly closed: Promise<void>
}

/** A second client of the same pipe: sees each message first and answers whether it was meant for itself. */
type Companion = (message: Message) => boolean
let invite: ((write: (message: Message) => void) => Companion | undefined) | undefined

/** Lets tests act as a person without opening a port. */
export const shareWith = (companion: typeof invite) => {
  invite = companion
}

const LIMIT = 15_000

export function openPipe(input: Writable, output: Readable): Pipe {
  const pending = new Map<number, Pending>()
  const listeners = new Map<string | undefined, Map<string, Listener[]>>()
  let last = 0
  let open = true

  const write = (message: Message) => void input.write(`${JSON.stringify(message)}\0`)
  const companion = invite?.(write)

  const fail = (test: (call: Pending) => boolean, reason: string) => {
    for (const [id, call] of pending) {
      if (!test(call)) continue
      pending.delete(id)
      clearTimeout(call.timer)
      call.reject(new Error(reason))
    }
  }

  function receive(text: string) {
    const message = JSON.parse(text) as Message
    if (companion?.(message)) return
    if (message.id === undefined) {
      for (const listener of listeners.get(message.sessionId)?.get(message.method as string) ?? []) listener(message.params)
      return
    }
    const call = pending.get(message.id)
    if (!call) return
    pending.delete(message.id)
    clearTimeout(call.timer)
    if (message.error) call.reject(new Error(`${call.method}: ${message.error.message}`))
    else call.resolve(message.result as never)
  }

  // Pieces are joined once, at the end of a message: joining at each piece costs 60 ms more for 5 MB.
  let pieces: Buffer[] = []
  output.on('data', (data: Buffer) => {
    for (let end = data.indexOf(0); end !== -1; end = data.indexOf(0)) {
      pieces.push(data.subarray(0, end))
      const whole = Buffer.concat(pieces)
      const text = whole.toString()
      // What a page sends are records. Given back as it is, it could still be read after a lock.
      for (const piece of [whole, ...pieces]) piece.fill(0)
      pieces = []
      data = data.subarray(end + 1)
      receive(text)
    }
    if (data.length) pieces.push(data)
  })

  const { promise: closed, resolve: end } = Promise.withResolvers<void>()
  const close = () => {
    if (!open) return
    open = false
    fail(() => true, 'The browser has ended.')
    end()
  }
  output.on('close', close).on('error', close)
  input.on('error', close)

  const session = (id: string | undefined): Session => ({
    send<R>(method: string, params: object = {}, limit = LIMIT) {
      const { promise, resolve, reject } = Promise.withResolvers<R>()
      const number = ++last
      const late = () => {
        pending.delete(number)
        reject(new Error(`${method}: no answer within ${limit} ms`))
      }
      if (open) {
        pending.set(number, { method, sessionId: id, resolve, reject, timer: limit ? setTimeout(late, limit) : undefined })
        write({ id: number, method, params, sessionId: id })
      } else reject(new Error('The browser has ended.'))
      return promise
    },
    on(method, listener) {
      const own = listeners.get(id) ?? new Map<string, Listener[]>()
      listeners.set(id, own)
      own.set(method, [...(own.get(method) ?? []), listener])
    },
    abandon: reason => fail(call => call.sessionId === id, reason),
  })

  return {
    browser: session(undefined),
    session,
    forget(id) {
      fail(call => call.sessionId === id, 'The page is gone.')
      listeners.delete(id)
    },
    closed,
  }
}
