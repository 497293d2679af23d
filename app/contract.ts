import type { AppWindow, Host, SaveDialogOptions } from './host/host.ts'
import type { Origin } from './records/rules.ts'
import type { LoggedAction } from './shared/activity-words.ts'
import type { Metadata, BusinessProfile } from './shared/installation.ts'
import type { BusinessRecords, Language, User } from './shared/records.ts'
import type { EventName, Events } from './shared/operations/events.ts'
import type { Handlers, OperationName } from './shared/operations/index.ts'
import type { PublicState, ServiceState, WorkspaceState } from './shared/state.ts'
import type { Text } from './shared/texts/index.ts'

export type SaveDialog = Pick<SaveDialogOptions, 'title' | 'buttonLabel' | 'defaultPath' | 'filters' | 'shown'>
export interface OpenDialog extends SaveDialog {
  /** Choose a folder instead of files. */
  folder?: boolean
  multiple?: boolean
  createFolder?: boolean
}
export interface MessageBox {
  type?: 'none' | 'info' | 'question' | 'warning' | 'error'
  title: string
  message: string
  detail?: string
  buttons: string[]
  /** Has the focus. */
  defaultId?: number
  cancelId?: number
  /** Stands out as the next step; otherwise the one with the focus. */
  primaryId?: number
}

/** A file as a whole, or piece by piece. */
export type FileContent = string | Uint8Array | Iterable<Uint8Array>

/** What the activity log keeps of an export. */
export interface ExportDetails {
  entityType?: string
  format?: string
  count?: number
  [detail: string]: unknown
}

/** The code of what `commit` throws when the records are saved, but can't be shown. */
export const SAVED = 'SAVED_BUT_NOT_SHOWN'

/** Whether a save went well all the same, though `commit` threw: then nothing that belongs to it may be taken back. */
export const isSaved = (error: unknown): boolean => (error as { code?: string }).code === SAVED

export interface Lock {
  staysSignedIn: boolean
}

/** A business that is gone for good, by all that names it. */
export interface Deleted {
  installationId: string
  profileId: string
  userIds: readonly string[]
}

export type Network = 'leaving' | 'offline' | 'online'

/** An account that stands in for the password, before something sensitive. */
export interface Identity {
  /** Whether the open business is its own. Quick, and without a wait. */
  owns(): boolean
  /** Proves that its owner is there. May wait for the network; a failure refuses the action. */
  confirm(): Promise<void>
  /**
   * The chosen business has got another key, out of its recovery key, and is about to open: a copy of the old one is of no use. The old
   * key is gone as soon as this waits. A failure is printed.
   */
  rekeyed?(old: Uint8Array): unknown
}

/** A right that a server lends for a while. */
export interface Admission {
  /** At the door, before the request queues; a failure is for `check` to tell. */
  renew(name: OperationName, args: readonly unknown[]): Promise<void>
  /** Wherever rights are checked, also after a wait for somebody. Refuses. */
  check(name: OperationName, args: readonly unknown[]): void
  /** Whether these are the newest records, where others work on them too. */
  isNewest?(): boolean
}

/** What a subject may ask of the main side. Handlers get it when they are made; tests give a double of it. */
export interface Main {
  /** Refuses unless a business is open in the session that the running request belongs to. Counts as activity unless told not to. */
  requireOpen(options?: { activity?: boolean }): void
  /** Refuses unless the open records may be changed now. */
  requireWrite(options?: { activity?: boolean }): void

  /** The records as last saved: read them, never change them. Refuses when none are open. */
  readonly records: BusinessRecords
  readonly user: User
  readonly profile: BusinessProfile
  readonly language: Language
  /** Where this copy of the program runs, and what the computer can do for it. */
  readonly workspace: Readonly<WorkspaceState>

  /**
   * A deep copy of the saved records, to change and hand to `commit`. Its document counters are at least at the
   * installation's marks, so that after restoring an older copy no number is given twice.
   */
  copy(): BusinessRecords
  /** Checks, seals and durably saves a changed copy; only inside a write transaction, and without a wait since `copy()`. */
  commit(changed: BusinessRecords, origin?: Origin): PublicState
  publicState(): PublicState

  /**
   * Remembers session, business, user and role. Call the answer after every wait: it refuses when any of them changed,
   * so that nobody's work lands in somebody else's business.
   */
  session(message?: Text): () => void
  /**
   * The same for exports, which tell others how things stand: it also refuses when records were saved meanwhile, when the user
   * was away for too long, lost the right, or the program ends.
   */
  exportSession(): () => void
  /**
   * The vault's file and key, for what a subject keeps encrypted beside it. Derive a key of your own; this one is gone with the lock,
   * and never written or kept anywhere.
   */
  readonly vault: { file: string; key: Uint8Array }
  /**
   * Runs work as the next transaction of the write queue; for operations that run beside it. Inside a running one only with `defer`,
   * and without waiting for it there.
   */
  transaction<T>(work: () => T | Promise<T>, options?: { defer?: boolean }): Promise<T>

  /**
   * A business was opened, however somebody got in, and nobody has seen it yet. Runs inside the transaction that opens it, as
   * the program itself, one after another. May wait for the disk, never for the network. A failure is printed; the business opens.
   */
  onOpen(work: () => unknown): void
  /**
   * The business closes, or none was open: forget what belongs to it, and fill keys and bytes of files with zeros. What comes
   * before the first wait is done before the key goes. Nothing that fails keeps a business open. `staysSignedIn`: another business of
   * the same account opens next.
   */
  onLock(forget: (how: Lock) => unknown): void
  /**
   * The program ends, and the business is still open: end within seconds what others would have to ask about, and save what came
   * of it. The end waits 15 seconds for that, and may still be refused.
   */
  onExit(end: () => unknown): void
  /**
   * A business was deleted for good, and none is open: forget what you keep of it elsewhere than in its folder. May run again at the next
   * start, before anything is opened. Where it fails, the deletion isn't finished.
   */
  onDeletion(forget: (business: Deleted) => unknown): void
  /**
   * Work of the program itself: right after opening and then each 15 seconds, one after another, each only while a business is
   * open, nobody waits for a save and nothing is closing. It saves in a `transaction` and ends with that; what takes longer goes
   * on `beside`. Where it fails, the line `failure` is printed, and the next time it runs again.
   */
  every(work: () => unknown, failure: string): void
  /** That work comes now, as soon as nobody waits for a save: somebody has just asked for what it does. */
  soon(): void
  /**
   * A save has switched the business to Offline, or back. `leaving` comes before it, at the click of somebody who may: what holds the
   * queue, as a download does, would otherwise keep the save waiting. Without a wait; a failure is printed, the save stands.
   */
  onNetwork(change: (now: Network) => void): void
  /**
   * Tells a member of the public state that only a running service knows, at every state: without a wait, and quickly. Where it
   * fails, the member is empty. What follows from the records belongs to their projection.
   */
  share<K extends keyof ServiceState>(name: K, read: () => ServiceState[K]): void

  /** The first that owns the open business is asked in place of its password, while it is online. */
  identity(account: Identity): void
  /** Every request of the page needs this too. */
  admit(gate: Admission): void

  /**
   * `requireWrite` as a question: what the program does by itself is left out quietly. Doesn't count as activity. `newest`: each computer
   * of a company would do the same work, and nobody could tell whose changes count; so only one that has the newest records does it.
   */
  canWrite(options?: { newest?: boolean }): boolean
  /** Whether no other operation of the page runs, and nothing `beside`. */
  idle(): boolean
  /** Long work outside the queue. Nobody puts the business away, and no rates rise, until it has ended. */
  beside<T>(work: () => Promise<T>): Promise<T>
  /** Shows a notice on the desktop while the window is out of sight. A click on it brings the window back. */
  notice(title: Text, text: Text): void

  /** Brings the program's window before all others, as when somebody comes back from the browser. */
  toFront(): void

  /** The program's own window, whose page can draw what needs a browser. */
  readonly window: AppWindow | undefined

  /** File choosers over the main window; the session is checked before and after. */
  openFile(options: OpenDialog): Promise<{ canceled: boolean; filePaths: string[] }>
  saveFile(options: SaveDialog): Promise<{ canceled: boolean; filePath?: string }>
  /** The number of the pressed button. */
  ask(box: MessageBox): Promise<number>
  /** Work that asks the user something by itself. The business may be locked before there is an answer, as in every question. */
  asking<T>(work: () => Promise<T>): Promise<T>
  notify<E extends EventName>(event: E, ...value: Events[E] extends undefined ? [] : [Events[E]]): void

  /**
   * Writes a readable file and notes the export in the activity log. What is long comes in pieces. `check` throws where the file must
   * not be there after all; it is asked until the very moment in which the file takes its place.
   */
  exportFile(file: string, content: FileContent, details?: ExportDetails, check?: () => void): Promise<void>
  /** Notes in the activity log that something has left the program. Only inside the running transaction. */
  auditTransfer(action: LoggedAction, details: ExportDetails): void

  readonly metadata: Metadata
  /** Changes the settings outside the vaults. If they can't be saved it refuses, and all is as before. */
  changeMetadata(change: (metadata: Metadata) => void): void
}

/** What a subject brings to the main side: it hangs itself into the life of a business and answers what the page asks of it. */
export type Join = (main: Main, host: Host) => Partial<Handlers>
