import { candidate, reference } from '../../records/attachment-context.ts'
import { isMembers } from '../../records/helpers.ts'
import { isLasting } from '../../records/lasting.ts'
import type { Attachment, BusinessRecords } from '../../shared/records.ts'
import { fault } from './plain-path.ts'

/** A place in the records where an original may stand. */
export interface Slot {
  item: Attachment
  /** Changes the item. It may be one that never changes: so a copy takes its place. */
  put(changes: Partial<Attachment>): void
  /** Leaves the place empty, where it may be. */
  clear?: () => unknown
}

type Members = Record<string, unknown>

/** Records that were looked through before. They never change once they are saved. */
export type Known = Pick<WeakSet<object>, 'has'>
const NONE: Known = { has: () => false }

const list = (value: unknown, known: Known): Members[] =>
  Array.isArray(value) ? value.filter(entry => isMembers(entry) && !known.has(entry)) : []

function slot(owner: Members | unknown[], name: string | number): Slot[] {
  const place = owner as Record<string | number, unknown>
  const item = place[name] as Attachment | undefined
  if (!isMembers(item) || !item.data) return []
  const put: Slot['put'] = changes => void (place[name] = { ...item, ...changes })
  return [{ item, put, ...(name === 'photo' && { clear: () => Reflect.deleteProperty(place, name) }) }]
}

/** Everything that may hold an original, but for what is in `known`. What waits to go to a cloud counts as well. */
export function slots(records: BusinessRecords, known = NONE): Slot[] {
  const { sync99, cloudPublish116 } = records as { sync99?: { pending?: Waiting }; cloudPublish116?: Waiting }
  const all = [records, sync99?.pending?.snapshot?.fields, cloudPublish116?.snapshot?.fields].filter(isMembers) as Members[]
  return all.flatMap(fields => [
    ...documentSlots(fields['sourceDocuments'], known),
    ...list(fields['historicalReceivables'], known).flatMap(invoice => slot(invoice, 'original')),
    ...list(fields['expenses'], known).flatMap(expense => slot(expense, 'attachment')),
    ...list(fields['workers'], known).flatMap(worker => [...slot(worker, 'photo'), ...documentSlots(worker['documents'])]),
  ])
}

interface Waiting {
  snapshot?: { fields?: Members }
}

const documentSlots = (documents: unknown, known = NONE) =>
  Array.isArray(documents) ? documents.flatMap((document: object, i) => (known.has(document) ? [] : slot(documents, i))) : []

const MOST = 100_000
const DEEPEST = 90

/**
 * Throws if a reference stands anywhere else: nobody would copy its original along with the records. The activity log, most of the
 * records, never takes over what may hold one.
 */
export function requireOnlyInSlots(records: BusinessRecords, found: readonly Slot[], known = NONE): void {
  const allowed = new Set<unknown>(found.map(({ item }) => item.data))
  let references = 0
  function walk(value: unknown, depth: number) {
    if (typeof value !== 'object' || value === null || isLasting(value) || known.has(value)) return
    if (depth > DEEPEST) throw fault('LOCAL_OBJECT_RECORDS')
    if (candidate(value)) {
      if (!allowed.has(value) || !reference(value) || ++references > MOST) throw fault('LOCAL_OBJECT_REFERENCE')
      return
    }
    for (const name in value) walk((value as Members)[name], depth + 1)
  }
  walk({ ...records, activity: [] }, 0)
}
