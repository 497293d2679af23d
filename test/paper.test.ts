import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { after, test } from 'node:test'
import { asset } from '../app/pdf/resources.ts'
import { hiddenPlaces } from '../app/host/chromium/hidden.ts'
import { chromiumHost } from '../app/host/chromium/host.ts'
import { drawPages } from '../app/host/chromium/windows/pages.ts'
import { type Dialogs, pdfOf, type SchemeRequest } from '../app/host/host.ts'

// Windows prints pictures, and this is how they come about. It works on every system.

const hidden = hiddenPlaces()
after(hidden.end)

const respond = ({ address }: SchemeRequest) => {
  const found = asset(address.replace('fernlight://app/', ''))
  return found
    ? { status: 200, headers: { 'content-type': found.type }, body: readFileSync(found.file) }
    : { status: 404, body: 'Not found' }
}

test('each page becomes a picture for A4 paper, fine enough for small print', async () => {
  const html = `<style>@page { margin: 0 } p { font-size: 7pt } * { break-after: page }</style><p>Total £1,234.56</p><p></p>`
  const pdf = await pdfOf(chromiumHost({ dialogs: () => ({}) as Dialogs }), { html })
  const pages = (await drawPages(await hidden.open({}), respond, pdf)).map(page => Buffer.from(page, 'base64'))
  const sizes = pages.map(page => [page.readUInt32BE(16), page.readUInt32BE(20)].map(dots => Math.round((dots / 300) * 25.4)))
  assert.deepEqual(sizes, [
    [210, 297],
    [210, 297],
  ])
  assert.ok(pages[0]!.length > pages[1]!.length + 1_000, 'the text is on the first')
})
