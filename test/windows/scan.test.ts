import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { test } from 'node:test'
import { createCanvas } from '@napi-rs/canvas'
import { makeRuntime } from '../../tools/ocr-runtime.ts'
import { windowsModules } from '../../tools/windows-packages.ts'
import { runInWine, windowsPath, wineEnvironment, wineNode } from '../../tools/wine.ts'

const env = wineEnvironment()

test('the engine that a release brings along reads a picture on Windows', { skip: !env && 'needs wine', timeout: 300_000 }, async t => {
  // On the drive of the packages, whose files are then linked and not copied.
  const folder = mkdtempSync(resolve(import.meta.dirname, '../../build/scan-'))
  t.after(() => rmSync(folder, { recursive: true }))
  await makeRuntime(folder, { packages: windowsModules(), node: wineNode })
  const sheet = createCanvas(1200, 400)
  const context = sheet.getContext('2d')
  context.fillStyle = 'white'
  context.fillRect(0, 0, sheet.width, sheet.height)
  context.fillStyle = 'black'
  context.font = '48px sans-serif'
  context.fillText('Water rates 1,234.56', 100, 200)
  writeFileSync(join(folder, 'scan.png'), sheet.toBuffer('image/png'))

  const { printed } = await runInWine(env ?? {}, wineNode, 'test/windows/scan-reader.ts', windowsPath(folder))
  assert.match(printed, /Water rates 1,234\.56/)
})
