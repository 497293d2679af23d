// The documents of a folder, and of the archives in it, one after another.
import { ARCHIVE_CODES, type FolderStatus } from '../../shared/folder-import.ts'
import type { Dirent } from 'node:fs'
import { opendir, realpath, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { isArchive, isInvoiceSource, pathInside, readInside, stampOf } from './files.ts'
import { type ArchiveListings, type IndexedArchive, indexedArchive } from './indexed-archive.ts'
import type { Member } from './rows.ts'

/** Something that becomes a row. What has a status already isn't read. */
export type Item = { relative: string; member?: Member } & (
  | { status: FolderStatus }
  | { status?: never; stamp: () => Promise<string | undefined>; read: () => Promise<Uint8Array> }
)

export interface WalkOptions {
  /** Throws to stop. */
  check: () => void
  listings: ArchiveListings
  signal: AbortSignal
  /** A file or an archive of the folder is done. */
  onSource: () => void
}

interface Source {
  relative: string
  status?: 'UNREADABLE'
}

/** Files and archives, those of a subfolder before the next entry. Links are never followed: they would lead out of the folder. */
export async function* sources(root: string, check: () => void, folder = ''): AsyncGenerator<Source> {
  for await (const entry of await opendir(join(root, folder))) {
    check()
    const relative = join(folder, entry.name)
    if (entry.isDirectory()) {
      try {
        const path = join(root, relative)
        if ((await realpath(path)) !== path) throw new Error('A link.')
        yield* sources(root, check, relative)
      } catch {
        check()
        yield { relative, status: 'UNREADABLE' }
      }
    } else if (isInvoiceSource(entry.name) || isArchive(entry.name)) {
      yield entry.isFile() ? { relative } : { relative, status: 'UNREADABLE' }
    } else if (await leadsToFolder(root, relative, entry)) yield { relative, status: 'UNREADABLE' }
  }
}

/** A linked folder isn't read. Its owner should know that. */
const leadsToFolder = async (root: string, relative: string, entry: Dirent) =>
  entry.isSymbolicLink() && (await stat(join(root, relative)).catch(() => undefined))?.isDirectory()

export async function* folderItems(root: string, options: WalkOptions): AsyncGenerator<Item> {
  for await (const { relative, status } of sources(root, options.check)) {
    if (status) yield { relative, status }
    else if (isArchive(relative)) yield* membersOf(root, relative, options)
    else yield { relative, stamp: () => stampOf(join(root, relative)), read: () => readInside(root, relative) }
    options.onSource()
  }
}

async function* membersOf(root: string, archive: string, { check, listings, signal }: WalkOptions): AsyncGenerator<Item> {
  let opened: IndexedArchive | undefined
  try {
    opened = await indexedArchive(await pathInside(root, archive), { key: archive, listings, signal })
    const { stamp = null } = opened
    for (const item of archiveItems(opened)) {
      check()
      yield { ...item, relative: join(archive, item.relative), member: { archive, entry: item.relative, stamp } }
    }
    await opened.unchanged()
  } catch (error) {
    check()
    const { code } = error as { code?: unknown }
    yield { relative: archive, status: ARCHIVE_CODES.find(known => known === code) ?? 'ARCHIVE_UNREADABLE' }
  } finally {
    opened?.close()
  }
}

/** The invoices of an archive, by their way in it. */
export function* archiveItems({ items, unchanged, stamp, read }: IndexedArchive): Generator<Item> {
  for (const { relative, status } of items) {
    if (!isInvoiceSource(relative)) continue
    if (status) yield { relative, status: status === 'ARCHIVE_NAME' ? status : 'FILE_SIZE' }
    else yield { relative, stamp: () => unchanged().then(() => stamp), read: () => read(relative) }
  }
}
