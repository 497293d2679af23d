// Certificates for servers that tests run on this computer, and for programs that they sign.
import { generateKeyPairSync, sign } from 'node:crypto'

const der = (tag: number, ...parts: (Buffer | string | number[])[]): Buffer => {
  const content = Buffer.concat(parts.map(part => Buffer.from(part as string)))
  const { length } = content
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255]
  return Buffer.concat([Buffer.from([tag, ...size]), content])
}
const [BOOLEAN, INTEGER, BITS, BYTES, NULL, OID, UTF8, TIME, LIST, SET] = [1, 2, 3, 4, 5, 6, 12, 23, 0x30, 0x31] as const

const ECDSA = der(LIST, der(OID, [0x2a, 0x86, 0x48, 0xce, 0x3d, 4, 3, 2]))
const RSA = der(LIST, der(OID, [0x2a, 0x86, 0x48, 0x86, 0xf7, 0xd, 1, 1, 11]), der(NULL))
/** What else than a server it may stand for, by the last number of its name. */
const USAGES = { programs: 3, letters: 4 } as const

interface Kind {
  host?: string
  days?: number
  signs?: keyof typeof USAGES
}

/** A certificate that signs itself, from yesterday until in some `days`. */
export function selfSigned({ host = 'localhost', days = 1, signs }: Kind = {}) {
  const keys = signs ? generateKeyPairSync('rsa', { modulusLength: 2048 }) : generateKeyPairSync('ec', { namedCurve: 'prime256v1' })
  const { privateKey, publicKey } = keys
  const time = (days: number) => der(TIME, `${new Date(Date.now() + days * 86_400_000).toISOString().replace(/^..|[-:T]|\..*/g, '')}Z`)
  const name = der(LIST, der(SET, der(LIST, der(OID, [0x55, 4, 3]), der(UTF8, host))))
  const algorithm = signs ? RSA : ECDSA
  const isAuthority = der(LIST, der(OID, [0x55, 0x1d, 0x13]), der(BYTES, der(LIST, der(BOOLEAN, [255]))))
  const names = der(LIST, der(OID, [0x55, 0x1d, 0x11]), der(BYTES, der(LIST, der(0x82, host))))
  const usage = signs
    ? [der(LIST, der(OID, [0x55, 0x1d, 0x25]), der(BYTES, der(LIST, der(OID, [0x2b, 6, 1, 5, 5, 7, 3, USAGES[signs]]))))]
    : []
  const content = der(
    LIST,
    der(0xa0, der(INTEGER, [2])),
    der(INTEGER, [1]),
    algorithm,
    name,
    der(LIST, time(-1), time(days)),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    der(0xa3, der(LIST, isAuthority, names, ...usage)),
  )
  const signed = der(LIST, content, algorithm, der(BITS, [0], sign('sha256', content, privateKey)))
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }),
    cert: `-----BEGIN CERTIFICATE-----\n${signed.toString('base64')}\n-----END CERTIFICATE-----\n`,
  }
}
