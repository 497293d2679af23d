// The two requests to Google that need no browser: a fresh access token, and a letter. No word of an answer that refuses is kept.

import type { IncomingMessage } from 'node:http'
import { call, CallFailure, type Request } from '../https/call.ts'
import type { Client } from './client.ts'
import { failed } from './diagnostics.ts'
import { GMAIL_SEND, TOKEN } from './google.ts'

type Json = Readonly<Record<string, unknown>>

export interface Sending {
  signal?: AbortSignal | undefined
  request?: Request | undefined
}

const LARGEST_FORM = 16_384
const LARGEST_LETTER = 28 * 1024 * 1024
const LARGEST_REPLY = 131_072
const PATIENCE = 15_000
/** A letter with a large PDF is minutes on a slow line. */
const PATIENCE_FOR_LETTER = 120_000

/** Statuses with which Google says for sure that it hasn't done it. */
const FINAL: readonly (number | undefined)[] = [400, 401, 403, 404, 413, 429]

/** `isUncertain`: Google may have done what it was asked. */
const refused = (code: string, more: { httpStatus?: number; isUncertain?: boolean } = {}) => failed(code, more)

function checkHead({ headers, statusCode }: IncomingMessage) {
  const isJson = /^application\/json(; *charset=utf-8)?$/i.test(headers['content-type'] ?? '')
  if (!isJson || headers.location || headers['set-cookie'] || headers['content-encoding']) {
    throw refused('GOOGLE_PROVIDER_REJECTED', { isUncertain: !FINAL.includes(statusCode) })
  }
}

async function ask(url: string, type: string, body: Buffer, headers: Record<string, string>, timeoutMs: number, sending: Sending) {
  try {
    const options = { method: 'POST', headers: { 'content-type': type, ...headers }, maxBytes: LARGEST_REPLY } as const
    return await call({ url, body, timeoutMs, ...options, ...sending, head: checkHead })
  } catch (error) {
    if (!(error instanceof CallFailure)) throw error
    const codes = { aborted: 'GOOGLE_LOGIN_CANCELLED', 'too-large': 'GOOGLE_PROVIDER_REJECTED' } as Record<string, string>
    throw refused(codes[error.why] ?? 'GOOGLE_NETWORK_ERROR', { isUncertain: error.hasBegun })
  }
}

function parsed(body: Buffer): Json {
  try {
    const value = JSON.parse(body.toString()) as unknown
    if (typeof value === 'object' && value !== null) return value as Json
  } catch {
    // As any other answer that nobody understands.
  }
  throw refused('GOOGLE_PROVIDER_REJECTED', { isUncertain: true })
}

/** A fresh access token for somebody who has agreed before. */
export async function refresh({ clientId, clientSecret }: Client, refreshToken: string, sending: Sending = {}): Promise<Json> {
  const form = new URLSearchParams({
    client_id: clientId,
    client_secret: clientSecret,
    refresh_token: refreshToken,
    grant_type: 'refresh_token',
  })
  const bytes = Buffer.from(form.toString())
  if (bytes.length > LARGEST_FORM) throw failed('GOOGLE_LOGIN_CONFIGURATION')
  const { status, body } = await ask(TOKEN, 'application/x-www-form-urlencoded', bytes, {}, PATIENCE, sending)
  if (status === 200) return parsed(body)
  const code = { 400: 'GOOGLE_SESSION_EXPIRED', 401: 'GOOGLE_SESSION_EXPIRED', 429: 'GMAIL_RATE_LIMIT' }[status]
  throw refused(code ?? 'GOOGLE_PROVIDER_REJECTED', { httpStatus: status })
}

/** The first reason that Google names counts. */
const REASONS: readonly [code: string, reasons: readonly string[]][] = [
  ['GMAIL_RATE_LIMIT', ['rateLimitExceeded', 'userRateLimitExceeded', 'quotaExceeded']],
  ['GMAIL_API_DISABLED', ['SERVICE_DISABLED', 'accessNotConfigured']],
  ['GMAIL_ADMIN_POLICY', ['domainPolicy', 'ORG_RESTRICTION_VIOLATION', 'ACCESS_DENIED_BY_ORG_POLICY']],
  ['GMAIL_PERMISSION_REQUIRED', ['insufficientPermissions', 'ACCESS_TOKEN_SCOPE_INSUFFICIENT']],
]

function reasonsIn(body: Buffer): unknown[] {
  try {
    const { error } = JSON.parse(body.toString()) as { error?: { errors?: unknown; details?: unknown } }
    return [error?.errors, error?.details].flat().map(entry => (entry as { reason?: unknown } | undefined)?.reason)
  } catch {
    return []
  }
}

function refusalOf(status: number, body: Buffer): string {
  if (status === 429) return 'GMAIL_RATE_LIMIT'
  if (status === 400 || status === 413) return 'GMAIL_MESSAGE_INVALID'
  if (status !== 401 && status !== 403) return 'GOOGLE_PROVIDER_REJECTED'
  const given = status === 403 ? reasonsIn(body) : []
  return REASONS.find(([, reasons]) => reasons.some(reason => given.includes(reason)))?.[0] ?? 'GMAIL_RECONNECT_REQUIRED'
}

/** Hands a whole letter to Gmail, once, and answers how Gmail names it. The request begins before this returns. */
export async function send(message: Uint8Array, accessToken: string, sending: Sending = {}): Promise<string> {
  const body = Buffer.from(JSON.stringify({ raw: Buffer.from(message).toString('base64url') }))
  if (body.length > LARGEST_LETTER || !accessToken || accessToken.length > 16_384) throw failed('GOOGLE_LOGIN_CONFIGURATION')
  const headers = { authorization: `Bearer ${accessToken}` }
  const answer = await ask(GMAIL_SEND, 'application/json; charset=utf-8', body, headers, PATIENCE_FOR_LETTER, sending)
  const { status } = answer
  if (status !== 200) throw refused(refusalOf(status, answer.body), { httpStatus: status, isUncertain: !FINAL.includes(status) })
  const { id } = parsed(answer.body)
  if (typeof id !== 'string' || !/^[\w-]{1,200}$/.test(id)) throw refused('GOOGLE_PROVIDER_REJECTED', { isUncertain: true })
  return id
}
