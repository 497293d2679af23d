// Copying a whole business, with all its originals, takes a while. So it is done in a thread of its own, through these functions.

import { open } from '../../vault/originals/container.ts'
import * as copies from '../../vault/originals/copies.ts'
import { rules } from '../record-modules.ts'

/** Writes a complete copy of a store of originals to another place. */
export async function backup(file: string, destination: string, key: Uint8Array): Promise<void> {
  const container = open(file, key, rules, { readOnly: true })
  try {
    await copies.backup(container, destination, rules)
  } finally {
    container.close()
  }
}

/** Makes a store of originals out of a vault file, at another place. */
export async function migrate(source: string, destination: string, key: Uint8Array): Promise<void> {
  await copies.migrateLegacy({ source, destination, key }, rules)
}
