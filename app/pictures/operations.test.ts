import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { fakeMain } from '../main/fake.ts'
import { pictureHandlers } from './operations.ts'

const folder = mkdtempSync(join(tmpdir(), 'zrn-pictures-'))
after(() => rmSync(folder, { recursive: true }))

const PNG = Buffer.from('89504e470d0a1a0a0000000d494844520000000a0000000a0806000000', 'hex')
const WEBP = Buffer.from('RIFF\0\0\0\0WEBPVP8 ')
const MIB = 1024 * 1024

/** A user who chooses files, and a browser that can read them or can't. */
function desk(decoded: { width: number; height: number } | null = { width: 10, height: 10 }) {
  const host = fakeHost()
  const make = host.window
  host.window = options => Object.assign(make(options), { evaluate: async () => decoded })
  const main = fakeMain()
  const handlers = pictureHandlers(main, host)
  const choose = (name: 'company-logo-choose' | 'invoice-work-photo-choose', content: Buffer, meanwhile = () => {}) => {
    const path = join(folder, 'picture.png')
    main.next('openFile', () => {
      writeFileSync(path, content)
      meanwhile()
      return { canceled: false, filePaths: [path] }
    })
    return main.call(handlers, name)
  }
  return { main, handlers, choose }
}

test('a logo is kept as the file it is, whatever it is called', async () => {
  const { main, handlers, choose } = desk()
  await main.call(handlers, 'company-logo-choose')
  assert.equal(main.saves, 0, 'nothing chosen, nothing saved')
  await choose('company-logo-choose', WEBP)
  assert.equal(main.records.company.logo, `data:image/webp;base64,${WEBP.toString('base64')}`)
})

test('what is no picture, too large or can’t be read leaves the logo as it was', async () => {
  const cases: [file: Buffer, refused: RegExp][] = [
    [Buffer.concat([PNG, Buffer.alloc(3 * MIB)]), /^Error: Use a logo below 2 MiB\.$/],
    [Buffer.from('GIF89a'), /^Error: Unsupported image file\.$/],
    [Buffer.from('%PDF-1.7'), /^Error: Unsupported image file\.$/],
    [PNG, /^Error: Use a valid logo below 16 megapixels\.$/],
  ]
  for (const [file, refused] of cases) {
    const { main, choose } = desk(null)
    await assert.rejects(choose('company-logo-choose', file), refused)
    assert.equal(main.saves, 0)
  }
})

test('a photo of the work is refused with the reason', async () => {
  const { main, handlers, choose } = desk(null)
  assert.equal(await main.call(handlers, 'invoice-work-photo-choose'), null)
  const huge = Buffer.from(PNG)
  huge.writeUInt32BE(4_000_000, 16)
  const cases: [file: Buffer, refused: RegExp][] = [
    [Buffer.alloc(0), /^Error: Choose a photo under 8 MiB\.$/],
    [Buffer.alloc(8 * MIB + 1), /^Error: Choose a photo under 8 MiB\.$/],
    [WEBP, /^Error: Choose a valid JPEG or PNG photo under 16 megapixels\.$/],
    [Buffer.concat([huge, Buffer.alloc(9)]), /^Error: Choose a valid JPEG or PNG photo under 16 megapixels\.$/],
    [Buffer.concat([PNG, Buffer.alloc(9)]), /^Error: Choose a valid photo under 16 megapixels\.$/],
  ]
  for (const [file, refused] of cases) await assert.rejects(choose('invoice-work-photo-choose', file), refused)
})
