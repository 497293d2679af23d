import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { linkSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { inspect, PIN, verifyFile } from './authenticode.ts'
import type { Release } from './release.ts'
import { ENTRY, HEAD, OPTIONAL, programWith, SECTIONS, TABLE } from './signed-program.fake.ts'

const CERTIFICATE = 'c'.repeat(64)
const program = () => programWith('signed by us')
const changed = (change: (bytes: Buffer) => unknown) => {
  const bytes = program()
  change(bytes)
  return bytes
}

test('the digest covers every byte but the signature and what changes with it', () => {
  const { peSHA256, fileSHA256, cms } = inspect(program())
  assert.equal(cms.toString(), 'signed by us')
  assert.equal(fileSHA256, hash('sha256', program()))
  const uncovered = [OPTIONAL + 64, OPTIONAL + 67, TABLE + 8]
  for (const place of uncovered) assert.equal(inspect(changed(bytes => (bytes[place] = 7))).peSHA256, peSHA256, `${place}`)
  for (const place of [2, OPTIONAL + 59, OPTIONAL + 68, ENTRY - 1, ENTRY + 8, 511, 512, 1024, TABLE - 1])
    assert.notEqual(inspect(changed(bytes => (bytes[place] = 7))).peSHA256, peSHA256, `${place}`)
})

test('a file in which anything could hide from its signature is refused', () => {
  const cases: [what: string, bytes: Buffer][] = [
    ['something behind the signature', Buffer.concat([program(), Buffer.alloc(8)])],
    ['something in the room after it', changed(bytes => (bytes[TABLE + 21] = 1))],
    ['a second signature', changed(bytes => bytes.writeUInt32LE(16, TABLE))],
    ['another kind of signature', changed(bytes => bytes.writeUInt16LE(1, TABLE + 6))],
    ['a gap between two sections', changed(bytes => bytes.writeUInt32LE(504, SECTIONS + 40 + 16))],
    ['sections over one another', changed(bytes => bytes.writeUInt32LE(520, SECTIONS + 40 + 16))],
    ['a section in the signature', changed(bytes => bytes.writeUInt32LE(513, SECTIONS + 16))],
    ['no signature', changed(bytes => bytes.writeUInt32LE(0, ENTRY))],
    ['a signature that reaches beyond the end', changed(bytes => bytes.writeUInt32LE(32, ENTRY + 4))],
    ['heads of no length', changed(bytes => bytes.writeUInt16LE(0, HEAD + 20))],
    ['a start beyond the end', changed(bytes => bytes.writeUInt32LE(0xfffffff0, 60))],
    ['too short', program().subarray(0, 255)],
  ]
  for (const [what, bytes] of cases) assert.throws(() => inspect(bytes), { code: 'AUTHENTICODE_INVALID' }, what)
})

test('a Setup file counts only when the right helper has said so of the same file', async t => {
  const directory = temporaryFolder(t)
  const [file, helper] = [join(directory, 'Setup.exe'), join(directory, 'VerifyAuthenticode.exe')]
  const bytes = program()
  const release = { size: bytes.length, sha256: hash('sha256', bytes), authenticode: { certificateSHA256: CERTIFICATE } } as Release
  const sound = JSON.stringify({ cryptographicSignatureValid: true, certificateSHA256: CERTIFICATE, windowsPublisherTrust: 'NOT_ASSERTED' })
  const begin = () => {
    rmSync(helper, { force: true })
    writeFileSync(file, bytes)
    writeFileSync(helper, `MZ${'!'.repeat(200)}`)
    writeFileSync(join(directory, PIN), JSON.stringify({ version: 1, sha256: hash('sha256', `MZ${'!'.repeat(200)}`) }))
  }
  let asked: unknown[] = []
  const verify = (answer: () => string, platform = 'win32') =>
    verifyFile(file, release, {
      platform,
      directory,
      run: async (...given) => {
        asked = given
        return answer()
      },
    })

  begin()
  assert.equal((await verify(() => sound)).certificateSHA256, CERTIFICATE)
  const limits = { timeout: 31_000, maxBuffer: 4096 }
  assert.deepEqual(asked, [helper, [file, CERTIFICATE, release.sha256, inspect(bytes).peSHA256], limits])
  await assert.rejects(
    verify(() => sound, 'linux'),
    { message: 'AUTHENTICODE_WINDOWS_VERIFICATION_REQUIRED' },
  )

  const ends = (how: object) => () => {
    throw Object.assign(new Error('It has ended.'), how)
  }
  const cases: [code: string, answer: () => string][] = [
    ['UPDATE_SIGNATURE_TIMEOUT', ends({ killed: true, signal: 'SIGTERM', code: null })],
    ['AUTHENTICODE_CHECK_FAILED', ends({ killed: true, signal: 'SIGTERM', code: 'ERR_CHILD_PROCESS_STDIO_MAXBUFFER' })],
    ['AUTHENTICODE_CHECK_FAILED', ends({ killed: false, signal: null, code: 1 })],
    ['AUTHENTICODE_CHECK_FAILED', ends({ killed: false, signal: null, code: 2 })],
    ['AUTHENTICODE_CHECK_FAILED', () => 'It looks good.'],
    ['AUTHENTICODE_CHECK_FAILED', () => sound.replaceAll('c', 'd')],
    ['AUTHENTICODE_CHECK_FAILED', () => sound.replace('true', '"true"')],
    [
      'AUTHENTICODE_INVALID',
      () => {
        writeFileSync(
          file,
          changed(bytes => bytes.write('other', 600)),
        )
        return sound
      },
    ],
  ]
  for (const [code, answer] of cases) {
    begin()
    await assert.rejects(verify(answer), { code })
  }

  const wrong: (() => void)[] = [
    () => writeFileSync(helper, `MZ${'?'.repeat(200)}`),
    () => linkSync(helper, join(directory, 'second name')),
    () => writeFileSync(join(directory, PIN), '{}'),
    () => writeFileSync(file, program().subarray(1)),
    () => {
      writeFileSync(join(directory, 'elsewhere'), bytes)
      rmSync(file)
      symlinkSync(join(directory, 'elsewhere'), file)
    },
  ]
  for (const go of wrong) {
    begin()
    go()
    await assert.rejects(
      verify(() => assert.fail('The helper was started.')),
      { code: 'AUTHENTICODE_INVALID' },
    )
  }
})
