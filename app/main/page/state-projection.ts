import type { BusinessRecords } from '../../shared/records.ts'

/**
 * Keeps what is worked out of the records until others are saved, or until `key` says that it would turn out differently.
 * What it gives is shared by all readers: nobody may change it.
 */
export function create<T>() {
  let last: { records: BusinessRecords; key: string; projection: T } | undefined
  return {
    get(records: BusinessRecords, key: string, build: () => T): T {
      if (last?.records !== records || last.key !== key) last = { records, key, projection: build() }
      return last.projection
    },
    clear() {
      last = undefined
    },
  }
}
