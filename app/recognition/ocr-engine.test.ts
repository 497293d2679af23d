import assert from 'node:assert/strict'
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { after, test } from 'node:test'
import { createCanvas } from '@napi-rs/canvas'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { makeRuntime } from '../../tools/ocr-runtime.ts'
import { pdf, typed } from '../pdf/pdf.fake.ts'
import { read } from '../evidence/statement-payment.ts'
import { locate } from '../pdf/resources.ts'
import { type OcrReader, ocrRuntime } from './ocr-runtime.ts'

// On the drive of the packages, whose files are then linked and not copied.
const build = resolve(import.meta.dirname, '../../build')
mkdirSync(build, { recursive: true })
const folder = mkdtempSync(join(build, 'ocr-test-'))
const abort = new AbortController()
let ocr: OcrReader
after(async () => {
  await ocr?.close()
  rmSync(folder, { recursive: true })
})

const STATEMENT = `
Northern Bank plc                                       Statement of account
Account number 12345678                                 Sort code 12-34-56

Date           Description                  Money out      Money in       Balance
01 Mar 2026    Balance brought forward                                    1,000.00
03 Mar 2026    ACME TRADING INV-0042                       1,234.56       2,234.56
05 Mar 2026    Water rates                  87.31                         2,147.25
09 Mar 2026    J SMITH 1043                                600.00         2,747.25
31 Mar 2026    Balance carried forward                                    2,747.25`

/** A sheet as it comes from a scanner: a picture, a little askew and not quite sharp. */
async function scan(text: string, degrees: number): Promise<Buffer> {
  const file = await getDocument({ data: Uint8Array.from(pdf([typed(text)])), standardFontDataUrl: locate().fonts, verbosity: 0 }).promise
  const page = await file.getPage(1)
  const viewport = page.getViewport({ scale: 2.5 })
  const drawn = createCanvas(viewport.width, viewport.height)
  await page.render({ canvas: drawn as never, viewport }).promise

  const sheet = createCanvas(2200, 2200)
  const context = sheet.getContext('2d')
  context.fillStyle = '#f4f2ee'
  context.fillRect(0, 0, sheet.width, sheet.height)
  context.translate(sheet.width / 2, sheet.height / 2)
  context.rotate((degrees * Math.PI) / 180)
  context.filter = 'blur(0.6px)'
  context.drawImage(drawn, -drawn.width / 2, -drawn.height / 2)
  return sheet.toBuffer('image/jpeg', 70)
}

test('a scanned bank statement is read to the penny, also when it lay askew or sideways', async () => {
  const inventory = await makeRuntime(folder)
  ocr = ocrRuntime({ resources: folder, inventory, platform: 'win32' })!(abort.signal)
  const payments = async (degrees: number) => {
    const { rows, warnings } = await read(await scan(STATEMENT, degrees), '2026', { type: 'image/jpeg', ocr })
    return { warnings, rows: rows.map(({ date, amount, payer }) => `${date} ${amount} ${payer}`) }
  }
  const expected = ['2026-03-03 123456 ACME TRADING INV-0042', '2026-03-09 60000 J SMITH 1043']
  assert.deepEqual(await payments(1.5), { warnings: 0, rows: expected })
  // What the engine isn't sure of is missing, and the user hears that something is.
  const sideways = await payments(90)
  assert.deepEqual(
    sideways.rows.filter(row => !expected.includes(row)),
    [],
  )
  assert.ok(sideways.rows.length === 2 || (sideways.rows.length === 1 && sideways.warnings > 0))

  // The worker ends at a request that it can't understand, before it reads any of it.
  const worker = (...bytes: number[]) => {
    const program = readFileSync(join(import.meta.dirname, 'ocr-worker.ts'), 'utf8')
    const args = ['--input-type=module-typescript', '--eval', program, '--', folder]
    return spawnSync(process.execPath, args, { input: Uint8Array.from(bytes), encoding: 'utf8' })
  }
  for (const bytes of [
    [2, 1, 0, 0, 0, 1],
    [0, 0, 0, 0, 0],
    [0, 1],
    [1, 9, 0, 0, 0, 1],
  ]) {
    const { status, stderr } = worker(...bytes)
    assert.deepEqual([status, stderr], [1, 'Error: INVALID_OCR_REQUEST\n'], String(bytes))
  }
  assert.equal(worker().status, 0)

  const blank = createCanvas(600, 800).toBuffer('image/png')
  assert.deepEqual(await ocr.read(blank, 'image'), { pages: 1, pagesWithoutText: [1], lines: [] })
  assert.deepEqual(await ocr.read(Buffer.from('R0lGODlhAQABAAAAACw=', 'base64'), 'image'), { error: 'UNREADABLE' })
  const pages = Array.from({ length: 13 }, () => [])
  assert.deepEqual(await ocr.read(pdf(pages), 'pdf'), { error: 'PDF_PAGE_LIMIT' })
})
