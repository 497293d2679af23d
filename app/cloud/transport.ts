// The only way to the account service: one request each, checked before it leaves and after its answer has come. It knows no session and
// no business. Every failure is a code, which also is its message.

import { CallFailure, type Request } from '../https/call.ts'
import { createLine, jsonIn } from '../https/line.ts'
import { failed } from '../google/diagnostics.ts'
import { isKey } from '../google/proof.ts'
import { isMembers } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { Reply } from './account.ts'
import { isToken } from './replies.ts'

const SIGN_IN = ['challenge', 'login', 'refresh', 'context', 'logout']

/** What the live service does for companies. */
export const LIVE_CLOUD_POST_ROUTES: readonly string[] = Object.freeze([
  'create-company',
  'head',
  'pull',
  'push',
  'team-request',
  'team-invitations',
  'team-members',
  'team-review',
  'team-invite',
  'team-accept',
  'team-decline',
  'team-cancel',
  'team-remove',
  'team-access',
  'storage-summary',
  'storage-reserve',
  'storage-chunk',
  'storage-complete',
  'storage-cancel',
  'storage-download',
  'storage-cleanup-review',
  'storage-cleanup-apply',
  'storage-cleanup-retry',
  'storage-recover-upload',
])
const ONLY_LIVE = 'storage-recover-upload'
const TEST_ROUTES = [...SIGN_IN, 'access-request', 'storage-trash', ...LIVE_CLOUD_POST_ROUTES.filter(route => route !== ONLY_LIVE)]
const MAIL_ROUTES = ['invoice-mail-journal', 'invoice-mail-claim', 'invoice-mail-finish']

const LARGEST_BUSINESS = 33_554_432
export const LARGEST_REQUEST = LARGEST_BUSINESS + 4096
export const LARGEST_REPLY = LARGEST_BUSINESS + 65_536
const PATIENCE = 30_000
/** Bytes in a millisecond that even a poor line carries: half a megabit in a second. A whole business may take minutes. */
const SLOWEST = 62.5
/** Their answers can be long. */
const FETCHING = ['pull', 'storage-download']
const PROOF_LASTS = 300_000

const CAPABILITIES = ['companyDiscovery', 'teamAccess', 'snapshotSync', 'objectStorage', 'storageQuotas', 'attachments']

export interface TransportOptions {
  /** The service's name on the network. */
  host: string
  installationKey: string
  offline(): boolean
  /** A test server in place of the internet. */
  request?: Request | undefined
  timeoutMs?: number
  service?: 'legacy' | 'live-cloud'
  /** What only the maker's own test server does. */
  stagingInvoiceMail?: boolean
  stagingProviderReview?: boolean
}

interface Stoppable {
  signal?: AbortSignal
}

export interface Transport {
  /** Whatever speaks against the request is thrown before this returns; what follows waits for the network. */
  post(route: string, value?: object, token?: string, stop?: Stoppable): Promise<Reply>
  /**
   * Asks the live service whether it keeps companies. Without a good answer of the last five minutes nothing about companies leaves;
   * while this asks, there is none.
   */
  capabilities(stop?: Stoppable): Promise<Reply>
  close(): void
}

const withStatus = (status: number) => (status >= 100 && status <= 599 ? { httpStatus: status } : {})

/** An answer that isn't one of the service. */
const unreadable = (status: number) =>
  failed(status >= 500 && status <= 599 ? 'ACCOUNT114_SERVICE_UNAVAILABLE' : 'SYNC_RESPONSE', withStatus(status))

/** The service answers in JSON, and sends nobody elsewhere. */
export const isJson = (status: number, type = '') => /^application\/json\s*(;|$)/i.test(type) && !(status >= 300 && status <= 399)

function parsed(status: number, bytes: Uint8Array): Reply {
  const value = jsonIn(bytes)
  // Whatever it is, it didn't come from the service.
  if (!isMembers(value)) throw unreadable(status)
  return value
}

function refusal(status: number, error: unknown, retryAfter: string | undefined) {
  if (typeof error !== 'string') return unreadable(status)
  if (status === 429 && error === 'SYNC_RATE_LIMIT') {
    const seconds = Number(retryAfter) || 60
    return failed(error, { ...withStatus(status), retryAfterMs: Math.min(60_000, Math.max(1000, seconds * 1000)) })
  }
  const isKnown = /^(ACCOUNT114|COMMERCE_LIVE)_[A-Z_]{1,60}$/.test(error)
  return failed(isKnown && error.startsWith('ACCOUNT114') ? error : 'ACCOUNT114_SERVICE_UNAVAILABLE', {
    ...withStatus(status),
    ...(isKnown && { serverError: error }),
  })
}

/** Why a request has no answer. `isSilent`: one had begun, and didn't go on. */
export function failureOf(error: unknown, closed: AbortSignal, isSilent = false) {
  if (!(error instanceof CallFailure)) return error
  if (closed.aborted) return failed('SYNC_OFFLINE')
  const codes = { network: 'SYNC_NETWORK', timeout: 'SYNC_TIMEOUT', aborted: 'SYNC_CANCELLED', 'too-large': 'SYNC_RESPONSE' } as const
  return failed(codes[isSilent ? 'timeout' : error.why])
}

const isCapable = (given: Reply) =>
  given['version'] === 2 &&
  given['cloudEnvironment'] === 'production' &&
  given['objectSnapshotVersion'] === 2 &&
  CAPABILITIES.every(name => given[name] === true)

export function createTransport(options: TransportOptions): Transport {
  const { host, installationKey, offline, request, timeoutMs = PATIENCE, service = 'legacy' } = options
  const { stagingInvoiceMail = false, stagingProviderReview = false } = options
  const isLive = service === 'live-cloud'
  if (!isKey(installationKey) || ((stagingInvoiceMail || stagingProviderReview) && (isLive || !request))) {
    throw failed('SYNC_CONFIGURATION')
  }
  const prefix = `https://${host}/pilot99/${isLive ? 'commerce-live/' : ''}desktop/`
  const { closed, requireOpen, send, close } = createLine({ offline, request, refusal: () => failed('SYNC_OFFLINE') })
  /** When the service has last shown that it keeps companies; 0 as long as that is in doubt. */
  let provedAt = 0
  let proof = 0

  function isProved() {
    const age = now().getTime() - provedAt
    return provedAt > 0 && age >= 0 && age < PROOF_LASTS
  }

  function requireRoute(route: string, token: string | undefined) {
    if (isLive) {
      const isCloud = LIVE_CLOUD_POST_ROUTES.includes(route)
      if (!isCloud && !SIGN_IN.includes(route)) throw failed('ACCOUNT114_ROUTE')
      if (isCloud && !isProved()) throw failed('ACCOUNT114_CLOUD_PROOF_REQUIRED')
      return
    }
    const isMail = MAIL_ROUTES.includes(route)
    const isReview = route === ONLY_LIVE && stagingProviderReview
    if ((isMail && !(stagingInvoiceMail && token)) || (isReview && !token)) throw failed('ACCOUNT114_ROUTE')
    if (!isMail && !isReview && !TEST_ROUTES.includes(route)) throw failed('SYNC_REQUEST')
  }

  function headers(route: string, token?: string) {
    if (token !== undefined && !isToken(token)) throw failed('SYNC_SESSION_REQUIRED')
    return {
      connection: 'close',
      ...(token !== undefined && { authorization: `Bearer ${token}`, 'x-zrn-installation': installationKey }),
      ...((route === 'pull' || route === 'push') && { 'x-zrn-archive-reader': '1' }),
    }
  }

  async function exchange(route: string, given: ReturnType<typeof headers>, { signal }: Stoppable, body?: Buffer): Promise<Reply> {
    const pieces: Buffer[] = []
    // A long answer may take its time, as long as it goes on.
    const silence = new AbortController()
    const isLong = FETCHING.includes(route)
    const patience = isLong ? setTimeout(() => silence.abort(), timeoutMs).unref() : undefined
    const bytes = (body?.length ?? 0) + (isLong ? LARGEST_REPLY : 0)
    try {
      const { status, headers } = await send({
        url: prefix + route,
        method: body ? 'POST' : 'GET',
        headers: body ? { ...given, 'content-type': 'application/json' } : given,
        body,
        timeoutMs: timeoutMs + Math.floor(bytes / SLOWEST),
        signal: AbortSignal.any([silence.signal, ...(signal ? [signal] : [])]),
        maxBytes: LARGEST_REPLY,
        head({ statusCode = 0, headers }) {
          if (!isJson(statusCode, headers['content-type'])) throw unreadable(statusCode)
        },
        piece(bytes) {
          pieces.push(bytes)
          patience?.refresh()
        },
      })
      const answer = parsed(status, Buffer.concat(pieces))
      if (status !== 200) throw refusal(status, answer['error'], headers['retry-after'])
      const { result, ...others } = answer
      if (typeof result !== 'object' || result === null || Object.keys(others).length) throw failed('SYNC_RESPONSE', withStatus(status))
      return result as Reply
    } catch (error) {
      throw failureOf(error, closed, silence.signal.aborted)
    } finally {
      clearTimeout(patience)
    }
  }

  return Object.freeze({
    post(route: string, value: object = {}, token?: string, stop: Stoppable = {}) {
      requireRoute(route, token)
      requireOpen()
      const body = Buffer.from(JSON.stringify(value))
      if (body.length > LARGEST_REQUEST) throw failed('SYNC_BUSINESS_TOO_LARGE')
      return exchange(route, headers(route, token), stop, body)
    },

    async capabilities(stop: Stoppable = {}) {
      if (!isLive) throw failed('ACCOUNT114_ROUTE')
      const own = ++proof
      provedAt = 0
      requireOpen()
      const answer = await exchange('capabilities', headers('capabilities'), stop)
      const at = now().getTime()
      // Somebody has asked anew since.
      if (!isCapable(answer) || own !== proof || !(at >= 1)) throw failed('ACCOUNT114_CLOUD_PROOF_REFUSED')
      provedAt = at
      return answer
    },

    close() {
      provedAt = 0
      proof++
      close()
    },
  })
}
