import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { respond } from './dialog-protocol.ts'

test('the dialog page gets its own three files and nothing else', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-dialog-'))
  t.after(() => rmSync(folder, { recursive: true }))
  for (const name of ['index.html', 'dialog.js', 'secret.txt']) writeFileSync(join(folder, name), `text of ${name}`)

  for (const [address, expected, method = 'GET'] of [
    ['index.html', '200 text of index.html text/html;charset=utf-8'],
    ['dialog.js', '200 text of dialog.js text/javascript;charset=utf-8'],
    ['index.html?x', '404 Not found '],
    ['secret.txt', '404 Not found '],
    ['./index.html', '404 Not found '],
    ['style.css', '500 DIALOG_LOAD_FAILED '],
    ['index.html', '405 Method not allowed ', 'POST'],
  ] as const) {
    const { status, body, headers } = await respond(folder)({ address: `fernlight://dialog/${address}`, method })
    assert.equal(`${status} ${String(body)} ${headers?.['content-type'] ?? ''}`, expected)
  }
})
