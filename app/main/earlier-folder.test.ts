import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { takeOver } from './earlier-folder.ts'

test('records in the folder’s earlier name are found again, whatever keeps the folder from moving', async t => {
  for (const { there, works } of [
    { there: [], works: 'new' },
    { there: ['new'], works: 'new' },
    { there: ['new', 'new/logs'], works: 'old' },
  ]) {
    const appData = temporaryFolder(t)
    for (const folder of ['old', ...there]) mkdirSync(join(appData, folder))
    writeFileSync(join(appData, 'old', 'business.flvault'), 'records')
    const { folders, singleInstance } = fakeHost()
    Object.assign(folders, { appData, userData: join(appData, 'new') })
    assert.equal(await takeOver({ folders, singleInstance }, 'old'), true)
    assert.equal(folders.userData, join(appData, works))
    assert.deepEqual(readdirSync(folders.userData), ['business.flvault'])
  }
})

test('a folder that is in use stays, and so does the one with the earlier name', async t => {
  const appData = temporaryFolder(t)
  for (const folder of ['old', 'new']) mkdirSync(join(appData, folder))
  writeFileSync(join(appData, 'new', 'activation.json'), '{}')
  const { folders, singleInstance } = fakeHost()
  Object.assign(folders, { appData, userData: join(appData, 'new') })
  await takeOver({ folders, singleInstance }, 'old')
  assert.equal(folders.userData, join(appData, 'new'))
  assert.ok(existsSync(join(appData, 'old')))

  rmSync(folders.userData, { recursive: true })
  assert.equal(await takeOver({ folders, singleInstance: async () => false }, 'old'), false)
  assert.deepEqual(readdirSync(appData), ['old'])
})
