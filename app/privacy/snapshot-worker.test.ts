import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { strings } from '../google/strings.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { metadataText } from '../vault/metadata-file.ts'
import { SNAPSHOTS } from './installer-snapshots.ts'
import { keepSnapshot } from './keep-snapshot.ts'
import { create, type Protection } from './snapshot-worker.ts'

const { encrypt, decrypt } = strings()
const protection: Protection = {
  available: () => true,
  protect: async text => encrypt(text),
  unprotect: bytes => decrypt(Buffer.from(bytes)),
}

/** A copy that holds what is left of a business, and settings that only this user can read. */
function copy(t: TestContext) {
  const localData = temporaryFolder(t)
  const [program, profile] = ['program', 'profile'].map(name => join(localData, name)) as [string, string]
  const [profileId, installationId] = [randomUUID(), randomUUID()]
  const business = join(profile, 'businesses', profileId)
  mkdirSync(program)
  mkdirSync(business, { recursive: true })
  writeFileSync(join(business, 'business.flvault.identity.json'), JSON.stringify({ installationId, schema: 1 }))
  const settings = { profiles: [{ id: profileId, label: 'Two Ltd' }], activeBusinessId: profileId }
  writeFileSync(join(profile, 'activation.json'), metadataText(JSON.stringify(settings), encrypt))
  const name = keepSnapshot({ program, profile, localData }) ?? ''
  const backupRoot = join(localData, SNAPSHOTS)
  const left = join(backupRoot, name, 'Profile', 'businesses', profileId)
  return { left, spec: { backupRoot, profileId, installationId, userIds: [], isDecided: false } }
}

test('a thread plans and does it, with strings that only the main side can protect', async t => {
  const { left, spec } = copy(t)
  const told: string[] = []
  const worker = create({ protection, onProgress: ({ phase }) => told.push(phase) })
  const planned = worker.plan(spec)
  await assert.rejects(worker.plan(spec), { code: 'INSTALLER_ERASURE_WORKER_BUSY' })
  assert.deepEqual(
    (await planned).snapshots.map(({ removedFiles, metadataCopies }) => [removedFiles, metadataCopies]),
    [[1, 1]],
  )
  assert.ok(existsSync(left))
  told.length = 0
  assert.equal((await worker.execute(spec)).snapshots.length, 1)
  assert.deepEqual(told, ['planning', 'preparing', 'erasing', 'verifying', 'complete'])
  assert.ok(!existsSync(left))
})

test('whatever goes wrong has a code, and the thread has ended by then', async t => {
  const { left, spec } = copy(t)
  const refuses = async (code: string, options: Partial<Parameters<typeof create>[0]>, signal?: AbortSignal) => {
    const run = create({ protection, ...options }).execute(spec, signal && { signal })
    await assert.rejects(run, { code: `INSTALLER_ERASURE_WORKER_${code}` })
    assert.ok(existsSync(left), code)
  }
  await refuses('PROTECTION', { protection: { ...protection, available: () => false } })
  await refuses('PROTECTION', { protection: { ...protection, protect: () => new Uint8Array() } })
  await refuses('RPC_TIMEOUT', { protection: { ...protection, protect: () => new Promise(() => {}) }, rpcTimeoutMs: 50 })
  await refuses('TIMEOUT', { protection: { ...protection, protect: () => new Promise(() => {}) }, timeoutMs: 1000 })
  await refuses('PROGRESS_FAILED', {
    onProgress() {
      throw new Error('no')
    },
  })
  await refuses('ABORTED', {}, AbortSignal.abort())
  const stop = new AbortController()
  const stopping = { ...protection, protect: () => (stop.abort(), new Promise<never>(() => {})) }
  await refuses('ABORTED', { protection: stopping }, stop.signal)
  const thread = (code: string) => new URL(`data:text/javascript,import { parentPort } from 'node:worker_threads'; ${code}`)
  await refuses('PROTOCOL', { module: thread(`parentPort.postMessage({ type: 'result', result: {} })`) })
  await refuses('PROTOCOL', { module: thread(`parentPort.postMessage({ type: 'crypto', id: 1, op: 'protect', length: 5 })`) })
  await refuses('FAILED', { module: thread('') })
  assert.throws(() => create({ protection, timeoutMs: 0 }), { code: 'INSTALLER_ERASURE_WORKER_CONFIGURATION' })
  await assert.rejects(create({ protection }).plan({ ...spec, backupRoot: left }), { code: 'INSTALLER_ERASURE_WORKER_CONFIGURATION' })
})
