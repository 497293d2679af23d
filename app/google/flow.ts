// A sign-in with Google in the user's own browser. The program listens on this computer for the browser's return, takes exactly one,
// and hands what Google says of the person to whoever wants it proved. It keeps nothing.

import { randomBytes, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Request } from '../https/call.ts'
import { now, SLOWEST } from '../shared/business-date.ts'
import { type Client, isClientId } from './client.ts'
import { failed, failure, type Stage } from './diagnostics.ts'
import { CALLBACK, type CodeExchange, exchange } from './exchange.ts'
import { AUTHORIZATION, isGoogle, SEND_SCOPE } from './google.ts'
import { isKey, isNonce, pkce } from './proof.ts'
import { begin, end, isOutcome, type Outcome } from './return-page.ts'

export interface Challenge {
  challenge: string
  nonce: string
  /** At most five and a half minutes from now. */
  expiresAt: string
}
export interface Proof {
  challenge: string
  installationKey: string
  idToken: string
}
interface Stoppable {
  signal: AbortSignal
}

export interface FlowOptions<T> extends Client {
  /** Of the store that will keep the result. */
  installationKey: string
  /** For Gmail the user is asked to let the program send letters. */
  purpose?: 'signin' | 'gmail'
  /** Asks for a token that lasts. */
  persistent?: boolean
  /** Asks for the person's name too. */
  requestProfile?: boolean
  offline(): boolean
  issueChallenge(asked: { installationKey: string; state: string; codeChallenge: string }, stop: Stoppable): Challenge | Promise<Challenge>
  /** Answers what the sign-in results in; throws to refuse the person. */
  submitProof(proof: Proof, stop: Stoppable): T | Promise<T>
  openBrowser(address: string, stop: Stoppable): unknown
  /** Takes the place of the ordinary exchange of the code, for whoever wants to keep the tokens. */
  getTokens?(code: CodeExchange, stop: Stoppable): Promise<Readonly<Record<string, unknown>>>
  onStage?(stage: Stage): void
  /** The browser's page is finished: the user is expected back. */
  onReturnToApp?(): void
  /** Of the browser's page. */
  language?: string
  timeoutMs?: number
  request?: Request
}

export interface Started<T> {
  readonly redirectUri: string
  readonly completion: Promise<T>
  cancel(): void
  /**
   * Tells the browser's page how it ended; answers whether it did. After a good proof there are 30 seconds for that. Success can only
   * be told of a proof that was accepted.
   */
  completeBrowser(outcome?: Outcome): boolean
}

export interface Flow<T> {
  /** Ends once the browser has been sent to Google. */
  start(stop?: Partial<Stoppable>): Promise<Started<T>>
  close(): void
}

const PATIENCE = 180_000
/** Of a challenge. */
const LIFETIME = 300_000
const PATIENCE_FOR_OUTCOME = 30_000
const MOST_REQUESTS = 32
const MOST_HEADERS = 24
const PARAMETERS = new Set(['code', 'state', 'scope', 'authuser', 'prompt', 'hd', 'error', 'error_description', 'error_uri', 'iss'])
const FORBIDDEN = ['origin', 'forwarded', 'x-forwarded-host', 'x-forwarded-for', 'x-forwarded-proto', 'transfer-encoding']
const PLAIN = {
  'Content-Type': 'text/plain; charset=utf-8',
  'Cache-Control': 'no-store',
  Pragma: 'no-cache',
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
  'Content-Security-Policy': "default-src 'none'; frame-ancestors 'none'",
  Connection: 'close',
}

const ignoring = (work: () => unknown) => {
  try {
    work()
  } catch {
    // Whoever listens must not end a sign-in.
  }
}

function refuse(reply: ServerResponse, status: number, text: string) {
  reply.writeHead(status, PLAIN).end(text)
}
const INVALID = 'Invalid sign-in response.'

const isSame = (one: string, other: string) => one.length === other.length && timingSafeEqual(Buffer.from(one), Buffer.from(other))

/** Whether a browser on this computer asks for the address that Google was given. */
function isFromBrowser({ headers, rawHeaders, socket, method, url = '' }: IncomingMessage, host: string): boolean {
  const names = rawHeaders.filter((_, i) => i % 2 === 0).map(name => name.toLowerCase())
  return (
    names.length <= MOST_HEADERS &&
    new Set(names).size === names.length &&
    headers.host === host &&
    socket.remoteAddress === '127.0.0.1' &&
    method === 'GET' &&
    (headers['content-length'] ?? '0') === '0' &&
    !FORBIDDEN.some(name => name in headers) &&
    url.length <= 4096 &&
    url.startsWith('/')
  )
}

/** What Google sent the browser back with, if it is an answer to this attempt. */
function answerIn(url: string, redirectUri: string, state: string): { code: string } | { error: string } | undefined {
  const { origin, pathname, hash, searchParams } = new URL(url, redirectUri)
  const names = [...searchParams.keys()]
  const [iss, code, error] = ['iss', 'code', 'error'].map(name => searchParams.get(name))
  const isOurs =
    origin === new URL(redirectUri).origin &&
    url.split('?')[0] === CALLBACK &&
    pathname === CALLBACK &&
    !hash &&
    !url.includes('#') &&
    names.every(name => PARAMETERS.has(name)) &&
    new Set(names).size === names.length &&
    isSame(searchParams.get('state') ?? '', state) &&
    (iss === null || isGoogle(iss))
  if (!isOurs) return undefined
  if (typeof error === 'string') return typeof code === 'string' ? undefined : { error }
  return /^[!-~]{1,2048}$/.test(code ?? '') ? { code: code! } : undefined
}

function authorization<T>(
  { clientId, purpose, persistent, requestProfile }: FlowOptions<T>,
  { nonce, ...attempt }: { redirectUri: string; state: string; codeChallenge: string; nonce: string },
): string {
  const lasts = purpose === 'gmail' || persistent
  const address = new URL(AUTHORIZATION)
  address.search = new URLSearchParams({
    client_id: clientId,
    redirect_uri: attempt.redirectUri,
    response_type: 'code',
    scope: purpose === 'gmail' ? `openid email ${SEND_SCOPE}` : requestProfile ? 'openid email profile' : 'openid email',
    state: attempt.state,
    nonce,
    code_challenge: attempt.codeChallenge,
    code_challenge_method: 'S256',
    access_type: lasts ? 'offline' : 'online',
    prompt: lasts ? 'consent select_account' : 'select_account',
  }).toString()
  return address.href
}

function checkedChallenge({ challenge, nonce, expiresAt }: Challenge): Challenge {
  const left = Date.parse(expiresAt) - now().getTime()
  // Whoever gave it says when it ends; the clock here may be another.
  const isNow = left > -SLOWEST && left <= LIFETIME + SLOWEST
  const isSound = challenge.length <= 4096 && /^[\w-]+\.[\w-]+$/.test(challenge) && isNonce(nonce) && isNow
  if (!isSound) throw failed('GOOGLE_LOGIN_FAILED')
  return { challenge, nonce, expiresAt }
}

export function createFlow<T>(options: FlowOptions<T>): Flow<T> {
  const { clientId, installationKey, purpose = 'signin', requestProfile, timeoutMs = PATIENCE } = options
  const isSound = isClientId(clientId) && isKey(installationKey) && !(requestProfile && purpose === 'gmail')
  if (!isSound || !(timeoutMs >= 100 && timeoutMs <= 300_000)) throw failed('GOOGLE_LOGIN_CONFIGURATION')
  let closed = false
  let running: (() => void) | undefined
  const pages = new Set<() => void>()

  return Object.freeze({
    async start({ signal }: Partial<Stoppable> = {}) {
      if (closed) throw failed('GOOGLE_LOGIN_DISABLED')
      if (running) throw failed('GOOGLE_LOGIN_BUSY')
      if (options.offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
      if (signal?.aborted) throw failed('GOOGLE_LOGIN_CANCELLED')
      const attempt = createAttempt(options, timeoutMs, pages, () => (running = undefined))
      running = attempt.cancel
      signal?.addEventListener('abort', attempt.cancel, { signal: attempt.over })
      return attempt.start()
    },
    close() {
      closed = true
      running?.()
      for (const finish of pages) finish()
    },
  })
}

/** One attempt, from the first step until its browser page is finished. */
function createAttempt<T>(options: FlowOptions<T>, timeoutMs: number, pages: Set<() => void>, whenOver: () => void) {
  const { installationKey, offline, language } = options
  const { codeVerifier, codeChallenge, state } = pkce()
  const { promise: completion, resolve, reject } = Promise.withResolvers<T>()
  completion.catch(() => {})
  const stop = new AbortController()
  const over = stop.signal
  const ended = new Promise<never>((_, reject) => over.addEventListener('abort', () => reject(failed('GOOGLE_LOGIN_CANCELLED'))))
  ended.catch(() => {})
  let stage: Stage = 'callback-listener'
  let redirectUri = ''
  let challenge = ''
  let requests = 0
  let isUsed = false
  let isProved = false
  /** Finishes the browser's page, while there is one. */
  let page: ((outcome: Outcome) => void) | undefined

  const server = createServer({ headersTimeout: 2000, requestTimeout: 2000, keepAliveTimeout: 1, connectionsCheckingInterval: 250 })
  server.maxHeadersCount = 64
  server.maxConnections = 4
  server.on('error', () => fail(failed('GOOGLE_CALLBACK_UNAVAILABLE')))
  server.on('request', (asked, reply) => {
    try {
      receive(asked, reply)
    } catch {
      if (reply.headersSent) fail(failed('GOOGLE_LOGIN_FAILED'))
      else refuse(reply, 400, INVALID)
    }
  })
  const timer = setTimeout(() => fail(failed('GOOGLE_LOGIN_TIMEOUT')), timeoutMs)

  function enter(next: Stage) {
    stage = next
    ignoring(() => options.onStage?.(next))
  }
  /** A step of somebody else, which nobody waits for once the attempt is over. */
  function step<R>(work: () => R | Promise<R>): Promise<R> {
    return over.aborted ? ended : Promise.race([ended, Promise.try(work)])
  }
  function requireOnline() {
    if (offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
  }

  function settle(proved: boolean) {
    isProved = proved
    clearTimeout(timer)
    server.close()
    if (!page) server.closeAllConnections()
    stop.abort()
    challenge = ''
    whenOver()
  }
  function fail(error: unknown) {
    if (over.aborted) return
    const reason = failure(error, stage)
    settle(false)
    completeBrowser(reason.code === 'GOOGLE_LOGIN_CANCELLED' ? 'cancelled' : 'error')
    reject(reason)
  }
  function succeed(result: T) {
    if (over.aborted) return
    settle(true)
    // Whoever asked for the sign-in may still have to save it.
    const late = setTimeout(() => completeBrowser(), PATIENCE_FOR_OUTCOME)
    late.unref()
    resolve(result)
  }

  function openPage(reply: ServerResponse) {
    isUsed = true
    const nonce = randomBytes(18).toString('base64')
    const { headers, html } = begin({ language, nonce })
    reply.writeHead(200, headers).write(html)
    const finish = () => completeBrowser(isProved ? 'review' : 'cancelled')
    pages.add(finish)
    page = outcome => {
      pages.delete(finish)
      const close = () => server.closeAllConnections()
      if (reply.destroyed) close()
      else {
        reply.end(end({ nonce, outcome }), close)
        setTimeout(close, 1000).unref()
      }
      ignoring(() => options.onReturnToApp?.())
    }
    server.close()
    server.closeIdleConnections()
  }
  function completeBrowser(outcome: Outcome = 'review'): boolean {
    const isAllowed = isProved || outcome === 'error' || outcome === 'cancelled'
    if (!page || !isOutcome(outcome) || !isAllowed) return false
    const finish = page
    page = undefined
    finish(outcome)
    return true
  }

  function receive(asked: IncomingMessage, reply: ServerResponse) {
    if (over.aborted || isUsed) {
      refuse(reply, 409, 'This sign-in request is closed.')
      return
    }
    if (++requests > MOST_REQUESTS) {
      refuse(reply, 429, 'Sign-in request closed.')
      setImmediate(fail, failed('GOOGLE_LOGIN_FAILED'))
      return
    }
    const { host } = new URL(redirectUri)
    const answer = isFromBrowser(asked, host) ? answerIn(asked.url ?? '', redirectUri, state) : undefined
    if (!answer) {
      refuse(reply, 400, INVALID)
      return
    }
    openPage(reply)
    if ('code' in answer) void consume(answer.code).then(succeed, fail)
    else if (answer.error === 'access_denied') setImmediate(fail, failed('GOOGLE_LOGIN_CANCELLED'))
    else setImmediate(fail, failed('GOOGLE_PROVIDER_REJECTED', { providerCode: answer.error }))
  }

  async function consume(code: string): Promise<T> {
    requireOnline()
    enter('token-exchange')
    const { getTokens = (given, { signal }) => exchange(options, given, { signal, request: options.request }) } = options
    const { id_token: idToken } = await step(() => getTokens({ code, codeVerifier, redirectUri }, { signal: over }))
    const isToken = typeof idToken === 'string' && idToken.length <= 16_000 && /^[\w-]+\.[\w-]+\.[\w-]+$/.test(idToken)
    if (!isToken) throw failed('GOOGLE_LOGIN_FAILED')
    requireOnline()
    enter('account-verification')
    return step(() => options.submitProof({ challenge, installationKey, idToken }, { signal: over }))
  }

  /** Up to the browser, which then has all the time that is left. */
  async function open() {
    enter('callback-listener')
    server.listen(0, '127.0.0.1')
    await step(() => once(server, 'listening'))
    redirectUri = `http://127.0.0.1:${(server.address() as AddressInfo).port}${CALLBACK}`
    enter('challenge')
    const asked = { installationKey, state, codeChallenge }
    const issued = checkedChallenge(await step(() => options.issueChallenge(asked, { signal: over })))
    challenge = issued.challenge
    const address = authorization(options, { redirectUri, state, codeChallenge, nonce: issued.nonce })
    requireOnline()
    enter('browser')
    await step(() => options.openBrowser(address, { signal: over })).catch(() => {
      throw failed('GOOGLE_BROWSER_UNAVAILABLE')
    })
  }

  const cancel = () => fail(failed('GOOGLE_LOGIN_CANCELLED'))
  return {
    over,
    cancel,
    async start(): Promise<Started<T>> {
      await open().catch(fail)
      // Somebody may have been quicker than this.
      if (over.aborted) await completion
      else enter('callback-waiting')
      return Object.freeze({ redirectUri, completion, cancel, completeBrowser })
    },
  }
}
