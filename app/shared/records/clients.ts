import type { Instant, Pence } from './common.ts'
import type { RateRow } from './staff.ts'

export interface ClientSite {
  id: string
  name: string
  address: string
  notes: string
}

export interface ClientContact {
  id: string
  name: string
  role: string
  email: string
  phone: string
}

export interface Client {
  id: string
  name: string
  address: string
  additionalAddress?: string
  email: string
  phone: string
  website?: string
  hourlyRate: Pence
  active: boolean
  inactiveReason: string
  type: 'business' | 'individual'
  /** A business client's own invoice series: up to 12 capital letters and digits. */
  series: string
  nextInvoice: number
  sites?: ClientSite[]
  contacts?: ClientContact[]
  notes?: string
  deletedAt?: Instant
  companyName?: string
  firstName?: string
  lastName?: string
  postcode?: string
  companyNumber?: string
  vatNumber?: string
  rateHistory?: RateRow[]
}

/** The copy of a client that a document keeps. */
export type ClientSnapshot = Omit<Client, 'additionalAddress'>

/** A client that was erased: of its snapshots only this is left. */
export interface RemovedClient {
  id: string
  removed: true
}

/** What an import did to one client. */
export interface ImportOperation {
  type: 'add' | 'update'
  clientId: string
  /** Of an update. */
  before?: Client | RemovedClient
  after: Client | RemovedClient
  undone?: boolean
}

/** A list of clients that was taken over, so that it can be taken back. */
export interface ImportBatch {
  id: string
  at: Instant
  userId: string
  fileName: string
  rows: number
  skipped: number
  notImported: number
  /** How the file was read, to read the next one of its kind likewise; `once`: only where this import is reopened for it. */
  choices?: {
    headers: string[]
    columns: string[]
    delimiter: string
    encoding: string
    sheet?: string
    headerRow?: number
    once?: true
  }
  operations: ImportOperation[]
  status: 'active' | 'partial' | 'undone'
}
