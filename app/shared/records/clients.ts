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
