import assert from 'node:assert/strict'
import { chmodSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { after, test } from 'node:test'
import { open } from './ocr.ts'
import { FOLDER, hashOf, INTERPRETER, ocrRuntime } from './ocr-runtime.ts'

const folder = mkdtempSync(join(tmpdir(), 'zrn-ocr-'))
after(() => rmSync(folder, { recursive: true }))

/** Stands in for the interpreter of the engine: the document itself says what to answer. */
const ENGINE = `#!${process.execPath}
const rectify = process.argv.includes('--rectify')
console.error('loading')
let input = Buffer.alloc(0)
process.stdin.on('end', () => process.exit(0)).on('data', data => {
  input = Buffer.concat([input, data])
  if (input.length < 5 || input.length < 5 + input.readUInt32LE(1)) return
  const text = input.subarray(5, 5 + input.readUInt32LE(1)).toString()
  input = Buffer.alloc(0)
  if (text === 'crash') process.exit(1)
  if (text === 'huge') process.stdout.write('x'.repeat(1_500_001))
  if (text === 'empty') console.log(JSON.stringify({ pages: 1, pagesWithoutText: [1], lines: [], ...(rectify && { rectified: true }) }))
  else if (text !== 'silence') console.log(text)
})
`
function engine(path: string): string {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, ENGINE)
  chmodSync(path, 0o755)
  return path
}
const READ = '{"pages":1,"pagesWithoutText":[],"lines":[]}'

test('one process reads one document after another, and every way to fail has its reason', async () => {
  const interpreter = engine(join(folder, 'engine'))
  const printed: string[] = []
  const start = (signal?: AbortSignal) =>
    open({ interpreter, models: folder, onDiagnostic: text => printed.push(text), ...(signal && { signal }) })
  assert.throws(() => open({ interpreter: 'node', models: folder }), /^Error: Use a local OCR installation\.$/)

  const connection = start()
  const bytes = (text: string) => Buffer.from(text)
  assert.deepEqual(await connection.read(bytes(READ), 'pdf'), JSON.parse(READ))
  assert.deepEqual(await connection.read(bytes('{"error":"UNREADABLE"}'), 'image'), { error: 'UNREADABLE' })
  await assert.rejects(connection.read(bytes(''), 'pdf'), /^Error: FILE_SIZE$/)
  await assert.rejects(connection.read(Buffer.alloc(20_000_001), 'pdf'), /^Error: FILE_SIZE$/)
  const waiting = assert.rejects(connection.read(bytes('silence'), 'pdf'), /^Error: OCR stopped\.$/)
  await assert.rejects(connection.read(bytes(READ), 'pdf'), /^Error: Local OCR is unavailable\.$/)
  await connection.close()
  await waiting
  await assert.rejects(connection.read(bytes(READ), 'pdf'), /^Error: Local OCR is unavailable\.$/)
  assert.equal(printed.join('').trim(), 'loading')

  const failures = { crash: 'could not finish', huge: 'result is too large', 'no json': 'returned an invalid result' }
  for (const [text, reason] of Object.entries(failures)) {
    const broken = start()
    await assert.rejects(broken.read(bytes(text), 'pdf'), new RegExp(reason), text)
    await broken.close()
  }
  const abort = new AbortController()
  const aborted = assert.rejects(start(abort.signal).read(bytes('silence'), 'pdf'))
  abort.abort()
  await aborted
})

test('the engine reads only while all of its files are the ones that were packed', async () => {
  const root = join(folder, FOLDER)
  const interpreter = engine(join(root, INTERPRETER))
  const model = join(root, 'models/eng/data')
  mkdirSync(dirname(model), { recursive: true })
  writeFileSync(model, 'model')
  const inventory = join(folder, 'inventory.json')
  const files = { [INTERPRETER]: await hashOf(interpreter), 'models/eng/data': await hashOf(model) }
  const pack = (content: object) => writeFileSync(inventory, JSON.stringify({ version: 1, files, ...content }))
  const place = { resources: folder, inventory, platform: 'win32' } as const
  const signal = new AbortController().signal
  const read = async (text: string) => {
    const reader = ocrRuntime(place)!(signal)
    const replies = [await reader.read(Buffer.from(text), 'pdf'), await reader.read(Buffer.from(text), 'pdf')]
    await reader.close()
    assert.deepEqual(replies[0], replies[1], 'a reader stays with its answer')
    return replies[0]
  }

  assert.equal(ocrRuntime(place), null, 'not installed')
  for (const wrong of [{ version: 2 }, { backend: 'other' }, { files: {} }]) {
    pack(wrong)
    assert.throws(() => ocrRuntime(place), /^Error: Invalid OCR runtime inventory\.$/)
  }
  pack({})
  assert.equal(ocrRuntime({ ...place, platform: 'linux' }), null)
  assert.deepEqual(await read(READ), JSON.parse(READ))
  // A page without text is straightened and read again, if the engine can do that.
  assert.deepEqual(await read('empty'), { pages: 1, pagesWithoutText: [1], lines: [], rectified: true })
  pack({ backend: 'onnx' })
  assert.deepEqual(await read('empty'), { pages: 1, pagesWithoutText: [1], lines: [] })

  const unavailable = { error: 'OCR_UNAVAILABLE' }
  const other = join(root, 'models/other')
  writeFileSync(other, '')
  assert.deepEqual(await read(READ), unavailable, 'one more file')
  rmSync(other)
  writeFileSync(model, 'changed')
  assert.deepEqual(await read(READ), unavailable, 'another content')
  rmSync(model)
  assert.deepEqual(await read(READ), unavailable, 'a file less')
  writeFileSync(join(folder, 'elsewhere'), 'model')
  symlinkSync(join(folder, 'elsewhere'), model)
  assert.deepEqual(await read(READ), unavailable, 'a link')
})
