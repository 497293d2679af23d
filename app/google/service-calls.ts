// What a user's own session asks of the account service. Each call is one request, and each answer is checked member by member before
// anybody sees it.

import type { IncomingMessage } from 'node:http'
import { CallFailure, type Request } from '../https/call.ts'
import { createLine, jsonIn } from '../https/line.ts'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { now } from '../shared/business-date.ts'
import type { AccountDeletionReceipt, AccountDeletionReview } from '../shared/google-account.ts'
import { failed } from './diagnostics.ts'
import type { Challenge, Proof } from './flow.ts'
import { isKey, isNonce } from './proof.ts'
import { type AccountSession, isAccountId, isSession } from './session-file.ts'

const LARGEST_REQUEST = 32_768
const LARGEST_REPLY = 65_536
const PATIENCE = 10_000
const MINUTES = 60_000
const LONGEST_SESSION = 91 * 24 * 60 * MINUTES
const LONGEST_REVIEW = 330_000

/** What the deletion of an account can be refused for. */
const DELETION_REFUSALS: Readonly<Record<string, string>> = {
  ACCOUNT_REAUTH_REQUIRED: 'ACCOUNT_CLIENT_DELETE_REAUTH',
  ACCOUNT_OWNERSHIP_TRANSFER_REQUIRED: 'ACCOUNT_CLIENT_DELETE_OWNERSHIP',
  ACCOUNT_ERASURE_REVIEW_REQUIRED: 'ACCOUNT_CLIENT_DELETE_REVIEW',
  ACCOUNT_ERASURE_NOT_CONFIGURED: 'ACCOUNT_CLIENT_DELETE_UNAVAILABLE',
}
const REFUSALS: Readonly<Record<number, string>> = {
  401: 'ACCOUNT_CLIENT_SIGN_IN_REQUIRED',
  403: 'ACCOUNT_CLIENT_FORBIDDEN',
  409: 'ACCOUNT_CLIENT_STATE_CHANGED',
  429: 'ACCOUNT_CLIENT_RATE_LIMITED',
}

interface Stoppable {
  signal?: AbortSignal | undefined
}
export interface ServiceOptions {
  host: string
  installationKey: string
  offline(): boolean
  request?: Request | undefined
  timeoutMs?: number
}

const SEVERAL = new Set(['cache-control', 'referrer-policy', 'x-content-type-options'])

const wrong = () => failed('ACCOUNT_CLIENT_RESPONSE')
const ensure = (condition: boolean) => {
  if (!condition) throw wrong()
}
const endsWithin = (value: unknown, longest: number): value is string => {
  const left = typeof value === 'string' ? Date.parse(value) - now().getTime() : Number.NaN
  return left > 0 && left <= longest
}

function checkHead({ statusCode = 0, headers, rawHeaders }: IncomingMessage) {
  const names = rawHeaders.filter((_, i) => i % 2 === 0).map(name => name.toLowerCase())
  const once = names.filter(name => !SEVERAL.has(name))
  ensure(new Set(once).size === once.length && !(statusCode >= 300 && statusCode <= 399))
  ensure(!headers['set-cookie'] && !headers['content-encoding'])
  ensure(/^application\/json(\s*;\s*charset=utf-8)?$/i.test(headers['content-type'] ?? ''))
}

function refused(way: string, status: number, body: Uint8Array) {
  const answer = jsonIn(body)
  const named = hasExactly(answer, ['error']) ? String(answer.error) : ''
  const code = (way.startsWith('account/delete/') && ofDeletion(named, status)) || REFUSALS[status] || 'ACCOUNT_CLIENT_UNAVAILABLE'
  return failed(code, { httpStatus: status })
}
const ofDeletion = (named: string, status: number) =>
  Object.hasOwn(DELETION_REFUSALS, named)
    ? DELETION_REFUSALS[named]
    : (status === 404 || status === 503) && 'ACCOUNT_CLIENT_DELETE_UNAVAILABLE'

export type ServiceCalls = ReturnType<typeof createServiceCalls>

export function createServiceCalls({ host, installationKey, offline, request, timeoutMs = PATIENCE }: ServiceOptions) {
  if (!isKey(installationKey)) throw failed('ACCOUNT_CLIENT_CONFIGURATION')
  const refusal = (why: 'closed' | 'offline') => failed(why === 'closed' ? 'ACCOUNT_CLIENT_CLOSED' : 'ACCOUNT_CLIENT_OFFLINE')
  const { closed, requireOpen, send, close } = createLine({ offline, request, refusal })

  function sessionHeaders(session: AccountSession) {
    if (!isSession(session, installationKey)) throw failed('ACCOUNT_CLIENT_SESSION')
    return { authorization: `Bearer ${session.refreshToken}`, 'x-zrn-installation': installationKey }
  }

  function failureOf(error: unknown) {
    if (!(error instanceof CallFailure)) return String((error as { code?: unknown }).code).startsWith('ACCOUNT_CLIENT_') ? error : wrong()
    if (closed.aborted) return failed('ACCOUNT_CLIENT_CLOSED')
    const codes = {
      network: 'ACCOUNT_CLIENT_UNAVAILABLE',
      timeout: 'ACCOUNT_CLIENT_TIMEOUT',
      aborted: 'ACCOUNT_CLIENT_CANCELLED',
      'too-large': 'ACCOUNT_CLIENT_RESPONSE',
    } as const
    return failed(codes[error.why])
  }

  async function post(way: string, value: object, session: AccountSession | undefined, { signal }: Stoppable = {}): Promise<unknown> {
    requireOpen()
    const body = Buffer.from(JSON.stringify(value))
    if (body.length > LARGEST_REQUEST) throw failed('ACCOUNT_CLIENT_REQUEST')
    const headers = { 'content-type': 'application/json; charset=utf-8', ...(session && sessionHeaders(session)) }
    try {
      const { status, body: reply } = await send({
        url: `https://${host}/v1/${way}`,
        method: 'POST',
        headers,
        body,
        timeoutMs,
        signal,
        maxBytes: LARGEST_REPLY,
        head: checkHead,
      })
      if (status !== 200) throw refused(way, status, reply)
      const answer = jsonIn(reply)
      if (!hasExactly(answer, ['result'])) throw wrong()
      return answer.result
    } catch (error) {
      throw failureOf(error)
    }
  }

  function newSession(answer: unknown): AccountSession {
    if (!hasExactly(answer, ['session']) || !isSession(answer.session, installationKey)) throw wrong()
    ensure(endsWithin(answer.session.expiresAt, LONGEST_SESSION))
    return answer.session
  }

  return Object.freeze({
    async issueChallenge(asked: { installationKey: string; state: string; codeChallenge: string }, stop?: Stoppable): Promise<Challenge> {
      if (asked.installationKey !== installationKey || !isNonce(asked.state) || !isNonce(asked.codeChallenge)) {
        throw failed('ACCOUNT_CLIENT_REQUEST')
      }
      const answer = await post('auth/google/challenge', asked, undefined, stop)
      if (!hasExactly(answer, ['challenge', 'nonce', 'expiresAt'])) throw wrong()
      const { challenge, nonce, expiresAt } = answer
      const isSound = typeof challenge === 'string' && challenge.length <= 4096 && /^[\w-]+\.[\w-]{43}$/.test(challenge) && isNonce(nonce)
      if (!isSound || !endsWithin(expiresAt, LONGEST_REVIEW)) throw wrong()
      return { challenge, nonce, expiresAt }
    },

    submitProof: async (proof: Proof, stop?: Stoppable): Promise<AccountSession> =>
      newSession(await post('account/login', { proof, installationKey, organisationId: null }, undefined, stop)),

    /** Whether the service still knows the session. */
    async context(session: AccountSession, stop?: Stoppable): Promise<void> {
      const answer = await post('account/context', {}, session, stop)
      const names = ['accountId', 'organisationId', 'sessionId', 'installationKey'] as const
      if (!hasExactly(answer, [...names, 'role'])) throw wrong()
      ensure(names.every(name => answer[name] === session[name]) && ['owner', 'admin', 'staff'].some(role => role === answer.role))
    },

    async signOut(session: AccountSession, stop?: Stoppable): Promise<void> {
      const answer = await post('account/logout', {}, session, stop)
      ensure(hasExactly(answer, ['revoked']) && answer.revoked === true)
    },

    async deletionPreview(session: AccountSession, stop?: Stoppable): Promise<AccountDeletionReview> {
      const answer = await post('account/delete/preview', {}, session, stop)
      const names = ['token', 'expiresAt', 'accountId', 'scope', 'localRecordsDeleted', 'businessCloudDataDeleted'] as const
      if (!hasExactly(answer, names)) throw wrong()
      ensure(isKey(answer.token) && endsWithin(answer.expiresAt, LONGEST_REVIEW) && answer.accountId === session.accountId)
      ensure(isAccountOnly(answer))
      return answer as unknown as AccountDeletionReview
    },

    async deleteAccount(session: AccountSession, confirmed: unknown, stop?: Stoppable): Promise<AccountDeletionReceipt> {
      const isConfirmed = hasExactly(confirmed, ['token', 'confirm']) && isKey(confirmed.token) && confirmed.confirm === true
      if (!isConfirmed) throw failed('ACCOUNT_CLIENT_REQUEST')
      const answer = await post('account/delete/confirm', confirmed, session, stop)
      const names = [
        'serverAccountDeleted',
        'localRecordsDeleted',
        'businessCloudDataDeleted',
        'scope',
        'receiptId',
        'deletedAt',
        'retainedBillingRecords',
        'securityReceiptRetained',
      ] as const
      if (!hasExactly(answer, names)) throw wrong()
      const { serverAccountDeleted, receiptId, deletedAt, retainedBillingRecords: kept, securityReceiptRetained } = answer
      ensure(serverAccountDeleted === true && securityReceiptRetained === true && isAccountId(receiptId) && isAccountOnly(answer))
      ensure(typeof deletedAt === 'string' && !Number.isNaN(Date.parse(deletedAt)) && Number.isSafeInteger(kept) && Number(kept) >= 0)
      return answer as unknown as AccountDeletionReceipt
    },

    close,
  })
}

/** Never is a deletion shown that the service doesn't limit in these words. */
const isAccountOnly = (answer: unknown) =>
  isMembers(answer) &&
  answer['scope'] === 'account-identity-and-sessions' &&
  answer['localRecordsDeleted'] === false &&
  answer['businessCloudDataDeleted'] === false
