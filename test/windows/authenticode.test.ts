import assert from 'node:assert/strict'
import { execFile } from 'node:child_process'
import { hash } from 'node:crypto'
import { copyFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { promisify } from 'node:util'
import { inspect, verifyFile } from '../../app/updates/authenticode.ts'
import type { Release } from '../../app/updates/release.ts'
import { buildHelpers, helperFile } from '../../tools/helpers.ts'
import { hasSigner, signProgram } from '../../tools/signing.ts'
import { windowsPath, wineEnvironment } from '../../tools/wine.ts'
import { testCertificate } from './certificates.ts'
import { startWindows } from './own-windows.ts'

const env = wineEnvironment()
const isReady = env && hasSigner()

test('only a whole signature by the certificate of the release lets a Setup file through', {
  skip: !isReady && 'needs wine and osslsigncode',
}, async t => {
  buildHelpers()
  const folder = mkdtempSync(join(tmpdir(), 'zrn-signed-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const [ours, other] = [testCertificate(folder, 'ours'), testCertificate(folder, 'other')]
  const lapsed = testCertificate(folder, 'lapsed', { days: -0.5 })
  const forMail = testCertificate(folder, 'mail', { signs: 'letters' })
  const { env: own } = await startWindows(t, env ?? {})

  const signed = ({ signing }: typeof ours) => {
    const file = join(folder, 'signed.exe')
    copyFileSync(helperFile('ReadHardwareUuid'), file)
    signProgram(file, signing)
    return readFileSync(file)
  }
  const verify = async (bytes: Buffer, certificateSHA256 = ours.sha256, isKept = false) => {
    const file = join(folder, 'Setup.exe')
    writeFileSync(file, bytes)
    const release = { size: bytes.length, sha256: hash('sha256', bytes), authenticode: { certificateSHA256 } } as Release
    const run = async (program: string, [path = '', ...rest]: readonly string[]) =>
      (await promisify(execFile)('wine', [program, windowsPath(path), ...rest], { env: own })).stdout
    return verifyFile(file, release, { platform: 'win32', directory: dirname(helperFile('VerifyAuthenticode')), run, isKept })
  }

  const sound = signed(ours)
  assert.equal((await verify(sound)).certificateSHA256, ours.sha256)

  // Another program, to which the signature of ours is fitted better and better.
  const changed = Buffer.from(sound)
  changed.write('Z', changed.indexOf('This program cannot be run'))
  const refitted = Buffer.from(changed)
  const [before, after] = [sound, changed].map(bytes => Buffer.from(inspect(bytes).peSHA256, 'hex')) as [Buffer, Buffer]
  after.copy(refitted, refitted.indexOf(before))
  const old = signed(lapsed)
  const cases: [what: string, bytes: Buffer, certificate?: string][] = [
    ['a byte was changed', changed],
    ['the signed content was changed with it', refitted],
    ['somebody else has signed it', signed(other)],
    ['the certificate is for e-mails', signed(forMail), forMail.sha256],
    ['the certificate has expired', old, lapsed.sha256],
  ]
  for (const [what, bytes, certificate] of cases) {
    await assert.rejects(verify(bytes, certificate), { code: 'AUTHENTICODE_CHECK_FAILED' }, what)
  }
  assert.equal((await verify(old, lapsed.sha256, true)).certificateSHA256, lapsed.sha256, 'it was in force when this was installed')
  await assert.rejects(verify(changed, ours.sha256, true), { code: 'AUTHENTICODE_CHECK_FAILED' })
})
