// The records that the computers of a company share, as one value with one digest: that is what the service keeps, version by version.
// Log, users, notes, preferences and mail stay on each computer.
//
// Saved records never change, so a snapshot of them holds the same objects, and the text of each is made once: looking whether anything
// is to be sent costs no noticeable moment.

import { createHash } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
import { failed } from '../google/diagnostics.ts'
import { mergePayments, preserve } from '../old-invoices/copies.ts'
import { run, type Resolver } from '../records/attachment-context.ts'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { freezeDeep } from '../records/lasting.ts'
import type { Rules } from '../records/rules.ts'
import { isDigest, isWhole, MOST } from '../records/values.ts'
import type { BusinessCounts } from '../shared/cloud.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { BusinessSnapshot, SyncPosition } from './sync-types.ts'

export const FORMAT = 'ZRN-SYNC99-BUSINESS'
/** Of the text of a snapshot. */
export const MAX_BYTES = 32 * 1024 * 1024
const DEEPEST = 80
const REFUSED = ['__proto__', 'constructor', 'prototype']

/** What the computers share, in the order of the text. The digest depends on it. */
export const FIELDS = [
  'company',
  'clients',
  'services',
  'documents',
  'recurring',
  'expenses',
  'creditDrafts',
  'refundDrafts',
  'ratePlans',
  'workers',
  'timesheets',
  'workerPayments',
  'leave',
  'jobs',
  'tax',
  'sole',
  'workEntries',
  'workflowVersion',
  'periodLocks',
  'occurrences',
  'taxReminders',
  'bankAccounts',
  'bankSessions',
  'bankTransactions',
  'bankActions',
  'bankRules',
  'bankIncome',
  'bankCredits',
  'bankClassifications',
  'bankVersion',
  'sourceDocuments',
] as const satisfies readonly (keyof BusinessRecords)[]
const HISTORY = 'historicalReceivables'
export const ALL = [...FIELDS, HISTORY] as const

type Fields = BusinessSnapshot['fields']

const invalid = () => failed('SYNC_INVALID_BUSINESS_DATA')
const tooLarge = () => failed('SYNC_BUSINESS_TOO_LARGE')

/** Old invoices make it version 2, and nothing else does. */
export const hasBusinessFormat = (version: unknown, fields: unknown): boolean => {
  if (!isMembers(fields)) return false
  const old = fields[HISTORY]
  return version === 2 ? Array.isArray(old) && old.length > 0 : version === 1 && old === undefined
}

/** The shared part of records. It holds their own objects: nothing may be changed in place from here on. */
export function project(records: BusinessRecords): BusinessSnapshot {
  const { version } = records
  if (!hasBusinessFormat(version, records)) throw invalid()
  const fields: Record<string, unknown> = {}
  for (const name of FIELDS) if (records[name] !== undefined) fields[name] = records[name]
  fields['sourceDocuments'] ??= []
  if (version === 2) fields[HISTORY] = records.historicalReceivables
  return { format: FORMAT, version, fields }
}

// ---- Text and digest

/** Refuses what other computers couldn't read back as the same value. */
export function requireTree(value: unknown, level = 0): void {
  if (level > DEEPEST || (typeof value === 'number' && !Number.isFinite(value))) throw invalid()
  if (value === null || ['boolean', 'string', 'number'].includes(typeof value)) return
  if (typeof value !== 'object') throw invalid()
  if (Array.isArray(value)) {
    if (value.length > MOST) throw invalid()
    for (const entry of value) requireTree(entry, level + 1)
    return
  }
  const prototype: unknown = Object.getPrototypeOf(value)
  if (prototype !== Object.prototype && prototype !== null) throw invalid()
  for (const [name, member] of Object.entries(value)) {
    if (REFUSED.includes(name)) throw invalid()
    // A text has no place for it: it isn't there.
    if (member !== undefined) requireTree(member, level + 1)
  }
}

const texts = new WeakMap<object, string>()

function textOf(value: unknown, level: number, isLasting: boolean): string {
  const isObject = typeof value === 'object' && value !== null
  const known = isObject ? texts.get(value) : undefined
  if (known !== undefined) return known
  requireTree(value, level)
  const text = JSON.stringify(value)
  if (isObject && isLasting) {
    freezeDeep(value)
    texts.set(value, text)
  }
  return text
}

/** The text of a snapshot in pieces, one for each record. */
function* pieces(value: object, level: number, isLasting: boolean): Generator<string> {
  let separator = ''
  if (Array.isArray(value)) {
    if (value.length > MOST) throw invalid()
    yield '['
    for (const entry of value) {
      yield separator + textOf(entry, level + 1, isLasting)
      separator = ','
    }
    yield ']'
    return
  }
  yield '{'
  for (const [name, member] of Object.entries(value)) {
    if (member === undefined) continue
    yield `${separator}${JSON.stringify(name)}:`
    separator = ','
    if (Array.isArray(member) || (level === 0 && isMembers(member))) yield* pieces(member, level + 1, isLasting)
    else yield textOf(member, level + 1, isLasting)
  }
  yield '}'
}

export interface Measured {
  digest: string
  bytes: number
}

const measured = new WeakMap<object, Measured>()

/**
 * Digest and length of a snapshot's text. `isLasting`: nobody changes it any more, and whoever tries hears of it; so the text of its
 * records is kept.
 */
export function measure(snapshot: BusinessSnapshot, isLasting = true): Measured {
  const known = measured.get(snapshot)
  if (known) return known
  const sha = createHash('sha256')
  let bytes = 0
  for (const piece of pieces(snapshot, 0, isLasting)) {
    bytes += Buffer.byteLength(piece)
    if (bytes > MAX_BYTES) throw tooLarge()
    sha.update(piece)
  }
  const found = { digest: sha.digest('hex'), bytes }
  if (isLasting) measured.set(snapshot, found)
  return found
}

/** The digest of what saved records share. */
export function digestOf(records: BusinessRecords): string {
  const known = measured.get(records) ?? measure(project(records))
  measured.set(records, known)
  return known.digest
}

/** How long the text of what they share is, at most one byte more than there may be. */
export function lengthOf(records: BusinessRecords): number {
  try {
    digestOf(records)
    return measured.get(records)?.bytes ?? 0
  } catch (error) {
    return (error as { code?: string }).code === 'SYNC_BUSINESS_TOO_LARGE' ? MAX_BYTES + 1 : 0
  }
}

// ---- Looking at them

/** Where the service stood when these records last met it. */
export function positionIn({ sync99 }: Pick<BusinessRecords, 'sync99'>): SyncPosition | undefined {
  if (sync99 === undefined) return undefined
  const { version, revision, digest, pending } = sync99 as Partial<SyncPosition>
  const isSound = version === 1 && isWhole(revision) && (digest === null || isDigest(digest)) && (pending === null || isMembers(pending))
  if (!isSound) throw failed('SYNC_DIFFERENT_ACCOUNT')
  return sync99 as unknown as SyncPosition
}

export function setPosition(records: BusinessRecords, position: SyncPosition): void {
  records.sync99 = position as unknown as Record<string, unknown>
}

/** Whether the service has all that these records share. */
export function wasSent(records: BusinessRecords): boolean {
  try {
    return digestOf(records) === positionIn(records)?.digest
  } catch {
    return false
  }
}

export function counts({ version, fields }: BusinessSnapshot): BusinessCounts {
  const { clients = [], documents = [], expenses = [], sourceDocuments = [], historicalReceivables = [] } = fields
  return {
    clients: clients.length,
    invoices: documents.filter(({ kind }) => kind === 'invoice').length,
    quotes: documents.filter(({ kind }) => kind === 'quote').length,
    expenses: expenses.length,
    originalDocuments: sourceDocuments.length,
    ...(version === 2 && {
      historicalReceivables: historicalReceivables.length,
      historicalPayments: historicalReceivables.reduce((sum, { payments }) => sum + payments.length, 0),
    }),
  }
}

type Historical = Pick<BusinessRecords, 'historicalReceivables'> | Fields

/** Whether these would lose or change old invoices that the others have. */
export function historyConflicts(before: Historical, next: Historical): boolean {
  try {
    preserve(before.historicalReceivables, next.historicalReceivables)
    return false
  } catch (error) {
    if ((error as { code?: string }).code === 'HISTORICAL_RECEIVABLES_CONFLICT') return true
    throw error
  }
}

/** Whether two values say the same, whatever the order of their members. */
export const isSame = (one: unknown, other: unknown) =>
  one === other || isDeepStrictEqual(JSON.parse(JSON.stringify(one ?? null)), JSON.parse(JSON.stringify(other ?? null)))

// ---- What needs the records' rules

/** Snapshots that were found to be complete businesses. They never change. */
const sound = new WeakSet<object>()

export function createSnapshots(rules: Rules) {
  const fresh = () => rules.migrate(rules.initial())
  let pristine: Fields | undefined

  /** Refuses what isn't a complete business, and answers it. From here on it never changes. `originals` are those that it refers to. */
  function validate(value: unknown, originals?: Resolver): BusinessSnapshot {
    if (isMembers(value) && sound.has(value)) return value as unknown as BusinessSnapshot
    if (!hasExactly(value, ['format', 'version', 'fields'])) throw invalid()
    const { format, version, fields } = value
    if (format !== FORMAT || !hasBusinessFormat(version, fields)) throw invalid()
    const own = fields as Record<string, unknown>
    const names: readonly string[] = version === 2 ? ALL : FIELDS
    const isWhole = Object.keys(own).length === names.length && names.every(name => own[name] !== undefined)
    if (!isWhole) throw invalid()
    const snapshot = value as unknown as BusinessSnapshot
    measure(snapshot)
    const records = Object.assign(fresh(), { version }, own)
    const check = () => rules.validateDatabase(records) && rules.validate(records)
    try {
      if (originals) run(originals, check)
      else check()
    } catch {
      throw invalid()
    }
    sound.add(snapshot)
    return snapshot
  }

  /**
   * Puts the shared records of a snapshot into a copy of those of this computer, to be saved. It loses no old invoice and no payment on one,
   * unless somebody has looked at both versions and decided.
   */
  function apply(copy: BusinessRecords, { version, fields }: BusinessSnapshot, { isDecided = false } = {}): void {
    if (!isDecided) preserve(copy.historicalReceivables, fields.historicalReceivables)
    const [own, theirs] = [copy, structuredClone(fields)] as unknown as Record<string, unknown>[] as [Fields, Fields]
    copy.version = version
    for (const name of ALL) {
      if (theirs[name] === undefined) delete own[name]
      else Object.assign(own, { [name]: theirs[name] })
    }
  }

  return {
    validate,
    apply,

    /** Whether nobody has entered anything yet. */
    isEmpty(records: BusinessRecords, { isNamed = false } = {}): boolean {
      pristine ??= project(fresh()).fields
      const { version, fields } = project(records)
      const name = isNamed ? fields.company?.name : pristine.company?.name
      const expected = { ...pristine, company: { ...pristine.company, name } } as Fields
      return version === 1 && FIELDS.every(name => isSame(fields[name], expected[name]))
    },

    /**
     * The service's version with the payments of both sides, where nothing but payments of old invoices differs; nothing where somebody
     * has to look at it.
     */
    reconcile(local: BusinessSnapshot, server: BusinessSnapshot): BusinessSnapshot | undefined {
      if (local.version !== 2 || server.version !== 2 || !FIELDS.every(name => isSame(local.fields[name], server.fields[name]))) {
        return undefined
      }
      const { historicalReceivables: theirs = [], ...others } = server.fields
      const merged = mergePayments(local.fields.historicalReceivables ?? [], theirs, others as BusinessRecords)
      return merged ? { ...server, fields: { ...server.fields, historicalReceivables: merged } } : undefined
    },
  }
}
