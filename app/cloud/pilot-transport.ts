// The way to the service of the pilot: one company an account, chosen by the service. Nothing of the program goes it; it is there for
// whoever still has to speak with a computer of the pilot.

import { failed } from '../google/diagnostics.ts'
import { isKey } from '../google/proof.ts'
import { createLine, jsonIn } from '../https/line.ts'
import { hasExactly, isMembers } from '../records/helpers.ts'
import type { Reply } from './account.ts'
import { isToken } from './replies.ts'
import { failureOf, isJson, LARGEST_REPLY, LARGEST_REQUEST, type Transport, type TransportOptions } from './transport.ts'

const ROUTES = ['challenge', 'login', 'select', 'heartbeat', 'logout', 'head', 'pull', 'push']

export type PilotTransportOptions = Pick<TransportOptions, 'host' | 'installationKey' | 'offline' | 'request' | 'timeoutMs'>
export type PilotTransport = Pick<Transport, 'post' | 'close'>

function resultIn(status: number, body: Buffer): Reply {
  const answer = jsonIn(body)
  if (answer === undefined) throw failed('SYNC_RESPONSE')
  const { error } = isMembers(answer) ? answer : {}
  if (status !== 200) throw failed(typeof error === 'string' && /^SYNC_[A-Z_]{1,60}$/.test(error) ? error : 'SYNC_NETWORK')
  if (!hasExactly(answer, ['result']) || !isMembers(answer.result)) throw failed('SYNC_RESPONSE')
  return answer.result
}

export function createPilotTransport({
  host,
  installationKey,
  offline,
  request,
  timeoutMs = 30_000,
}: PilotTransportOptions): PilotTransport {
  if (!isKey(installationKey)) throw failed('SYNC_CONFIGURATION')
  const { closed, requireOpen, send, close } = createLine({ offline, request, refusal: () => failed('SYNC_OFFLINE') })
  return Object.freeze({
    async post(route: string, value: object = {}, token?: string, { signal }: { signal?: AbortSignal } = {}) {
      if (!ROUTES.includes(route)) throw failed('SYNC_REQUEST')
      requireOpen()
      const body = Buffer.from(JSON.stringify(value))
      if (body.length > LARGEST_REQUEST) throw failed('SYNC_BUSINESS_TOO_LARGE')
      if (token !== undefined && !isToken(token)) throw failed('SYNC_SESSION_REQUIRED')
      try {
        const { status, body: answer } = await send({
          url: `https://${host}/pilot99/${route}`,
          method: 'POST',
          headers: {
            'content-type': 'application/json',
            connection: 'close',
            ...(token !== undefined && { authorization: `Bearer ${token}`, 'x-zrn-installation': installationKey }),
          },
          body,
          timeoutMs,
          signal,
          maxBytes: LARGEST_REPLY,
          head({ statusCode = 0, headers }) {
            if (!isJson(statusCode, headers['content-type'])) throw failed('SYNC_RESPONSE')
          },
        })
        return resultIn(status, answer)
      } catch (error) {
        throw failureOf(error, closed)
      }
    },
    close,
  })
}
