// Saves a business again and again, for tests that kill it or break its files. Run as a program, it tells each save that is done.

import { randomBytes } from 'node:crypto'
import { writeSync } from 'node:fs'
import { clientInput } from '../records/clients/client-input.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { PublicState } from '../shared/state.ts'
import type { Drive } from '../travel/drive.ts'
import { openVault } from '../vault/seal.ts'
import { readEnvelope } from '../vault/vault-copy.ts'
import { createCommit } from './saving/commit.ts'
import { completeMeta, readMeta } from './saving/metadata.ts'
import { openOriginals, resolving } from './saving/originals.ts'
import { see } from './saving/vault-file.ts'
import { createProcess, openSession, type ProcessState, vault } from './process.ts'
import { rules } from './record-modules.ts'

/** Saves without a page that is told of it. */
export function savingOf(state: ProcessState) {
  const nothing = () => {}
  const publicState = () => ({ storageSafety: {} }) as PublicState
  const saving = createCommit(state, { syncBackground: nothing, networkChanged: nothing, stateChanged: nothing, publicState })
  /** Saves a change as a handler does, and gives the saved records. */
  const save = (change: (records: BusinessRecords) => void) =>
    state.writes.run(() => {
      const copy = saving.copy()
      change(copy)
      saving.commit(copy)
      return copy
    })
  return { ...saving, save }
}

/** Clients who make the records larger than the old form of a vault takes. How to reach them doesn't go into the activity log. */
export const manyClients = (texts: 'alike' | 'random' = 'alike') =>
  Array.from({ length: 1500 }, (_, i) => {
    const text = texts === 'alike' ? `${i} `.repeat(2000).slice(0, 4000) : randomBytes(3000).toString('base64')
    return { ...clientInput({ name: `Client ${i}` }), address: text, phone: text, email: text }
  })

/** Starts on a business whose key is known: nobody waits for a password here. */
export function saver(folder: string, key: Uint8Array, drive?: Drive) {
  const state = createProcess({ folder, drive })
  readMeta(state)
  completeMeta(state)
  see(state)
  openOriginals(state, key)
  const { salt, recovery, ...sealed } = readEnvelope(vault(state))
  const db = resolving(state, () => rules.migrate(openVault({ ...sealed, salt }, key, rules)))
  openSession(state, { db, key: Buffer.from(key), salt, currentUserId: db.access.users[0]!.id, recovery: recovery! })

  const { save } = savingOf(state)
  const addClient = async () => {
    const { clients } = await save(({ clients }) => void clients.push(clientInput({ name: `Client ${clients.length + 1}` })))
    return clients.length
  }
  return { state, save, addClient }
}

if (import.meta.main) {
  const [folder = '', key = ''] = process.argv.slice(2)
  const { addClient } = saver(folder, Buffer.from(key, 'hex'))
  for (;;) writeSync(1, `${await addClient()}\n`)
}
