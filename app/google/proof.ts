// Proves on this computer whose Google account somebody has signed in with, without any service of ours. A challenge binds one attempt
// to this installation; Google's token must answer it.

import { createHmac, hash, randomBytes, timingSafeEqual } from 'node:crypto'
import { now } from '../shared/business-date.ts'
import { isClientId } from './client.ts'
import { failed } from './diagnostics.ts'
import type { Challenge, Proof } from './flow.ts'
import { isGoogle } from './google.ts'

export interface Pkce {
  readonly codeVerifier: string
  readonly codeChallenge: string
  readonly state: string
}

const random = () => randomBytes(32).toString('base64url')

/** Who sends the code back must know the verifier, and who comes back to us the state. */
export function pkce(): Pkce {
  const codeVerifier = random()
  return Object.freeze({ codeVerifier, codeChallenge: hash('sha256', codeVerifier, 'base64url'), state: random() })
}

/** What Google says of a person; checked before it is believed. */
export type Claims = Readonly<Record<string, unknown>>
/** Checks Google's signature, the audience and the lifetime of a token. */
export type VerifyIdToken = (check: { idToken: string; audience: string; maxExpiry: number }) => Promise<Claims>

export interface Identity {
  readonly accountId: string
  /** Names the proof of one challenge. */
  readonly assertionId: string
  readonly issuedAt: string
  readonly expiresAt: string
}

const PURPOSE = 'zrn-pane-google-01'
const ASSERTION = 'zrn-pane-assertion-01'
const LIFETIME = 300_000
const SKEW = 30_000
const MEMBERS = 'clientId,codeChallenge,expiresAt,id,installationKey,issuedAt,nonce,purpose,state,v'

const rejected = () => failed('GOOGLE_IDENTITY_REJECTED')

function ensure(condition: unknown): asserts condition {
  if (!condition) throw rejected()
}

/** Decoded, if encoding it again gives the very same text. */
function canonical(text: unknown): Buffer {
  ensure(typeof text === 'string' && /^[\w-]+$/.test(text))
  const bytes = Buffer.from(text, 'base64url')
  ensure(bytes.toString('base64url') === text)
  return bytes
}
export const isKey = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
export const isNonce = (value: unknown): value is string =>
  typeof value === 'string' &&
  value.length === 43 &&
  /^[\w-]+$/.test(value) &&
  Buffer.from(value, 'base64url').toString('base64url') === value

export const accountOf = (sub: string) => `google_${hash('sha256', sub)}`

const isTime = (value: unknown): value is number => Number.isSafeInteger(value)

function requireHeader(segment: string | undefined) {
  const header = JSON.parse(canonical(segment).toString()) as Claims
  const { alg, kid, typ = 'JWT', ...others } = header
  ensure(alg === 'RS256' && typ === 'JWT' && /^[\w-]{1,128}$/.test(String(kid)) && Object.keys(others).length === 0)
}

/** For one attempt. What it issued, nobody else can verify, and nobody at all once it is closed. */
export function createProof(clientId: string, verifyIdToken: VerifyIdToken) {
  if (!isClientId(clientId)) throw failed('GOOGLE_LOGIN_CONFIGURATION')
  const key = randomBytes(32)
  let closed = false

  function time() {
    const at = now().getTime()
    ensure(!closed && isTime(at) && at >= 0)
    return at
  }
  const signature = (bytes: Buffer) => createHmac('sha256', key).update(bytes).digest()

  function unpack(challenge: unknown, installationKey: unknown) {
    ensure(typeof challenge === 'string' && challenge.length <= 4096 && isKey(installationKey))
    const parts = challenge.split('.')
    ensure(parts.length === 2)
    const [bytes, signed] = [canonical(parts[0]), canonical(parts[1])]
    ensure(signed.length === 32 && timingSafeEqual(signed, signature(bytes)))
    const payload = JSON.parse(bytes.toString()) as Claims
    ensure(Object.keys(payload).toSorted().join() === MEMBERS)
    const { v, purpose, id, nonce, state, codeChallenge, issuedAt, expiresAt } = payload
    ensure(v === 1 && purpose === PURPOSE && payload['clientId'] === clientId && payload['installationKey'] === installationKey)
    ensure(isNonce(id) && isNonce(nonce) && isNonce(state) && isNonce(codeChallenge))
    ensure(isTime(issuedAt) && isTime(expiresAt) && expiresAt === issuedAt + LIFETIME)
    const at = time()
    ensure(issuedAt <= at && at < expiresAt)
    return { id, nonce, expiresAt }
  }

  return Object.freeze({
    challenge({ installationKey, state, codeChallenge }: { installationKey: string; state: string; codeChallenge: string }): Challenge {
      ensure(isKey(installationKey) && isNonce(state) && isNonce(codeChallenge))
      const issuedAt = time()
      const nonce = random()
      const expiresAt = issuedAt + LIFETIME
      const payload = { v: 1, purpose: PURPOSE, id: random(), clientId, installationKey, nonce, state, codeChallenge, issuedAt, expiresAt }
      const bytes = Buffer.from(JSON.stringify(payload))
      const challenge = `${bytes.toString('base64url')}.${signature(bytes).toString('base64url')}`
      return Object.freeze({ challenge, nonce, expiresAt: new Date(expiresAt).toISOString() })
    },

    async verify({ challenge, installationKey, idToken }: Proof): Promise<Identity> {
      try {
        ensure(typeof idToken === 'string' && idToken.length <= 16_000)
        const segments = idToken.split('.')
        ensure(segments.length === 3)
        segments.forEach(canonical)
        requireHeader(segments[0])
        unpack(challenge, installationKey)
        const { sub, iss, aud, azp, iat, exp, nbf, nonce } = await verifyIdToken({ idToken, audience: clientId, maxExpiry: 3600 })
        // It may have ended while Google's keys were fetched.
        const issued = unpack(challenge, installationKey)
        const at = time()
        ensure(typeof sub === 'string' && /^[\w-]{1,255}$/.test(sub))
        ensure(isGoogle(iss) && aud === clientId && (azp === undefined || azp === clientId))
        ensure(isTime(iat) && isTime(exp) && exp > iat && exp - iat <= 3600 && exp * 1000 > at)
        ensure(iat * 1000 <= at + SKEW && iat * 1000 >= at - LIFETIME)
        ensure(nbf === undefined || (isTime(nbf) && nbf * 1000 <= at + SKEW))
        ensure(nonce === issued.nonce)
        return Object.freeze({
          accountId: accountOf(sub),
          assertionId: hash('sha256', ASSERTION + issued.id),
          issuedAt: new Date(at).toISOString(),
          expiresAt: new Date(Math.min(at + 60_000, issued.expiresAt, exp * 1000)).toISOString(),
        })
      } catch {
        // Whoever tries tokens learns nothing of which check it was.
        throw rejected()
      }
    },

    close() {
      closed = true
      key.fill(0)
    },
  })
}
