import assert from 'node:assert/strict'
import { test } from 'node:test'
import { windowsStrings } from './protected-strings.ts'

test('what Windows protects can be read again, and altered bytes never give another text', {
  skip: process.platform !== 'win32' && 'needs Windows',
}, () => {
  const { available, encrypt, decrypt } = windowsStrings()
  assert.equal(available(), true)
  for (const text of ['', 'Żółć & Söhne £', 'a'.repeat(1024 * 1024)]) assert.equal(decrypt(encrypt(text)), text)

  const bytes = encrypt('Żółć')
  assert.equal(Buffer.from(bytes).includes('Żółć'), false)
  let refused = 0
  for (let at = 0; at < bytes.length; at++) {
    const altered = bytes.with(at, (bytes[at] ?? 0) ^ 1)
    try {
      assert.equal(decrypt(altered), 'Żółć')
    } catch (error) {
      if (error instanceof assert.AssertionError) throw error
      refused++
    }
  }
  // Some bytes only describe how the others were made.
  assert.ok(refused > bytes.length / 2)
  assert.throws(() => decrypt(new Uint8Array()))
})
