import { refusal } from '../shared/refusal.ts'
import { LIMITS } from '../shared/storage-limits.ts'

export { LIMITS }

const MIB = 1024 * 1024

/** The length in bytes, once it is known to be within the limit. */
export const checkSize = (content: string | Uint8Array, limit: number = LIMITS.file): number =>
  checkLength(Buffer.byteLength(content), limit)

export function checkLength(size: number, limit: number = LIMITS.file): number {
  if (size > limit) {
    throw refusal(
      'Storage limit exceeded: {size} MiB; limit {limit} MiB. Repeated assets are compacted; export unnecessary unique attachments. No saved records were replaced.',
      { size: (size / MIB).toFixed(1), limit: (limit / MIB).toFixed(1) },
    )
  }
  return size
}
