import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { PageStorage } from '../../host/host.ts'

/** Keeps what the page remembers from one start to the next, such as its first colours. Losing it harms nobody. */
export function pageStorage(folder: string): PageStorage {
  const file = join(folder, 'page-storage.json')
  let values: Record<string, string> = {}
  try {
    const kept = Object(JSON.parse(readFileSync(file, 'utf8'))) as Record<string, unknown>
    values = Object.fromEntries(Object.entries(kept).filter((entry): entry is [string, string] => typeof entry[1] === 'string'))
  } catch {}
  return {
    values: () => values,
    changed(key, value) {
      const { [key]: _, ...others } = values
      values = value === undefined ? others : { ...others, [key]: value }
      try {
        writeFileSync(file, JSON.stringify(values), { mode: 0o600 })
      } catch {}
    },
  }
}
