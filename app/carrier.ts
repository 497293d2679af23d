// For the few that carry a whole business: they open, lock, move, copy or end one, and so need its key. Everybody else gets `Main`.

import type { Deleted, Lock } from './contract.ts'
import type { Resolver } from './records/attachment-context.ts'
import type { Rules } from './records/rules.ts'
import type { Metadata, StorageLocation } from './shared/installation.ts'
import type { BusinessRecords, KeySlot, User } from './shared/records.ts'
import type { BootState, PublicState } from './shared/state.ts'
import type { VaultEnvelope } from './vault/envelope.ts'
import type { Container } from './vault/originals/container.ts'
import type { RecoveryEnvelope } from './vault/recovery-key.ts'

/** The open business. It is there as a whole or not at all. */
export interface Session {
  /** Which business it is: the settings may already name the one that opens next. */
  businessId?: string
  /** The records as last saved. Each save puts another object here; nobody changes it in place. */
  db: BusinessRecords
  key: Buffer
  salt: string
  currentUserId: string
  /** The vault key under the recovery key: every vault file carries it. */
  recovery: RecoveryEnvelope
  /** A recovery key that was made in this session and that nobody has saved yet. */
  pendingRecovery?: string | undefined
}

/** The key of a vault, and the slot that it came out of where a password has opened it. */
export interface Opened {
  /** Belongs to the session from then on: a lock, or a way in that fails, fills it with zeros. */
  key: Buffer
  slot?: KeySlot | undefined
}

/** Who comes into a business, and how. `main/session/door.ts` says in which order. */
export interface Entrant {
  /** Asked once more where somebody has saved meanwhile, or goes on with a newer copy: each answer is a key of its own. */
  key(sealed: VaultEnvelope): Opened | Promise<Opened>
  /** An older program has saved these records. Refuses to bring them up to date, or keeps a copy first. */
  older?(revision: number, key: Buffer): void
  /** Who it is. May still refuse and change the records, which are up to date. `revision` is the one that they were saved with. */
  signIn(records: BusinessRecords, opened: Opened & { revision: number }): User | Promise<User>
  /** Saves what has to be saved first. Answers the session that goes on, perhaps under another key. */
  settle?(session: Session, revision: number): Session | Promise<Session>
}

/** A new business. */
export interface Beginning {
  /** Belongs to the session from then on. */
  key?: Buffer
  records?: BusinessRecords
  /** Its first user. */
  signIn(records: BusinessRecords, key: Buffer): User | Promise<User>
  /** Where its recovery key is known already: what the vault file says of it. */
  vault?: Partial<VaultEnvelope>
}

/** How the program ends so that Setup can replace it. */
export interface Leaving {
  /** Refuses while something that was typed isn't saved, or anything else is under way. Only inside the running transaction. */
  requireReady(): Promise<void>
  /** New work is refused from now on, or taken again. */
  closing(isClosing: boolean): void
  /** Ends the program as soon as the running request is answered. */
  quit(): void
}

/** A whole copy of the open business at another place, under its own key. */
export interface OtherCopy {
  readonly records: BusinessRecords
  /** Its store of receipts and documents, where it has one. */
  readonly originals: Resolver | undefined
  /** Whether the file still holds the records that were read. */
  isUnchanged(): boolean
  /** Refuses unless every original in it is whole. */
  prove(): Promise<void>
  /** Saves other records in it, and closes it. */
  save(records: BusinessRecords): void
  close(): void
}

/** What the end of a business takes, in this order. */
export interface Ending {
  /** Whether the same person still has the same business open, and nobody has saved anything. */
  isSame(): boolean
  /** Closes the business. From here on it is decided, and the page is told only if something fails. */
  lock(): Promise<void>
  /** The one change of the settings that is let through. */
  changeSettings(change: (settings: Metadata) => void): void
  /** Has all subjects forget what they keep of it. */
  forget(business: Deleted): Promise<void>
}

export interface Carrier {
  /** Refuses when none is open. */
  readonly session: Readonly<Session>
  /** Its store of receipts and documents, where it has one. */
  readonly originals: Container | undefined
  /** Runs work of the program itself that reads originals. Requests of the page find them anyway. */
  resolving<T>(work: () => T): T

  /**
   * Opens the vault of the chosen business (`activeBusinessId` of the settings). Whoever has another one open locks first, in the same
   * transaction: there is one store of originals at a time. Where it fails, all stays closed.
   */
  open(entrant: Entrant): Promise<PublicState>
  /**
   * The vault of the chosen business is damaged or gone: goes on with the newest copy that this key opens, and asks its user where that lacks
   * something. Nothing: there is no such copy.
   */
  recover(entrant: Entrant): Promise<PublicState | undefined>
  /** Makes the vault of the chosen business, which has none yet, and opens it. */
  begin(beginning: Beginning): Promise<PublicState>
  /** Whoever guesses passwords has to wait, whichever door he tries. */
  readonly attempts: { mustWait(): boolean; failed(): void }
  lock(how?: Partial<Lock>): Promise<void>

  /** For those who read whole businesses from elsewhere. */
  readonly rules: Rules
  /** Records as a new business begins with. Refuses on a USB copy, whose records are missing then. */
  newRecords(): BusinessRecords
  /** Writes a proven copy of the open business, and tells the user which originals are damaged everywhere. */
  backup(file: string): Promise<void>
  /** Writes a complete copy with these records in place of the saved ones, and proves it. */
  writeCopy(file: string, records: BusinessRecords): Promise<void>
  openCopy(file: string): OtherCopy
  /** Gives the open business a store of originals, where it has none yet. */
  moveOriginals(): Promise<void>
  /** Takes originals into the store, before the records that refer to them are saved. Answers the names of those that are missing. */
  fetchOriginals(records: BusinessRecords, source: Resolver): Promise<string[]>
  /**
   * Copies the open business to another folder, proves the copy and goes on with it. The old one stays as it is and says where it has
   * gone. `check` throws where it shall not go on there after all.
   */
  moveTo(location: StorageLocation, check: () => void): Promise<void>

  /**
   * Ends the open business for good. Until `work` is done nothing else is opened or saved; if it fails after it has locked, that stays so
   * until a start has finished it. Answers with it what the locked screen shows.
   */
  end<T>(work: (ending: Ending) => Promise<T>): Promise<T & { boot: BootState }>

  /** While somebody has to look at the settings, nothing can be noted in them that must outlast the program. */
  readonly settingsAreSound: boolean

  readonly leaving: Leaving

  /** This computer's code. */
  readonly device: Promise<string>
  /** While a business is being put on a USB drive, the page is answered nothing else. */
  preparesUsb(isPreparing: boolean): void
}
