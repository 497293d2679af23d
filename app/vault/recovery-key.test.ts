import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type RecoveryEnvelope, recoveryKey, recoveryToken, typedToken, unwrapRecovery, wrapRecovery } from './recovery-key.ts'

const vaultKey = Buffer.from(Array.from({ length: 32 }, (_, i) => i))
const installationId = '3d6f0a52-8a7e-4d0c-9b1f-2c5e7a9b4d10'

// Made with Python's hashlib and the AESGCM of its cryptography package.
const token = 'FLR2-030A1118-1F262D34-3B424950-575E656C-737A8188-8F969DA4-ABB2B9C0-C7CED5DC'
const stored: RecoveryEnvelope = {
  format: 'fernlight-recovery',
  version: 2,
  installationId,
  iv: 'ZGVmZ2hpamtsbW5v',
  tag: 'd8MggeuyaAeR3U6graQ2aw==',
  data: 'zh2GmWoifmLjv/iuCmOjS/T4bxr2AOGR1T4Qzexm8cE=',
}

test('a stored recovery envelope opens with its key, also typed in small letters and with blanks around it', () => {
  assert.equal(recoveryKey(token).toString('hex'), '89fa8398d135b117708e6621409a0698913345ff42bf57374173b6c8e90e5e09')
  assert.deepEqual(unwrapRecovery(stored, ` FLR2${token.slice(4).toLowerCase()}\r\n`), vaultKey)
})

test('a recovery key is read however somebody types it from paper', () => {
  const plain = token.replaceAll('-', '')
  for (const typed of [
    ` ${token.toLowerCase()}\r\n`,
    token.replaceAll('-', ' '),
    token.replaceAll('-', '\u2013'),
    plain.replace(/.{17}/g, '$&\n'),
  ])
    assert.equal(typedToken(typed), token.toUpperCase())
  for (const password of [undefined, 'FLR2 is my password', plain.slice(1), `${plain}0`]) assert.equal(typedToken(password), password)
})

test('a new recovery key opens what was wrapped under it, and nothing else does', () => {
  const fresh = recoveryToken()
  const envelope = wrapRecovery(vaultKey, fresh, installationId)
  assert.deepEqual(Object.keys(envelope), Object.keys(stored))
  assert.deepEqual(unwrapRecovery(envelope, fresh), vaultKey)
  assert.throws(() => unwrapRecovery(envelope, token))
  assert.throws(() => unwrapRecovery({ ...envelope, installationId: 'another business' }, fresh))
})

test('what is no recovery key, and a vault without one, are refused in words', () => {
  for (const typed of [undefined, 5, '', token.slice(1), token.replace('FLR2', 'flr2'), `${token}0`, token.replaceAll('-', ' ')]) {
    assert.throws(() => recoveryKey(typed), /Enter a valid FernLight recovery key/)
  }
  for (const envelope of [undefined, { ...stored, version: 1 }, { ...stored, format: 'other' }, { ...stored, tag: 'd8Mg' }]) {
    assert.throws(() => unwrapRecovery(envelope as RecoveryEnvelope, token), /has no recovery key/)
  }
})
