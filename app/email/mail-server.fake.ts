// A real mail server on this computer, for tests: with TLS, a certificate of its own and one account.

import type { AddressInfo } from 'node:net'
import { setDefaultCACertificates } from 'node:tls'
import { SMTPServer, type SMTPServerOptions } from 'smtp-server'
import { selfSigned } from '../certificate.fake.ts'
import type { Smtp } from '../shared/records.ts'

const own = selfSigned()
export const certificate = own.cert
export const PASSWORD = 'mail password'

interface MailServer {
  /** What it has taken, whole. */
  readonly messages: string[]
  readonly account: Smtp
  close(): Promise<void>
}

/** `trusted`: this process takes its certificate for a good one. */
export async function mailServer({ trusted = true, ...options }: SMTPServerOptions & { trusted?: boolean } = {}): Promise<MailServer> {
  setDefaultCACertificates(trusted ? [own.cert] : [])
  const messages: string[] = []
  const server = new SMTPServer({
    ...own,
    logger: false,
    disableReverseLookup: true,
    closeTimeout: 10,
    onAuth: ({ username, password }, _, done) =>
      username === 'ann' && password === PASSWORD ? done(null, { user: username }) : done(new Error('Wrong password')),
    onData(stream, _, done) {
      const parts: Buffer[] = []
      stream.on('data', (part: Buffer) => parts.push(part))
      stream.on('end', () => {
        messages.push(Buffer.concat(parts).toString())
        done(null, 'Ok: queued as 4F2A')
      })
    },
    ...options,
  })
  server.on('error', () => {})
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening))
  const { port } = server.server.address() as AddressInfo
  return {
    messages,
    account: { host: 'localhost', port, secure: options.secure ?? false, user: 'ann', password: PASSWORD, from: 'office@hill.example' },
    close: () => new Promise(closed => server.close(closed)),
  }
}
