import { resolve } from 'node:path'
import { createCanvas, loadImage } from '@napi-rs/canvas'

/** The program's picture. */
export const icon = resolve(import.meta.dirname, '../app/ui/brand-icon.png')

const SIZES = [16, 20, 24, 32, 40, 48, 64, 128, 256]

interface Picture {
  size: number
  png: Buffer
}

/** The picture in the sizes that Windows shows. */
export async function iconPictures(): Promise<Picture[]> {
  const whole = await loadImage(icon)
  return SIZES.map(size => {
    const canvas = createCanvas(size, size)
    const context = canvas.getContext('2d')
    context.imageSmoothingQuality = 'high'
    context.drawImage(whole, 0, 0, size, size)
    return { size, png: canvas.toBuffer('image/png') }
  })
}

/** An icon file. Windows makes smaller or larger what it doesn't find in it. */
export function iconFile(pictures: readonly Picture[]): Buffer {
  const head = Buffer.alloc(6 + 16 * pictures.length)
  head.writeUInt16LE(1, 2)
  head.writeUInt16LE(pictures.length, 4)
  let place = head.length
  pictures.forEach(({ size, png }, i) => {
    const entry = 6 + 16 * i
    // 0 stands for 256.
    head[entry] = head[entry + 1] = size % 256
    head.writeUInt16LE(1, entry + 4)
    head.writeUInt16LE(32, entry + 6)
    head.writeUInt32LE(png.length, entry + 8)
    head.writeUInt32LE(place, entry + 12)
    place += png.length
  })
  return Buffer.concat([head, ...pictures.map(({ png }) => png)])
}
