import { isMembers } from '../records/helpers.ts'

const ABOUT_WORKERS: ReadonlySet<string> = new Set([
  'workerIds',
  'staffWork',
  'workLocation',
  'workerSummary',
  'workerCost',
  // How much of an invoice each worker earned, by worker id.
  'attributionAdjustments',
])

/** What a document needs to say whom it is for. */
const RECIPIENT: ReadonlySet<string> = new Set([
  'id',
  'name',
  'address',
  'email',
  'phone',
  'type',
  'companyName',
  'firstName',
  'lastName',
  'postcode',
])

type Members = Record<string, unknown>

/**
 * Leaves out what is said of workers, or of clients, however deep it lies: in snapshots, templates, log entries.
 * It walks through all records at every save, so it copies only what has to change.
 */
export function hideMembers<T>(value: T, hide: { workers: boolean; clients: boolean }): T {
  if (Array.isArray(value)) {
    const entries = value.map(entry => hideMembers(entry, hide))
    return entries.some((entry, i) => entry !== value[i]) ? (entries as T) : value
  }
  if (!isMembers(value)) return value

  const names = Object.keys(value)
  let copy: Members | undefined
  for (const name of names) {
    const member = value[name]
    const hidden = hide.workers && ABOUT_WORKERS.has(name)
    const shown = hideMembers(hide.clients && name === 'client' && isMembers(member) ? pick(member, RECIPIENT) : member, hide)
    if (!copy && (hidden || shown !== member))
      copy = Object.fromEntries(names.slice(0, names.indexOf(name)).map(name => [name, value[name]]))
    if (copy && !hidden) copy[name] = shown
  }
  return (copy as T | undefined) ?? value
}

export const pick = <T extends object>(from: T, names: ReadonlySet<string>): T =>
  Object.fromEntries(Object.entries(from).filter(([name]) => names.has(name))) as T

export const omit = <T extends object>(from: T, ...names: readonly string[]): T =>
  Object.fromEntries(Object.entries(from).filter(([name]) => !names.includes(name))) as T
