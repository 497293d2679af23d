// The documents of one ZIP or RAR archive, which may come from anybody. Nothing of it is ever written to the disk.
import { ARCHIVE_CODES } from '../../shared/folder-import.ts'
import { once } from 'node:events'
import type { Stats } from 'node:fs'
import { lstat, realpath } from 'node:fs/promises'
import { extname } from 'node:path'
import { Worker } from 'node:worker_threads'
import { checked } from './files.ts'
import { type ArchiveItem, archiveFailure, LARGEST_ARCHIVE, PATIENCE } from './members.ts'
import { installedArchiver, openRar } from './rar.ts'
import type { Unpacked } from './zip-thread.ts'

const SMALLEST = 8

export interface Archive {
  /** In the order of the archive. */
  items: readonly ArchiveItem[]
  /** The bytes of an item without a status. They belong to the caller, who fills them with zeros after use. */
  read(relative: string): Promise<Uint8Array>
  close(): void
}

async function openZip(file: string, signal: AbortSignal | undefined): Promise<Archive> {
  signal?.throwIfAborted()
  const stop = AbortSignal.any([AbortSignal.timeout(PATIENCE), ...(signal ? [signal] : [])])
  const options = { workerData: file, execArgv: [], resourceLimits: { maxOldGenerationSizeMb: 96 } }
  const worker = new Worker(new URL('./zip-thread.ts', import.meta.url), options)
  try {
    const ended = once(worker, 'exit', { signal: stop }).then(() => Promise.reject(archiveFailure('ARCHIVE_UNREADABLE')))
    const [answer] = (await Promise.race([once(worker, 'message', { signal: stop }), ended])) as [Unpacked]
    if ('error' in answer) throw archiveFailure(answer.error)
    const members = new Map(answer.members.flatMap(([{ relative }, bytes]) => (bytes ? [[relative, bytes]] : [])))
    return {
      items: answer.members.map(([item]) => item),
      async read(relative) {
        const bytes = members.get(relative)
        if (!bytes) throw archiveFailure('ARCHIVE_UNREADABLE')
        return bytes.slice()
      },
      close() {
        for (const bytes of members.values()) bytes.fill(0)
        members.clear()
      },
    }
  } finally {
    void worker.terminate()
  }
}

const isSame = (one: Stats, other: Stats) =>
  other.isFile() && (['dev', 'ino', 'size', 'mtimeMs', 'ctimeMs'] as const).every(fact => Math.trunc(one[fact]) === Math.trunc(other[fact]))

/** `file` is an absolute path without links. `archiver`: the program that reads RAR. */
export async function openArchive(
  file: string,
  signal?: AbortSignal,
  archiver: string | undefined = installedArchiver(),
): Promise<Archive> {
  const seen = await lstat(file)
  if (!seen.isFile() || seen.size < SMALLEST || seen.size > LARGEST_ARCHIVE || (await realpath(file)) !== file)
    throw archiveFailure('ARCHIVE_LIMIT')
  const requireSame = async () => {
    if (signal?.aborted) throw archiveFailure('ARCHIVE_UNREADABLE')
    if (!isSame(seen, await lstat(file))) throw new Error('The archive changed. Open the archive again.')
  }

  let opened: Archive | undefined
  try {
    const type = extname(file).toLowerCase()
    if (type === '.zip') opened = await openZip(file, signal)
    else if (type === '.rar') opened = await openRar(file, signal, archiver)
    else throw archiveFailure('ARCHIVE_UNREADABLE')
    await requireSame()
    if (opened.items.length === 0) throw archiveFailure('ARCHIVE_EMPTY')
  } catch (error) {
    opened?.close()
    throw archiveFailure(ARCHIVE_CODES.find(code => code === (error as Error).message) ?? 'ARCHIVE_UNREADABLE')
  }
  const { items, read, close } = opened
  return {
    items,
    async read(relative) {
      await requireSame()
      return checked(await read(relative), requireSame)
    },
    close,
  }
}
