// What two copies of a business are compared by: all that counts, whatever the order of its members.
import { createHash } from 'node:crypto'
import { omit, pick } from '../rights/hide-members.ts'
import type { BusinessRecords } from '../shared/records.ts'

/** Settings that belong to one computer: they are never carried along, and their change is none. */
const LOCAL_PREFERENCES = ['backupLocation', 'background', 'startWithWindows', 'closeAction', 'updateUrl', 'offline'] as const

/** Settings that come with records from elsewhere, or from earlier, but for those of this computer. */
export const withOwn = (
  preferences: BusinessRecords['preferences'],
  own: BusinessRecords['preferences'],
): BusinessRecords['preferences'] => ({
  ...omit(preferences, ...LOCAL_PREFERENCES),
  ...pick(own, new Set(LOCAL_PREFERENCES)),
})

const APART = ['activity', 'auditVersion', 'travelState', 'travelContext']

type Members = Record<string, unknown>

/** A value with the members of all its objects in one order. */
function ordered(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(ordered)
  const members = value as Members
  return Object.fromEntries(
    Object.keys(members)
      .toSorted()
      .map(name => [name, ordered(members[name])]),
  )
}

/** The one text that equal values have. */
export const stable = (value: unknown): string => JSON.stringify(ordered(value)) ?? 'null'

/** The texts of saved rows. These never change, and copies of the records share them. */
const texts = new WeakMap<object, string>()

/** All that counts, by name: not the history, not where the copy is, not the settings of its computer. */
export function contentOf(records: BusinessRecords): Members {
  const content = Object.fromEntries(Object.entries(records).filter(([name, value]) => !APART.includes(name) && value !== undefined))
  return { ...content, preferences: omit(records.preferences, ...LOCAL_PREFERENCES) }
}

const known = new WeakMap<BusinessRecords, string>()

/** The digest of all that counts. `saved`: these records never change any more, so their texts are kept. */
export function hash(records: BusinessRecords, { saved = false } = {}): string {
  const found = known.get(records)
  if (found) return found
  const sum = createHash('sha256')
  const textOf = (row: unknown) => {
    const isRow = typeof row === 'object' && row !== null
    const text = (isRow ? texts.get(row) : undefined) ?? stable(row)
    if (saved && isRow) texts.set(row, text)
    return text
  }
  const content = contentOf(records)
  const names = Object.keys(content).toSorted()
  for (const [i, name] of names.entries()) {
    const value = content[name]
    sum.update(`${i ? ',' : '{'}${JSON.stringify(name)}:`)
    if (!Array.isArray(value)) sum.update(stable(value))
    else {
      sum.update('[')
      for (const [i, row] of value.entries()) sum.update((i ? ',' : '') + textOf(row))
      sum.update(']')
    }
  }
  const digest = sum.update('}').digest('hex')
  if (saved) known.set(records, digest)
  return digest
}
