// Loaded into every process that a test starts. A password costs half a second of a core and 128 MiB on purpose: here it costs next to
// nothing, or half of the time of all tests would go into keys.
import crypto, { type ScryptOptions } from 'node:crypto'
import { syncBuiltinESMExports } from 'node:module'

/** Of the keys that other programs have worked out: these are made in earnest. */
const KNOWN = '101112131415161718191a1b1c1d1e1f'

const { scrypt } = crypto
const quick = (password: Buffer, salt: Buffer, length: number, cost: ScryptOptions, done: (error: Error | null, key: Buffer) => void) =>
  scrypt(password, salt, length, Buffer.from(salt).toString('hex') === KNOWN ? cost : { ...cost, N: 16 }, done)
crypto.scrypt = quick as typeof scrypt
syncBuiltinESMExports()
