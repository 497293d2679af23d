import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { respond } from './files.ts'

const folder = mkdtempSync(join(tmpdir(), 'zrn-pages-'))
after(() => rmSync(folder, { recursive: true }))
mkdirSync(join(folder, 'sub'))
for (const name of ['index.html', 'renderer.js', 'secret.js', 'pdf.js', 'sub/renderer.js'])
  writeFileSync(join(folder, name), `text of ${name}`)

let locked = false
const answer = respond({
  folder,
  names: ['index.html', 'renderer.js', 'sub'],
  asset: path => (path === 'pdf-assets/pdf.js' ? { file: join(folder, 'pdf.js'), type: 'text/javascript;charset=utf-8' } : undefined),
  dialog: ({ address }) => ({ status: 200, body: `dialog ${address}` }),
  locked: () => locked,
  document: id => (id === 'a/b ü' ? '<p>Invoice</p>' : undefined),
})
const ask = async (address: string) => {
  const { status, body } = await answer({ address, method: 'GET' })
  return `${status} ${String(body)}`
}

test('each address gets its own file and nothing else', async () => {
  for (const [address, expected] of [
    ['fernlight://app', '200 text of index.html'],
    ['fernlight://app/?a=1#b', '200 text of index.html'],
    ['fernlight://app/renderer.js?x', '200 text of renderer.js'],
    ['fernlight://app/pdf-assets/pdf.js', '200 text of pdf.js'],
    ['fernlight://document/a%2Fb%20%C3%BC', '200 <p>Invoice</p>'],
    ['fernlight://dialog/index.html?x', '200 dialog fernlight://dialog/index.html?x'],
    ['fernlight://app/Renderer.js', '404 Not found'],
    ['fernlight://app/secret.js', '404 Not found'],
    ['fernlight://app/sub/renderer.js', '404 Not found'],
    ['fernlight://app//index.html', '404 Not found'],
    ['fernlight://app/renderer%2Ejs', '404 Not found'],
    ['fernlight://app/..%2Findex.html', '404 Not found'],
    ['fernlight://app/pdf-assets/../secret.js', '404 Not found'],
    ['fernlight://document/%E0%A4%A', '404 Not found'],
    ['fernlight://other/index.html', '404 Not found'],
  ] as const)
    assert.equal(await ask(address), expected, address)
})

test('documents are out of reach while the business is locked', async () => {
  locked = true
  assert.equal(await ask('fernlight://document/a%2Fb%20%C3%BC'), '403 Locked')
})
