import assert from 'node:assert/strict'
import { test } from 'node:test'
import { deflateSync, crc32 } from 'node:zlib'
import { chromiumHost } from '../app/host/chromium/host.ts'
import { type Dialogs, inHiddenWindow } from '../app/host/host.ts'
import { withPicture } from '../app/pictures/codec.ts'
import { fromNativeImage, jpegSize, valid } from '../app/records/documents/work-photo.ts'

const host = chromiumHost({ dialogs: () => ({}) as Dialogs })

/** A PNG that is see-through, with noise on the right half of some rows. */
function png(width: number, height: number, noisy = height): Buffer {
  const row = width * 4 + 1
  const pixels = Buffer.alloc(row * height)
  for (let y = 0, seed = 1; y < noisy; y++)
    for (let x = Math.ceil(width / 2); x < width; x++) {
      seed = (seed * 48_271) % 2_147_483_647
      pixels.writeUInt32BE((((seed & 0xffffff) << 8) | 0xff) >>> 0, y * row + 1 + x * 4)
    }
  const chunk = (type: string, data: Buffer) => {
    const content = Buffer.concat([Buffer.from(type), data])
    const [size, check] = [Buffer.alloc(4), Buffer.alloc(4)]
    size.writeUInt32BE(data.length)
    check.writeUInt32BE(crc32(content))
    return Buffer.concat([size, content, check])
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 6], 8)
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', deflateSync(pixels)), chunk('IEND', Buffer.alloc(0))])
}

test('a large picture becomes a small photo, and what is see-through becomes white', async () => {
  const photo = await withPicture(host, png(1600, 1200), 'image/png', fromNativeImage)
  assert.ok(valid(photo))
  const file = Buffer.from(photo.split(',')[1] ?? '', 'base64')
  const { width = 0, height = 0 } = jpegSize(file) ?? {}
  assert.equal(width / height, 4 / 3)

  const firstPixel = `(async () => {
    const image = new Image()
    image.src = '${photo}'
    await image.decode()
    const context = new OffscreenCanvas(1, 1).getContext('2d')
    context.drawImage(image, 0, 0)
    return [...context.getImageData(0, 0, 1, 1).data]
  })()`
  assert.deepEqual(await inHiddenWindow(host, { html: '' }, window => window.evaluate(firstPixel)), [255, 255, 255, 255])
})

test('a picture that is incomplete, enormous or none at all is not taken', async () => {
  const size = (file: Buffer, type = 'image/png') => withPicture(host, file, type, ({ width, height }) => `${width}x${height}`)
  const whole = png(300, 200)
  assert.equal(await size(whole), '300x200')
  assert.equal(await size(whole.subarray(0, whole.length / 2)), undefined)
  assert.equal(await size(png(4001, 4000, 0)), undefined)
  assert.equal(await size(Buffer.from('GIF89a'), 'image/jpeg'), undefined)
})

test('a photo that was taken upright stays upright', async () => {
  const lying = await withPicture(host, png(300, 200), 'image/png', picture => picture.jpeg({ width: 300, height: 200 }, 78))
  // What cameras write into a photo: turn it by a quarter.
  const turn = Buffer.from('ffe100224578696600004d4d002a00000008000101120003000000010006000000000000', 'hex')
  const photo = Buffer.concat([Buffer.from([0xff, 0xd8]), turn, Buffer.from(lying ?? []).subarray(2)])
  const upright = await withPicture(host, photo, 'image/jpeg', fromNativeImage)
  assert.deepEqual(jpegSize(Buffer.from(upright?.split(',')[1] ?? '', 'base64')), { width: 200, height: 300 })
})
