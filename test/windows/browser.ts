// The browser for Windows programs under wine: `msedge.c` stands where they look for one, and here a real one starts for it.

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Writable } from 'node:stream'
import type { Page } from 'playwright-core'
import { findBrowser } from '../../app/host/chromium/find.ts'
import type { Message } from '../../app/host/chromium/pipe.ts'
import { guest } from '../guest.ts'
import { connect } from '../program.ts'

const FOLDER = '--user-data-dir='
const END = '\0\0'

interface Guest {
  test: ReturnType<typeof guest>
  /** The program has started its browser. */
  come(): void
  /** The program has gone. */
  gone(): void
}

/** Answers the port to be named in `TEST_BROWSER`. */
export const browserPort = async (t: { after(work: () => void): void }): Promise<string> => (await windowsBrowser(t)).port

/** Shows its windows on `display`, where the program itself says nothing else. */
export async function windowsBrowser(t: { after(work: () => void): void }, display = process.env['DISPLAY']) {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-windows-'))
  let expected: Guest | undefined
  // A program that opens one more window in a running browser has nothing to say, and leaves that way at once.
  const server = createServer({ allowHalfOpen: true }, socket => {
    const take = () => {
      const taken = expected
      expected = undefined
      return taken
    }
    start(socket, { folder, display, take }).catch(() => socket.destroy())
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  t.after(() => {
    server.close()
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  })
  return {
    port: `${(server.address() as AddressInfo).port}`,
    /** The page of the program that starts next. Says also when its browser has ended. */
    async nextPage(): Promise<{ page: Page; gone: Promise<void> }> {
      let hear: ((message: object) => void) | undefined
      const [start, end] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
      const test = guest(message => hear?.(message))
      expected = { test, come: start.resolve, gone: end.resolve }
      await start.promise
      const page = await connect(
        message => test.ask(message),
        heard => {
          hear = heard
        },
      )
      return { page, gone: end.promise }
    },
  }
}

/** Hands on whole messages, so that those of others fit between them. */
function eachMessage(stream: NodeJS.ReadableStream, hear: (message: Buffer) => void) {
  let pieces: Buffer[] = []
  stream.on('data', (data: Buffer) => {
    for (let end = data.indexOf(0); end !== -1; end = data.indexOf(0)) {
      hear(Buffer.concat([...pieces, data.subarray(0, end + 1)]))
      pieces = []
      data = data.subarray(end + 1)
    }
    if (data.length) pieces.push(data)
  })
}

interface Place {
  folder: string
  display: string | undefined
  take(): Guest | undefined
}

async function start(socket: Socket, { folder, display, take }: Place) {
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
  // One more window comes without a pipe of its own, and hidden pages without a window.
  const isFirst = args.includes('--remote-debugging-pipe') && args.some(arg => arg.startsWith('--app='))
  const guest = isFirst ? take() : undefined
  const browser = spawn(findBrowser() ?? '', [...args, ...root], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    env: { ...process.env, LANGUAGE: 'en_GB', DISPLAY: display },
  })
  const [, , , commands, answers] = browser.stdio as unknown as [null, null, null, Writable, NodeJS.ReadableStream]
  commands.on('error', () => {})
  socket.unshift(given.subarray(end + END.length))
  if (guest) {
    guest.come()
    const isForTest = guest.test.enter(message => commands.write(`${JSON.stringify(message)}\0`))
    eachMessage(socket, message => commands.write(message))
    socket.on('end', () => commands.end())
    eachMessage(
      answers,
      message => isForTest(JSON.parse(message.toString('utf8', 0, message.length - 1)) as Message) || socket.write(message),
    )
    browser.on('exit', guest.gone)
  } else {
    socket.pipe(commands)
    answers.pipe(socket)
  }
  browser.on('exit', () => socket.destroy())
  socket.on('close', () => browser.kill('SIGKILL'))
}
