import assert from 'node:assert/strict'
import { test } from 'node:test'
import { canImport, fromNativeImage, type NativeImage, valid } from './work-photo.ts'

/** The beginning and the end of a JPEG of some size, and how many bytes lie between them. */
function jpeg(width: number, height: number, { marker = 0xc0, bytes = 0 } = {}): Buffer {
  const [start, end] = [Buffer.from([0xff, 0xd8, 0xff, marker, 0, 11, 8, 0, 0, 0, 0, 1, 1, 0x11, 0]), Buffer.from([0xff, 0xd9])]
  start.writeUInt16BE(height, 7)
  start.writeUInt16BE(width, 9)
  return Buffer.concat([start, Buffer.alloc(bytes), end])
}

test('only ordinary pictures of up to 16 megapixels become photos', () => {
  const png = (width: number, height: number) => {
    const file = Buffer.concat([Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex'), Buffer.alloc(17)])
    file.writeUInt32BE(width, 16)
    file.writeUInt32BE(height, 20)
    return file
  }
  for (const good of [jpeg(4000, 3000), jpeg(4000, 4000, { marker: 0xc2 }), png(16_000_000, 1)]) assert.ok(canImport(good))
  const lossless = jpeg(100, 100, { marker: 0xc3 })
  for (const bad of [jpeg(4000, 4001), lossless, jpeg(0, 100), png(16_000_001, 1), png(0, 5), png(9, 9).subarray(0, 32)])
    assert.ok(!canImport(bad))
})

test('a photo is made smaller until it fits, quality first, and never larger than it was', async () => {
  const made = async (width: number, height: number, bytes: (tries: number) => number) => {
    const tries: string[] = []
    const picture: NativeImage = {
      width,
      height,
      async jpeg(size, quality) {
        tries.push(`${size.width}x${size.height} ${quality}`)
        return jpeg(size.width, size.height, { bytes: bytes(tries.length) })
      },
    }
    return { photo: await fromNativeImage(picture), tries }
  }
  const large = await made(4000, 3000, tries => (tries < 5 ? 40_000 : 1000))
  assert.deepEqual(large.tries, ['960x720 78', '960x720 55', '960x720 35', '720x540 78', '720x540 55'])
  assert.ok(valid(large.photo))
  assert.deepEqual((await made(500, 300, () => 0)).tries, ['500x300 78'])
  const never = await made(10_000, 1, () => 40_000)
  assert.deepEqual([never.photo, never.tries.length, never.tries.at(-1)], [null, 15, '240x1 35'])
  assert.equal((await made(5000, 4000, () => 0)).photo, null)
})
