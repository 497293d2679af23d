import type { AppWindow, Host, SaveDialogOptions } from './host/host.ts'
import type { Metadata, BusinessProfile } from './shared/installation.ts'
import type { BusinessRecords, Language, User } from './shared/records.ts'
import type { EventName, Events } from './shared/operations/events.ts'
import type { Handlers } from './shared/operations/index.ts'
import type { PublicState, ServiceState } from './shared/state.ts'
import type { Text } from './shared/texts/index.ts'

export type SaveDialog = Pick<SaveDialogOptions, 'title' | 'buttonLabel' | 'defaultPath' | 'filters'>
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
  defaultId?: number
  cancelId?: number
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

  /**
   * A deep copy of the saved records, to change and hand to `commit`. Its document counters are at least at the
   * installation's marks, so that after restoring an older copy no number is given twice.
   */
  copy(): BusinessRecords
  /** Checks, seals and durably saves a changed copy; only inside a write transaction, and without a wait since `copy()`. */
  commit(changed: BusinessRecords): PublicState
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
  /** Runs work as the next transaction of the write queue; for operations that run beside it. */
  transaction<T>(work: () => T | Promise<T>): Promise<T>

  /**
   * A business was opened, however somebody got in, and nobody has seen it yet. Runs inside the transaction that opens it, as
   * the program itself, one after another. May wait for the disk, never for the network. A failure is printed; the business opens.
   */
  onOpen(work: () => unknown): void
  /**
   * The business closes, or none was open: forget what belongs to it, and fill keys and bytes of files with zeros. What comes
   * before the first wait is done before the key goes. Nothing that fails keeps a business open.
   */
  onLock(forget: () => unknown): void
  /**
   * The program ends, and the business is still open: end within seconds what others would have to ask about, and save what came
   * of it. The end waits 15 seconds for that, and may still be refused.
   */
  onExit(end: () => unknown): void
  /**
   * Work of the program itself: right after opening and then each 15 seconds, one after another, each only while a business is
   * open, nobody waits for a save and nothing is closing. It saves in a `transaction` and ends with that; what takes longer goes
   * on `beside`. Where it fails, the line `failure` is printed, and the next time it runs again.
   */
  every(work: () => unknown, failure: string): void
  /** A save has switched the business to Offline, or back. Without a wait; a failure is printed, the save stands. */
  onNetwork(change: (now: 'offline' | 'online') => void): void
  /**
   * Tells a member of the public state that only a running service knows, at every state: without a wait, and quickly. Where it
   * fails, the member is empty. What follows from the records belongs to their projection.
   */
  share<K extends keyof ServiceState>(name: K, read: () => ServiceState[K]): void

  /** `requireWrite` as a question: what the program does by itself is left out quietly. Doesn't count as activity. */
  canWrite(): boolean
  /** Whether no other operation of the page runs, and nothing `beside`. */
  idle(): boolean
  /** Long work outside the queue. Nobody puts the business away, and no rates rise, until it has ended. */
  beside<T>(work: () => Promise<T>): Promise<T>
  /** Shows a notice on the desktop while the window is out of sight. A click on it brings the window back. */
  notice(title: Text, text: Text): void

  /** The program's own window, whose page can draw what needs a browser. */
  readonly window: AppWindow | undefined

  /** File choosers over the main window; the session is checked before and after. */
  openFile(options: OpenDialog): Promise<{ canceled: boolean; filePaths: string[] }>
  saveFile(options: SaveDialog): Promise<{ canceled: boolean; filePath?: string }>
  /** The number of the pressed button. */
  ask(box: MessageBox): Promise<number>
  notify<E extends EventName>(event: E, ...value: Events[E] extends undefined ? [] : [Events[E]]): void

  /** Asks who is there once more, before something sensitive. */
  reauthenticate(input: { password?: unknown }): Promise<void>
  /**
   * Writes a readable file and notes the export in the activity log. What is long comes in pieces. `check` throws where the file must
   * not be there after all; it is asked until the very moment in which the file takes its place.
   */
  exportFile(file: string, content: FileContent, details?: ExportDetails, check?: () => void): Promise<void>
  /** Notes in the activity log that something has left the program. Only inside the running transaction. */
  auditTransfer(action: string, details: ExportDetails): void

  readonly metadata: Metadata
  /** Changes the settings outside the vaults. If they can't be saved it refuses, and all is as before. */
  changeMetadata(change: (metadata: Metadata) => void): void
}

/** What a subject brings to the main side: it hangs itself into the life of a business and answers what the page asks of it. */
export type Join = (main: Main, host: Host) => Partial<Handlers>
