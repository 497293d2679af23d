import { lstatSync, readFileSync } from 'node:fs'
import { request as send, type RequestOptions } from 'node:https'
import { hasExactly } from '../../records/helpers.ts'
import { accountService, stagingService } from '../release.ts'
import type { Folders } from './own-folder.ts'
import { addressedTo, isCurrent, isOver, MOST_BYTES, refused, type Request, runsIn, type Sandbox } from './sandbox.ts'

const refusal = () => refused('STAGING_QA_CONFIGURATION_REFUSED')

/** With these, a request could go elsewhere, or be answered by somebody else. */
const DETOURS = ['ca', 'cert', 'key', 'pfx', 'checkServerIdentity', 'lookup', 'socketPath', 'createConnection', 'secureContext'] as const

/** The maker's own test server. */
export function load(marker: string, folders: Folders, transport: Request = send): Sandbox {
  const { origin, expires, profileName } = read(marker, folders)
  return {
    kind: 'staging',
    label: 'ZRN Pane — STAGING SANDBOX TEST',
    origin,
    profileName,
    expires,
    request(options, answered) {
      const { host = accountService, hostname = host, servername, port, method, path, headers } = options
      const isForService =
        [host, hostname, servername].every(name => name === accountService) &&
        Number(port) === 443 &&
        method === 'POST' &&
        options.rejectUnauthorized === true &&
        options.minVersion === 'TLSv1.2' &&
        options.agent === false &&
        /^\/pilot99\/desktop\/[a-z]+(-[a-z]+)*$/.test(path ?? '')
      if (isOver(expires) || !isForService || DETOURS.some(name => name in options)) throw refusal()
      const request: RequestOptions = {
        hostname: stagingService,
        port: 443,
        servername: stagingService,
        path,
        method,
        headers: addressedTo(stagingService, headers),
        rejectUnauthorized: true,
        minVersion: 'TLSv1.2',
        agent: false,
        maxHeaderSize: 8192,
      }
      return transport(request, answered)
    },
  }
}

function read(marker: string, folders: Folders) {
  const file = lstatSync(marker)
  if (!file.isFile() || file.nlink !== 1 || file.size > MOST_BYTES) throw refusal()
  try {
    const parsed = parse(JSON.parse(readFileSync(marker, 'utf8')))
    if (runsIn(folders, parsed.profileName)) return parsed
  } catch {
    // Whatever is wrong with it, the refusal is the same.
  }
  throw refusal()
}

export function parse(marker: unknown) {
  if (!hasExactly(marker, ['format', 'origin', 'expires', 'profileName'])) throw refusal()
  const { format, origin, expires, profileName } = marker
  if (format !== 'ZRN-STAGING-SANDBOX-1' || origin !== `https://${stagingService}` || !isCurrent(expires)) throw refusal()
  if (typeof profileName !== 'string' || !/^ZRNPane-Staging-QA-[\da-f-]{36}$/.test(profileName)) throw refusal()
  return { origin, expires, profileName }
}
