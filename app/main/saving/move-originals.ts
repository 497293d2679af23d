// A business that keeps its originals in its records gets a store of originals. Its vault file stays beside the new one for good.
// 1 the new store is made and checked beside the vault file
// 2 the vault file gets a second name, under which it stays
// 3 the store takes its place, in one step: at any moment there is a whole business at that place
// 4 it is opened and read. Where that fails, the vault file gets its place back

import { randomUUID } from 'node:crypto'
import { readdirSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import type { Main } from '../../contract.ts'
import { flushFolder, keepAs, remove, rename } from '../../vault/durable-write.ts'
import { fileVersion } from '../../vault/file-content.ts'
import { setJournalAside } from '../../vault/originals/late-journal.ts'
import { entry, fault, isSameFile, realPlace } from '../../vault/originals/plain-path.ts'
import { type ProcessState, type Session, vault } from '../process.ts'
import { copying } from './copying.ts'
import { hold, openOriginals } from './originals.ts'
import { markAndBackup, see, trust } from './vault-file.ts'

export async function moveOriginals(main: Main, state: ProcessState): Promise<void> {
  const unchanged = main.exportSession()
  const session = state.session as Session
  const file = realPlace(vault(state))
  const next = `${file}.migration-${randomUUID()}`
  const requireUnchanged = (version: string | undefined) => {
    if (fileVersion(file) !== version) throw fault('LOCAL_OBJECT_SOURCE_CHANGED')
  }
  requireUnchanged(state.sightings.get(vault(state))?.version)
  dropSecondNames(file)
  const before = fileVersion(file)
  await copying('migrate', file, next, session.key)
  try {
    unchanged()
    requireUnchanged(before)
    exchange(state, session, file, next)
  } catch (error) {
    remove(next)
    throw error
  }
  see(state)
  trust(state, vault(state))
  markAndBackup(state)
}

/** A crash just before step 3 has left the vault file with two names, and such a file is never moved. */
function dropSecondNames(file: string) {
  const own = entry(file)
  if (own?.nlink === 1n) return
  for (const name of readdirSync(dirname(file))) {
    const other = join(dirname(file), name)
    if (name.startsWith(`${basename(file)}.legacy-before-objects-`) && isSameFile(entry(other), own)) remove(other)
  }
}

function exchange(state: ProcessState, session: Session, file: string, next: string) {
  const kept = `${file}.legacy-before-objects-${randomUUID()}.flvault`
  keepAs(file, kept)
  try {
    setJournalAside(file)
    rename(next, file)
  } catch (error) {
    // Two names would be two businesses in one file.
    remove(kept)
    throw error
  }
  const { db } = session
  try {
    flushFolder(dirname(file))
    openOriginals(state, session.key)
    session.db = state.originals?.database() ?? db
  } catch (error) {
    hold(state, undefined)
    session.db = db
    keepAs(file, `${next}.failed`)
    rename(kept, file)
    flushFolder(dirname(file))
    see(state)
    throw error
  }
}
