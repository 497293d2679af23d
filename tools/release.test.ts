import assert from 'node:assert/strict'
import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { enforce, verify } from '../app/updates/release.ts'
import { programWith } from '../app/updates/signed-program.fake.ts'
import { testCertificate } from '../test/windows/certificates.ts'
import { describe, readRelease } from './release.ts'
import { FILES, makeKeys } from './release-keys.ts'

test('after a new key, programs take nothing that was signed with the old one', t => {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-keys-'))
  t.after(() => rmSync(folder, { recursive: true }))
  makeKeys(folder)
  testCertificate(folder, 'certificate')
  const release = () => readRelease(folder)
  const setup = join(folder, 'Setup.exe')
  writeFileSync(setup, programWith(release().signer.raw))
  const describes = (version: string) => describe(release(), setup, version, 'New')
  const [first, second] = [describes('2.0.0'), describes('2.0.1')]

  const [root, away] = [join(folder, FILES.rootKey), join(folder, 'on a stick')]
  renameSync(root, away)
  assert.throws(() => makeKeys(folder), /Put root-key\.pem back/)
  renameSync(away, root)
  const { rootPublic } = release()
  makeKeys(folder)
  assert.equal(release().rootPublic, rootPublic)
  const third = describes('2.0.2')

  const [one, two, three] = [verify(first, rootPublic), verify(second, rootPublic), verify(third, rootPublic)]
  assert.deepEqual(
    [one, two, three].map(({ sequence }) => sequence),
    [1, 2, 3],
  )
  const seen = enforce(three, {}, '2.0.1')
  assert.throws(() => enforce(two, seen, '2.0.0'), { code: 'RELEASE_SECURITY_ROLLBACK' })

  writeFileSync(setup, programWith('somebody else'))
  assert.throws(() => describes('2.0.3'), /not signed with certificate\.pem/)
  assert.equal(existsSync(join(folder, `${FILES.policy}.new`)), false)
  assert.match(readFileSync(join(folder, FILES.count), 'utf8'), /3/)
})
