import type { ProtectedStrings } from '../host/host.ts'
import { failed } from './diagnostics.ts'

/** What keeps tokens unreadable for everybody but this user of this computer. A store refuses to work without it. */
export interface Protection {
  available(): boolean
  protect(text: string): Uint8Array
  unprotect(bytes: Uint8Array): string
}

/**
 * Only Windows is trusted with tokens. Whatever goes wrong has one code, `ACCOUNT_OS_PROTECTION_UNAVAILABLE`: the system's own words
 * stay here.
 */
export function osProtection(strings: ProtectedStrings, platform: string = process.platform): Protection {
  const attempt = <T>(work: () => T): T => {
    try {
      if (platform === 'win32' && strings.available()) return work()
    } catch {
      // As if there were none.
    }
    throw failed('ACCOUNT_OS_PROTECTION_UNAVAILABLE')
  }
  return Object.freeze({
    available() {
      try {
        return attempt(() => true)
      } catch {
        return false
      }
    },
    protect: (text: string) => attempt(() => strings.encrypt(text)),
    unprotect: (bytes: Uint8Array) => attempt(() => strings.decrypt(bytes)),
  })
}
