import { crc32, inflateRawSync } from 'node:zlib'

// A workbook is a ZIP archive. Whoever made it also wrote the sizes in it, so nothing here trusts them: unpacking stops at the limit.

const MOST_ENTRIES = 1_000
const LARGEST = 50_000_000
const LARGEST_TOGETHER = 100_000_000
/** Text rarely packs better than this; a small file that unpacks to a huge one was made to fill the memory. */
const HIGHEST_RATIO = 200
/** Short parts, such as one with a thousand equal cells, may pack as well as they like. */
const SMALL = 1_000_000

const END = 0x06054b50
const ENTRY = 0x02014b50
const FILE = 0x04034b50

/** The entries of an archive by name, unpacked when they are asked for. Throws where it is none, or more than a workbook needs. */
export function openZip(bytes: Uint8Array) {
  const view = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let end = view.length - 22
  while (end >= Math.max(0, view.length - 22 - 0xffff) && view.readUInt32LE(end) !== END) end--
  if (end < 0 || view.readUInt32LE(end) !== END) throw new Error('No archive.')
  const count = view.readUInt16LE(end + 10)
  if (count > MOST_ENTRIES) throw new Error('Too many entries.')

  const entries = new Map<string, { method: number; encrypted: boolean; crc: number; packed: number; start: number }>()
  let at = view.readUInt32LE(end + 16)
  for (let i = 0; i < count; i++) {
    if (view.readUInt32LE(at) !== ENTRY) throw new Error('Damaged archive.')
    const nameLength = view.readUInt16LE(at + 28)
    const name = view.toString('utf8', at + 46, at + 46 + nameLength).replaceAll('\\', '/')
    if (entries.has(name)) throw new Error('Two entries of one name.')
    entries.set(name, {
      encrypted: (view.readUInt16LE(at + 8) & 1) === 1,
      method: view.readUInt16LE(at + 10),
      crc: view.readUInt32LE(at + 16),
      packed: view.readUInt32LE(at + 20),
      start: view.readUInt32LE(at + 42),
    })
    at += 46 + nameLength + view.readUInt16LE(at + 30) + view.readUInt16LE(at + 32)
  }

  let unpacked = 0
  return {
    names: [...entries.keys()],
    /** The content of an entry, or nothing where there is none. */
    read(name: string): Buffer | undefined {
      const entry = entries.get(name)
      if (!entry) return undefined
      const { encrypted, method, crc, packed, start } = entry
      if (encrypted || view.readUInt32LE(start) !== FILE) throw new Error('Damaged archive.')
      const from = start + 30 + view.readUInt16LE(start + 26) + view.readUInt16LE(start + 28)
      const content = view.subarray(from, from + packed)
      const most = Math.min(LARGEST, LARGEST_TOGETHER - unpacked, Math.max(SMALL, packed * HIGHEST_RATIO))
      if (method !== 8 && method !== 0) throw new Error('Unknown compression.')
      const data = method === 8 ? inflateRawSync(content, { maxOutputLength: most }) : content
      unpacked += data.length
      if (data.length > most || crc32(data) !== crc) throw new Error('Damaged archive.')
      return data
    },
  }
}
