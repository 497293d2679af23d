const START = 'data:image/jpeg;base64,'
const LARGEST = 32_768
const LONGEST_SIDE = 960

const BASELINE = 0xc0
const PROGRESSIVE = 0xc2
const START_OF_SCAN = 0xda

/** Width and height of a JPEG picture, from its first frame header; nothing for what isn't an ordinary one. */
export function jpegSize(file: Buffer): { width: number; height: number } | undefined {
  if (file.length < 14 || file.readUInt16BE(0) !== 0xffd8 || file.readUInt16BE(file.length - 2) !== 0xffd9) return undefined
  let at = 2
  while (at + 4 <= file.length) {
    if (file[at] !== 0xff) return undefined
    while (file[at] === 0xff) at++
    const marker = file[at++]
    if (marker === START_OF_SCAN || at + 2 > file.length) return undefined
    const length = file.readUInt16BE(at)
    if (length < 2 || at + length > file.length) return undefined
    if (marker === BASELINE || marker === PROGRESSIVE) {
      if (length < 11 || file[at + 2] !== 8) return undefined
      return { height: file.readUInt16BE(at + 3), width: file.readUInt16BE(at + 5) }
    }
    at += length
  }
  return undefined
}

/** Whether a value is a photo of the work as invoices keep it: a small JPEG as a data address. */
export function valid(value: unknown): value is string {
  if (typeof value !== 'string' || !value.startsWith(START) || value.length > START.length + 4 * Math.ceil(LARGEST / 3)) return false
  const file = Buffer.from(value.slice(START.length), 'base64')
  // Decoding skips what is no Base64; only a text that comes back the same is one.
  if (file.length > LARGEST || START + file.toString('base64') !== value) return false
  const size = jpegSize(file)
  return size !== undefined && [size.width, size.height].every(side => side >= 1 && side <= LONGEST_SIDE)
}
