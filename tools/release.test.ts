import assert from 'node:assert/strict'
import { cpSync, existsSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { enforce, verify } from '../app/updates/release.ts'
import { programWith } from '../app/updates/signed-program.fake.ts'
import { testCertificate } from '../test/windows/certificates.ts'
import { describe, marksOf, readRelease } from './release.ts'
import { FILES, makeKeys } from './release-keys.ts'

/** Somebody who makes releases. */
function begin(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-keys-'))
  t.after(() => rmSync(folder, { recursive: true }))
  makeKeys(folder)
  testCertificate(folder, 'certificate', { days: 400 })
  const release = () => readRelease(folder)
  const setup = join(folder, 'Setup.exe')
  writeFileSync(setup, programWith(release().signer.raw))
  return { folder, release, setup, describes: (version: string) => describe(release(), setup, version, 'New') }
}

test('programs find new versions, and take them also when their maker’s clock was wrong, or he goes on from an old backup', t => {
  const { folder, release, setup, describes } = begin(t)
  const { rootPublic } = release()
  assert.ok('publisher-update-feed.json' in marksOf(release(), '2.0.0'))
  const backup = `${folder}-backup`
  cpSync(folder, backup, { recursive: true })
  t.after(() => rmSync(backup, { recursive: true }))
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() + 365 * 86_400_000 })
  const first = enforce(verify(describes('2.0.0'), rootPublic), {}, '1.0.0')
  t.mock.timers.reset()
  const seen = enforce(verify(describes('2.0.1'), rootPublic), first, '2.0.0')
  enforce(verify(describe(readRelease(backup), setup, '2.0.2', 'New'), rootPublic), seen, '2.0.1')
})

test('with nothing but the root key left, releases go on', t => {
  const [lost, next] = [begin(t), mkdtempSync(join(tmpdir(), 'zrn-keys-'))]
  t.after(() => rmSync(next, { recursive: true }))
  const { rootPublic } = lost.release()
  const seen = enforce(verify(lost.describes('2.0.1'), rootPublic), {}, '2.0.0')
  cpSync(join(lost.folder, FILES.rootKey), join(next, FILES.rootKey))
  makeKeys(next)
  for (const name of ['certificate.pem', 'certificate.key']) cpSync(join(lost.folder, name), join(next, name))
  enforce(verify(describe(readRelease(next), lost.setup, '2.0.2', 'New'), rootPublic), seen, '2.0.1')
})

test('after a new key, programs take nothing that was signed with the old one', t => {
  const { folder, release, setup, describes } = begin(t)
  const second = describes('2.0.1')

  const [root, away] = [join(folder, FILES.rootKey), join(folder, 'on a stick')]
  renameSync(root, away)
  assert.throws(() => makeKeys(folder), /Put root-key\.pem back/)
  renameSync(away, root)
  const { rootPublic } = release()
  makeKeys(folder)
  assert.equal(release().rootPublic, rootPublic)
  const third = describes('2.0.2')

  const seen = enforce(verify(third, rootPublic), {}, '2.0.1')
  assert.throws(() => enforce(verify(second, rootPublic), seen, '2.0.0'), { code: 'RELEASE_SECURITY_ROLLBACK' })

  writeFileSync(setup, programWith('somebody else'))
  assert.throws(() => describes('2.0.3'), /not signed with certificate\.pem/)
  assert.equal(existsSync(join(folder, `${FILES.policy}.new`)), false)

  testCertificate(folder, 'certificate', { days: -0.5 })
  assert.throws(release, /certificate\.pem has expired/)
})
