import assert from 'node:assert/strict'
import { readdirSync, readFileSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { serve } from '../https/server.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { fetchBytes, fetchInstaller, pause } from './download.ts'
import { manifestOf, rootKey, server, setupOf } from './publisher.fake.ts'
import { verify } from './release.ts'

const release = verify(manifestOf('1.0.80'), rootKey)
const setup = setupOf('1.0.80')

async function begin(t: TestContext, answer: (reply: ServerResponse) => void) {
  const folder = join(temporaryFolder(t), 'downloads')
  const request = await serve(t, server, (_, reply) => answer(reply))
  return {
    left: () => readdirSync(folder),
    install: (options = {}) => fetchInstaller(release.url!, release, folder, { request, ...options }),
    read: (max: number) => fetchBytes(release.url!, max, request),
  }
}

test('a Setup file is downloaded with its progress, and is exactly what was signed', async t => {
  const { install, left } = await begin(t, reply => reply.end(setup))
  const seen: number[] = []
  const { file } = await install({ onProgress: ({ received }: { received: number }) => seen.push(received) })
  assert.deepEqual(readFileSync(file), setup)
  assert.deepEqual([seen[0], seen.at(-1), left().length], [0, setup.length, 1])
})

test('whatever else a server sends is refused, and nothing of it stays', async t => {
  const cases: [reason: RegExp, answer: (reply: ServerResponse) => void][] = [
    [/returned 404/, reply => reply.writeHead(404).end()],
    [/returned 302/, reply => reply.writeHead(302, { location: release.url! }).end()],
    [/size does not match/, reply => reply.writeHead(200, { 'content-length': setup.length + 1 }).end(Buffer.concat([setup, setup]))],
    [/too large/, reply => void (reply.write(setup), reply.end('!'))],
    [/checksum does not match/, reply => void (reply.write(''), reply.end(setup.subarray(1)))],
    [/checksum does not match/, reply => reply.end(Buffer.from(setup).fill('x', 9))],
    [/broke off/, reply => reply.destroy()],
  ]
  for (const [reason, answer] of cases) {
    const { install, left } = await begin(t, answer)
    await assert.rejects(install(), reason)
    assert.deepEqual(left(), [], String(reason))
  }
})

test('switching to Offline ends a download, and so does whoever no longer wants it', async t => {
  const { install, left } = await begin(t, reply => void reply.write(setup.subarray(0, 9)))
  await assert.rejects(install({ onProgress: ({ received }: { received: number }) => received > 0 && pause() }), /Internet was disabled/)
  const unwanted = () => {
    throw new Error('Settings changed')
  }
  await assert.rejects(install({ validate: unwanted }), /Settings changed/)
  assert.deepEqual(left(), [])
})

test('a description of a release is never longer than it may be', async t => {
  const { read } = await begin(t, reply => void (reply.write('a'.repeat(99)), reply.end('b')))
  assert.equal((await read(100)).length, 100)
  await assert.rejects(read(99), /too large/)
  await assert.rejects(fetchBytes('https://me@updates.zrnpane.example/', 100), /without embedded credentials/)
})
