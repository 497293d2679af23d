// With the copies that Setup keeps. On Windows Setup's own name keeps it away, in the folders of whoever runs the test.

import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { Ending } from '../carrier.ts'
import { strings } from '../google/strings.fake.ts'
import { program } from '../main/program.fake.ts'
import type { Metadata } from '../shared/installation.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { metadataText, validateMeta } from '../vault/metadata-file.ts'
import { pending, prepare } from './erasure.ts'
import { ERASURE_JOURNAL, SNAPSHOTS } from './installer-snapshots.ts'
import { keepSnapshot } from './keep-snapshot.ts'
import * as leases from './lease.ts'
import type { Protection } from './snapshot-worker.ts'
import { finishDeletions } from './unfinished.ts'
import { eraseWithCopies, finishCopies } from './windows-deletion.ts'

const { encrypt, decrypt } = strings()
const protection: Protection = { protect: encrypt, unprotect: bytes => decrypt(Buffer.from(bytes)) }

const isWindows = process.platform === 'win32'

/** Two businesses, a copy of them that Setup has kept, and Setup kept away. */
async function installed(t: TestContext) {
  const localData = isWindows ? String(process.env['LOCALAPPDATA']) : temporaryFolder(t)
  const root = isWindows ? join(String(process.env['APPDATA']), 'fernlight-desktop') : join(localData, 'fernlight-desktop')
  const backupRoot = join(localData, SNAPSHOTS)
  for (const folder of [root, backupRoot]) rmSync(folder, { recursive: true, force: true })
  const { state, open, ask, unlock } = await program(t, { folder: root, keepsOriginals: false })
  await open()
  await ask('business-create', { label: 'Two Ltd', businessType: 'limited' })
  await unlock()
  const { installationId, access } = state.session!.db
  const profileId = state.meta.activeBusinessId
  const journal = prepare({ profileId, installationId, userIds: access.users.map(({ id }) => id), locations: [] })
  await ask('session-lock')
  const app = temporaryFolder(t)
  writeFileSync(join(app, 'ZRNPane.exe'), 'MZ')
  const name = keepSnapshot({ program: app, profile: root, localData }) ?? ''
  const copy = join(backupRoot, name, 'Profile/businesses', profileId)

  const calls: string[] = []
  let lose = () => {}
  const pretended = async (): Promise<leases.Lease> => {
    let isHeld = true
    const { promise, resolve } = Promise.withResolvers<Awaited<leases.Lease['closed']>>()
    lose = () => {
      isHeld = false
      resolve({ code: 1, signal: null, expected: false })
    }
    return {
      backupRoot,
      workspaceRoot: root,
      closed: promise,
      assertHeld: () => assert.ok(isHeld),
      async release() {
        calls.push('release')
      },
    }
  }
  const settings = join(root, 'activation.json')
  const ending: Ending = {
    isSame: () => true,
    async lock() {
      calls.push('lock')
    },
    changeSettings(change) {
      const next = validateMeta(readFileSync(settings)) as Metadata
      change(next)
      writeFileSync(settings, metadataText(JSON.stringify(next)))
    },
    async forget() {},
  }
  const isThere = () => [join(root, 'businesses', profileId), copy].map(folder => existsSync(join(folder, 'business.flvault')))
  assert.deepEqual(isThere(), [true, true])
  return {
    root,
    journal,
    ending,
    calls,
    isThere,
    acquire: isWindows ? leases.acquire : pretended,
    pretended,
    lose: () => lose(),
    backupRoot,
  }
}

test('a business leaves the program and Setup’s copies', async t => {
  const { root, journal, ending, isThere, acquire, backupRoot } = await installed(t)
  const torn = `${backupRoot}.new`
  mkdirSync(torn)
  const { installerSnapshots, localRecordsDeleted } = await eraseWithCopies(root, journal, ending, { protection, acquire })
  assert.deepEqual([installerSnapshots.length, localRecordsDeleted, isThere(), pending(root)], [1, true, [false, false], []])
  assert.deepEqual([readdirSync(backupRoot).length, existsSync(torn)], [1, false])
})

test('until it is decided, whatever is in doubt leaves everything as it is', async t => {
  const { root, journal, ending, calls, isThere, pretended, lose } = await installed(t)
  const refuses = async (code: string, more: Partial<Ending>, acquire = pretended, given = protection) => {
    await assert.rejects(eraseWithCopies(root, journal, { ...ending, ...more }, { protection: given, acquire }), {
      code: `INSTALLER_${code}`,
    })
    assert.deepEqual([isThere(), pending(root), calls.includes('lock')], [[true, true], [], false], code)
  }
  await refuses('ERASURE_CONTEXT_CHANGED', { isSame: () => false })
  await refuses('ERASURE_WORKSPACE_MISMATCH', {}, async () => ({ ...(await pretended()), workspaceRoot: dirname(root) }))
  const losing: Protection = { ...protection, protect: text => (lose(), encrypt(text)) }
  await refuses('PRIVACY_LEASE_LOST', {}, pretended, losing)
  assert.equal(calls.filter(call => call === 'release').length, 3)
})

test('cut off in the middle, the next start takes the business out of the copies too, and until that is done the deletion waits', async t => {
  const { root, journal, ending, isThere, pretended, lose } = await installed(t)
  const failing = { ...ending, lock: () => Promise.reject(new Error('The drive fails.')) }
  await assert.rejects(eraseWithCopies(root, journal, failing, { protection, acquire: pretended }), { code: 'PRIVACY_DELETE_FAILED' })
  rmSync(join(root, ERASURE_JOURNAL), { recursive: true })
  const lock = async () => lose()
  await assert.rejects(eraseWithCopies(root, journal, { ...ending, lock }, { protection, acquire: pretended }), {
    code: 'INSTALLER_PRIVACY_LEASE_LOST',
  })
  const [left] = pending(root)
  assert.ok(left)
  mkdirSync(join(root, 'updates'), { recursive: true })
  const start = (acquire: () => Promise<leases.Lease>) =>
    finishDeletions(root, { ...ending, leaveCopies: journal => finishCopies(root, journal, { protection, acquire }) })
  const [waits, ...others] = await start(() => Promise.reject(new Error('Setup is at work.')))
  assert.match(String(waits?.error), /Setup is at work/)
  assert.deepEqual([others, isThere(), pending(root)], [[], [false, true], [left]])
  assert.deepEqual(await start(pretended), [])
  assert.deepEqual([isThere(), pending(root), (await program(t, { folder: root })).state.meta.profiles.length], [[false, false], [], 1])
})
