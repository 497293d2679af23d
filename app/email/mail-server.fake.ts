// A real mail server on this computer, for tests: with TLS, a certificate of its own and one account.

import { generateKeyPairSync, sign } from 'node:crypto'
import type { AddressInfo } from 'node:net'
import { setDefaultCACertificates } from 'node:tls'
import { SMTPServer, type SMTPServerOptions } from 'smtp-server'
import type { Smtp } from '../shared/records.ts'

const der = (tag: number, ...parts: (Buffer | string | number[])[]): Buffer => {
  const content = Buffer.concat(parts.map(part => Buffer.from(part as string)))
  const { length } = content
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255]
  return Buffer.concat([Buffer.from([tag, ...size]), content])
}
const [BOOLEAN, INTEGER, BITS, BYTES, OID, UTF8, TIME, LIST, SET] = [1, 2, 3, 4, 6, 12, 23, 0x30, 0x31] as const

/** A certificate for `localhost` that signs itself, for today. */
function selfSigned() {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' })
  const time = (days: number) => der(TIME, `${new Date(Date.now() + days * 86_400_000).toISOString().replace(/^..|[-:T]|\..*/g, '')}Z`)
  const name = der(LIST, der(SET, der(LIST, der(OID, [0x55, 4, 3]), der(UTF8, 'localhost'))))
  const algorithm = der(LIST, der(OID, [0x2a, 0x86, 0x48, 0xce, 0x3d, 4, 3, 2]))
  const isAuthority = der(LIST, der(OID, [0x55, 0x1d, 0x13]), der(BYTES, der(LIST, der(BOOLEAN, [255]))))
  const names = der(LIST, der(OID, [0x55, 0x1d, 0x11]), der(BYTES, der(LIST, der(0x82, 'localhost'))))
  const content = der(
    LIST,
    der(0xa0, der(INTEGER, [2])),
    der(INTEGER, [1]),
    algorithm,
    name,
    der(LIST, time(-1), time(1)),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    der(0xa3, der(LIST, isAuthority, names)),
  )
  const signed = der(LIST, content, algorithm, der(BITS, [0], sign('sha256', content, privateKey)))
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }),
    cert: `-----BEGIN CERTIFICATE-----\n${signed.toString('base64')}\n-----END CERTIFICATE-----\n`,
  }
}

const own = selfSigned()
export const certificate = own.cert
export const PASSWORD = 'mail password'

export interface MailServer {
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
