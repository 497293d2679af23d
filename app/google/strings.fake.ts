import { createCipheriv, createDecipheriv, hash, randomBytes } from 'node:crypto'
import type { ProtectedStrings } from '../host/host.ts'

/** Protected strings for tests that may look into every file for what should be unreadable. */
export function strings(user = 'ann'): ProtectedStrings {
  const key = hash('sha256', user, 'buffer')
  return {
    available: () => true,
    encrypt(text) {
      const iv = randomBytes(12)
      const cipher = createCipheriv('aes-256-gcm', key, iv)
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([iv, cipher.getAuthTag(), sealed])
    },
    decrypt(bytes) {
      const cipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12)).setAuthTag(bytes.subarray(12, 28))
      return Buffer.concat([cipher.update(bytes.subarray(28)), cipher.final()]).toString()
    },
  }
}
