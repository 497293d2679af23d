// What the two halves of a cloud company know of each other: the inner one (snapshot, engine, originals, publication) and the outer one
// (the copy on this computer, when it opens and syncs, what the page asks).

import type { Main } from '../contract.ts'
import type { Carrier } from '../carrier.ts'
import type { PendingClaim } from '../email/claims.ts'
import type { Resolver } from '../records/attachment-context.ts'
import type { ConflictReview, SyncStatus } from '../shared/cloud.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessDocument, BusinessRecords, Instant } from '../shared/records.ts'
import type { CloudAccount, Companies } from './account.ts'

// ---- Snapshot: `snapshot.ts`

/** All that the computers of a company share, as the service keeps it. */
export interface BusinessSnapshot {
  format: 'ZRN-SYNC99-BUSINESS'
  /** 2 with old invoices. */
  version: 1 | 2
  fields: Partial<BusinessRecords>
}

/** Which version of a company's records the service has. Revision 0 is none, and has no digest. */
export interface Head {
  revision: number
  digest: string | null
}

/** On its way to the service, and saved with the records until that has answered. */
export interface PendingUpload {
  /** The service knows a repeated one by it. */
  operationId: string
  baseRevision: number
  baseDigest: string | null
  snapshot: BusinessSnapshot
  digest: string
  /** An invoice that gets its number with the service's answer: it is issued in the snapshot, and still a draft in the records. */
  applyOnReceipt?: true
  sourceDigest?: string
  documentId?: string
  /** It says no more than that a letter goes out from here. */
  letter?: PendingClaim
  /** The service has another version and has refused this one. */
  conflictConfirmed?: Head
}

export type Upload = Pick<PendingUpload, 'operationId' | 'baseRevision' | 'baseDigest' | 'snapshot' | 'digest'>

/** The record member `sync99`: the version of the service that the records go on from. Read it with `positionIn` of `snapshot.ts`. */
export interface SyncPosition extends Head {
  version: 1
  accountId: string
  company: string
  pending: PendingUpload | null
  /** The document about which the last letter went out, as the service has it: what is noted on it may leave only after the next start. */
  letter?: BusinessDocument
}

// ---- Requests for one company: `company-requests.ts`

/** What the service has of a company. Its snapshot is checked, and its originals are at hand until `release`. */
export interface Pulled extends Head {
  digest: string
  snapshot: BusinessSnapshot
  originals: Resolver | undefined
  release(): void
}

/** `conflict`: the service has gone on to another version, and says which. */
export interface Pushed extends Head {
  status: 'saved' | 'conflict'
}

/** Every answer is checked. Failures have codes `SYNC_…`. */
export interface CompanyRequests {
  /** Proves that the account still has this company, in the same role. */
  heartbeat(): Promise<void>
  head(): Promise<Head>
  pull(): Promise<Pulled>
  /** The service has these records: so it has their originals, which needn't be offered again. */
  has(records: object): void
  /**
   * Uploads the originals that the service lacks, then the records. `leaving`: what has to be done before these go, which may take hours; it
   * may answer newer ones to go in their place. `mayReview`: the Owner lets the service look for an original that it couldn't confirm.
   */
  push(upload: Upload, leaving?: () => Promise<Upload | undefined>, mayReview?: boolean): Promise<Pushed>
  close(): void
}

export interface CompanyRequestsOptions {
  account: Pick<CloudAccount, 'rpc'>
  accountId: string
  company: { id: string; role: 'owner' | 'admin' }
  transfers: Transfers
  carrier: Pick<Carrier, 'resolving' | 'rules'>
  /** Throws where the answers are no longer wanted: another business is open, somebody has signed out. Asked around every wait. */
  check(): void
  /** Originals that the service is known to have, by their digests: a business of years has thousands, and asking for each takes minutes. */
  held?: Set<string>
}

// ---- Originals of pulled snapshots: `transfers.ts`. `createTransfers` fills these two of `Companies`.

export interface Transfers extends Pick<Companies, 'fetchOriginals' | 'release'> {
  /** The originals that came with an answer, while it isn't released. */
  of(pulled: object): Resolver | undefined
}

// ---- Engine: `engine.ts`

/**
 * Writes a proven copy of the open business before records of another computer take the place of its own. `conflict`: they hold changes
 * that nobody else has, so the copy stays. A failure stops the sync; its code is `ACCOUNT114_BACKUP_…`.
 */
export type KeepCopy = (why: 'newer' | 'conflict') => void | Promise<void>

export interface EngineOptions {
  main: Pick<Main, 'records' | 'copy' | 'commit' | 'transaction' | 'canWrite'>
  carrier: Pick<Carrier, 'fetchOriginals' | 'resolving' | 'rules'>
  accountId: string
  company: string
  requests: CompanyRequests
  keepCopy: KeepCopy
  /** After each change of the status. `recordsChanged`: the page has to ask for its state again. */
  changed(status: SyncStatus, recordsChanged: boolean): void
  /** Before the program started. */
  lastSync?: Instant | null
  now?: () => number
}

/** Keeps one open company in step with the service. Made when it opens or goes online, closed with it; all waits are outside the queue. */
export interface SyncEngine {
  /** Quick. Says `pending` where something was saved since the last sync. */
  status(): SyncStatus
  /**
   * Never fails: what went wrong stands in the answer. `background` heeds the pauses after failures, and leaves a conflict alone.
   * `useServer`: somebody has looked at both versions and takes the service's. `mayReview`: see `push`; it holds for the first one.
   */
  sync(how?: { background?: boolean; useServer?: ConflictConfirmed; mayReview?: boolean }): Promise<SyncStatus>
  /** Keeps an invoice to be sent that was issued on a copy of the records. Only inside the running transaction; the sync after it brings its number. */
  queueIssued(candidate: BusinessRecords, documentId: string): SyncStatus
  /** Tells the other computers of a letter that goes out from here, by its message. False: they can't be told now. */
  claimLetter(id: string): Promise<boolean>
  close(): void
}

export type ConflictConfirmed = Pick<ConflictReview, 'localDigest' | 'revision' | 'digest'>

// ---- Publication: `publication.ts`

export interface PublicationOptions {
  /** Refuses where this release has none. */
  account(): Promise<CloudAccount>
  isLive(): boolean
  transfers: Transfers
  keepCopy: KeepCopy
  /** The business is a company of this account now. Runs in the transaction that has made it one. */
  startSync: Companies['startSync']
}

export interface Publication
  extends Pick<Companies, 'isPublishing'>,
    Pick<Handlers, 'cloud-publish-preview' | 'cloud-publish' | 'cloud-publish-end-preview' | 'cloud-publish-end'> {}
