// The way to one service, which answers in JSON. Nothing goes it while the program works offline. Once it is closed, what is under way ends,
// and nothing begins any more.

import { type Answer, type Call, call, type Request } from './call.ts'

interface LineOptions {
  offline(): boolean
  /** What callers are told. */
  refusal(why: 'closed' | 'offline'): Error
  request?: Request | undefined
}

export function createLine({ offline, refusal, request }: LineOptions) {
  const closing = new AbortController()
  const { signal: closed } = closing

  function requireOpen() {
    if (closed.aborted) throw refusal('closed')
    if (offline()) throw refusal('offline')
  }

  return {
    closed,
    requireOpen,
    async send({ signal, ...asked }: Omit<Call, 'request'>): Promise<Answer> {
      const answer = await call({ ...asked, request, signal: AbortSignal.any([closed, ...(signal ? [signal] : [])]) })
      requireOpen()
      return answer
    },
    close: () => closing.abort(),
  }
}

/** Nothing, where it isn't JSON. */
export function jsonIn(bytes: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes))
  } catch {
    return undefined
  }
}
