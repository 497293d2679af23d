import { X509Certificate } from 'node:crypto'
import { lstatSync, readFileSync } from 'node:fs'
import { request as send } from 'node:https'
import { hasExactly } from '../../records/helpers.ts'
import { now } from '../../shared/business-date.ts'
import { accountService } from '../release.ts'
import type { Folders } from './own-folder.ts'
import { addressedTo, isCurrent, isOver, MOST_BYTES, refused, runsIn, type Sandbox } from './sandbox.ts'

const refusal = () => refused('LOCAL_QA_CONFIGURATION_REFUSED')

/** A test server on this computer, with a certificate that nobody else trusts. */
export function load(marker: string, folders: Folders): Sandbox {
  const file = lstatSync(marker)
  if (!file.isFile() || file.size > MOST_BYTES) throw refusal()
  const { origin, port, ca, expires, profileName } = parse(JSON.parse(readFileSync(marker, 'utf8')))
  if (!runsIn(folders, profileName)) throw refusal()
  return {
    kind: 'local',
    label: 'ZRN Pane — LOCAL SANDBOX TEST',
    origin,
    profileName,
    expires,
    request(options, answered) {
      const isForService =
        (options.hostname ?? options.host) === accountService &&
        Number(options.port) === 443 &&
        options.rejectUnauthorized === true &&
        options.minVersion === 'TLSv1.2' &&
        options.path?.startsWith('/pilot99/desktop/')
      if (isOver(expires) || !isForService) throw refusal()
      const headers = addressedTo(`localhost:${port}`, options.headers)
      return send({ ...options, host: '127.0.0.1', hostname: '127.0.0.1', port, servername: 'localhost', ca, headers }, answered)
    },
  }
}

export function parse(marker: unknown) {
  if (!hasExactly(marker, ['format', 'origin', 'ca', 'expires', 'profileName'])) throw refusal()
  const { format, origin: address, ca, expires, profileName } = marker
  if (format !== 'ZRN-LOCAL-SANDBOX-1' || !isCurrent(expires)) throw refusal()
  if (typeof profileName !== 'string' || !/^ZRNPane-Local-QA-[\da-f-]{36}$/.test(profileName)) throw refusal()
  const { protocol, hostname, port, origin } = URL.parse(String(address)) ?? {}
  if (protocol !== 'https:' || hostname !== 'localhost' || !(Number(port) >= 1024) || ![origin, `${origin}/`].includes(String(address))) {
    throw refusal()
  }
  return { origin: String(origin), port: Number(port), ca: certificate(ca, expires), expires, profileName }
}

/** The one certificate that is trusted, as long as the marker counts. */
function certificate(text: unknown, expires: string): string {
  if (typeof text !== 'string' || text.length > 8192) throw refusal()
  let found: X509Certificate
  try {
    found = new X509Certificate(text)
  } catch {
    throw refusal()
  }
  const { validFromDate, validToDate } = found
  if (!found.checkHost('localhost') || validFromDate > now() || validToDate < new Date(expires)) throw refusal()
  return found.toString()
}
