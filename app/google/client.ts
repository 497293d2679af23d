// Who the program is to Google: an id and a secret, which the program's owner gets from Google and lays beside this file. They are in
// no repository. Without them the program is whole, and shows nothing of Google.

import { lstatSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { failed } from './diagnostics.ts'

export interface Client {
  clientId: string
  clientSecret: string
}

/** `google-bundled-client.example.json` shows what it holds. A test names its own. */
export const bundled = { file: join(import.meta.dirname, 'google-bundled-client.json') }

const LARGEST = 4096

export const isClientId = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= 200 && /^[\w-]+\.apps\.googleusercontent\.com$/.test(value)

/** Read for every sign-in, so that a repaired file counts at once. */
export function loadClient(file = bundled.file): Client {
  try {
    const found = lstatSync(file)
    const isPlain = found.isFile() && found.nlink === 1 && found.size <= LARGEST
    const { version, clientId, clientSecret, ...others } = JSON.parse(isPlain ? readFileSync(file, 'utf8') : '') as Record<string, unknown>
    if (version === 1 && isClientId(clientId) && isSecret(clientSecret) && !Object.keys(others).length) return { clientId, clientSecret }
  } catch {
    // Whatever is wrong with it, the user can only ask for another copy of the program.
  }
  throw failed('GOOGLE_LOGIN_CONFIGURATION')
}

export const isSecret = (value: unknown): value is string => typeof value === 'string' && /^[\w-]{8,256}$/.test(value)

export function hasClient(): boolean {
  try {
    return Boolean(loadClient())
  } catch {
    return false
  }
}
