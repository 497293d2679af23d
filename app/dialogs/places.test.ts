import assert from 'node:assert/strict'
import { test } from 'node:test'
import { places, trail } from './places.ts'

test('on Windows people find their own folders, however they type the letters', {
  skip: process.platform !== 'win32' && 'needs Windows',
}, async () => {
  const all = await places()
  const documents = all.find(({ kind }) => kind === 'documents')?.path ?? ''
  assert.deepEqual(
    all.map(({ kind }) => kind).filter(kind => kind !== 'drive'),
    ['home', 'desktop', 'documents', 'downloads'],
  )
  const way = trail(`${documents.toUpperCase()}\\Bills`, all)
  assert.deepEqual(
    way.slice(-2).map(({ kind }) => kind),
    ['documents', 'folder'],
  )
})
