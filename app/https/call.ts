// One request to a server on the internet. Each has a connection of its own, follows no redirect, and ends whatever the server
// does: nothing of it outlives its answer. What a failure means is for the caller to say.

import type { ClientRequest, IncomingHttpHeaders, IncomingMessage, OutgoingHttpHeaders } from 'node:http'
import { type RequestOptions, request as httpsRequest } from 'node:https'

/** What sends a request; a test server can stand in for the real one. */
export type Request = (options: RequestOptions, answered: (reply: IncomingMessage) => void) => ClientRequest

export interface Call {
  url: string
  method?: 'GET' | 'POST'
  headers?: OutgoingHttpHeaders
  body?: Uint8Array | undefined
  /** From the first step to the end of the answer. */
  timeoutMs: number
  signal?: AbortSignal | undefined
  request?: Request | undefined
  /** More than that is never kept: the connection ends as soon as it has come. */
  maxBytes?: number
  /** Sees the answer before its body; throws to end the call with that. */
  head?: (reply: IncomingMessage) => void
  /** Takes each piece of the body in place of the answer's `body`; throws to end the call with that. */
  piece?: (bytes: Buffer) => void
}

export interface Answer {
  status: number
  headers: IncomingHttpHeaders
  body: Buffer
}

/** Why there is no whole answer. */
export class CallFailure extends Error {
  readonly why: 'network' | 'timeout' | 'aborted' | 'too-large'
  /** Whether the request may have reached the server. Before that nothing can have happened there. */
  readonly hasBegun: boolean
  constructor(why: CallFailure['why'], hasBegun: boolean, cause?: unknown) {
    super(`The call has ended: ${why}.`, { cause })
    this.why = why
    this.hasBegun = hasBegun
  }
}

export async function call({
  url,
  method = 'GET',
  headers = {},
  body,
  timeoutMs,
  signal,
  request = httpsRequest,
  maxBytes = Infinity,
  head,
  piece,
}: Call): Promise<Answer> {
  const { protocol, hostname, port, pathname, search } = new URL(url)
  if (protocol !== 'https:') throw new Error('Only encrypted connections are made.')
  const options: RequestOptions = {
    protocol,
    hostname,
    servername: hostname,
    port: port || 443,
    path: pathname + search,
    method,
    headers: body ? { ...headers, 'content-length': body.length } : headers,
    agent: false,
    minVersion: 'TLSv1.2',
    rejectUnauthorized: true,
    maxHeaderSize: 8192,
  }

  let sending: ClientRequest | undefined
  let timer: NodeJS.Timeout | undefined
  let hasBegun = false
  const pieces: Buffer[] = []
  const { promise, resolve, reject } = Promise.withResolvers<Answer>()
  const fail = (why: CallFailure['why'], cause?: unknown) => reject(new CallFailure(why, hasBegun, cause))
  const aborted = () => fail('aborted', signal?.reason)
  /** What a caller refuses ends the call with his reason. */
  const asking = (work: () => void) => {
    try {
      work()
      return true
    } catch (error) {
      reject(error)
      return false
    }
  }
  try {
    if (signal?.aborted) aborted()
    else {
      signal?.addEventListener('abort', aborted, { once: true })
      timer = setTimeout(() => fail('timeout'), timeoutMs)
      timer.unref()
      sending = request(options, reply => {
        const { statusCode: status = 0, headers } = reply
        if (!asking(() => head?.(reply))) return
        let size = 0
        reply.on('data', (bytes: Buffer) => {
          size += bytes.length
          if (size > maxBytes) fail('too-large')
          else if (piece) asking(() => piece(bytes))
          else pieces.push(bytes)
        })
        reply.on('end', () => (reply.complete ? resolve({ status, headers, body: Buffer.concat(pieces) }) : fail('network')))
        reply.on('error', error => fail('network', error))
      })
      sending.on('error', error => fail('network', error))
      sending.on('close', () => fail('network'))
      sending.on('socket', socket => socket.once('secureConnect', () => (hasBegun = true)))
      sending.end(body)
    }
    return await promise
  } catch (error) {
    throw error instanceof CallFailure || sending ? error : new CallFailure('network', false, error)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', aborted)
    sending?.destroy()
    pieces.length = 0
  }
}
