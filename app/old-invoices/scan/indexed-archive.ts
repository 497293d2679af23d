// An archive whose list is remembered, so that it is only opened where one of its documents must be read.
import { codedRefusal } from '../../shared/refusal.ts'
import { type Archive, openArchive } from './archive.ts'
import { checked, pathInside, stampOf } from './files.ts'
import { type ArchiveItem, archiveFailure } from './members.ts'
import type { Member } from './rows.ts'

export interface ArchiveListings {
  get(key: string, stamp: string): readonly ArchiveItem[] | undefined
  set(key: string, stamp: string, items: readonly ArchiveItem[]): void
}

export interface IndexedArchive extends Archive {
  stamp: string | undefined
  /** Throws where the archive is no longer what it was. */
  unchanged(): Promise<void>
}

const changed = () => Object.assign(new Error('The archive changed. Open the archive again.'), { code: 'ARCHIVE_UNREADABLE' })

interface Options {
  /** What the archive is called in the remembered lists. */
  key: string
  listings: ArchiveListings
  signal: AbortSignal
}

export async function indexedArchive(file: string, { key, listings, signal }: Options): Promise<IndexedArchive> {
  const stamp = await stampOf(file)
  const unchanged = async () => {
    if (signal.aborted) throw archiveFailure('ARCHIVE_UNREADABLE')
    if (stamp && (await stampOf(file)) !== stamp) throw changed()
  }
  let opening: Promise<Archive> | undefined
  const open = () => (opening ??= openArchive(file, signal))
  const close = () => void opening?.then(archive => archive.close()).catch(() => undefined)

  let items = stamp ? listings.get(key, stamp) : undefined
  if (!items) {
    await unchanged()
    ;({ items } = await open())
    try {
      await unchanged()
      if (stamp) listings.set(key, stamp, items)
    } catch (error) {
      close()
      throw error
    }
  }
  return {
    items,
    stamp,
    unchanged,
    close,
    async read(relative) {
      await unchanged()
      return checked(await (await open()).read(relative), unchanged)
    },
  }
}

/** Keeps an archive open from one read to the next. Who made it closes what it holds in the end. */
export interface ArchiveReader {
  source?: Archive & { path: string }
}

/** A document out of an archive that lies in a scanned folder, if that archive is still the scanned one. */
export async function readArchiveMember(root: string, member: Member, signal: AbortSignal, reader?: ArchiveReader): Promise<Uint8Array> {
  const path = await pathInside(root, member.archive)
  const requireSame = async () => {
    if (member.stamp !== null && (await stampOf(path)) !== member.stamp) {
      throw codedRefusal('FOLDER_FILE_CHANGED', 'The archive changed. Check the import source again.')
    }
  }
  await requireSame()
  const held = reader ?? {}
  if (held.source && held.source.path !== path) {
    held.source.close()
    delete held.source
  }
  held.source ??= { ...(await openArchive(path, signal)), path }
  try {
    return await checked(await held.source.read(member.entry), requireSame)
  } finally {
    if (!reader) held.source.close()
  }
}
