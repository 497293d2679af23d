import { refusal } from '../shared/refusal.ts'

const MIB = 1024 * 1024

/** In bytes; `data` counts the characters of the sealed records as Base64, which makes 75 MiB of records exactly 100 MiB. */
export const LIMITS = Object.freeze({
  plaintext: 75 * MIB,
  data: 100 * MIB,
  file: 100 * MIB + 8192,
  receipt: 10 * MIB,
  photo: MIB,
  logo: 2 * MIB,
  workerDocument: 5 * MIB,
})

/** The length in bytes, once it is known to be within the limit. */
export function checkSize(content: string | Uint8Array, limit: number = LIMITS.file): number {
  const size = Buffer.byteLength(content)
  if (size > limit) {
    throw refusal(
      'Storage limit exceeded: {size} MiB; limit {limit} MiB. Repeated assets are compacted; export unnecessary unique attachments. No saved records were replaced.',
      { size: (size / MIB).toFixed(1), limit: (limit / MIB).toFixed(1) },
    )
  }
  return size
}
