// Runs in a thread of its own.
import { type ZipOptions, zipSync } from 'fflate'
import type { Entries } from './zip.ts'

/** Pictures are packed already: trying again takes a minute for a year of receipts, and twice the memory. */
const isPacked = (name: string) => /\.(?:jpe?g|png|webp)$/i.test(name)

export function zip(entries: Entries, level: number): Uint8Array {
  const files = Object.entries(entries).map(([name, file]): [string, [Uint8Array, ZipOptions]] => [
    name,
    [file, { level: isPacked(name) ? 0 : (level as NonNullable<ZipOptions['level']>) }],
  ])
  return zipSync(Object.fromEntries(files))
}
