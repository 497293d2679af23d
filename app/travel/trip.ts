// A business goes along on a USB drive and comes home again. The office copy can only be read meanwhile; what comes back replaces it
// as a whole, once it is proved to be that trip of this business, and once everything that it changes can be named.

import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto'
import { preserve } from '../old-invoices/copies.ts'
import { importVerified, transfer, verify } from '../records/activity/audit.ts'
import { allEntries } from '../records/activity/packed.ts'
import { guardType } from '../records/company/business-lifecycle.ts'
import { workingCopy } from '../records/copy.ts'
import { isDigest, isUuid } from '../records/values.ts'
import { now as currentTime } from '../shared/business-date.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { ReturnedChange, TravelState, TravelSummary, Trip, TripPayload } from '../shared/travel.ts'
import { changes } from './changes.ts'
import { hash, stable, withOwn } from './content.ts'
import { proveVATBasis } from './vat-basis.ts'

const VERSION = 1
/** Every program that prepares trips or takes them back signs them under this name. */
const LABEL = 'ZRN-USB-TRIP-1|'

/** The computer and the drive that a return is made with. */
export interface Place {
  originDevice: string
  workspaceCode: string
}

const proofOf = (payload: TripPayload, key: Uint8Array) => createHmac('sha256', key).update(LABEL).update(stable(payload)).digest()

/** What a trip says of itself, if only somebody with this key can have written it. */
export function verifyProof(trip: Partial<Trip> | null | undefined, key: Uint8Array): TripPayload {
  const { version, payload, proof } = trip ?? {}
  const isWellFormed =
    version === VERSION &&
    isDigest(proof) &&
    isUuid(payload?.tripId) &&
    [payload.originDevice, payload.workspaceCode, payload.baseline].every(isDigest)
  if (!isWellFormed) throw refusal('Invalid USB travel identity. Both copies were kept.')
  if (!timingSafeEqual(proofOf(payload, key), Buffer.from(proof, 'hex')))
    throw refusal('USB travel verification failed. Both copies were kept.')
  return payload
}

/** The office's copy, while the business is on its way. */
export const sourceActive = ({ travelState, travelContext }: BusinessRecords): boolean => Boolean(travelState?.active) && !travelContext

/** The copy on the drive. */
export const remote = ({ travelContext }: BusinessRecords): boolean => travelContext !== undefined

export function summary({ travelContext, travelState }: BusinessRecords): TravelSummary {
  if (travelContext) return { mode: 'travel-usb', status: travelContext.status, preparedAt: travelContext.payload.createdAt }
  const { active = null, history = [], lastDestination = null } = travelState ?? {}
  return {
    mode: 'office',
    status: active ? 'away' : 'available',
    preparedAt: active?.payload.createdAt ?? null,
    lastReturnedAt: history.findLast(({ status }) => status === 'returned')?.at ?? null,
    lastDestination,
  }
}

const rowsOf = ({ documents, clients }: BusinessRecords) => documents.length + clients.length

interface Preparation extends Place {
  workspaceId: string
  /** The trip's folder. */
  destination: string
  now?: Date
}

/** Both copies of the business at the start of a trip. They share their history up to the entry that says so. */
export function prepare(records: BusinessRecords, key: Uint8Array, preparation: Preparation) {
  const { originDevice, workspaceCode, workspaceId, destination, now = currentTime() } = preparation
  if (remote(records) || sourceActive(records)) throw refusal('Finish the current USB trip before preparing another.')
  if (!isDigest(originDevice) || !isDigest(workspaceCode) || !isUuid(workspaceId)) throw refusal('Invalid travel preparation identity.')
  verify(records)
  const office = workingCopy(records)
  const tripId = randomUUID()
  transfer(office, 'Prepared USB work', {
    destination,
    entityType: 'usb-travel',
    entityId: tripId,
    format: 'Encrypted workspace',
    count: rowsOf(records),
  })
  const payload: TripPayload = {
    tripId,
    installationId: records.installationId,
    originDevice,
    workspaceCode,
    workspaceId,
    baseline: hash(records, { saved: true }),
    createdAt: now.toISOString(),
    auditHead: office.activity[0]?.hash ?? null,
  }
  const trip: Trip = { version: VERSION, payload, proof: proofOf(payload, key).toString('hex'), status: 'active' }
  const usb = workingCopy(office)
  delete usb.travelState
  usb.travelContext = structuredClone(trip)
  Object.assign(usb.preferences, {
    background: false,
    startWithWindows: false,
    closeAction: 'exit',
    backupLocation: '',
    updateUrl: '',
    offline: true,
  })
  office.travelState = {
    version: VERSION,
    active: { ...trip, destination },
    history: [...(records.travelState?.history ?? [])],
    lastDestination: destination,
  }
  return { office, usb, tripId }
}

const otherTrip = () => refusal('This USB copy belongs to a different business, computer or trip. Both copies were kept.')

/** The trip, if this is the one that the office waits for. */
function requireTrip(office: BusinessRecords, usb: BusinessRecords, key: Uint8Array, place: Place): TripPayload {
  const payload = verifyProof(usb.travelContext, key)
  const { active, history = [] } = office.travelState ?? {}
  if (history.some(({ id }) => id === payload.tripId)) {
    throw refusal('This USB trip has already been returned or cancelled. No records were changed.')
  }
  const isThis =
    active?.payload.tripId === payload.tripId &&
    office.installationId === payload.installationId &&
    payload.originDevice === place.originDevice &&
    payload.workspaceCode === place.workspaceCode &&
    active.proof === usb.travelContext?.proof
  if (!isThis) throw otherTrip()
  return payload
}

export interface Return {
  next: BusinessRecords
  tripId: string
  changes: ReturnedChange[]
}

/** The office's records with the work of a trip, and what it changes. Refuses whatever can't be proved or named. */
export function planReturn(office: BusinessRecords, usb: BusinessRecords, key: Uint8Array, place: Place): Return {
  const payload = requireTrip(office, usb, key, place)
  const { tripId, auditHead } = payload
  if (hash(office, { saved: true }) !== payload.baseline) {
    throw refusal('Office records changed after preparing USB. Automatic return was blocked; both copies were kept.')
  }
  verify(office)
  verify(usb)
  const since = [...entriesSince(usb, auditHead)]
  preserve(office.historicalReceivables, usb.historicalReceivables)
  proveVATBasis(office, usb, since.toReversed())

  const { destination } = office.travelState!.active!
  const next = workingCopy(usb)
  delete next.travelContext
  const own = workingCopy(office)
  Object.assign(next, { access: own.access, smtp: own.smtp, activity: own.activity, auditVersion: own.auditVersion })
  next.preferences = withOwn(next.preferences, own.preferences)
  next.travelState = ended(office, 'returned')
  importVerified(next, usb, auditHead)
  transfer(next, 'Returned USB work', {
    sourcePath: destination,
    entityType: 'usb-travel',
    entityId: tripId,
    format: 'Encrypted workspace',
    count: rowsOf(usb),
  })
  return { next, tripId, changes: changes(office, usb) }
}

/** What was done on the trip, newest first. */
function* entriesSince({ activity }: BusinessRecords, anchor: string | null) {
  for (const entry of allEntries(activity)) {
    if (entry.hash === anchor) return
    yield entry
  }
  throw refusal('USB history no longer contains the preparation record. Both copies were kept.')
}

function ended({ travelState }: BusinessRecords, status: TravelState['history'][number]['status']): TravelState {
  const { active, history } = travelState!
  const { payload, destination } = active!
  const trip = { id: payload.tripId, status, at: currentTime().toISOString(), destination }
  return { ...travelState!, active: null, history: [...history, trip] }
}

/** The records to save for a return, as it would be now. Refuses where they aren't those that somebody has looked at. */
export function guardReturn(
  office: BusinessRecords,
  shown: BusinessRecords,
  usb: BusinessRecords,
  key: Uint8Array,
  place: Place,
): BusinessRecords {
  const { next } = planReturn(office, usb, key, place)
  if (hash(next) !== hash(shown)) {
    throw refusal('USB return records changed before save. Both copies were kept. Choose the USB folder again.')
  }
  // That the VAT basis may have changed is proved: what remains is what no trip may change.
  guardType({ ...asLeft(office, next), tax: { ...office.tax, vatBasis: usb.tax.vatBasis ?? 'standard' } }, next)
  return next
}

/** The office's records as far as the trip has left them: whoever deleted his first tries there could choose another legal form. */
function asLeft(office: BusinessRecords, next: BusinessRecords): BusinessRecords {
  const left = <R extends { id: string }>(before: readonly R[], after: readonly R[]) => {
    const known = new Set(before.map(({ id }) => id))
    return after.filter(({ id }) => known.has(id))
  }
  return {
    ...office,
    documents: left(office.documents, next.documents),
    sole: { ...office.sole, entries: left(office.sole.entries, next.sole.entries) },
  }
}

/** Office work goes on without what was done on the trip, which can never come back afterwards. */
export function cancel(records: BusinessRecords): BusinessRecords {
  if (!sourceActive(records)) throw refusal('No USB trip is active.')
  const { payload, destination } = records.travelState!.active!
  const next = workingCopy(records)
  next.travelState = ended(records, 'cancelled')
  transfer(next, 'Resumed office work without USB changes', {
    destination,
    entityType: 'usb-travel',
    entityId: payload.tripId,
    format: 'No data imported',
    count: 0,
  })
  return next
}
