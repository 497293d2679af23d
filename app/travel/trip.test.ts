import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { test } from 'node:test'
import { fakeMain, user } from '../main/fake.ts'
import { rules } from '../main/record-modules.ts'
import { business, draft, last } from '../main/sample.fake.ts'
import { save } from '../old-invoices/register.ts'
import { recordChangeHandlers } from '../main/saving/record-change.ts'
import type { ActionName } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { changes } from './changes.ts'
import { hash } from './content.ts'
import { requireHere } from './rules.ts'
import { cancel, guardReturn, planReturn, prepare, remote, sourceActive, summary, verifyProof } from './trip.ts'

const key = Buffer.alloc(32, 5)
const place = { originDevice: 'a'.repeat(64), workspaceCode: 'b'.repeat(64) }
const drive = { ...place, workspaceId: '0b5ac1f2-1111-4222-8333-444455556666', destination: 'E:\\ZRN-Pane-Travel-1' }

/** Records as a vault gives them back. */
const stored = (records: BusinessRecords): BusinessRecords => JSON.parse(JSON.stringify(records))

/** Works on records as somebody at the computer does. */
function at(records: BusinessRecords) {
  const main = fakeMain({ records })
  const handlers = recordChangeHandlers(main)
  const change = (action: ActionName, input: object) => main.call(handlers, 'record-change', action, input)
  return { change, records: () => stored(main.records) }
}

/** A business with an issued invoice whose September is closed, and its two copies once it is away. */
async function away(records = business()) {
  const { id, name } = user()
  records.access.users.push(user('Owner', { slot: { id, name, salt: '', kdf: 'scrypt-131072-8-1', iv: '', wrapped: '' } }))
  draft(records)
  const here = at(records)
  await here.change('issue', { id: records.documents[0]?.id })
  await here.change('period-lock', { from: '2026-09-01', to: '2026-09-30', reason: 'VAT return' })
  const home = here.records()
  const { office, usb, tripId } = prepare(home, key, drive)
  return { home, office: stored(office), usb: stored(usb), tripId }
}

test('a business goes along, and its work comes home once', async () => {
  const { home, office, usb, tripId } = await away()
  assert.deepEqual([sourceActive(office), remote(office), sourceActive(usb), remote(usb)], [true, false, false, true])
  assert.throws(() => requireHere(office), /This business is on USB/)
  requireHere(usb)
  requireHere(home)
  assert.throws(() => prepare(office, key, drive), /Finish the current USB trip/)
  assert.equal(hash(office), hash(home))

  const there = at(usb)
  await there.change('client', { name: 'Borough Café', address: '5 High Street, York' })
  await there.change('appearance', { offline: '', fontSize: 18 })
  const back = there.records()
  back.access.users = []
  const { next, changes: lines } = planReturn(office, back, key, place)
  assert.deepEqual(
    lines.filter(({ added, updated, removed }) => added + updated + removed > 0).map(({ key, added, updated }) => [key, added, updated]),
    [
      ['clients', 1, 0],
      ['preferences', 0, 1],
    ],
  )
  assert.equal(lines.length, 12)
  assert.deepEqual(
    next.clients.map(({ name }) => name),
    ['Acme Ltd', 'Borough Café'],
  )
  assert.deepEqual([next.access, next.preferences.offline, next.preferences.fontSize], [office.access, office.preferences.offline, 18])
  assert.deepEqual(
    next.activity.slice(0, 2).map(({ source }) => source),
    ['desktop', 'usb-travel'],
  )
  assert.partialDeepStrictEqual(summary(next), { status: 'available', lastDestination: drive.destination })
  assert.equal(hash(guardReturn(office, next, back, key, place)), hash(next))
  assert.throws(() => guardReturn(office, { ...next, clients: [] }, back, key, place), /changed before save/)
  assert.throws(() => planReturn(stored(next), back, key, place), /already been returned/)
  assert.equal(next.travelState?.history[0]?.id, tripId)

  const resumed = cancel(office)
  assert.throws(() => planReturn(stored(resumed), back, key, place), /already been returned or cancelled/)
  assert.throws(() => cancel(resumed), /No USB trip is active/)
})

test('no trip loses an old invoice', async () => {
  const records = business()
  const entry = { clientId: 'acme', number: 'A-17', issuedOn: '2026-08-03', startsOn: '2026-09-01', dueOn: '2026-09-02' }
  save(records, { ...entry, originalAmount: '1200', openingAmount: '900' }, null)
  const { office, usb } = await away(records)
  planReturn(office, usb, key, place)
  assert.throws(() => planReturn(office, { ...usb, historicalReceivables: [] }, key, place), /changed an existing old invoice/)
})

test('nothing comes back that can’t be proved to be this trip, or that no line names', async () => {
  const { office, usb } = await away()
  const other = await away()
  const changed = (records: BusinessRecords, change: (copy: BusinessRecords) => unknown) => {
    const copy = stored(records)
    change(copy)
    return copy
  }
  const cases: [reason: RegExp, office: BusinessRecords, usb: BusinessRecords, place?: object, key?: Buffer][] = [
    [/Invalid USB travel identity/, office, changed(usb, copy => delete copy.travelContext)],
    [/verification failed/, office, changed(usb, copy => (copy.travelContext!.payload.baseline = 'c'.repeat(64)))],
    [/verification failed/, office, usb, {}, Buffer.alloc(32, 6)],
    [/different business, computer or trip/, office, other.usb],
    [/different business, computer or trip/, office, usb, { originDevice: 'c'.repeat(64) }],
    [/different business, computer or trip/, office, usb, { workspaceCode: 'c'.repeat(64) }],
    [/Office records changed/, changed(office, copy => (copy.company.name = 'Other')), usb],
    [/Financial history/, office, changed(usb, copy => (last(copy.activity).action = 'Other'))],
    [/no longer contains the preparation/, office, changed(usb, copy => (copy.activity = []))],
    [/cannot describe/, office, changed(usb, copy => copy.services.push({} as never))],
    [/cannot describe/, office, changed(usb, copy => copy.clients.push(last(copy.clients)))],
    [/cannot describe/, office, changed(usb, copy => (copy.schemaRevision = 10))],
    [/cannot describe/, office, changed(usb, copy => (copy.version = 2))],
    [/cannot describe/, office, changed(usb, copy => Object.assign(copy, { later: 1 }))],
  ]
  for (const [reason, here, there, at, vault = key] of cases) {
    assert.throws(() => planReturn(here, there, vault, { ...place, ...at }), reason)
  }
  assert.equal(verifyProof(usb.travelContext, key).tripId, office.travelState?.active?.payload.tripId)

  // What the office itself may do meanwhile doesn't count: reading, exporting, its own settings.
  const busy = changed(office, copy => (copy.preferences.offline = !copy.preferences.offline))
  assert.equal(
    planReturn(busy, usb, key, place).changes.every(({ updated }) => updated === 0),
    true,
  )
  const turned = changed(usb, copy => copy.clients.unshift({ ...last(copy.clients), id: 'new' }))
  const swapped = changed(turned, copy => (copy.clients = copy.clients.toReversed()))
  assert.deepEqual(changes(turned, swapped).find(({ key }) => key === 'clients.order')?.updated, 1)
  assert.equal(changes(turned, usb).find(({ key }) => key === 'clients')?.removed, 1)
})

test('on a trip the VAT basis changes only as it may in the office: with every closed period reopened first', async () => {
  const { office, usb } = await away()
  const reason = { code: 'USB_VAT_REOPEN_HISTORY_REQUIRED' }
  const cash = { country: 'GB', region: 'England', businessType: 'limited', vatBasis: 'cash' }
  const there = at(usb)
  const period = last(usb.periodLocks)
  await there.change('period-unlock', { id: period.id, reason: 'Other basis' })
  await there.change('tax-settings', { ...office.tax, ...cash, country: office.tax.country })
  assert.equal(planReturn(office, there.records(), key, place).next.tax.vatBasis, 'cash')
  await there.change('period-lock', { from: period.from, to: period.to, reason: 'VAT return again' })
  const back = there.records()
  const { next } = planReturn(office, back, key, place)
  guardReturn(office, next, back, key, place)

  // The same outcome without the commands, or by somebody whom the office doesn't know, is no proof.
  assert.throws(() => planReturn(office, { ...usb, tax: back.tax }, key, place), reason)
  const stranger = { ...office, access: { ...office.access, users: [] } }
  assert.throws(
    () => planReturn({ ...stranger, travelState: office.travelState! }, back, key, place),
    /Office records changed|closed periods/,
  )
})

test('another legal form and VAT status come home unless something of the office still stands under the old ones', () => {
  const records = business()
  draft(records)
  const { office, usb } = prepare(records, key, drive)
  const home = (documents: BusinessRecords['documents']) => {
    const back = stored({ ...usb, documents, company: { ...usb.company, businessType: 'sole', vatRegistered: true } })
    return guardReturn(stored(office), planReturn(stored(office), back, key, place).next, back, key, place)
  }
  assert.throws(() => home(usb.documents), { code: 'BUSINESS_TRANSITION_REQUIRED' })
  // Somebody has deleted his first try, and only then chosen anew and gone to work.
  assert.equal(home([{ ...last(usb.documents), id: 'new' }]).company.businessType, 'sole')
})

test('a business that went away before an update still comes home after it', () => {
  // Office records as version 1.0.78 has left them. Whatever a later version fills in must not count as a change made in the office.
  const office = rules.migrate(JSON.parse(readFileSync(`${import.meta.dirname}/away-1.0.78.fake.txt`, 'utf8')) as BusinessRecords)
  const { destination: _, ...trip } = office.travelState!.active!
  const { travelState: _state, ...usb } = stored(office)
  usb.company.name = 'Changed on the way'
  const { next } = planReturn(office, { ...usb, travelContext: trip }, key, place)
  assert.equal(next.company.name, 'Changed on the way')
})
