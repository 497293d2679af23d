// The session of one user of one business with the account service, sealed by the system for this user of the computer. A file that can't
// be read any more must never stand in the way of a fresh sign-in: signing out replaces it by a readable word that nobody is signed in.

import { randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { hasExactly } from '../records/helpers.ts'
import { failed } from './diagnostics.ts'
import { findOwnFile, replaceOwnFile } from './own-file.ts'
import { isKey } from './proof.ts'
import type { Protection } from './protection.ts'

export interface AccountSession {
  accountId: string
  organisationId: string
  sessionId: string
  installationKey: string
  refreshToken: string
  expiresAt: string
}
export interface SessionRecord {
  v: 1
  /** Names the business and its user. */
  binding: string
  /** Names both to the service. */
  installationKey: string
  session: AccountSession | null
}

const LARGEST_FILE = 20_000
const LARGEST_SECRET = 12_000
const SIGNED_OUT = '{"v":1,"format":"zrn-google-signed-out"}'
const FORMAT = 'zrn-google-os-session'

const MEMBERS = ['accountId', 'organisationId', 'sessionId', 'installationKey', 'refreshToken', 'expiresAt'] as const

export const isAccountId = (value: unknown): value is string => typeof value === 'string' && /^[\w-]{1,100}$/.test(value)
const isInstant = (value: unknown) =>
  typeof value === 'string' && /^\d{4}(-\d\d){2}T\d\d(:\d\d){2}\.\d{3}Z$/.test(value) && !Number.isNaN(Date.parse(value))

/** A session of this installation, whether or not it has ended. */
export function isSession(value: unknown, installationKey: string): value is AccountSession {
  if (!hasExactly(value, MEMBERS)) return false
  const { accountId, organisationId, sessionId, refreshToken, expiresAt } = value
  return (
    [accountId, organisationId, sessionId].every(isAccountId) &&
    value.installationKey === installationKey &&
    typeof refreshToken === 'string' &&
    /^[\w-]{36}\.[0-9a-f]{64}$/.test(refreshToken) &&
    refreshToken.startsWith(`${String(sessionId)}.`) &&
    isInstant(expiresAt)
  )
}

const corrupt = () => failed('GOOGLE_SESSION_CORRUPT')
const unprotected = () => failed('ACCOUNT_OS_PROTECTION_UNAVAILABLE')

export type SessionFile = ReturnType<typeof createSessionFile>

/** Whoever uses it asks for one thing after another. */
export function createSessionFile({ directory, protection, binding }: { directory: string; protection: Protection; binding: string }) {
  const file = join(directory, 'google-session.protected')
  const find = () => findOwnFile(file, LARGEST_FILE, () => failed('GOOGLE_SESSION_PATH'))

  function checked(value: unknown): SessionRecord {
    const isSound =
      hasExactly(value, ['v', 'binding', 'installationKey', 'session']) &&
      value.v === 1 &&
      value.binding === binding &&
      isKey(value.installationKey) &&
      (value.session === null || isSession(value.session, value.installationKey))
    if (!isSound) throw corrupt()
    return value as unknown as SessionRecord
  }

  function opened(text: string): SessionRecord {
    try {
      const sealed: unknown = JSON.parse(text)
      if (!hasExactly(sealed, ['v', 'format', 'data']) || sealed.v !== 1 || sealed.format !== FORMAT) throw corrupt()
      const bytes = Buffer.from(String(sealed.data), 'base64')
      if (bytes.toString('base64') !== sealed.data) throw corrupt()
      return checked(JSON.parse(protection.unprotect(bytes)))
    } catch {
      throw corrupt()
    }
  }

  function load(): SessionRecord | undefined {
    const text = find() ? readFileSync(file, 'utf8') : SIGNED_OUT
    if (text === SIGNED_OUT) return undefined
    if (!protection.available()) throw unprotected()
    return opened(text)
  }

  function write(record: SessionRecord): SessionRecord {
    if (!protection.available()) throw unprotected()
    const bytes = protection.protect(JSON.stringify(checked(record)))
    if (!bytes.length || bytes.length > LARGEST_SECRET) throw unprotected()
    const text = JSON.stringify({ v: 1, format: FORMAT, data: Buffer.from(bytes).toString('base64') })
    opened(text)
    find()
    replaceOwnFile(file, text, find)
    return record
  }

  return Object.freeze({
    file,
    load,
    /** The record, made where there is none. */
    ensure: () => load() ?? write({ v: 1, binding, installationKey: randomBytes(32).toString('hex'), session: null }),
    save(session: AccountSession): SessionRecord {
      const record = load()
      if (!record) throw corrupt()
      return write({ ...record, session: { ...session } })
    },
    /** Nobody is signed in afterwards, whatever the file held. */
    clear(): void {
      try {
        const record = load()
        if (record) write({ ...record, session: null })
      } catch (error) {
        const { code } = error as { code?: string }
        if (code !== 'ACCOUNT_OS_PROTECTION_UNAVAILABLE' && code !== 'GOOGLE_SESSION_CORRUPT') throw error
        replaceOwnFile(file, SIGNED_OUT, find)
      }
    },
  })
}
