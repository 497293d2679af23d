// What those few get who carry a whole business.
import type { Carrier, Entrant } from '../../carrier.ts'
import type { Main } from '../../contract.ts'
import { bind, scope } from '../../records/attachment-context.ts'
import { user } from '../../records/users/users.ts'
import { now } from '../../shared/business-date.ts'
import { realPlace } from '../../vault/originals/plain-path.ts'
import { candidates, mayBeFine } from '../../vault/storage-inspection.ts'
import { backup } from '../../vault/vault-copy.ts'
import type { MainSide } from '../main-side.ts'
import { type ProcessState, requireSession, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { copying } from '../saving/copying.ts'
import { fetchOriginals } from '../saving/leave-damaged.ts'
import { moveOriginals } from '../saving/move-originals.ts'
import { resolving, tellLost, tellMissing } from '../saving/originals.ts'
import { requireStill, verifyVaultBytes } from '../saving/vault-file.ts'
import { countFailure, mustWait } from './attempts.ts'
import { ending } from './deletion.ts'
import { begin, copyOf, newRecords, openWith, vaultOf } from './door.ts'
import { asNewAsKnown } from './older.ts'
import type { Enter } from './opening.ts'
import { openOther, writeCopy } from './other-copies.ts'
import { moveTo } from './relocation.ts'

export const carrierOf = (state: ProcessState, { main, lock, leaving, forgetDeleted }: MainSide, enter: Enter): Carrier => ({
  get session() {
    return requireSession(state)
  },
  get originals() {
    return state.originals
  },
  resolving: work => resolving(state, work),
  open: entrant =>
    reading(state, async () => {
      const session = await openWith(state, vaultOf(state), entrant)
      return enter(await asNewAsKnown(main, state, session, { recover: copy => bringBack(main, state, copy, entrant) }))
    }),
  recover: entrant =>
    reading(state, async () => {
      for (const copy of candidates(vault(state)).filter(copy => copy !== vault(state))) {
        let isSound = false
        const settle: Entrant['settle'] = (opened, revision) => {
          isSound = true
          return entrant.settle?.(opened, revision) ?? opened
        }
        const session = await bringBack(main, state, copy, { ...entrant, settle }).catch((error: unknown) => {
          // A full disk, or another program that has the file, would only cost him the newest records.
          if (isSound || mayBeFine(error)) throw error
          return undefined
        })
        if (session) return enter(await asNewAsKnown(main, state, session, { recover: newer => bringBack(main, state, newer, entrant) }))
      }
      return undefined
    }),
  begin: beginning => reading(state, async () => enter(await begin(state, beginning))),
  attempts: { mustWait: () => mustWait(state.attempts), failed: () => countFailure(state.attempts) },
  lock,
  rules,
  newRecords: () => newRecords(state),
  backup: file => backupTo(main, state, file),
  writeCopy: (file, records) => writeCopy(state, file, records),
  openCopy: file => openOther(state, file),
  async moveOriginals() {
    if (!state.originals) await moveOriginals(main, state)
  },
  fetchOriginals: (records, source) => fetchOriginals(state, records, source),
  moveTo: (location, check) => moveTo(main, state, location, { check, lock }),
  end: ending(state, { lock, forgetDeleted }),
  get settingsAreSound() {
    return !state.metadataFault
  },
  leaving,
  get device() {
    return state.device
  },
  preparesUsb(isPreparing) {
    state.usbPreparing = isPreparing
    // Nobody could touch the program meanwhile.
    state.lastActivity = now().getTime()
  },
})

/** Requests of the page can read originals from whatever store is open by then; what the program does by itself gets the same here. */
const reading = <T>({ originals }: ProcessState, work: () => T): T => (bind(originals ?? null) ? work() : scope(originals, work))

/** Goes on with the newest copy, where something has put an older vault in its place. */
async function bringBack(main: Main, state: ProcessState, path: string, entrant: Entrant): Promise<Session> {
  const copy = copyOf(state, path)
  try {
    return await openWith(state, copy, {
      ...entrant,
      async settle(opened, revision) {
        const session = (await entrant.settle?.(opened, revision)) ?? opened
        rules.restored(session.db, user(session.db, session.currentUserId))
        tellMissing(main, copy.takePlace(session))
        return session
      },
    })
  } finally {
    copy.close()
  }
}

/** Writes a proven copy of the open business, and tells the user which originals are damaged everywhere. */
export async function backupTo(main: Main, state: ProcessState, file: string): Promise<void> {
  const { key } = requireSession(state)
  requireStill(state)
  if (state.originals) {
    const unchanged = main.session()
    const lost = await copying('backup', state.originals.file, realPlace(file), key)
    unchanged()
    requireStill(state)
    tellLost(main, lost)
  } else backup(vault(state), file, { validate: bytes => verifyVaultBytes(state, bytes, key) })
}
