// Turns the code that the browser brought into tokens. A code is sent once, to Google alone, and never again.

import { call, CallFailure, type Request } from '../https/call.ts'
import { now } from '../shared/business-date.ts'
import { type Client, isClientId } from './client.ts'
import { failed, failure, type TokenRequest } from './diagnostics.ts'
import { TOKEN } from './google.ts'

export const CALLBACK = '/oauth/callback'
const CONTENT_TYPE = 'application/x-www-form-urlencoded;charset=UTF-8'
const PATIENCE = 15_000
const LARGEST_REPLY = 131_072

export interface CodeExchange {
  code: string
  codeVerifier: string
  redirectUri: string
}
/** As Google answers them, with the time at which the access token ends. */
export type Tokens = Readonly<Record<string, unknown>> & { readonly expiry_date: number }

const isOurs = (redirectUri: string) => /^http:\/\/127\.0\.0\.1:\d{1,5}\/oauth\/callback$/.test(redirectUri)

const NETWORK = { timeout: 'ETIMEDOUT', aborted: 'ABORT_ERR' } as const
/** The failure as the diagnostics read it. */
const networkError = (error: unknown) =>
  error instanceof CallFailure && error.why in NETWORK
    ? { code: NETWORK[error.why as keyof typeof NETWORK] }
    : { cause: (error as Error).cause ?? error }

/** `redirectUri` of the attempt must be that of the exchange: Google compares them too. */
export async function exchange(
  { clientId, clientSecret }: Client,
  { code, codeVerifier, redirectUri }: CodeExchange,
  { signal, request, timeoutMs = PATIENCE }: { signal?: AbortSignal; request?: Request | undefined; timeoutMs?: number } = {},
): Promise<Tokens> {
  const tokenRequest: TokenRequest = {
    clientIdPresent: Boolean(clientId),
    codePresent: Boolean(code),
    redirectUriMatches: isOurs(redirectUri),
    grantTypeAuthorizationCode: true,
    verifierPresent: /^[\w.~-]{43,128}$/.test(codeVerifier),
    clientSecretPresent: Boolean(clientSecret),
    formEncoded: true,
  }
  try {
    const isSound = isClientId(clientId) && code && code.length <= 2048 && tokenRequest.redirectUriMatches && tokenRequest.verifierPresent
    if (!isSound) throw failed('GOOGLE_LOGIN_CONFIGURATION')
    const form = new URLSearchParams({
      code,
      client_id: clientId,
      redirect_uri: redirectUri,
      grant_type: 'authorization_code',
      code_verifier: codeVerifier,
      ...(clientSecret && { client_secret: clientSecret }),
    })
    const { status, body } = await call({
      url: TOKEN,
      method: 'POST',
      headers: { 'content-type': CONTENT_TYPE },
      body: Buffer.from(form.toString()),
      maxBytes: LARGEST_REPLY,
      timeoutMs,
      signal,
      request,
    }).catch((error: unknown) => Promise.reject(networkError(error)))
    const data = JSON.parse(body.toString()) as Record<string, unknown>
    if (status !== 200) throw { response: { status, data } }
    return { ...data, expiry_date: now().getTime() + Number(data['expires_in']) * 1000 }
  } catch (error) {
    throw Object.assign(failure(error, 'token-exchange'), { tokenRequest })
  }
}
