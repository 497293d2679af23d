import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'

export interface Sealed {
  iv: Buffer
  tag: Buffer
  data: Buffer
}

// Without the length, a tag cut to 4 bytes would pass as well.
const TAG = { authTagLength: 16 } as const

/** AES-256-GCM. `bound` is text that isn't in the result but must be the same for opening it. */
export function encrypt(key: Uint8Array, content: Uint8Array, bound = ''): Sealed {
  const iv = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', key, iv, TAG).setAAD(Buffer.from(bound))
  const data = cipher.update(content)
  cipher.final() // nothing is left over in this mode
  return { iv, tag: cipher.getAuthTag(), data }
}

/** Throws when the key is wrong or anything was changed. */
export function decrypt(key: Uint8Array, { iv, tag, data }: Sealed, bound = ''): Buffer {
  const decipher = createDecipheriv('aes-256-gcm', key, iv, TAG).setAAD(Buffer.from(bound)).setAuthTag(tag)
  const content = decipher.update(data)
  try {
    decipher.final()
  } catch (error) {
    content.fill(0)
    throw error
  }
  return content
}
