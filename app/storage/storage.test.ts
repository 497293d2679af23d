import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, type TestContext, test } from 'node:test'
import { clientInput } from '../records/clients/client-input.ts'
import { now, setClock } from '../shared/business-date.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { candidates } from '../vault/storage-inspection.ts'
import { stepwise } from '../main/faults.fake.ts'
import { activeProfile, vault } from '../main/process.ts'
import { PASSWORD, type Program, program } from '../main/program.fake.ts'
import { addReceipt, pdf } from '../main/receipts.fake.ts'

afterEach(() => setClock())

async function business(t: TestContext, keepsOriginals = true) {
  const made = await program(t, { keepsOriginals })
  await made.open()
  await made.save(records => addReceipt(records, pdf()))
  return { ...made, drive: temporaryFolder(t) }
}

async function choose({ ask, choose }: Program, drive: string) {
  choose('open', drive)
  const plan = await ask('storage-folder-choose')
  assert.ok(!plan.cancelled)
  return plan
}
const move = async (made: Program, drive: string) =>
  made.ask('storage-folder-move', { confirm: true, token: (await choose(made, drive)).token })

for (const keepsOriginals of [true, false]) {
  test(`a business with its receipts ${keepsOriginals ? 'in a store' : 'in its records'} moves to another drive and lives there`, async t => {
    const made = await business(t, keepsOriginals)
    const { state, drive, save, lock, unlock } = made
    const before = vault(state)
    const old = readFileSync(before)
    const { workspace } = await move(made, drive)
    assert.ok(vault(state).startsWith(drive) && workspace.storage.folder === dirname(vault(state)))
    assert.deepEqual([workspace.storage.automatic, workspace.storage.retainedFolders], [false, [dirname(before)]])
    assert.ok(
      candidates(vault(state)).some(path => path.includes('daily')),
      'there is a backup from the first moment',
    )
    await save(({ company }) => void (company.name = 'On the stick'))
    assert.ok(readFileSync(before).equals(old), 'the old copy stays as it was')
    await lock()
    const { data } = await unlock()
    assert.deepEqual([data.company.name, data.expenses.length], ['On the stick', 1])
    await made.ask('storage-folder-open')
    assert.deepEqual(made.host.calls.findLast(([name]) => name === 'openFolder')?.[1], dirname(vault(state)))
  })
}

test('a business that has moved is found there when the settings are lost, and never its old records', async t => {
  const made = await business(t)
  const { state, drive, save, lock } = made
  for (const name of ['Moved', 'Moved again']) {
    await move(made, drive)
    await save(({ company }) => void (company.name = name))
  }
  const place = vault(state)
  await lock()
  const damage = (name: string) => writeFileSync(join(state.folder, name), 'unreadable')
  damage('activation.json')
  assert.equal(vault((await program(t, { folder: state.folder })).state), place, 'the settings before know only the first move')
  damage('activation.json.previous')
  const again = await program(t, { folder: state.folder })
  assert.equal(vault(again.state), place)
  assert.equal((await again.unlock()).data.company.name, 'Moved again')
  await again.lock()

  // Back from a backup on this computer, it stays here.
  renameSync(dirname(place), `${dirname(place)}-away`)
  again.choose('open', candidates(place.replace(dirname(place), state.folder))[0] ?? '')
  await again.ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.equal(dirname(vault((await program(t, { folder: state.folder })).state)), state.folder)
})

test('a stick that is away is a sentence with a way on, and what is on it is not replaced', async t => {
  const made = await business(t)
  const { state, drive, ask, lock, unlock } = made
  await move(made, drive)
  const { folder = '' } = activeProfile(state).storageLocations?.[0] ?? {}
  await lock()
  renameSync(folder, `${folder}-away`)
  const boot = await ask('boot-state')
  assert.deepEqual([boot.awayFolder, boot.recoveryRequired, boot.exists], [folder, false, true])
  await assert.rejects(unlock(), /Reconnect its drive/)
  assert.ok(!existsSync(folder))
  renameSync(`${folder}-away`, folder)
  assert.equal((await ask('boot-state')).awayFolder, undefined)
  assert.equal((await unlock()).data.expenses.length, 1)
})

test('a business whose drive is lost comes back from a backup, on this computer', async t => {
  const made = await business(t)
  const { state, drive, ask, lock } = made
  const home = vault(state)
  await move(made, drive)
  await ask('local-user-save', { name: 'Anna', role: 'Admin', password: 'since the move', actorPassword: PASSWORD })
  const backup = join(temporaryFolder(t), 'backup.flvault')
  made.choose('save', backup)
  await ask('backup-save')
  await lock()
  renameSync(drive, `${drive}-lost`)
  assert.equal(await ask('storage-recover', { password: PASSWORD, confirm: true }), undefined, 'cancelled')
  assert.notEqual(vault(state), home)
  made.choose('open', backup)
  const recovered = await ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.deepEqual([recovered?.data.expenses.length, vault(state)], [1, home])
  assert.equal(recovered?.localUsers.length, 2, 'not the users of the old copy that stayed here')
  renameSync(`${drive}-lost`, drive)
})

test('where the drive is lost, the newest copy is chosen in the second place for backups, and only whoever takes an older one hears of it', async t => {
  const made = await business(t)
  const { state, host, drive, ask, save, lock } = made
  const home = vault(state)
  const second = temporaryFolder(t)
  made.choose('open', second)
  await ask('backup-location-choose')
  await move(made, drive)
  await save(({ clients }) => void clients.push(clientInput({ name: 'Since the move' })))
  await lock()
  renameSync(drive, `${drive}-lost`)
  const before = host.calls.length
  const boxes = () => host.calls.slice(before).filter(([name]) => name === 'showMessageBox').length
  const recover = async () => (await ask('storage-recover', { password: PASSWORD, confirm: true }))?.data.clients.length
  host.next('showOpenDialog', () => {
    const [, { defaultPath = '' }] = host.calls.findLast(([name]) => name === 'showOpenDialog') as [string, { defaultPath?: string }]
    return { canceled: false, filePaths: [defaultPath] }
  })
  assert.deepEqual([await recover(), boxes()], [1, 0])
  const backup = join(second, 'backup.flvault')
  made.choose('save', backup)
  await ask('backup-save')
  for (const [copy, told] of [
    [backup, 0],
    ['older', 1],
  ] as const) {
    await lock()
    writeFileSync(home, 'damaged')
    const older = candidates(home).find(copy => /before-recovery/.test(copy)) ?? assert.fail()
    made.choose('open', copy === 'older' ? older : copy)
    await recover()
    assert.equal(boxes(), told, copy)
  }
  renameSync(`${drive}-lost`, drive)
})

test('a move that fails leaves everything as it was, however often it is tried', async t => {
  const made = await business(t)
  const { state, drive, ask } = made
  const before = vault(state)
  for (let time = 0; time < 11; time++) {
    const { token, destinationFolder } = await choose(made, drive)
    mkdirSync(destinationFolder)
    await assert.rejects(ask('storage-folder-move', { confirm: true, token }), /linked, shared or existing/)
  }
  assert.deepEqual([vault(state), activeProfile(state).storageLocations], [before, undefined])
  assert.deepEqual(readdirSync(drive), [])
  await move(made, drive)
})

test('a move that fails when the settings know of it already is taken back there too', async t => {
  const made = await business(t)
  const { state, drive, save, lock } = made
  const { token } = await choose(made, drive)
  const settings = join(state.folder, 'activation.json')
  const hasMoved = () => readFileSync(settings, 'utf8').includes('storageLocationId')
  let isBroken = false
  await stepwise(
    () => (name, _, act) => {
      if (name === 'fsyncSync' && !isBroken && hasMoved()) {
        isBroken = true
        throw Object.assign(new Error('EIO: i/o error'), { code: 'EIO' })
      }
      return act()
    },
    () => made.ask('storage-folder-move', { confirm: true, token }),
  )
  assert.ok(isBroken)
  await save(({ company }) => void (company.name = 'Still here'))
  await lock()
  const { unlock } = await program(t, { folder: state.folder })
  assert.equal((await unlock()).data.company.name, 'Still here')
})

test('only what was just chosen, by the Owner, on the same records, is done', async t => {
  const made = await business(t)
  const { ask, save, drive } = made
  await assert.rejects(ask('storage-folder-choose', '/tmp'), /no caller path/)
  const late = await choose(made, drive)
  const start = now().getTime()
  setClock(() => start + 300_001)
  await assert.rejects(ask('storage-folder-move', { confirm: true, token: late.token }), /changed or expired/)
  const { token } = await choose(made, drive)
  await save(({ company }) => void (company.name = 'Changed'))
  await assert.rejects(ask('storage-folder-move', { confirm: true, token }), /changed or expired/)
  await assert.rejects(ask('storage-folder-move', { confirm: true, token: late.token, path: join(drive, 'x') }), /Review and confirm/)
})

test('a business that is away on a USB drive, or whose invoice waits for its number, stays where it is', async t => {
  const made = await business(t)
  const { token } = await choose(made, made.drive)
  await made.save(records => Object.assign(records, { travelState: { version: 1, active: { version: 1 }, history: [] } }))
  await assert.rejects(made.ask('storage-folder-choose'), /Return the active USB work/)
  await assert.rejects(made.ask('storage-folder-move', { confirm: true, token }), /Return the active USB work/)

  const other = await business(t)
  await other.save(records => Object.assign(records, { sync99: { pending: { applyOnReceipt: true } } }))
  await assert.rejects(other.ask('storage-folder-choose'), /pending invoice before changing folders/)
})
