// Takes over the file with which Google knows this program, as its owner has downloaded it: sealed by the system, in no business and on no
// page. Sign-ins go on with the one that comes with the program.

import { closeSync, constants, fstatSync, openSync, readSync } from 'node:fs'
import { join } from 'node:path'
import { isMembers } from '../records/helpers.ts'
import { isSecret } from './client.ts'
import { failed } from './diagnostics.ts'
import { findOwnFile, replaceOwnFile } from './own-file.ts'
import type { Protection } from './protection.ts'

const LARGEST = 16_384
const KNOWN = ['ACCOUNT_OS_PROTECTION_UNAVAILABLE', 'GOOGLE_DESKTOP_CREDENTIALS_INVALID']

const invalid = () => failed('GOOGLE_DESKTOP_CREDENTIALS_INVALID')
const notKept = () => failed('GOOGLE_DESKTOP_CREDENTIALS_STORAGE')

/** A chosen file as it is at that moment, unless it is a link or too long. */
function readChosen(file: string): Buffer {
  let open: number | undefined
  try {
    open = openSync(file, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0))
    const found = fstatSync(open)
    const bytes = Buffer.alloc(LARGEST + 1)
    const length = found.isFile() && found.nlink === 1 ? readSync(open, bytes, 0, bytes.length, 0) : 0
    if (length >= 1 && length <= LARGEST) return bytes.subarray(0, length)
  } catch {
    // Whatever it is, it isn't that file.
  } finally {
    if (open !== undefined) closeSync(open)
  }
  throw invalid()
}

/** What Google calls an installed program, in the words of its file. */
function installed(text: string, clientId: string): string {
  let given: unknown
  try {
    given = JSON.parse(text)
  } catch {
    throw invalid()
  }
  const own = isMembers(given) && !('web' in given) && isMembers(given['installed']) ? given['installed'] : {}
  const { client_id, client_secret } = own
  if (client_id !== clientId || !isSecret(client_secret)) throw invalid()
  return JSON.stringify({ installed: { client_id, client_secret } })
}

export interface ClientImport {
  directory: string
  protection: Protection
  /** The program's own. */
  clientId: string
}

export function importClient(file: string, { directory, protection, clientId }: ClientImport): void {
  if (!protection.available()) throw failed('ACCOUNT_OS_PROTECTION_UNAVAILABLE')
  const chosen = readChosen(file)
  try {
    const sealed = Buffer.from(protection.protect(installed(chosen.toString(), clientId)))
    installed(protection.unprotect(sealed), clientId)
    const kept = join(directory, 'desktop-client.v1')
    const find = () => findOwnFile(kept, LARGEST, notKept)
    find()
    replaceOwnFile(kept, JSON.stringify({ version: 1, encrypted: sealed.toString('base64') }), find)
  } catch (error) {
    throw KNOWN.includes(String((error as { code?: unknown }).code)) ? error : notKept()
  } finally {
    chosen.fill(0)
  }
}
