import assert from 'node:assert/strict'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { findBrowsers } from './find.ts'

test('on Windows an outdated browser is only tried after the others', t => {
  const ProgramFiles = temporaryFolder(t)
  const [chrome, edge] = [join(ProgramFiles, 'Google/Chrome/Application'), join(ProgramFiles, 'Microsoft/Edge/Application')]
  for (const version of [join(chrome, '109.0.5414.120'), join(edge, '144.0.3719.82')]) mkdirSync(version, { recursive: true })
  const programs = [join(edge, 'msedge.exe'), join(chrome, 'chrome.exe')]
  for (const program of programs) writeFileSync(program, 'MZ')
  assert.deepEqual(findBrowsers('win32', { ProgramFiles }), programs)
  mkdirSync(join(chrome, '144.0.7559.60'))
  assert.deepEqual(findBrowsers('win32', { ProgramFiles }), programs.toReversed())
})
