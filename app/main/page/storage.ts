import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { PageStorage } from '../../host/host.ts'

/** Keeps what the page remembers from one start to the next, such as its first colours. Losing it harms nobody. */
export function pageStorage(folder: string): PageStorage {
  const file = join(folder, 'page-storage.json')
  function values(): Record<string, string> {
    try {
      const kept = Object(JSON.parse(readFileSync(file, 'utf8'))) as Record<string, unknown>
      return Object.fromEntries(Object.entries(kept).filter((entry): entry is [string, string] => typeof entry[1] === 'string'))
    } catch {
      return {}
    }
  }
  return {
    values,
    changed(key, value) {
      const { [key]: _, ...others } = values()
      try {
        writeFileSync(file, JSON.stringify(value === undefined ? others : { ...others, [key]: value }), { mode: 0o600 })
      } catch {}
    },
  }
}

/** What concerns a business has its id in the key. */
export function forgetBusiness(folder: string, profileId: string): void {
  const storage = pageStorage(folder)
  for (const key of Object.keys(storage.values())) if (key.split(':').includes(profileId)) storage.changed(key, undefined)
}
