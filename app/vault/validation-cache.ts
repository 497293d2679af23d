import { createHash } from 'node:crypto'

/**
 * Remembers which vault bytes have been proved sound. One save checks the same bytes for the new file, for the copy of the
 * old one and for each backup: after the first time that costs one digest.
 */
export function create(limit = 24) {
  const proved = new Set<string>()
  return {
    verify(bytes: Uint8Array, key: Uint8Array, validate: (bytes: Uint8Array, key: Uint8Array) => unknown): void {
      const tag = createHash('sha256').update(key).update(bytes).digest('hex')
      if (proved.has(tag)) return
      validate(bytes, key)
      proved.add(tag)
      if (proved.size > limit) proved.delete(proved.values().next().value!)
    },
    clear: () => proved.clear(),
  }
}
