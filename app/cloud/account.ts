// The account at the account service as the rest of the cloud knows it. `controller.ts` is behind it.

import type { SignedIn } from '../google/signed-in.ts'
import type { CloudAccountStatus, CloudCompany, Journey } from '../shared/cloud.ts'

/** The `result` of an answer. Whoever asked checks each member that he uses. */
export type Reply = Readonly<Record<string, unknown>>

/** A company that is kept on this computer too, with the key of its vault. */
export interface CacheBinding {
  accountId: string
  company: string
  profileId: string
  /** In base64. */
  key: string
  userId: string
  installationId: string
  /** The vault is written. */
  ready: boolean
  /** Of the live service. */
  environment?: 'live'
  /** It was a business of this computer before. */
  publishedLocal?: true
}

interface Asking {
  /** Throws where the answer is no longer wanted; asked before and after every wait. */
  check?(): void
}

export interface CloudAccount extends SignedIn {
  /**
   * Every call to the account service goes through here: it renews the session, and refuses to move records that shall stay on this
   * computer. Failures have the codes of the service, with `httpStatus`. A pulled snapshot comes with its originals.
   */
  rpc(route: string, value?: object, asking?: Asking): Promise<Reply>
  /** Asks the service which companies the account has. */
  refreshContext(): Promise<CloudAccountStatus>

  /** Signs in with Google in the browser. Answers at once. */
  begin(journey?: Journey): Promise<CloudAccountStatus>
  /** Goes on with the session that is stored. */
  resume(journey?: Journey): Promise<CloudAccountStatus>
  /** Stops all that is under way; whoever is signed in stays so. */
  pause(): void
  signOut(): Promise<CloudAccountStatus>

  /** Opens a company, from this computer or from the service. */
  choose(company: string): Promise<CloudAccountStatus>
  /** The same `requestId` again makes no second one. */
  createCompany(name: string, requestId: string): Promise<CloudAccountStatus>
  createCompanyOnly(name: string, requestId: string, asking?: Asking): Promise<CloudCompany>

  bindings(): Promise<CacheBinding[]>
  /** In place of an earlier one of the same account and company. */
  remember(binding: CacheBinding, asking?: Asking): Promise<void>
  /** Takes one back that never got ready. */
  forget(binding: CacheBinding): Promise<void>
  /** Names this installation to the service. */
  installation(): Promise<string>
  /** Whether records or originals are on their way. */
  dataTransferBusy(): boolean
}

/** A request that moves records or originals, for somebody to allow. */
export interface DataRequest {
  route: string
  /** It fetches the originals of that one's answer. */
  parentRoute?: 'pull'
  accountId: string
  company: string | undefined
  /** The business on this computer, if there is one. */
  profileId: string | undefined
}

export interface CompanyOpening {
  accountId: string
  company: CloudCompany
  /** Nobody has chosen it just now: nothing is closed for it. */
  automatic: boolean
}

/** Cloud companies on this computer. All but the first two run inside a transaction. */
export interface Companies {
  /** Whether the request belongs to the business that is being published right now. */
  isPublishing(asked: DataRequest): boolean
  /**
   * A pulled snapshot can name originals that lie at the service: answers it with them. `rpc` fetches them. What is opened for that ends
   * with `release`; without a word of which, for all.
   */
  fetchOriginals(pulled: Reply, rpc: CloudAccount['rpc']): Promise<Reply>
  release(pulled?: Reply): void
  /** Opens a company with what the service has of it; without `pulled` with what is here. */
  open(opening: CompanyOpening, account: CloudAccount, pulled?: Reply): Promise<void>
  /** The open company has found its account again. */
  startSync(account: CloudAccount, company: CloudCompany): Promise<void>
  syncs(): boolean
}
