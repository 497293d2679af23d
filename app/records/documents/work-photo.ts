import { MOST_PIXELS } from '../../shared/storage-limits.ts'
import { fromBase64 } from '../values.ts'

const START = 'data:image/jpeg;base64,'
const LARGEST = 32_768
const LONGEST_SIDE = 960

const BASELINE = 0xc0
const PROGRESSIVE = 0xc2
const START_OF_SCAN = 0xda

interface Size {
  width: number
  height: number
}

/** Width and height of a JPEG picture, from its first frame header; nothing for what isn't an ordinary one. */
export function jpegSize(file: Buffer): Size | undefined {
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
  if (typeof value !== 'string' || !value.startsWith(START)) return false
  const file = fromBase64(value.slice(START.length), LARGEST)
  const size = file && jpegSize(file)
  return size !== undefined && [size.width, size.height].every(side => side >= 1 && side <= LONGEST_SIDE)
}

const isDrawable = ({ width, height }: Size) => width >= 1 && height >= 1 && width * height <= MOST_PIXELS

/** Signature and the beginning of the first chunk, which tells the size. */
const PNG = Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex')

/** Whether a file begins as a picture that a photo can be made of. */
export function canImport(file: Buffer): boolean {
  const isPng = file.length >= 33 && file.subarray(0, PNG.length).equals(PNG)
  const size = isPng ? { width: file.readUInt32BE(16), height: file.readUInt32BE(20) } : jpegSize(file)
  return size !== undefined && isDrawable(size)
}

/** A decoded picture, and how to get it as a JPEG of another size; quality from 0 to 100. */
export interface NativeImage extends Size {
  jpeg(size: Size, quality: number): Promise<Uint8Array>
}

/** The best copy of a picture that invoices may keep; none where it can't be made small enough. */
export async function fromNativeImage(picture: NativeImage): Promise<string | null> {
  const { width, height } = picture
  if (!isDrawable(picture)) return null
  for (const side of [LONGEST_SIDE, 720, 540, 360, 240]) {
    const scale = Math.min(1, side / Math.max(width, height))
    const [smaller, lower] = [width, height].map(length => Math.max(1, Math.round(length * scale))) as [number, number]
    for (const quality of [78, 55, 35]) {
      const photo = START + Buffer.from(await picture.jpeg({ width: smaller, height: lower }, quality)).toString('base64')
      if (valid(photo)) return photo
    }
  }
  return null
}
