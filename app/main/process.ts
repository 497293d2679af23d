// What the main side knows while it runs: one object, handed to whoever works on it.

import { join } from 'node:path'
import type { Session } from '../carrier.ts'
import type { Admission, Identity } from '../contract.ts'
import type { AppWindow, ProtectedStrings } from '../host/host.ts'
import type { CloseAction } from '../records/company/background-policy.ts'
import { bind } from '../records/attachment-context.ts'
import { user } from '../records/users/users.ts'
import { now } from '../shared/business-date.ts'
import type { BusinessProfile, Metadata, MetadataStatus } from '../shared/installation.ts'
import type { User } from '../shared/records.ts'
import { type Refusal, refusal } from '../shared/refusal.ts'
import type { BackupStatus, WorkspaceState } from '../shared/state.ts'
import type { Drive } from '../travel/drive.ts'
import type { Sealed } from '../vault/aes.ts'
import * as exportTemporaryFiles from '../vault/export-temporary-files.ts'
import * as profiles from '../vault/profiles.ts'
import type { Container } from '../vault/originals/container.ts'
import type { Sighting } from '../vault/sighting.ts'
import * as storageQueue from '../vault/storage-queue.ts'
import * as validationCache from '../vault/validation-cache.ts'
import type { Sandbox } from './environment/sandbox.ts'
import type { Attempts } from './session/attempts.ts'
import * as saveMetrics from './saving/save-metrics.ts'

export type { Session }

export interface ProcessState {
  /** Records and files are changed only by the transaction that runs here. */
  readonly writes: storageQueue.Queue
  /** Readable exports are written one after another, beside the saves. */
  readonly readableExportFiles: storageQueue.Queue
  /** Their unfinished files. The program doesn't end before these are gone. */
  readonly readableExportTemps: ReturnType<typeof exportTemporaryFiles.create>

  // ---- The open business
  session: Session | undefined
  /** Its store of originals, if it has one. Whoever opens it does so before the session. */
  originals: Container | undefined
  /** Raised whenever a business is opened or closed. What was asked for under an older one saves nothing any more. */
  sessionEpoch: number
  /** In milliseconds. The automatic lock counts from here. */
  lastActivity: number
  /** What each user was writing when the program locked by itself, sealed for him. */
  readonly unfinished: Map<string, Sealed>
  /** One count for every way into a business: going from one door to the next doesn't help who guesses. */
  readonly attempts: Attempts
  /** Accounts that may stand in for a password. */
  readonly identities: Identity[]
  /** Rights that servers lend. */
  readonly admissions: Admission[]

  // ---- The installation
  /** The user data folder. */
  readonly folder: string
  /** As Node.js names it. */
  readonly platform: string
  /** New businesses get a store of originals. */
  readonly keepsOriginals: boolean
  /** The small edition. */
  readonly mini: boolean
  /** The test server in place of the account service. */
  readonly sandbox: Sandbox | undefined
  /** The system's protection for the settings; none on a USB copy, which is read on several computers. */
  readonly protection: ProtectedStrings | undefined
  /** The USB drive that the program runs from. */
  readonly drive: Drive | undefined
  /** This computer's code. Windows takes its time to tell it. */
  readonly device: Promise<string>
  /** Settings outside the vaults. Change them in place and save them with `saveMeta`. */
  meta: Metadata
  metadataStatus: MetadataStatus
  /** Why the settings need somebody's review. Until then they are not written, so that nothing better is lost. */
  metadataFault: Refusal | undefined
  /** The text that the settings file holds. */
  lastMetaRaw: string

  // ---- The last save
  backupStatus: BackupStatus | null
  /** Vault bytes that were opened and checked in this session. */
  readonly provenVaults: ReturnType<typeof validationCache.create>
  /** Vault files that were checked in this session, by path: how each looked then. */
  readonly provenFiles: Map<string, string>
  /** Vault files as this program read or wrote them last, by path. */
  readonly sightings: Map<string, Sighting>
  readonly saveMetrics: saveMetrics.Metrics
  readonly stateReadMetrics: saveMetrics.Metrics

  // ---- What is going on
  /** The program waits for the last saves and takes no new work. */
  closing: boolean
  /** The program ends. */
  quitting: boolean
  /** Operations of the page that are running, the asking one included. */
  pendingOperations: number
  /** Long work of the program itself that runs outside the queue. */
  besides: number
  unlocking: boolean
  /** A password or a user is being changed. */
  authBusy: boolean
  /** A copy of the program with a business is being put on a USB drive. */
  usbPreparing: boolean
  /** The deletion of a business was confirmed and isn't finished: until then nothing else may touch the settings. */
  erasureRecoveryPending: boolean

  // ---- On the screen
  /** The main window. */
  window: AppWindow | undefined
  /** What the window's close button does while no business is open: the same as in the last one. */
  lockedCloseAction: CloseAction
  /** Where this copy of the program lives. */
  readonly workspace: WorkspaceState
}

interface Options {
  folder: string
  platform?: string
  keepsOriginals?: boolean
  mini?: boolean
  sandbox?: Sandbox | undefined
  protection?: ProtectedStrings | undefined
  drive?: Drive | undefined
  device?: Promise<string>
  workspace?: Partial<WorkspaceState>
}

export const createProcess = ({
  folder,
  platform = process.platform,
  keepsOriginals = false,
  mini = false,
  sandbox,
  protection,
  drive,
  device = Promise.resolve(''),
  workspace,
}: Options): ProcessState => ({
  writes: storageQueue.create(),
  readableExportFiles: storageQueue.create(),
  readableExportTemps: exportTemporaryFiles.create(),
  session: undefined,
  originals: undefined,
  sessionEpoch: 0,
  lastActivity: now().getTime(),
  unfinished: new Map(),
  attempts: { failed: 0, waitUntil: 0 },
  identities: [],
  admissions: [],
  folder,
  platform,
  keepsOriginals,
  mini,
  sandbox,
  protection,
  drive,
  device,
  meta: { profiles: [], activeBusinessId: 'legacy' },
  metadataStatus: 'new',
  metadataFault: undefined,
  lastMetaRaw: '',
  backupStatus: null,
  provenVaults: validationCache.create(),
  provenFiles: new Map(),
  sightings: new Map(),
  saveMetrics: saveMetrics.create('Current unlocked session; includes validation, encryption, durable vault and fresh backup work.'),
  stateReadMetrics: saveMetrics.create('Current unlocked session; read-only projection, summaries, storage inspection and role redaction.'),
  closing: false,
  quitting: false,
  pendingOperations: 0,
  besides: 0,
  unlocking: false,
  authBusy: false,
  usbPreparing: false,
  erasureRecoveryPending: false,
  window: undefined,
  lockedCloseAction: 'exit',
  workspace: {
    mode: 'installed',
    travel: false,
    code: null,
    startupAvailable: false,
    trayAvailable: false,
    isInstalled: false,
    accountsAvailable: false,
    ...(drive && { mode: 'usb', travel: drive.travel, code: drive.code }),
    ...workspace,
  },
})

export const metaFile = ({ folder }: ProcessState) => join(folder, 'activation.json')

/** The vault file of the business that is open, or that the locked screen offers. */
export const vault = ({ meta, folder }: ProcessState) => profiles.file(meta, folder)

export function activeProfile({ meta }: ProcessState): BusinessProfile {
  const profile = meta.profiles.find(({ id }) => id === meta.activeBusinessId)
  if (!profile) throw refusal('Business not found.')
  return profile
}

export const currentUser = ({ session }: ProcessState): User | undefined => session && user(session.db, session.currentUserId)

/** Refuses when no business is open. */
export function requireSession({ session }: ProcessState): Session {
  if (!session) throw refusal('Unlock the app first.')
  return session
}

/** Opens a business: whoever had one open is out from now on. */
export function openSession(state: ProcessState, session: Session): void {
  if (state.session?.key !== session.key) state.session?.key.fill(0)
  session.businessId = state.meta.activeBusinessId
  state.session = session
  state.sessionEpoch++
  state.attempts.failed = 0
  state.lastActivity = now().getTime()
}

/** Forgets the open business. It can't fail, so nothing stays open because something else did; the lock does the rest. */
export function closeSession(state: ProcessState): void {
  state.sessionEpoch++
  state.session?.key.fill(0)
  state.session = undefined
  state.originals?.close()
  state.originals = undefined
  bind(null)
  state.provenVaults.clear()
  state.provenFiles.clear()
  state.saveMetrics.clear()
  state.stateReadMetrics.clear()
}
