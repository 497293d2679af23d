// What may be told of a failed sign-in, or of a letter that Gmail refused. Only what stands in these lists ever leaves the main side:
// no token, no address, and no word of a reply.

import { fields } from '../records/helpers.ts'
import { TOKEN_CHECKS } from '../shared/google-account.ts'

const CODES = [
  'GMAIL_PERMISSION_REQUIRED',
  'GMAIL_RECONNECT_REQUIRED',
  'GMAIL_API_DISABLED',
  'GMAIL_ADMIN_POLICY',
  'GMAIL_RATE_LIMIT',
  'GMAIL_MESSAGE_INVALID',
  'GOOGLE_NETWORK_ERROR',
  'GOOGLE_SESSION_EXPIRED',
  'GOOGLE_DESKTOP_CREDENTIALS_REQUIRED',
  'GOOGLE_DESKTOP_CREDENTIALS_INVALID',
  'GOOGLE_DESKTOP_CREDENTIALS_STORAGE',
  'GOOGLE_LOGIN_FAILED',
  'GOOGLE_LOGIN_DISABLED',
  'GOOGLE_LOGIN_CONFIGURATION',
  'GOOGLE_LOGIN_OFFLINE',
  'GOOGLE_LOGIN_CANCELLED',
  'GOOGLE_LOGIN_TIMEOUT',
  'GOOGLE_LOGIN_BUSY',
  'GOOGLE_SIGNOUT_REQUIRED',
  'GOOGLE_LOGIN_PORTABLE',
  'GOOGLE_SESSION_CHANGED',
  'GOOGLE_SESSION_CORRUPT',
  'GOOGLE_SESSION_PATH',
  'ACCOUNT_OS_PROTECTION_UNAVAILABLE',
  'ACCOUNT_CLIENT_OFFLINE',
  'ACCOUNT_CLIENT_UNAVAILABLE',
  'ACCOUNT_CLIENT_TIMEOUT',
  'ACCOUNT_CLIENT_RATE_LIMITED',
  'ACCOUNT_CLIENT_RESPONSE',
  'ACCOUNT_CLIENT_FORBIDDEN',
  'ACCOUNT_CLIENT_SIGN_IN_REQUIRED',
  'ACCOUNT_CLIENT_STATE_CHANGED',
  'GOOGLE_CALLBACK_UNAVAILABLE',
  'GOOGLE_BROWSER_UNAVAILABLE',
  'GOOGLE_OAUTH_CONFIGURATION',
  'GOOGLE_OAUTH_RETRY',
  'GOOGLE_TOKEN_TIMEOUT',
  'GOOGLE_TOKEN_UNAVAILABLE',
  'GOOGLE_PROVIDER_REJECTED',
] as const
export type SignInCode = (typeof CODES)[number]

/** In the order of a sign-in. */
const STAGES = [
  'prepare',
  'secure-storage',
  'callback-listener',
  'challenge',
  'browser',
  'callback-waiting',
  'token-exchange',
  'account-verification',
  'session-save',
  'session-restore',
  'session-check',
] as const
export type Stage = (typeof STAGES)[number]

const PROVIDER_CODES = [
  'invalid_client',
  'unauthorized_client',
  'invalid_request',
  'redirect_uri_mismatch',
  'invalid_grant',
  'access_denied',
  'admin_policy_enforced',
  'org_internal',
  'disallowed_useragent',
  'temporarily_unavailable',
  'server_error',
] as const
type ProviderCode = (typeof PROVIDER_CODES)[number]

/** Google's phrases that hold nothing of the request. */
const DESCRIPTIONS = [
  'client_secret is missing.',
  'Missing required parameter: client_secret',
  'Missing required parameter: client_id',
  'Missing required parameter: code',
  'Missing required parameter: code_verifier',
  'Missing required parameter: redirect_uri',
  'Missing required parameter: grant_type',
  'Bad Request',
  'Malformed auth code.',
  'Invalid client secret.',
  'Unauthorized',
  'Invalid grant: code verifier does not match.',
  'Code was already redeemed.',
  'Token has been expired or revoked.',
] as const

/** What was right about a request for tokens, without anything that stood in it. */
export type TokenRequest = Readonly<Record<(typeof TOKEN_CHECKS)[number], boolean>>

export interface Facts {
  readonly code: SignInCode
  readonly stage: Stage
  readonly providerDescription?: (typeof DESCRIPTIONS)[number]
  /** Google gave a reason that isn't in the list. */
  readonly providerDescriptionWithheld?: true
  readonly tokenRequest?: TokenRequest
  readonly providerCode?: ProviderCode
  readonly httpStatus?: number
}
export type SignInFailure = Error & Facts

/** What the page gets. The reference lets somebody who asks for help name this very failure. */
export type Diagnostic = Readonly<{ version: 1; reference: string }> & Facts

/** `throw failed('GOOGLE_LOGIN_OFFLINE')`: the code is all that anybody learns. */
export const failed = <C extends string>(code: C, more: object = {}): Error & { code: C } => Object.assign(new Error(code), more, { code })

const allowed = <T extends string>(list: readonly T[], value: unknown): T | undefined => list.find(entry => entry === value)

const CONFIGURATION: readonly unknown[] = ['invalid_client', 'unauthorized_client', 'invalid_request', 'redirect_uri_mismatch']
const TIMEOUTS: readonly unknown[] = ['ETIMEDOUT', 'ECONNABORTED', 'ABORT_ERR', 'TimeoutError']
const UNREACHABLE: readonly unknown[] = [
  'ENOTFOUND',
  'EAI_AGAIN',
  'ECONNRESET',
  'ECONNREFUSED',
  'CERT_HAS_EXPIRED',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
  'DEPTH_ZERO_SELF_SIGNED_CERT',
]

function refined(stage: Stage, providerCode: ProviderCode | undefined, networkCode: unknown): SignInCode {
  if (CONFIGURATION.includes(providerCode)) return 'GOOGLE_OAUTH_CONFIGURATION'
  if (providerCode === 'invalid_grant') return 'GOOGLE_OAUTH_RETRY'
  if (providerCode) return 'GOOGLE_PROVIDER_REJECTED'
  if (stage === 'token-exchange' && TIMEOUTS.includes(networkCode)) return 'GOOGLE_TOKEN_TIMEOUT'
  if (stage === 'token-exchange' && UNREACHABLE.includes(networkCode)) return 'GOOGLE_TOKEN_UNAVAILABLE'
  return 'GOOGLE_LOGIN_FAILED'
}

function requestChecks(value: unknown): TokenRequest | undefined {
  const given = fields(value)
  if (!TOKEN_CHECKS.every(name => typeof given[name] === 'boolean')) return undefined
  return Object.freeze(Object.fromEntries(TOKEN_CHECKS.map(name => [name, given[name]]))) as TokenRequest
}

/**
 * What may be told of a thrown error. It can carry the answer of a server as `response`, with `status` and the parsed `data`.
 * What was made of an error before is read as it is.
 */
export function facts(thrown: unknown, stage?: string): Facts {
  const error = fields(thrown)
  const response = fields(error['response'])
  const reply = fields(response['data'])
  const where = allowed(STAGES, error['stage']) ?? allowed(STAGES, stage) ?? 'prepare'
  const providerCode = allowed(PROVIDER_CODES, error['providerCode'] ?? reply['error'])
  const code = allowed(CODES, error['code']) ?? 'GOOGLE_LOGIN_FAILED'
  const description = error['providerDescription'] ?? reply['error_description']
  const known = providerCode && allowed(DESCRIPTIONS, description)
  const isWithheld = error['providerDescriptionWithheld'] === true || (providerCode && typeof description === 'string' && !known)
  const tokenRequest = requestChecks(error['tokenRequest'])
  const status = error['httpStatus'] ?? response['status']
  const isStatus = Number.isInteger(status) && (status as number) >= 400 && (status as number) <= 599
  return Object.freeze({
    code: code === 'GOOGLE_LOGIN_FAILED' ? refined(where, providerCode, error['code'] ?? fields(error['cause'])['code']) : code,
    stage: where,
    ...(known && { providerDescription: known }),
    ...(isWithheld && { providerDescriptionWithheld: true as const }),
    ...(tokenRequest && { tokenRequest }),
    ...(providerCode && { providerCode }),
    ...(isStatus && { httpStatus: status as number }),
  })
}

/** The error that a sign-in ends with. */
export function failure(thrown: unknown, stage?: string): SignInFailure {
  const known = facts(thrown, stage)
  return Object.assign(new Error(known.code), known)
}

/** `reference`: 16 hexadecimal digits. */
export const diagnostic = (thrown: unknown, stage: string, reference: string): Diagnostic =>
  Object.freeze({ version: 1, reference: /^[0-9a-f]{16}$/.test(reference) ? reference : 'unavailable', ...facts(thrown, stage) })
