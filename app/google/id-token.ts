import { createPublicKey, verify } from 'node:crypto'
import { call, type Request } from '../https/call.ts'
import { now } from '../shared/business-date.ts'
import { failed } from './diagnostics.ts'
import { SIGNING_KEYS } from './google.ts'
import type { Claims, VerifyIdToken } from './proof.ts'

const decoded = (segment = '') => JSON.parse(Buffer.from(segment, 'base64url').toString()) as Claims

/** Checks tokens with the keys that Google publishes at that moment. */
export const idTokenVerifier =
  ({ signal, request }: { signal: AbortSignal; request?: Request | undefined }): VerifyIdToken =>
  async ({ idToken, audience, maxExpiry }) => {
    const [header, payload, signature = ''] = idToken.split('.')
    const { kid, alg } = decoded(header)
    const { status, body } = await call({ url: SIGNING_KEYS, timeoutMs: 10_000, maxBytes: 131_072, signal, request })
    const { keys } = JSON.parse(status === 200 ? body.toString() : '{}') as { keys?: Claims[] }
    const key = keys?.find(key => key['kid'] === kid && key['kty'] === 'RSA')
    const claims = decoded(payload)
    const { aud, iat, exp } = claims
    const isValid =
      key &&
      alg === 'RS256' &&
      verify('sha256', Buffer.from(`${header}.${payload}`), createPublicKey({ key, format: 'jwk' }), Buffer.from(signature, 'base64url')) &&
      aud === audience &&
      Number(exp) * 1000 > now().getTime() &&
      Number(exp) - Number(iat) <= maxExpiry
    if (!isValid) throw failed('GOOGLE_IDENTITY_REJECTED')
    return claims
  }
