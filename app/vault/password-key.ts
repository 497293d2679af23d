import { type BinaryLike, type ScryptOptions, scrypt } from 'node:crypto'
import { promisify } from 'node:util'
import { refusal } from '../shared/refusal.ts'

const MIB = 1024 * 1024
const derive = promisify<BinaryLike, BinaryLike, number, ScryptOptions, Buffer>(scrypt)

/** What it costs to try one password. */
export const COSTS = {
  /** Vaults from before there were users. */
  legacy: { N: 32_768, r: 8, p: 1, maxmem: 64 * MIB },
  keySlot: { N: 131_072, r: 8, p: 1, maxmem: 160 * MIB },
} as const

/** 32 bytes from a password, worked out beside the main thread. The caller zeroes them after use. */
export async function passwordKey(password: unknown, salt: Uint8Array, cost: (typeof COSTS)[keyof typeof COSTS]): Promise<Buffer> {
  if (typeof password !== 'string' || password.length < 4 || password.length > 256) {
    throw refusal('Use a password between 4 and 256 characters.')
  }
  const bytes = Buffer.from(password)
  try {
    return await derive(bytes, salt, 32, cost)
  } finally {
    bytes.fill(0)
  }
}
