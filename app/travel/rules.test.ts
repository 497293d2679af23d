import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeMain } from '../main/fake.ts'
import { program } from '../main/program.fake.ts'
import { business } from '../main/sample.fake.ts'
import { refusal } from '../shared/refusal.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import type { Drive } from './drive.ts'

const AWAY = /^Error: This business is on USB/
const FINISHED = /^Error: This USB trip is finished/

for (const [what, travel, refused] of [
  ['a business that is away', { travelState: { version: 1, active: { version: 1 }, history: [] } }, AWAY],
  ['a USB copy that has come home', { travelContext: { version: 1, status: 'returned' } }, FINISHED],
] as const) {
  test(`${what} can be read, exported and locked; only its trip changes it`, async () => {
    const main = fakeMain({ records: { ...business(), ...(travel as object) } })
    const save = (change: (copy: ReturnType<typeof main.copy>) => void, origin?: object) =>
      main.transaction(() => {
        const copy = main.copy()
        change(copy)
        return main.commit(copy, origin)
      })
    await assert.rejects(
      save(({ company }) => void (company.name = 'Renamed')),
      refused,
    )
    await assert.rejects(
      save(copy => {
        delete copy.travelState
        delete copy.travelContext
      }),
      refused,
    )
    await main.transaction(() => main.auditTransfer('Exported clients.csv', {}))
    await save(({ preferences }) => void (preferences.offline = !preferences.offline))
    await save(({ company }) => void (company.name = 'Home again'), { trip: true })
    assert.equal(main.records.company.name, 'Home again')
  })
}

test('nothing is written elsewhere once the USB drive has gone, and its loss ends the program', async t => {
  const told: string[] = []
  let isThere = true
  let lose = () => {}
  const drive: Drive = {
    folder: temporaryFolder(t),
    code: 'A',
    travel: false,
    take(lost) {
      told.push('taken')
      lose = lost
    },
    requirePresent() {
      if (!isThere) throw refusal('USB workspace is unavailable or changed. Reconnect the same drive; no records were saved elsewhere.')
    },
    release: () => void told.push('free'),
  }
  const { state, host, open, ask, save } = await program(t, { folder: drive.folder, drive })
  const { workspace } = await open()
  assert.deepEqual([workspace.mode, workspace.travel, workspace.code], ['usb', false, 'A'])
  isThere = false
  const GONE = /^Error: USB workspace is unavailable/
  await assert.rejects(ask('record-change', 'company', { name: 'Hill' }), GONE)
  await assert.rejects(
    save(({ company }) => void (company.name = 'Hill')),
    GONE,
  )
  assert.equal(state.session?.db.company.name, '')
  lose()
  assert.deepEqual([state.session, host.ended, told], [undefined, true, ['taken', 'free']])
})
