import assert from 'node:assert/strict'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { test } from 'node:test'
import { now, setClock } from '../../shared/business-date.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { PASSWORD, program } from '../program.fake.ts'
import { setDay } from '../sample.fake.ts'

const CHOICE = { name: 'Hill Ltd', businessType: 'limited', effectiveDate: '2026-11-01', copyClients: true, copyServices: true } as const

/** A sole trader with a client, a service and an invoice. */
async function trader(t: Parameters<typeof program>[0]) {
  setDay('2026-10-15')
  const office = await program(t)
  await office.ask('business-create', { label: 'Ann Hill', businessType: 'sole' })
  await office.open()
  const { ask, host, state } = office
  await ask('record-change', 'client', { name: 'Acme', hourlyRate: '12.34', type: 'business', series: 'AC' })
  await ask('record-change', 'client', { name: 'Gone', active: false })
  await ask('record-change', 'service', { description: 'Boiler', price: '99.99', vat: 0 })
  const [client] = state.session!.db.clients
  const lines = [{ description: 'Work', quantity: 1, price: 100, vat: 0 }]
  await ask('record-change', 'document', { clientId: client?.id, date: '2026-10-15', due: '2026-10-15', supply: '2026-10-15', lines })
  const preview = (more: object = {}) => ask('business-transition-preview', { ...CHOICE, ...more })
  const confirm = ({ token }: { token: string }, password = PASSWORD) =>
    ask('business-transition-confirm', { token, password, confirm: true })
  return { ...office, host, preview, confirm }
}

test('a sole trader goes on as a company: a business of its own, and the old one keeps its books and rests', async t => {
  const { state, ask, unlock, preview, confirm } = await trader(t)
  await assert.rejects(
    ask('record-change', 'company', { ...state.session!.db.company, businessType: 'limited' }),
    /separate Sole trader or LTD/,
  )
  await ask('record-change', 'workspace-mode', { mode: 'full' })
  const plan = await preview()
  assert.deepEqual([plan.sourceLabel, plan.newLabel, plan.clients, plan.services, plan.invoicesCopied], ['Ann Hill', 'Hill Ltd', 1, 1, 0])
  const result = await confirm(plan)
  assert.deepEqual([result.archivedSource, result.archiveNeedsReview, result.metadataNeedsReview], [true, false, false])
  await assert.rejects(ask('record-change', 'client', { name: 'New' }), /archived/)
  await assert.rejects(confirm(plan), /archived/)

  await ask('business-switch', result.profileId)
  await assert.rejects(unlock('another password'), /Wrong password/)
  setClock(() => Date.parse('2026-10-15T13:00:00Z'))
  const { data, currentUser, recoveryPending } = await unlock()
  assert.deepEqual([currentUser.name, currentUser.role, recoveryPending], ['Owner', 'Owner', true])
  assert.deepEqual(
    [data.company.businessType, data.company.name, data.company.nextInvoice, data.documents.length],
    ['limited', 'Hill Ltd', 1, 0],
  )
  assert.equal(data.preferences.uiMode, 'full')
  const [client] = data.clients
  assert.deepEqual([data.clients.length, client?.name, client?.hourlyRate, client?.series], [1, 'Acme', 1234, ''])
  assert.deepEqual(
    data.services.map(({ description, pricePence }) => [description, pricePence]),
    [['Boiler', 9999]],
  )
  assert.deepEqual(
    data.activity.map(({ action, actor }) => [action, actor.name]),
    [['Created separate legal business', 'Owner']],
  )
})

test('a business of the same type, as after a VAT registration, goes on with its name and its numbers', async t => {
  const { state, ask, unlock, preview, confirm } = await trader(t)
  await ask('record-change', 'numbering', { series: 'invoice', next: 244 })
  await ask('record-change', 'numbering', { series: state.session?.db.clients[0]?.id, next: 12 })
  await ask('record-change', 'company', { name: 'Ann Hill', companyNumber: '14551234' })
  const plan = await preview({ businessType: 'sole', name: 'Ann Hill' })
  assert.equal(plan.newLabel, 'Ann Hill (2)')
  const { activeBusinessId: old } = state.meta
  const { profileId } = await confirm(plan)
  await ask('business-switch', profileId)
  const { company, clients } = (await unlock()).data
  assert.deepEqual([company.name, company.companyNumber], ['Ann Hill', '14551234'])
  assert.deepEqual([company.nextInvoice, company.nextQuote], [244, 1])
  assert.deepEqual([clients[0]?.series, clients[0]?.nextInvoice], ['AC', 12], 'also those of a client with a prefix of his own')

  // Work from before the registration is invoiced in the old one, late: to its clients both are one company.
  await ask('record-change', 'numbering', { series: 'invoice', next: 260 })
  await ask('business-switch', old)
  await unlock()
  await ask('business-status-set', { archived: false, confirm: true })
  assert.equal((await ask('record-change', 'numbering', { series: 'quote', next: 2 })).data.company.nextInvoice, 260)
})

test('what was reviewed is what happens, or nothing does', async t => {
  const { ask, preview, confirm } = await trader(t)
  await assert.rejects(preview({ name: ' ' }), /Enter a name, business type/)
  await assert.rejects(preview({ copyWorkers: true }), /records to copy/)
  await assert.rejects(preview({ copyClients: 'yes' }), /displayed business options/)
  await assert.rejects(preview({ label: 'ann hill' }), /already used/)
  const stale = /Review the transition again/

  const first = await preview()
  const second = await preview()
  await assert.rejects(confirm(first), stale)
  await ask('record-change', 'client', { name: 'Another' })
  await assert.rejects(confirm(second), stale)

  const late = await preview()
  const start = now().getTime()
  setClock(() => start + 600_001)
  await assert.rejects(confirm(late), stale)
  await assert.rejects(confirm(await preview(), 'wrong'), /Password verification failed/)
})

test('a new business is safe even if the list of businesses can’t be saved, and the next start finds it', async t => {
  const { state, preview, confirm } = await trader(t)
  const plan = await preview()
  mkdirSync(join(state.folder, 'activation.json.tmp'))
  const result = await confirm(plan)
  assert.deepEqual([result.created, result.metadataNeedsReview, result.archivedSource], [true, true, false])
  assert.equal(state.metadataStatus, 'needs-review')
  const again = await program(t, state)
  assert.ok(again.state.meta.profiles.some(({ id }) => id === result.profileId))
})

test('an archived business is read and exported, until its Owner opens it again', async t => {
  const { state, ask } = await trader(t)
  const set = (archived: boolean, confirm = true) => ask('business-status-set', { archived, confirm })
  await assert.rejects(set(true, false), /Confirm Archive or Reopen/)
  assert.equal((await set(true)).businessLifecycle.archived, true)
  assert.equal((await program(t, state)).state.meta.profiles[1]?.status, 'archived')
  const [document] = state.session!.db.documents
  await assert.rejects(ask('document-readiness', { id: document?.id }), /archived/)
  assert.match(await ask('document-preview', document?.id), /Acme/)
  const broken = t.mock.method(state.stateReadMetrics, 'begin', () => {
    throw new Error('a summary failed')
  })
  await assert.rejects(set(false), /Your change was saved/)
  broken.mock.restore()
  assert.equal((await ask('public-state')).businessLifecycle.archived, false)
  await ask('record-change', 'client', { name: 'New' })
})

test('on a drive that knows no locks, a business goes on as a new one all the same', async t => {
  const { state, preview, confirm } = await trader(t)
  t.mock.method(console, 'error', () => {})
  const plan = await preview()
  const broken = t.mock.method(DatabaseSync.prototype, 'exec', function (this: DatabaseSync) {
    throw Object.assign(new Error('database is locked'), { errcode: 5 })
  })
  const { profileId } = await confirm({ ...plan, archiveSource: false } as never)
  broken.mock.restore()
  assert.equal(isContainer(join(state.folder, 'businesses', profileId, 'business.flvault')), false)
})
