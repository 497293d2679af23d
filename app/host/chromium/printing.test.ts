import assert from 'node:assert/strict'
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { after, test } from 'node:test'
import { fakeHost } from '../fake.ts'
import { printPdf } from './printing.ts'

const folder = mkdtempSync(join(tmpdir(), 'zrn-printing-'))
const before = process.env['PATH']
process.env['PATH'] = [folder, before].join(delimiter)
after(() => {
  process.env['PATH'] = before
  rmSync(folder, { recursive: true })
})

const command = (name: string, script: string) => {
  writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`)
  chmodSync(join(folder, name), 0o755)
}
const paper = join(folder, 'paper')

test('the pages go to the printer that the user chooses', {
  skip: process.platform === 'win32' && 'Windows prints by way of a helper',
}, async () => {
  const { dialogs, next } = fakeHost()
  const print = () => printPdf(Buffer.from('%PDF-1.4 pages'), dialogs)

  command('lpstat', 'exit 0')
  assert.deepEqual(await print(), { accepted: false, reason: 'No printer is set up on this computer.' })

  command('lpstat', 'echo Office; echo "Front desk"')
  command('lp', `[ "$2" = "Office" ] && echo "Out of paper" >&2 && exit 1; cat > '${paper}'`)
  assert.deepEqual(await print(), { accepted: false, reason: '' })
  assert.ok(!existsSync(paper))

  next('showMessageBox', { response: 0, checkboxChecked: false })
  assert.deepEqual(await print(), { accepted: false, reason: 'Out of paper' })

  next('showMessageBox', { response: 1, checkboxChecked: false })
  assert.deepEqual(await print(), { accepted: true })
  assert.equal(readFileSync(paper, 'utf8'), '%PDF-1.4 pages')
})
