// Texts that only this user of this computer can have written.

import { must } from './files.ts'

/** The protection of the computer. */
export interface Strings {
  encode(text: string): Uint8Array
  /** Refuses what it hasn't made itself. */
  decode(bytes: Uint8Array): string
}

export type Seal = ReturnType<typeof createSeal>

export function createSeal(strings: Strings) {
  function sealed(text: string): string {
    const bytes = strings.encode(text)
    must(bytes.length > 0 && strings.decode(bytes) === text, 'Installer erasure protection did not authenticate a roundtrip.')
    return Buffer.from(bytes).toString('base64')
  }
  return {
    strings,
    sealed,
    opened: (text: string) => strings.decode(Buffer.from(text, 'base64')),
    /** What can't be opened is to blame for that only while the computer's protection works, and nobody has ended this run. */
    requireProtection: () => void sealed('works'),
  }
}
