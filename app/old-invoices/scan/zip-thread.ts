// Unpacks the documents of one ZIP archive in a thread of its own, and ends.
import type { ArchiveCode } from '../../shared/folder-import.ts'
import { parentPort, workerData } from 'node:worker_threads'
import { unpack, type ZipEntry, zipEntries } from '../../tables/zip.ts'
import { readWhole } from '../file.ts'
import { type ArchiveItem, LARGEST_ARCHIVE, limiter } from './members.ts'

export type Unpacked = { members: [item: ArchiveItem, bytes: Uint8Array<ArrayBuffer> | null][] } | { error: ArchiveCode }

/** In memory of its own, so that it can move to another thread. */
function contentOf(archive: Uint8Array, entry: ZipEntry): Uint8Array<ArrayBuffer> {
  if (entry.method === 0 && entry.packed !== entry.size) throw new Error('Damaged archive.')
  const data = unpack(archive, entry, entry.size)
  if (data.length !== entry.size) throw new Error('Damaged archive.')
  const own = new Uint8Array(data)
  if (entry.method !== 0) data.fill(0)
  return own
}

async function unpacked(): Promise<Unpacked> {
  let archive: Uint8Array | undefined
  try {
    archive = await readWhole(workerData as string, LARGEST_ARCHIVE)
    if (archive[0] !== 0x50 || archive[1] !== 0x4b) return { error: 'ARCHIVE_UNREADABLE' }
    const take = limiter()
    // The whole list first: what is refused for its size or names is never unpacked.
    const listed: [ArchiveItem, ZipEntry][] = []
    for (const entry of zipEntries(archive)) {
      const item = take(entry.name, entry.size)
      if (item) listed.push([item, entry])
    }
    const bytes = archive
    return { members: listed.map(([item, entry]) => [item, item.status ? null : contentOf(bytes, entry)]) }
  } catch (error) {
    return { error: (error as Error).message === 'ARCHIVE_LIMIT' ? 'ARCHIVE_LIMIT' : 'ARCHIVE_UNREADABLE' }
  } finally {
    archive?.fill(0)
  }
}

const answer = await unpacked()
parentPort?.postMessage(answer, 'members' in answer ? answer.members.flatMap(([, bytes]) => (bytes ? [bytes.buffer] : [])) : [])
