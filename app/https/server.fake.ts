import { once } from 'node:events'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createServer, request as httpsRequest, type ServerOptions } from 'node:https'
import type { AddressInfo } from 'node:net'
import { selfSigned } from '../certificate.fake.ts'
import type { Request } from './call.ts'

interface Test {
  after(work: () => void): void
}

/** Gets each request with its whole body. */
export type Answer = (asked: IncomingMessage, reply: ServerResponse, body: Buffer) => void

/** A server on this computer, for as long as the test runs. Answers its port. */
export async function listen(t: Test, answer: Answer, options: ServerOptions): Promise<number> {
  const server = createServer(options, (asked, reply) => {
    const pieces: Buffer[] = []
    asked.on('data', piece => pieces.push(piece))
    asked.on('end', () => answer(asked, reply, Buffer.concat(pieces)))
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  t.after(() => {
    server.close()
    server.closeAllConnections()
  })
  return (server.address() as AddressInfo).port
}

/** A server that stands for `host`. Answers what sends requests to it, whatever port they name. */
export async function serve(t: Test, host: string, answer: Answer): Promise<Request> {
  const { key, cert } = selfSigned({ host })
  const port = await listen(t, answer, { key, cert })
  return (options, answered) => httpsRequest({ ...options, hostname: '127.0.0.1', port, ca: cert }, answered)
}
