// How an original lies in a store: cut into chunks, each sealed for its own place, so that none can be moved, left out or taken from
// another store. Nothing here knows of records.

import { createHash } from 'node:crypto'
import type { DatabaseSync } from 'node:sqlite'
import { typeOf } from '../../shared/document-mime.ts'
import type { LocalObjectReference } from '../../shared/records.ts'
import { decrypt, encrypt } from '../aes.ts'
import { asBuffer } from '../durable-write.ts'
import { FORMAT, type Identity } from './database.ts'
import { fault } from './plain-path.ts'

export const CHUNK = 256 * 1024

export interface Chunk {
  offset: number
  bytes: number
  iv: Uint8Array
  tag: Uint8Array
  payload: Uint8Array
}

/** What a chunk is sealed for. */
const place = (namespace: string, { sha, bytes, mime }: LocalObjectReference, offset: number, length: number) =>
  JSON.stringify([FORMAT, namespace, sha, bytes, mime, offset, length])

export function* sealOriginal({ namespace, objectKey }: Identity, reference: LocalObjectReference, bytes: Buffer): Generator<Chunk> {
  for (let offset = 0; offset < bytes.length; offset += CHUNK) {
    const chunk = bytes.subarray(offset, offset + CHUNK)
    const { iv, tag, data } = encrypt(objectKey, chunk, place(namespace, reference, offset, chunk.length))
    yield { offset, bytes: chunk.length, iv, tag, payload: data }
  }
}

export function putChunks(db: DatabaseSync, sha: string, chunks: Iterable<Chunk>): void {
  const insert = db.prepare('INSERT INTO vault_chunks VALUES (?, ?, ?, ?, ?, ?)')
  for (const { offset, bytes, iv, tag, payload } of chunks) insert.run(sha, offset, bytes, iv, tag, payload)
}

/** Decrypts an original chunk by chunk, and throws unless all of it is as it was. */
export function readOriginal(
  db: DatabaseSync,
  { namespace, objectKey }: Identity,
  reference: LocalObjectReference,
  each: (chunk: Buffer, at: number) => void = () => {},
): void {
  const { sha, bytes, mime } = reference
  const chunks = db
    .prepare(
      `SELECT "offset", bytes, iv, tag, payload FROM vault_chunks WHERE sha = ? AND bytes BETWEEN 1 AND ${CHUNK}
       AND length(payload) = bytes AND length(iv) = 12 AND length(tag) = 16 ORDER BY "offset"`,
    )
    .iterate(sha) as unknown as Iterable<Chunk>
  const digest = createHash('sha256')
  let at = 0
  let type: string | undefined
  try {
    for (const { offset, bytes: length, iv, tag, payload } of chunks) {
      if (offset !== at || at >= bytes || length !== Math.min(CHUNK, bytes - at)) throw fault('LOCAL_OBJECT_INTEGRITY')
      const sealed = { iv: asBuffer(iv), tag: asBuffer(tag), data: asBuffer(payload) }
      const chunk = decrypt(objectKey, sealed, place(namespace, reference, offset, length))
      if (at === 0) type = typeOf(chunk.subarray(0, 32))
      digest.update(chunk)
      each(chunk, at)
      at += length
    }
  } catch (error) {
    // Whatever the cipher or the database says of it, the original isn't what it was.
    if ((error as { errcode?: number }).errcode === undefined) throw fault('LOCAL_OBJECT_INTEGRITY')
    throw error
  }
  if (at !== bytes || type !== mime || digest.digest('hex') !== sha) throw fault('LOCAL_OBJECT_INTEGRITY')
}
