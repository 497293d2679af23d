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

/** Whole groups of Base64, and little enough to stay in the processor's cache. */
const STEP = 3 * 2 ** 18

export const base64Length = (bytes: number) => Math.ceil(bytes / 3) * 4

/**
 * Encrypts content that comes in parts into a place of `target`, as Base64. On the way it is decrypted again and compared:
 * a vault that doesn't open must never take the place of a good one.
 */
export function encryptInto(target: Buffer, at: number, key: Uint8Array, content: Iterable<Buffer>): Omit<Sealed, 'data'> {
  const iv = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', key, iv, TAG)
  const decipher = createDecipheriv('aes-256-gcm', key, iv, TAG)
  for (const step of steps(content)) {
    const length = target.write(cipher.update(step).toString('base64'), at, 'latin1')
    const written = Buffer.from(target.toString('latin1', at, at + length), 'base64')
    if (!decipher.update(written).equals(step)) throw new Error('Encrypted data does not decrypt.')
    at += length
  }
  cipher.final()
  const tag = cipher.getAuthTag()
  decipher.setAuthTag(tag).final()
  return { iv, tag }
}

/** Cuts content into equal steps; each is gone when the next one comes. */
function* steps(content: Iterable<Buffer>): Generator<Buffer> {
  const step = Buffer.allocUnsafe(STEP)
  let filled = 0
  for (const part of content) {
    for (let from = 0; from < part.length; ) {
      const copied = part.copy(step, filled, from)
      filled += copied
      from += copied
      if (filled < STEP) continue
      yield step
      filled = 0
    }
  }
  if (filled) yield step.subarray(0, filled)
  step.fill(0)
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
