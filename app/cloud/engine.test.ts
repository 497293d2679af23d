import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { beforeEach, test } from 'node:test'
import { first, invoice, queued, sender } from '../main/mail-sample.fake.ts'
import { business, draft, last } from '../main/sample.fake.ts'
import { delivery } from '../email/accounts.ts'
import { prepare } from '../email/preview.ts'
import { action, finish, start } from '../email/queue.ts'
import { failed } from '../google/diagnostics.ts'
import { recordPayment, save } from '../old-invoices/register.ts'
import { remaining } from '../old-invoices/stored.ts'
import { issue } from '../records/documents/issuing.ts'
import { now, setClock } from '../shared/business-date.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { accountService, type AccountService } from './account-service.fake.ts'
import { COMPANY, type Computer, computer as computerOf } from '../main/synced-computer.fake.ts'
import { digestOf, positionIn } from './snapshot.ts'

let service: AccountService
function begin() {
  service = accountService()
  service.addCompany(COMPANY, 'Example Ltd', service.account('ann'))
}
beforeEach(begin)

const computer = (records = business()) => computerOf(service, records)
const head = () => service.companies.get(COMPANY)!.versions.at(-1)
const nameOf = ({ main }: Computer) => main.records.company.name

test('what one computer saves comes to the other, after a copy of what that one had', async () => {
  const office = computer()
  assert.equal(await office.sync(), 'synced')
  const home = computer(structuredClone(office.main.records))
  assert.equal(await home.sync(), 'synced')
  assert.equal(home.kept.length, 0)

  await office.rename('Office Ltd')
  assert.equal(office.engine.status().status, 'pending')
  assert.equal(await office.sync(), 'synced')
  const saves = home.main.saves
  assert.equal(await home.sync(), 'synced')
  assert.equal(nameOf(home), 'Office Ltd')
  assert.equal(home.main.saves, saves + 1)
  assert.deepEqual(
    home.kept.map(({ why }) => why),
    ['newer'],
  )
  assert.deepEqual(home.told.at(-1), ['synced', true])
  assert.equal(digestOf(home.main.records), head()?.digest)

  service.asked.length = 0
  assert.equal(await home.sync(), 'synced')
  assert.deepEqual(service.asked, ['context', 'head'])
  assert.equal(home.main.saves, saves + 1, 'nothing new is nothing to save')
})

test('two different versions wait for somebody, and two that are alike do not', async () => {
  const office = computer()
  await office.sync()
  const home = computer(structuredClone(office.main.records))
  await office.rename('One Ltd')
  await home.rename('One Ltd')
  assert.deepEqual([await office.sync(), await home.sync()], ['synced', 'synced'])
  assert.equal(positionIn(home.main.records)?.revision, 2)

  await office.rename('Office Ltd')
  await home.rename('Home Ltd')
  assert.deepEqual([await office.sync(), await home.sync()], ['synced', 'conflict SYNC_CONFLICT'])
  assert.equal(nameOf(home), 'Home Ltd')
  assert.equal(await home.sync({ background: true }), 'conflict SYNC_CONFLICT')

  const { revision, digest } = head()!
  const review = { localDigest: digestOf(home.main.records), revision, digest }
  await home.rename('Home Again Ltd')
  assert.equal(await home.sync({ useServer: review }), 'paused SYNC_REVIEW_CHANGED')
  assert.equal(nameOf(home), 'Home Again Ltd')
  assert.equal(await home.sync({ useServer: { ...review, localDigest: digestOf(home.main.records) } }), 'synced')
  assert.equal(nameOf(home), 'Office Ltd')
  assert.deepEqual(
    home.kept.map(({ why, records }) => [why, records.company.name]),
    [['conflict', 'Home Again Ltd']],
  )
})

test('whoever decides takes the version that he has looked at, and no later one', async () => {
  const office = computer()
  await office.sync()
  const home = computer(structuredClone(office.main.records))
  await office.rename('Office Ltd')
  await home.rename('Home Ltd')
  assert.deepEqual([await office.sync(), await home.sync()], ['synced', 'conflict SYNC_CONFLICT'])
  const { revision, digest } = head()!
  // The next one comes between the look at the service and the download.
  await office.rename('Later Ltd')
  service.faults.delay = route => {
    if (route !== 'pull') return 0
    void office.sync()
    return 200
  }
  assert.equal(await home.sync({ useServer: { localDigest: digestOf(home.main.records), revision, digest } }), 'paused SYNC_REVIEW_CHANGED')
  assert.equal(nameOf(home), 'Home Ltd')
})

test('an answer that is lost leads to no second version, whatever happens in between', async () => {
  const office = computer()
  await office.sync()
  await office.rename('Two Ltd')
  service.faults.drops = route => route === 'push'
  assert.equal(await office.sync(), 'paused SYNC_NETWORK')
  assert.equal(head()?.revision, 2)
  await office.rename('Three Ltd')
  // The program starts anew.
  const again = computer(structuredClone(office.main.records))
  service.faults.drops = () => false
  assert.equal(await again.sync(), 'pending')
  assert.equal(await again.sync(), 'synced')
  assert.deepEqual([head()?.revision, nameOf(again)], [3, 'Three Ltd'])
  assert.equal(positionIn(again.main.records)?.pending, null)
})

test('what is saved while a sync runs is never written over', async () => {
  const office = computer()
  await office.sync()
  const home = computer(structuredClone(office.main.records))
  await office.rename('Office Ltd')
  await office.sync()
  service.faults.spoils = (route, result) => {
    if (route === 'pull') void home.rename('Home Ltd')
    return result
  }
  assert.equal(await home.sync(), 'pending SYNC_LOCAL_CHANGED')
  assert.equal(nameOf(home), 'Home Ltd')
  assert.equal(await home.sync(), 'conflict SYNC_CONFLICT')
})

test('every answer is checked before anything is saved', async () => {
  const spoiled: [route: string, change: object, outcome: string][] = [
    ['context', { companies: [] }, 'paused SYNC_FORBIDDEN'],
    ['context', { accountId: service.account('bob') }, 'paused SYNC_FORBIDDEN'],
    ['head', { company: 'c2' }, 'paused SYNC_RESPONSE'],
    ['head', { revision: 1 }, 'conflict SYNC_SERVER_ROLLBACK'],
    ['head', { revision: 0, digest: null }, 'conflict SYNC_SERVER_ROLLBACK'],
    ['head', { revision: -1 }, 'paused SYNC_RESPONSE'],
    ['pull', { digest: 'a'.repeat(64) }, 'paused SYNC_RESPONSE'],
    ['pull', { revision: 1 }, 'paused SYNC_RESPONSE'],
    ['pull', { snapshot: null }, 'paused SYNC_INVALID_BUSINESS_DATA'],
  ]
  const office = computer()
  await office.sync()
  await office.rename('Two Ltd')
  await office.sync()
  const before = structuredClone(office.main.records)
  await office.rename('Three Ltd')
  await office.sync()
  for (const [route, change, outcome] of spoiled) {
    const home = computer(structuredClone(before))
    service.faults.spoils = (asked, result) => (asked === route ? { ...result, ...change } : result)
    assert.equal(await home.sync(), outcome, `${route} ${JSON.stringify(change)}`)
    assert.deepEqual([nameOf(home), home.main.saves, home.kept.length], ['Two Ltd', 0, 0])
  }
  service.faults.spoils = (route, result) => (route === 'push' ? { ...result, revision: 9 } : result)
  await office.rename('Four Ltd')
  assert.equal(await office.sync(), 'paused SYNC_RESPONSE')
  assert.equal(positionIn(office.main.records)?.pending?.baseRevision, 3)
})

test('records that go with another account are never sent with this one', async () => {
  const office = computer()
  await office.sync()
  const { sync99, ...records } = structuredClone(office.main.records)
  const bobs = { ...records, sync99: { ...sync99, accountId: service.account('bob') } }
  assert.throws(() => computer(bobs), { code: 'SYNC_DIFFERENT_ACCOUNT' })
})

test('an invoice gets its number with the answer of the service, and nothing it goes with changes until then', async () => {
  const office = computer()
  let id = ''
  await office.change(copy => void ({ id } = draft(copy)))
  await office.sync()
  const home = computer(structuredClone(office.main.records))
  const queue = (at: typeof office) =>
    at.main.transaction(() => {
      const candidate = at.main.copy()
      issue(candidate, id)
      at.engine.queueIssued(candidate, id)
    })
  const numberAt = ({ main }: typeof office) => main.records.documents.find(document => document.id === id)?.number

  await queue(office)
  assert.equal(numberAt(office), null)
  await assert.rejects(office.rename('Later Ltd'), { code: 'SYNC_ISSUE_PENDING' })
  await office.change(copy => void (copy.lockMinutes = 7))
  await queue(home)
  assert.deepEqual([await office.sync(), numberAt(office)], ['synced', 'INV-00001'])

  // Somebody else was quicker: it comes with the other's number, and nobody has to decide anything.
  assert.deepEqual([await home.sync(), numberAt(home)], ['synced', 'INV-00001'])

  // The service has no room: the draft stays, and work goes on.
  await office.change(copy => void ({ id } = draft(copy)))
  await office.sync()
  await queue(office)
  service.faults.cuts = route => {
    if (route === 'push') throw failed('ACCOUNT114_QUOTA', { httpStatus: 507 })
    return false
  }
  assert.deepEqual([await office.sync(), numberAt(office)], ['paused SYNC_QUOTA', null])
  await office.rename('Later Ltd')
})

test('what is taken back during its upload is a change like any other', async () => {
  const office = computer()
  await office.sync()
  const home = computer(structuredClone(office.main.records))
  await home.sync()
  const name = nameOf(home)
  await home.rename('Wrong Ltd')
  service.faults.spoils = (route, result) => {
    if (route === 'push') void home.rename(name)
    return result
  }
  assert.equal(await home.sync(), 'pending')
  service.faults.spoils = (_, result) => result
  await office.sync()
  await office.change(({ company }) => void (company.phone = '01632 960001'))
  assert.deepEqual([await office.sync(), await home.sync(), nameOf(home)], ['synced', 'conflict SYNC_CONFLICT', name])
})

test('after failures it waits longer each time, and an explicit sync does not', async () => {
  let time = Date.parse('2027-01-04T10:00:00Z')
  setClock(() => time)
  const office = computer()
  service.faults.cuts = () => true
  for (const pause of [20, 40, 80, 160, 300, 300]) {
    assert.equal(await office.sync({ background: true }), 'paused SYNC_NETWORK')
    service.asked.length = 0
    time += pause * 1000 - 1
    await office.sync({ background: true })
    assert.deepEqual(service.asked, [])
    time += 1
  }
  service.faults.cuts = () => false
  assert.equal(await office.sync(), 'synced')
  await office.main.setOffline(true)
  assert.equal(await office.sync(), 'offline SYNC_OFFLINE')
  setClock()
})

test('an empty company takes what the service has, and one with records of its own does not', async () => {
  await computer().sync()
  const fresh = computerOf(service)
  assert.equal(await fresh.sync(), 'synced')
  assert.deepEqual(digestOf(fresh.main.records), head()?.digest)
  const other = computer()
  await other.rename('Another Ltd')
  assert.equal(await other.sync(), 'conflict SYNC_CONFLICT')
})

test('payments of old invoices that two computers have noted are kept from both, and nothing else is merged', async () => {
  const records = business()
  const entry = { clientId: 'acme', number: 'A-17', issuedOn: '2026-08-03', startsOn: '2026-09-01', dueOn: '2026-09-02' }
  save(records, { ...entry, originalAmount: '1200', openingAmount: '900' }, null)
  const office = computer(records)
  await office.sync()
  const home = computer(structuredClone(office.main.records))
  const pay = (at: Computer, amount: string) =>
    at.change(copy => {
      const invoice = last(copy.historicalReceivables ?? [])
      const given = { invoiceId: invoice.id, operationId: randomUUID(), expectedRemainingPence: remaining(invoice) }
      recordPayment(copy, { ...given, date: '2026-09-10', method: 'Cash', reference: '', amount })
    })
  const payments = ({ main }: Computer) => main.records.historicalReceivables?.[0]?.payments.map(({ amountPence }) => amountPence)

  await pay(office, '100')
  await pay(home, '200')
  assert.deepEqual([await office.sync(), await home.sync(), await office.sync()], ['synced', 'synced', 'synced'])
  assert.deepEqual(
    [payments(home), payments(office)],
    [
      [10_000, 20_000],
      [10_000, 20_000],
    ],
  )

  // The other version comes between the look at the service and the upload.
  await pay(office, '10')
  await pay(home, '20')
  let isFirst = true
  service.faults.delay = route => {
    if (route === 'push' && isFirst) {
      isFirst = false
      void office.sync()
      return 200
    }
    return 0
  }
  assert.equal(await home.sync(), 'synced')
  assert.equal(await office.sync(), 'synced')
  assert.deepEqual(
    [payments(home), payments(office)],
    [
      [10_000, 20_000, 1000, 2000],
      [10_000, 20_000, 1000, 2000],
    ],
  )

  await pay(office, '30')
  await office.rename('Office Ltd')
  await pay(home, '40')
  service.asked.length = 0
  assert.deepEqual([await office.sync(), await home.sync()], ['synced', 'conflict SYNC_CONFLICT'])
  assert.equal(service.asked.filter(route => route === 'pull').length, 1, 'the same version comes once')

  // Whoever has looked at both decides about them too: otherwise this computer could never sync again.
  const { revision, digest } = head()!
  assert.equal(await home.sync({ useServer: { localDigest: digestOf(home.main.records), revision, digest } }), 'synced')
  assert.deepEqual(payments(home), payments(office))
  const { why, records: before } = last(home.kept)
  assert.deepEqual([why, last(before.historicalReceivables?.[0]?.payments ?? []).amountPence], ['conflict', 4000])
})

/** A letter about the same invoice waits on both computers. */
async function letters() {
  const records = sender()
  const ids = [invoice(records).id]
  const office = computer(records)
  await office.sync()
  const home = computer(structuredClone(office.main.records))
  for (const { change } of [office, home]) await change(copy => void queued(copy, { ids }))
  return [office, home] as const
}

/** What becomes of it as soon as the others know where it goes out. */
async function goesOut(at: Computer) {
  const { id } = at.main.records.email.messages.at(-1)!
  for (let times = 0; !(await at.engine.claimLetter(id)); times++) assert.ok(times < 5)
  let isSent = false
  await at.change(copy => void (isSent = start(copy, id) !== undefined))
  const { status, log } = at.main.records.email.messages.at(-1)!
  return isSent ? status : log.at(-1)?.event
}

test('a letter that waits on two computers goes out from one, and nobody has to decide', async () => {
  const ELSEWHERE = 'Another computer of this company sends it.'
  for (let round = 0; round < 3; round++) {
    const [office, home] = await letters()
    const outcomes = await Promise.all([goesOut(office), goesOut(home)])
    assert.deepEqual(
      outcomes.toSorted((a = '', b = '') => a.localeCompare(b)),
      [ELSEWHERE, 'sending'],
    )
    assert.deepEqual([await office.sync(), await home.sync()], ['synced', 'synced'])
    assert.ok(!JSON.stringify([office.told, home.told]).includes('conflict'))
    // Whoever has seen that it went out may send it once more.
    const [late] = outcomes[0] === 'sending' ? [home] : [office]
    const ids = late.main.records.documents.map(({ id }) => id)
    assert.equal(prepare(late.main.records, { ids }, delivery(late.main.records)).items[0]?.sentBefore, true)
    await late.change(copy => void queued(copy, { ids }))
    assert.equal(await goesOut(late), 'sending')
    begin()
  }
})

test('a letter that has gone out since is not sent again by a computer that was brought back from before', async t => {
  t.after(() => setClock())
  for (const kind of ['document', 'reminder'] as const) {
    begin()
    const records = sender()
    const ids = [invoice(records).id]
    const office = computer(records)
    if (kind === 'reminder') setClock(() => Date.parse('2026-11-08T12:00:00Z'))
    await office.change(copy => void queued(copy, { ids, kind }))
    await office.sync()
    const image = structuredClone(office.main.records)
    assert.equal(await goesOut(office), 'sending')
    await office.change(copy =>
      finish(copy, first(copy.email.messages).id, { status: 'accepted', provider: 'smtp', providerMessageId: null }),
    )
    await office.sync()
    const restored = computer(image)
    assert.equal(await restored.sync(), 'synced')
    assert.equal(first(restored.main.records.email.messages).status, 'uncertain', kind)
  }
})

test('a letter stays where it was going out, whatever happens to the answer and is saved meanwhile', async () => {
  const [office, home] = await letters()
  const { id } = first(office.main.records.email.messages)
  service.faults.drops = route => route === 'push'
  assert.equal(await office.engine.claimLetter(id), false)
  service.faults.drops = () => false
  await office.rename('Office Ltd')
  office.restart()
  assert.equal(await goesOut(office), 'sending')
  assert.equal(nameOf(office), 'Office Ltd')
  assert.equal(await goesOut(home), 'Another computer of this company sends it.')

  // One that can't go any more is told to nobody.
  begin()
  const [at] = await letters()
  const { id: own, recipient: address } = first(at.main.records.email.messages)
  await at.change(({ email }) => void email.suppression.push({ id: 's1', address, reason: 'complaint', note: '', at: now().toISOString() }))
  const { revision } = head()!
  assert.deepEqual([await at.engine.claimLetter(own), head()?.revision], [true, revision])

  // One that was taken back is free for everybody.
  begin()
  const [one, other] = await letters()
  await one.engine.claimLetter(first(one.main.records.email.messages).id)
  await one.change(copy => action(copy, { action: 'cancel', id: first(copy.email.messages).id }, false))
  await one.sync()
  assert.equal(await goesOut(other), 'sending')
})

for (const isRestarted of [false, true]) {
  const since = isRestarted ? ', also after the next start' : ''
  test(`what has become of a letter is noted beside what others have saved, and nobody has to choose${since}`, async () => {
    const [office, home] = await letters()
    await goesOut(office)
    assert.deepEqual([await office.sync(), await home.sync()], ['synced', 'synced'])
    await home.change(({ documents, company }) => {
      company.name = 'Home Ltd'
      first(documents).notes = 'Thank you.'
    })
    await home.sync()
    const accepted = { status: 'accepted', provider: 'smtp', providerMessageId: null } as const
    await office.change(copy => finish(copy, first(copy.email.messages).id, accepted))
    assert.equal(await office.sync(), 'pending')
    // They go on before it has left.
    await home.change(({ company }) => void (company.phone = '01632 960001'))
    assert.equal(await home.sync(), 'synced')
    // Nor does it matter that the program has ended since.
    if (isRestarted) office.restart()
    assert.deepEqual([await office.sync(), await office.sync(), await home.sync()], ['pending', 'synced', 'synced'])
    for (const { main } of [office, home]) {
      const { notes, sentAt } = first(main.records.documents)
      assert.deepEqual([main.records.company.name, notes, typeof sentAt], ['Home Ltd', 'Thank you.', 'string'])
    }
  })
}

test('a letter that leaves while somebody else works makes no conflict, unless it is about what he has changed', async () => {
  for (const [change, outcomes] of [
    [(copy: BusinessRecords) => void draft(copy, { notes: 'New' }), ['pending', 'synced']],
    [({ documents }: BusinessRecords) => void (first(documents).notes = 'New'), ['conflict SYNC_CONFLICT', 'conflict SYNC_CONFLICT']],
  ] as const) {
    begin()
    const [office, home] = await letters()
    await home.sync()
    await goesOut(office)
    await home.change(change)
    assert.deepEqual([await home.sync(), await home.sync()], outcomes)
    assert.equal(last(home.main.records.documents).notes, 'New')
  }
})
