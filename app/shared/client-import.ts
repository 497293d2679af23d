import type { Client, Instant } from './records.ts'
import type { Text } from './texts/index.ts'

/** What a column of a client list can hold. */
export const CLIENT_FIELDS = [
  'name',
  'companyName',
  'contact',
  'firstName',
  'lastName',
  'address',
  'postcode',
  'email',
  'phone',
  'type',
  'companyNumber',
  'vatNumber',
  'notes',
] as const
export type ClientField = (typeof CLIENT_FIELDS)[number]

/** A Polish, Russian or Ukrainian spreadsheet saves its letters in one of the second and third. */
export const ENCODINGS = ['utf-8', 'windows-1250', 'windows-1251', 'windows-1252', 'utf-16le', 'utf-16be'] as const
export type Encoding = (typeof ENCODINGS)[number]
export const DELIMITERS = [',', ';', '\t'] as const
export type Delimiter = (typeof DELIMITERS)[number]

/** How a client list is to be read. What is left out is found out. */
export interface ClientFileLayout {
  sheet?: string
  delimiter?: Delimiter
  encoding?: Encoding
  /** The line with the headings. */
  headerRow?: number
}

/** A client list that was opened. */
export interface ClientFile extends Required<Pick<ClientFileLayout, 'headerRow'>> {
  name: string
  format: 'CSV' | 'XLSX'
  sheet: string
  sheets: string[]
  delimiter: Delimiter | ''
  encoding: Encoding | ''
  headers: string[]
  /** The first filled cells of each column. */
  samples: string[][]
  count: number
  columns: (ClientField | '')[]
  /** Headings of filled columns that mean nothing to the program. */
  unrecognised: string[]
  /** The choices of an earlier import of such a list were applied; `once`: since that import was reopened. */
  remembered: boolean | 'once'
}

export const DUPLICATES = ['skip', 'update', 'add'] as const
export type Duplicates = (typeof DUPLICATES)[number]

export interface ClientImportOptions {
  columns: (ClientField | '')[]
  options: { duplicates: Duplicates }
  /** E-mail addresses typed in place of wrong ones, by the row's number. */
  corrections: Record<string, string>
}

/** What becomes of a row: `none` is no client at all, such as a total or somebody's address without a name. */
export type RowStatus = 'add' | 'update' | 'skip' | 'invalid' | 'none'

export interface ClientPreviewRow extends Pick<Client, 'name' | 'address' | 'email' | 'phone'> {
  /** Its place in the file, headings counted. */
  row: number
  status: RowStatus
  error?: Text
  notes: Text[]
}

export interface ClientPreview {
  counts: Record<RowStatus, number> & { total: number }
  /** Some of them, those that need attention first. */
  rows: ClientPreviewRow[]
  /** Further ones that need attention. */
  attention: ClientPreviewRow[]
  fingerprint: string
}

export interface ClientImportResult {
  batchId: string
  added: number
  updated: number
  skipped: number
  notImported: number
}

export interface ImportSummary extends Omit<ClientImportResult, 'batchId'> {
  id: string
  at: Instant
  fileName: string
  status: 'active' | 'partial' | 'undone'
}

/** An import with its clients. */
export interface ImportDetail extends ImportSummary {
  clients: { clientId: string; name: string; type: 'add' | 'update'; undone: boolean }[]
}

export interface UndoPlan {
  id: string
  items: { clientId: string; name: string; type: 'add' | 'update'; eligible: boolean; reason?: Text }[]
  eligible: number
  protected: number
  fingerprint: string
}

/** A change of many clients at once, before it happens. */
export interface BulkPlan {
  action: 'delete' | 'archive'
  items: { id: string; name: string; invoiceCount: number; references: Text[] }[]
  /** Without and with linked records. */
  eligible: number
  protected: number
  fingerprint: string
}
