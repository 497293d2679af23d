import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { FORMAT, open } from './drive.ts'
import { workspaceCode } from './workspace-code.ts'

function begin(t: TestContext, config: object = {}) {
  const root = temporaryFolder(t)
  const data = join(root, 'Workspace')
  writeFileSync(join(root, 'ZRN-Portable.json'), JSON.stringify({ format: FORMAT, version: 1, ...config }))
  return { root, data, lock: join(data, 'workspace.lock'), marker: join(data, 'workspace-id.json') }
}

test('a folder is a package only with its configuration, and gets one identity at its first start', t => {
  assert.equal(open(temporaryFolder(t)), undefined)
  const { root, marker } = begin(t)
  const { code, travel, folder } = open(root)!
  assert.deepEqual([open(root)?.code, travel, folder], [code, false, join(root, 'Workspace')])
  assert.equal(code, workspaceCode(JSON.parse(readFileSync(marker, 'utf8')).id))

  const cases: [reason: RegExp, config: object, prepare?: (place: ReturnType<typeof begin>) => void][] = [
    [/Invalid USB package configuration/, { version: 2 }],
    [/Invalid USB package configuration/, { more: 'x'.repeat(2048) }],
    [/travel workspace identity is missing/, { travel: true }],
    [/Existing records were not reset/, {}, ({ data }) => (mkdirSync(data), writeFileSync(join(data, 'business.flvault'), ''))],
    [/Invalid USB workspace identity/, {}, ({ data, marker }) => (mkdirSync(data), writeFileSync(marker, '{}'))],
  ]
  for (const [reason, config, prepare] of cases) {
    const place = begin(t, config)
    prepare?.(place)
    assert.throws(() => open(place.root), reason)
  }
})

test('one session at a time has the drive; who was silent for two minutes has it no longer', t => {
  const { root, lock } = begin(t)
  const [first, second] = [open(root)!, open(root)!]
  first.acquire(1_000_000)
  for (const now of [1_000_000, 1_119_999, 900_000]) assert.throws(() => second.acquire(now), /already open/)
  assert.throws(() => second.acquire(880_000), /needs recovery/, 'a wrong clock has written it, and nobody could wait that long')
  first.heartbeat(1_100_000)
  assert.throws(() => second.acquire(1_219_999), /already open/)
  second.acquire(1_220_000)
  assert.throws(() => first.requirePresent(), /Another session owns/)
  assert.throws(() => first.heartbeat(), /Another session owns/)
  first.release()
  assert.ok(existsSync(lock), 'that lock is the other one’s')
  second.requirePresent()
  second.release()
  assert.equal(existsSync(lock), false)
  first.acquire()
  writeFileSync(lock, 'torn')
  first.release()
  assert.throws(() => first.acquire(), /needs recovery/)
  assert.ok(existsSync(lock))
})

test('a drive that is pulled out or replaced is noticed before anything is written', t => {
  const { root, marker } = begin(t)
  const drive = open(root)!
  drive.acquire()
  renameSync(root, `${root}-gone`)
  assert.throws(() => drive.requirePresent(), /Reconnect the same drive/)
  renameSync(`${root}-gone`, root)
  drive.requirePresent()
  writeFileSync(marker, JSON.stringify({ format: FORMAT, version: 1, id: randomUUID() }))
  assert.throws(() => drive.requirePresent(), /Reconnect the same drive/)
})
