import assert from 'node:assert/strict'
import { generateKeyPairSync } from 'node:crypto'
import { test } from 'node:test'
import { keyId, legacyManifestOf, manifestOf, payloadOf, releaseKey, rootKey } from './publisher.fake.ts'
import { compare, enforce, type Release, type Trust, verify, verifyManifest } from './release.ts'

const now = Date.parse('2027-01-01T00:00:00.000Z')
const read = (token: unknown, schema = 9, at = now) => verify(token, rootKey, schema, { now: at })
const release = (version: string, parts?: Parameters<typeof manifestOf>[1]) => read(manifestOf(version, parts))

test('a release is taken as its publisher signed it', () => {
  const token = manifestOf('1.0.80')
  const found = read(` ${token}`.trim())
  const { trust, ...described } = found
  assert.deepEqual(described, payloadOf('1.0.80'))
  assert.equal(trust.epoch, 1)
  assert.throws(() => Object.assign(found.authenticode, { kind: 'self-signed' }), TypeError)
  // The whole text counts as received, the order of its members doesn't.
  const turned = JSON.stringify(Object.fromEntries(Object.entries(JSON.parse(token)).toReversed()))
  assert.notEqual(read(turned).trust.manifestSHA256, trust.manifestSHA256)
  assert.equal(release('1.0.80', { payload: { url: null } }).url, null)
  assert.equal(
    release('1.0.80', { payload: { channel: 'preview', authenticode: { certificateSHA256: 'c'.repeat(64), kind: 'self-signed' } } })
      .channel,
    'preview',
  )
})

test('whatever is wrong with a release is found, and the first fault named', () => {
  const other = releaseKey()
  const short = generateKeyPairSync('rsa', { modulusLength: 1024 })
  const wrongText = Buffer.concat([Buffer.from('{"v":"'), Buffer.from([0xff]), Buffer.from('"}')])
  const days = (count: number) => new Date(Date.parse('2026-01-01T00:00:00.000Z') + count * 86_400_000).toISOString()
  const cases: [code: string, token: unknown][] = [
    ['SIZE', manifestOf('1.0.80').padEnd(65_537)],
    ['SIZE', 7],
    ['JSON', '{'],
    ['FIELDS', manifestOf('1.0.80', { manifest: { extra: 1 } })],
    ['FORMAT', manifestOf('1.0.80', { manifest: { v: 1 } })],
    ['ENCODING', manifestOf('1.0.80', { manifest: { signature: 'AAAA=' } })],
    ['ENCODING', manifestOf('1.0.80', { manifest: { signature: 'AB' } })],
    ['AUTHORITY_SIGNATURE', manifestOf('1.0.80', { authority: short.privateKey })],
    ['JSON', manifestOf('1.0.80', { policy: wrongText })],
    ['FIELDS', manifestOf('1.0.80', { policy: { more: 1 } })],
    ['POLICY', manifestOf('1.0.80', { policy: { notAfter: days(5 * 366 + 1) } })],
    ['POLICY', manifestOf('1.0.80', { policy: { notAfter: '2029-01-01' } })],
    ['POLICY', manifestOf('1.0.80', { policy: { notBefore: '2027-01-01T00:00:00.001Z' } })],
    ['POLICY', manifestOf('1.0.80', { policy: { notAfter: '2027-01-01T00:00:00.000Z' } })],
    ['VERSION', manifestOf('1.0.80', { policy: { minimumSafeVersion: '1.0.078' } })],
    ['KEY', manifestOf('1.0.80', { policy: { keys: [{ ...other.entry, id: keyId }] } })],
    ['KEY', manifestOf('1.0.80', { policy: { keys: [other.entry, other.entry] } })],
    ['FIELDS', manifestOf('1.0.80', { payload: { more: 1 } })],
    ['MANIFEST', manifestOf('1.0.80', { policy: { revoked: [keyId] } })],
    ['MANIFEST', manifestOf('1.0.80', { payload: { policyEpoch: 2 } })],
    ['MANIFEST', manifestOf('1.0.80', { payload: { maxSchema: 8 } })],
    ['MANIFEST', manifestOf('1.0.39')],
    ['VERSION', manifestOf('1.0.080')],
    ['URL', manifestOf('1.0.80', { payload: { url: 'http://updates.zrnpane.example/a.exe' } })],
    ['URL', manifestOf('1.0.80', { payload: { url: 'https://updates.zrnpane.example/a.exe#b' } })],
    ['URL', manifestOf('1.0.80', { payload: { url: 'https://me:secret@updates.zrnpane.example/a.exe' } })],
    ['CERTIFICATE', manifestOf('1.0.80', { payload: { authenticode: { certificateSHA256: 'c'.repeat(64), kind: 'self-signed' } } })],
    ['ED25519_SIGNATURE', manifestOf('1.0.80', { key: other.privateKey })],
  ]
  for (const [code, token] of cases) assert.throws(() => read(token), { code: `RELEASE_${code}` }, `${code}: ${String(token).slice(0, 80)}`)
  assert.equal(read(manifestOf('1.0.80', { policy: { notAfter: days(5 * 366) } })).version, '1.0.80')
})

test('a kept package outlives its policy and the records that it reads', () => {
  const token = manifestOf('1.0.80', { payload: { maxSchema: 8 } })
  const later = Date.parse('2035-01-01')
  assert.throws(() => read(token, 8, later), { code: 'RELEASE_POLICY' })
  assert.equal(verify(token, rootKey, 9, { now: later, isKept: true }).version, '1.0.80')
  assert.throws(() => verify(token.replace('"v":2', '"v":3'), rootKey, 9, { isKept: true }), { code: 'RELEASE_FORMAT' })
})

test('versions are compared by their numbers', () => {
  assert.deepEqual([compare('1.0.9', '1.0.10'), compare('2.0.0', '1.9.9'), compare('1.0.78', '1.0.78')], [-1, 1, 0])
  for (const wrong of ['1.0', '1.0.078', '65536.0.0', ' 1.0.0', undefined])
    assert.throws(() => compare(wrong, '1.0.0'), { code: 'RELEASE_VERSION' })
})

test('nothing that was made safe is taken back, also when going back', () => {
  const known: Trust = { ...enforce(release('1.0.60'), {}, '1.0.50'), minimumSafeVersion: '1.0.60', sequence: 60 }
  const [rollback, forward] = [{ rollback: true }, {}]
  const cases: [outcome: string | Partial<Trust>, m: Release, stored: object, running: string, options: { rollback?: boolean }][] = [
    [{ sequence: 70, minimumSafeVersion: '1.0.60' }, release('1.0.70'), known, '1.0.60', forward],
    ['RELEASE_SECURITY_ROLLBACK', release('1.0.59'), known, '1.0.50', forward],
    ['RELEASE_ROLLBACK', release('1.0.70'), known, '1.0.70', forward],
    ['RELEASE_ROLLBACK', release('1.0.70', { payload: { sequence: 59 } }), known, '1.0.60', forward],
    [{ sequence: 60, sha256: known.sha256 }, release('1.0.65', { payload: { sequence: 35 } }), known, '1.0.70', rollback],
    ['RELEASE_ROLLBACK', release('1.0.61', { payload: { sequence: 60 } }), known, '1.0.50', rollback],
    ['RELEASE_POLICY_EQUIVOCATION', release('1.0.70', { policy: { minimumSafeVersion: '1.0.41' } }), known, '1.0.60', forward],
    [{ epoch: 2 }, release('1.0.70', { policy: { epoch: 2 }, payload: { policyEpoch: 2 } }), known, '1.0.60', forward],
    ['RELEASE_SECURITY_ROLLBACK', release('1.0.70'), { ...known, epoch: 2 }, '1.0.60', rollback],
    ['RELEASE_SECURITY_ROLLBACK', release('0.99.31', { policy: { minimumSafeVersion: '0.1.0' } }), {}, '0.1.0', rollback],
    ['RELEASE_SECURITY_ROLLBACK', release('1.0.70'), [], '1.0.60', rollback],
    ['RELEASE_SECURITY_ROLLBACK', release('1.0.70'), { sequence: 0 }, '1.0.60', rollback],
  ]
  for (const [outcome, m, stored, running, options] of cases) {
    const say = `${m.version} over ${running} ${JSON.stringify(stored)}`
    if (typeof outcome === 'string') assert.throws(() => enforce(m, stored, running, options), { code: outcome }, say)
    else assert.partialDeepStrictEqual(enforce(m, stored, running, options), outcome, say)
  }
})

test('what older versions were described with can be read, never installed', () => {
  const old = (changes?: object) => verifyManifest(` ${legacyManifestOf('1.0.70', changes)}\n`, rootKey, 9)
  assert.equal(old().version, '1.0.70')
  assert.throws(() => enforce(old()), { code: 'RELEASE_ED25519_REQUIRED' })
  assert.throws(() => old({ maxSchema: 8 }), /incompatible or malformed/)
  assert.throws(() => old({ channel: 'nightly' }), /Invalid update channel/)
  assert.throws(() => verifyManifest(`${legacyManifestOf('1.0.70')}A`, rootKey, 9), /signature is invalid/)
  assert.throws(() => verifyManifest('a'.repeat(20_001), rootKey, 9), /Invalid update manifest/)
  assert.equal(verifyManifest(manifestOf('1.0.80'), rootKey, 9).v, 2)
})
