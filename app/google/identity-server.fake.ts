// Google for tests, on this computer: sign-in, tokens, signing keys, and a Gmail that keeps what it is sent.

import { generateKeyPairSync, hash, randomBytes, sign } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { now } from '../shared/business-date.ts'
import { SEND_SCOPE } from './google.ts'

export const CLIENT = { clientId: '1234-test.apps.googleusercontent.com', clientSecret: 'client-secret-of-the-test' }

type Json = Record<string, unknown>

/** What the server does otherwise than well. */
export interface Faults {
  /** The person presses "Cancel" at Google. */
  denied?: boolean
  /** The person leaves the box for Gmail unticked. */
  unticked?: boolean
  wrongState?: boolean
  /** How the next requests are answered, by their paths: a status and a body, or silence. */
  answers?: Record<string, { status: number; body?: Json; headers?: Json } | 'silence'>
  /** Other members of the token that says who somebody is. */
  claims?: Json
}

const encoded = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')

export function identityServer(faults: Faults = {}) {
  const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const codes = new Map<string, { challenge: string; nonce: string; scope: string; redirectUri: string; person: string }>()
  /** Letters that Gmail took, as they were sent. */
  const messages: string[] = []
  const asked: string[] = []
  /** All secrets that were given out: none may lie readable in a file. */
  const secrets: string[] = [CLIENT.clientSecret]
  const secret = (name: string) => {
    const value = `${name}-${randomBytes(12).toString('hex')}`
    secrets.push(value)
    return value
  }
  let lasting = ''
  let access = ''

  function idToken(nonce: string, person = '') {
    const iat = Math.floor(now().getTime() / 1000)
    const claims = {
      iss: 'https://accounts.google.com',
      aud: CLIENT.clientId,
      azp: CLIENT.clientId,
      sub: '10987654321',
      email: 'ann@gmail.example',
      email_verified: true,
      iat,
      exp: iat + 3600,
      nonce,
      ...(person && { sub: person, email: `${person}@gmail.example` }),
      ...faults.claims,
    }
    const content = `${encoded({ alg: 'RS256', kid: 'test', typ: 'JWT' })}.${encoded(claims)}`
    const token = `${content}.${sign('sha256', Buffer.from(content), privateKey).toString('base64url')}`
    secrets.push(token)
    return token
  }

  /** What the browser is told when somebody agrees, or doesn't. A test that has several people adds the `person`. */
  function authorize(address: string): string {
    const { searchParams: given } = new URL(address)
    const get = (name: string) => given.get(name) ?? ''
    const back = new URL(get('redirect_uri'))
    back.searchParams.set('state', faults.wrongState ? randomBytes(32).toString('base64url') : get('state'))
    if (faults.denied) {
      back.searchParams.set('error', 'access_denied')
      return back.href
    }
    const scope = get('scope')
      .split(' ')
      .filter(name => !(faults.unticked && name === SEND_SCOPE))
      .join(' ')
    const code = secret('code')
    codes.set(code, {
      challenge: get('code_challenge'),
      nonce: get('nonce'),
      scope,
      redirectUri: get('redirect_uri'),
      person: get('person'),
    })
    back.searchParams.set('code', code)
    back.searchParams.set('scope', scope)
    back.searchParams.set('iss', 'https://accounts.google.com')
    return back.href
  }

  function token(form: URLSearchParams): [status: number, body: Json] {
    const refused = (error: string): [number, Json] => [400, { error, error_description: 'Bad Request' }]
    if (form.get('client_id') !== CLIENT.clientId || form.get('client_secret') !== CLIENT.clientSecret) return refused('invalid_client')
    const fresh = { access_token: (access = secret('access')), expires_in: 3599, token_type: 'Bearer' }
    if (form.get('grant_type') === 'refresh_token') return form.get('refresh_token') === lasting ? [200, fresh] : refused('invalid_grant')
    const code = form.get('code') ?? ''
    const given = codes.get(code)
    codes.delete(code)
    const isGood =
      given?.challenge === hash('sha256', form.get('code_verifier') ?? '', 'base64url') && given.redirectUri === form.get('redirect_uri')
    if (!isGood) return refused('invalid_grant')
    lasting = secret('refresh')
    return [200, { ...fresh, scope: given.scope, id_token: idToken(given.nonce, given.person), refresh_token: lasting }]
  }

  function answerTo(path: string, { headers }: IncomingMessage, body: Buffer): [status: number, body: Json] {
    if (path === '/token') return token(new URLSearchParams(body.toString()))
    if (path === '/oauth2/v3/certs')
      return [200, { keys: [{ ...publicKey.export({ format: 'jwk' }), kid: 'test', alg: 'RS256', use: 'sig' }] }]
    if (path !== '/gmail/v1/users/me/messages/send') return [404, {}]
    if (headers.authorization !== `Bearer ${access}`) return [401, {}]
    const { raw } = JSON.parse(body.toString()) as { raw: string }
    messages.push(Buffer.from(raw, 'base64url').toString())
    return [200, { id: `18c${messages.length}` }]
  }

  return {
    faults,
    messages,
    asked,
    secrets,
    authorize,
    idToken,
    answer(request: IncomingMessage, reply: ServerResponse, body: Buffer) {
      const path = new URL(request.url ?? '', 'https://google.example').pathname
      asked.push(path)
      if (path === '/o/oauth2/v2/auth') {
        reply.writeHead(302, { location: authorize(`https://accounts.google.com${request.url}`) }).end()
        return
      }
      const fault = faults.answers?.[path]
      if (fault === 'silence') return
      const [status, json] = fault ? [fault.status, fault.body ?? {}] : answerTo(path, request, body)
      reply
        .writeHead(status, { 'content-type': 'application/json; charset=UTF-8', ...(fault?.headers as object) })
        .end(JSON.stringify(json))
    },
  }
}
