// The browser for Windows programs under wine: `msedge.c` stands where they look for one, and here a real one starts for it.

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Writable } from 'node:stream'
import { findBrowser } from '../../app/host/chromium/find.ts'

const FOLDER = '--user-data-dir='
const END = '\0\0'

/** Answers the port to be named in `TEST_BROWSER`. */
export async function browserPort(t: { after(work: () => void): void }): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-windows-'))
  const server = createServer(socket => void start(socket, folder).catch(() => socket.destroy())).listen(0, '127.0.0.1')
  await once(server, 'listening')
  t.after(() => {
    server.close()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  })
  return `${(server.address() as AddressInfo).port}`
}

async function start(socket: Socket, folder: string) {
  socket.on('error', () => {})
  let given = Buffer.alloc(0)
  while (!given.includes(END)) given = Buffer.concat([given, ...((await once(socket, 'data')) as Buffer[])])
  const end = given.indexOf(END)
  const args = given
    .toString('utf8', 0, end)
    .split('\0')
    // A folder of Windows means nothing to it. The same one has to stay the same.
    .map(arg => (arg.startsWith(FOLDER) ? FOLDER + join(folder, arg.replace(/^.*\\/, '')) : arg))
  const root = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []
  const browser = spawn(findBrowser() ?? '', [...args, ...root], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    env: { ...process.env, LANGUAGE: 'en_GB' },
  })
  const [, , , commands, answers] = browser.stdio as unknown as [null, null, null, Writable, NodeJS.ReadableStream]
  commands.on('error', () => {})
  commands.write(given.subarray(end + END.length))
  socket.pipe(commands)
  answers.pipe(socket)
  browser.on('exit', () => socket.destroy())
  socket.on('close', () => browser.kill('SIGKILL'))
}
