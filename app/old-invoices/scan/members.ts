// What may be taken out of an archive that somebody else has made.
import type { ArchiveCode } from '../../shared/folder-import.ts'

/** The largest document, in bytes. */
export const MOST_BYTES = 20_000_000
/** The largest archive, in bytes. */
export const LARGEST_ARCHIVE = 128_000_000
const MOST_TOGETHER = 256_000_000
const MOST_ENTRIES = 5_000

/** So many milliseconds an archive may take to open. */
export const PATIENCE = 25_000

/** Its message is the code. */
export const archiveFailure = (code: ArchiveCode) => Object.assign(new Error(code), { code })

export interface ArchiveItem {
  /** The way to it inside the archive, with `/`. */
  relative: string
  /** Why it can't be read. */
  status?: 'CONVERT_HEIC' | 'FILE_SIZE' | 'ARCHIVE_NAME'
}

const isPhoto = (name: string) => /\.hei[cf]$/i.test(name)
const isDocument = (name: string) => /\.(?:pdf|png|jpe?g|webp|tiff?|hei[cf])$/i.test(name)
const isDocumentSize = (size: number) => size > 0 && size <= MOST_BYTES

function itemOf(relative: string, size: number): ArchiveItem {
  if (isPhoto(relative)) return { relative, status: 'CONVERT_HEIC' }
  return isDocumentSize(size) ? { relative } : { relative, status: 'FILE_SIZE' }
}

/** The way to a document; nothing where a name leads out of the archive, or is no document's. */
function pathOf(name: string): string | undefined {
  const path = name.replaceAll('\\', '/')
  const isInside = name.length <= 500 && path.split('/').every(part => part !== '' && part !== '.' && part !== '..')
  return isInside && isDocument(path) ? path : undefined
}

/** Whether a name could mean something else to a program that is given it. */
const isAmbiguous = (name: string) => /^[-@]|[<>:"|?*[\]\p{Cc}\p{Cf}]/u.test(name)

/** Is told every entry of one archive, and answers the items to take. Throws where the archive is more than anybody's invoices. */
export function limiter(): (name: string, size: number) => ArchiveItem | undefined {
  const taken = new Set<string>()
  let entries = 0
  let together = 0
  return (name, size) => {
    if (++entries > MOST_ENTRIES) throw archiveFailure('ARCHIVE_LIMIT')
    const relative = pathOf(name)
    if (relative === undefined) return undefined
    if (isAmbiguous(name)) return { relative, status: 'ARCHIVE_NAME' }
    const key = relative.toLowerCase()
    if (taken.has(key) || !Number.isSafeInteger(size) || size < 0) throw archiveFailure('ARCHIVE_UNREADABLE')
    taken.add(key)
    const item = itemOf(relative, size)
    if (!item.status) together += size
    if (together > MOST_TOGETHER) throw archiveFailure('ARCHIVE_LIMIT')
    return item
  }
}
