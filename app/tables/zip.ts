import { crc32, inflateRawSync } from 'node:zlib'

// Archives come from elsewhere. Whoever made one also wrote the sizes in it, so nothing here trusts them: unpacking stops at a limit.

const END = 0x06054b50
const ENTRY = 0x02014b50
const FILE = 0x04034b50

export interface ZipEntry {
  name: string
  encrypted: boolean
  /** 0 is stored, 8 deflated. */
  method: number
  crc: number
  packed: number
  size: number
  start: number
}

const asBuffer = (bytes: Uint8Array) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)

/** The entries of an archive, as its directory lists them. Throws where it is none, or damaged. */
export function* zipEntries(bytes: Uint8Array): Generator<ZipEntry> {
  const view = asBuffer(bytes)
  let end = view.length - 22
  while (end >= Math.max(0, view.length - 22 - 0xffff) && view.readUInt32LE(end) !== END) end--
  if (end < 0 || view.readUInt32LE(end) !== END) throw new Error('No archive.')
  const count = view.readUInt16LE(end + 10)
  let at = view.readUInt32LE(end + 16)
  for (let i = 0; i < count; i++) {
    if (view.readUInt32LE(at) !== ENTRY) throw new Error('Damaged archive.')
    const flags = view.readUInt16LE(at + 8)
    const nameLength = view.readUInt16LE(at + 28)
    yield {
      name: nameOf(view.subarray(at + 46, at + 46 + nameLength)),
      encrypted: (flags & 1) === 1,
      method: view.readUInt16LE(at + 10),
      crc: view.readUInt32LE(at + 16),
      packed: view.readUInt32LE(at + 20),
      size: view.readUInt32LE(at + 24),
      start: view.readUInt32LE(at + 42),
    }
    at += 46 + nameLength + view.readUInt16LE(at + 30) + view.readUInt16LE(at + 32)
  }
}

// Characters 128 to 255 of the first PCs, in which Windows still writes names that fit.
const PC =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00a0'

/** Many programs write UTF-8 without saying so. */
function nameOf(bytes: Buffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)
  } catch {
    return [...bytes].map(byte => (byte < 128 ? String.fromCharCode(byte) : PC[byte - 128])).join('')
  }
}

/** The content of an entry, which may share the archive's memory. Throws where it is longer than `most`, damaged or encrypted. */
export function unpack(archive: Uint8Array, { encrypted, method, crc, packed, start }: ZipEntry, most: number): Buffer {
  const view = asBuffer(archive)
  if (encrypted || view.readUInt32LE(start) !== FILE) throw new Error('Damaged archive.')
  const from = start + 30 + view.readUInt16LE(start + 26) + view.readUInt16LE(start + 28)
  const content = view.subarray(from, from + packed)
  if (method !== 8 && method !== 0) throw new Error('Unknown compression.')
  const data = method === 8 ? inflateRawSync(content, { maxOutputLength: most }) : content
  if (data.length > most || crc32(data) !== crc) throw new Error('Damaged archive.')
  return data
}

// ---- Workbooks, which are such archives

const MOST_ENTRIES = 1_000
const LARGEST = 50_000_000
const LARGEST_TOGETHER = 100_000_000
/** Text rarely packs better than this; a small file that unpacks to a huge one was made to fill the memory. */
const HIGHEST_RATIO = 200
/** Short parts, such as one with a thousand equal cells, may pack as well as they like. */
const SMALL = 1_000_000

/** The entries of an archive by name, unpacked when they are asked for. Throws where it is none, or more than a workbook needs. */
export function openZip(bytes: Uint8Array) {
  const entries = new Map<string, ZipEntry>()
  for (const entry of zipEntries(bytes)) {
    const name = entry.name.replaceAll('\\', '/')
    if (entries.size === MOST_ENTRIES) throw new Error('Too many entries.')
    if (entries.has(name)) throw new Error('Two entries of one name.')
    entries.set(name, entry)
  }

  let unpacked = 0
  return {
    names: [...entries.keys()],
    /** The content of an entry, or nothing where there is none. */
    read(name: string): Buffer | undefined {
      const entry = entries.get(name)
      if (!entry) return undefined
      const most = Math.min(LARGEST, LARGEST_TOGETHER - unpacked, Math.max(SMALL, entry.packed * HIGHEST_RATIO))
      const data = unpack(bytes, entry, most)
      unpacked += data.length
      return data
    },
  }
}
