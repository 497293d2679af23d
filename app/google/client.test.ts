import assert from 'node:assert/strict'
import { linkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { bundled, loadClient } from './client.ts'

test('a client file counts only as Google’s owner of the program was meant to write it', t => {
  const file = join(temporaryFolder(t), 'client.json')
  const good = { version: 1, clientId: '12-a_b.apps.googleusercontent.com', clientSecret: 's'.repeat(256) }
  const load = (content: unknown) => {
    writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content))
    return loadClient(file)
  }
  assert.deepEqual(load(good), { clientId: good.clientId, clientSecret: good.clientSecret })
  const faulty = [
    { ...good, note: '' },
    { ...good, version: '1' },
    { ...good, clientId: 'evil.example' },
    { ...good, clientSecret: 'short' },
    { ...good, clientSecret: 'with.point' },
    JSON.stringify(good).padEnd(4097),
    'null',
  ]
  for (const content of faulty) assert.throws(() => load(content), { code: 'GOOGLE_LOGIN_CONFIGURATION' }, JSON.stringify(content))
  load(good)
  linkSync(file, `${file}.second`)
  for (const wrong of [file, `${file}.gone`, bundled.file.replace('client.json', 'client.example.json')]) {
    assert.throws(() => loadClient(wrong), { code: 'GOOGLE_LOGIN_CONFIGURATION' })
  }
})
