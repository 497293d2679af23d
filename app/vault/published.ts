import { hash } from 'node:crypto'
import { type BigIntStats, closeSync, fstatSync, fsyncSync, lstatSync, openSync } from 'node:fs'
import { dirname } from 'node:path'
import { now } from '../shared/business-date.ts'
import { refusal } from '../shared/refusal.ts'
import { asBuffer, flushFolder, type Validate, type Written } from './durable-write.ts'
import { readChunk } from './file-content.ts'
import { checkSize } from './limits.ts'

/**
 * Tells whether a write that failed late has reached its file after all: confirms, without writing anything, that the
 * file holds exactly this content and will last.
 */
export function verifyPublished(
  file: string,
  content: string | Uint8Array,
  { validate }: { validate?: Validate | undefined } = {},
): Written {
  const size = checkSize(content)
  const sha256 = hash('sha256', asBuffer(content))
  const isExpected = (found: BigIntStats | undefined) => found?.isFile() && found.nlink === 1n && found.size === BigInt(size)

  const named = () => lstatSync(file, { bigint: true, throwIfNoEntry: false })
  if (!isExpected(named())) throw refusal('Published storage could not be confirmed.')

  const handle = openSync(file, 'r+')
  try {
    const opened = fstatSync(handle, { bigint: true })
    const isStillNamed = () => {
      const found = named()
      return isExpected(found) && found?.dev === opened.dev && found.ino === opened.ino
    }
    if (!isExpected(opened) || !isStillNamed()) throw refusal('Published storage identity changed.')

    const check = () => {
      const bytes = Buffer.allocUnsafe(size)
      if (!readChunk(handle, bytes, 0, size)) throw refusal('Published storage read was incomplete.')
      if (!isStillNamed() || hash('sha256', bytes) !== sha256) throw refusal('Published storage verification failed.')
      validate?.(bytes)
    }
    check()
    fsyncSync(handle)
    flushFolder(dirname(file))
    check()
  } finally {
    closeSync(handle)
  }
  return { sha256, size, verifiedAt: now().toISOString() }
}
