// A build that carries a marker file talks to a test server in place of the account service, on a folder of its own.
import { lstatSync } from 'node:fs'
import type { ClientRequest, IncomingMessage, OutgoingHttpHeaders } from 'node:http'
import type { RequestOptions } from 'node:https'
import { join, resolve } from 'node:path'
import { now } from '../../shared/business-date.ts'
import type { Refusal } from '../../shared/refusal.ts'
import { type Folders, isOwn, isUnlinked } from './own-folder.ts'

export type Request = (options: RequestOptions, answered: (reply: IncomingMessage) => void) => ClientRequest

/** Fixed for the life of the process. */
export interface Sandbox {
  kind: 'local' | 'staging'
  /** The window's title, so that nobody takes it for the real program. */
  label: string
  origin: string
  profileName: string
  expires: string
  /** Sends to the test server what was meant for the account service. What isn't for it is refused, and nothing is sent. */
  request: Request
}

export const MOST_BYTES = 16_384
const WEEK = 7 * 24 * 60 * 60 * 1000

export const refused = (code: string): Refusal => Object.assign(new Error(code), { code })

const isThere = (file: string) => lstatSync(file, { throwIfNoEntry: false }) !== undefined

/** The sandbox that the program was built for, if any. Its markers lie in the `entry` module's folder. */
export async function load(entry: string, folders: Folders): Promise<Sandbox | undefined> {
  const [local, staging] = [join(entry, 'local-qa-environment.json'), join(entry, 'staging-qa-environment.json')]
  const [isLocal, isStaging] = [isThere(local), isThere(staging)]
  if (isLocal && isStaging) throw refused('QA_TARGET_AMBIGUOUS')
  // Nobody else needs what they import.
  if (isStaging) return (await import('./staging-sandbox.ts')).load(staging, folders)
  if (isLocal) return (await import('./local-sandbox.ts')).load(local, folders)
  return undefined
}

/** A marker counts for a week at most, so that no test build goes on for ever. */
export function isCurrent(expires: unknown): expires is string {
  const end = typeof expires === 'string' ? Date.parse(expires) : Number.NaN
  const left = end - Number(now())
  return left > 0 && left <= WEEK && new Date(end).toISOString() === expires
}

export const isOver = (expires: string) => Number(now()) >= Date.parse(expires)

/** Whether the program runs on the marker's folder, and that is what it seems to be. */
export const runsIn = (folders: Folders, profileName: string) => isOwn(folders, profileName) && isUnlinked(resolve(folders.folder))

/** The headers of a request that goes to another host than it was meant for. */
export const addressedTo = (host: string, headers: RequestOptions['headers']): OutgoingHttpHeaders => ({
  ...Object.fromEntries(Object.entries(headers ?? {}).filter(([name]) => name.toLowerCase() !== 'host')),
  host,
})
