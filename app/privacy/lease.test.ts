import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { hash } from 'node:crypto'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { acquire, PIN } from './lease.ts'

const TOLD = `{ version: 1, status: 'held', processId: process.pid, backupRoot: 'C:\\\\L\\\\ZRNPane-Installer-Backups', workspaceRoot: 'C:\\\\R\\\\fernlight-desktop' }`
const tell = (told = TOLD) => `process.stdout.write(JSON.stringify(${told}) + '\\r\\n');`
const HOLD = `process.stdin.resume().on('end', () => process.exit(0));`

/** A helper that does as told, known by its pin. */
function helper(t: TestContext, script: string) {
  const directory = temporaryFolder(t)
  const program = `MZ${' '.repeat(300)}`
  const file = join(directory, 'InstallerPrivacyLease.exe')
  writeFileSync(file, program)
  writeFileSync(join(directory, PIN), JSON.stringify({ version: 1, sha256: hash('sha256', program) }))
  const launch = () => spawn(process.execPath, ['-e', script], { stdio: 'pipe' })
  // The most that may be waited: on a busy computer a program takes its time to start and to end.
  return { file, directory, options: { platform: 'win32', directory, launch, timeoutMs: 30_000, exitTimeoutMs: 10_000 } }
}

test('Setup stays away until the lease is released', async t => {
  const { options } = helper(
    t,
    `${HOLD} process.stdout.write('{"version":1,'); setTimeout(() => process.stdout.write(JSON.stringify(${TOLD}).slice(13) + '\\n'), 50)`,
  )
  const lease = await acquire(options)
  assert.equal(lease.workspaceRoot, 'C:\\R\\fernlight-desktop')
  lease.assertHeld()
  const released = lease.release()
  assert.equal(lease.release(), released)
  assert.throws(() => lease.assertHeld(), { code: 'INSTALLER_PRIVACY_LEASE_LOST' })
  await released
  assert.equal((await lease.closed).expected, true)
})

test('a helper that does anything else is not relied on', async t => {
  const cases: [code: string, script: string, more?: object][] = [
    ['BUSY', `process.stderr.write('INSTALLER_PRIVACY_LEASE_BUSY'); process.exitCode = 10`],
    ['UNAVAILABLE', 'process.exit(11)'],
    ['PROTOCOL', HOLD + tell(TOLD.replace('process.pid', '1'))],
    ['PROTOCOL', HOLD + tell(TOLD.replace('ZRNPane-Installer-Backups', 'Windows'))],
    ['PROTOCOL', `${HOLD}process.stdout.write('{}\\nmore')`],
    ['PROTOCOL', `${HOLD}process.stdout.write('x'.repeat(9000))`],
    ['TIMEOUT', HOLD, { timeoutMs: 300 }],
  ]
  for (const [code, script, more] of cases) {
    await assert.rejects(acquire({ ...helper(t, script).options, ...more }), { code: `INSTALLER_PRIVACY_LEASE_${code}` }, script)
  }
  const { file, options } = helper(t, HOLD + tell())
  writeFileSync(file, `MZ${'-'.repeat(300)}`)
  await assert.rejects(acquire(options), { code: 'INSTALLER_PRIVACY_LEASE_UNTRUSTED' })
  await assert.rejects(acquire({ ...options, directory: temporaryFolder(t) }), { code: 'INSTALLER_PRIVACY_LEASE_UNAVAILABLE' })
})

test('a helper that ends or says more has let Setup in', async t => {
  for (const end of ['process.exit(0)', `process.stdout.write('more')`]) {
    const word = join(temporaryFolder(t), 'now')
    const script = `${HOLD}${tell()}setInterval(() => fs.existsSync(${JSON.stringify(word)}) && ${end}, 20)`
    const lease = await acquire(helper(t, script).options)
    writeFileSync(word, '')
    assert.equal((await lease.closed).expected, false)
    assert.throws(() => lease.assertHeld(), { code: 'INSTALLER_PRIVACY_LEASE_LOST' })
    await assert.rejects(lease.release(), { code: 'INSTALLER_PRIVACY_LEASE_LOST' })
  }
  const stubborn = await acquire({ ...helper(t, `${tell()}setInterval(() => {}, 1000)`).options, exitTimeoutMs: 200 })
  await assert.rejects(stubborn.release(), { code: 'INSTALLER_PRIVACY_LEASE_RELEASE_TIMEOUT' })
})

test('on Windows there is one at a time, of this user’s own folders', { skip: process.platform !== 'win32' }, async () => {
  const lease = await acquire()
  assert.ok(existsSync(join(lease.workspaceRoot, '..')))
  await assert.rejects(acquire(), { code: 'INSTALLER_PRIVACY_LEASE_BUSY' })
  lease.assertHeld()
  await lease.release()
  await (await acquire()).release()
})
