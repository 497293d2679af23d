import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { AppWindow } from '../host/host.ts'
import { fromWindow } from './preview.ts'
import { asset } from './resources.ts'

const PNG = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10, 0, 0, 0, 13]).toString('base64')
const page = { type: 'image/png', data: PNG, width: 10, height: 10, page: 2, pages: 3, engine: 'canvas' }

/** A window whose page answers with that, or fails. */
const window = (answer: object | Error, alive = true) =>
  ({ alive, evaluate: () => (answer instanceof Error ? Promise.reject(answer) : Promise.resolve(answer)) }) as unknown as AppWindow

test('a page comes back as it was drawn, or with the reason why not', async () => {
  const pdf = Buffer.from('%PDF-1.7')
  assert.equal(await fromWindow(window(page), pdf, 2), page)
  const refused: [code: string, window: AppWindow | undefined, page: unknown, pdf?: Uint8Array][] = [
    ['PDF_PREVIEW_CANCELLED', undefined, 2],
    ['PDF_PREVIEW_CANCELLED', window(page, false), 2],
    ['PDF_INVALID_INPUT', window(page), 0],
    ['PDF_INVALID_INPUT', window(page), '2); alert(1'],
    ['PDF_INVALID_INPUT', window(page), 2, Buffer.alloc(10 * 1024 * 1024 + 1)],
    ['PDF_PASSWORD_REQUIRED', window(new Error('Uncaught Error: PDF_PASSWORD_REQUIRED')), 2],
    ['PDF_PREVIEW_RESULT_INVALID', window(page), 1],
    ['PDF_PREVIEW_RESULT_INVALID', window({ ...page, data: 'PHNjcmlwdD4=' }), 2],
    ['PDF_PREVIEW_UNAVAILABLE', window(new Error('Target closed')), 2],
  ]
  for (const [code, window, page, file = pdf] of refused) await assert.rejects(fromWindow(window, file, page), { code }, code)
})

test('the page gets files of the PDF library and no others', () => {
  assert.equal(asset('pdf-assets/pdf.min.mjs')?.type, 'text/javascript;charset=utf-8')
  assert.equal(asset('pdf-assets/cmaps/UniCNS-UCS2-H.bcmap')?.type, 'application/octet-stream')
  for (const path of ['package.json', '../package.json', 'cmaps/../package.json', 'cmaps/..', 'cmaps/none.bcmap', 'wasm/']) {
    assert.equal(asset(`pdf-assets/${path}`), undefined, path)
  }
})
