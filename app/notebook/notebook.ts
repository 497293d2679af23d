import { id as newId, oneOf, text, ticked } from '../records/helpers.ts'
import { assert, can } from '../records/users/users.ts'
import { instant, now } from '../shared/business-date.ts'
import { isMissed } from '../shared/notebook.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, NotebookEntry, User } from '../shared/records.ts'
import { LINK_TYPES, NOTE_KINDS, PRIORITIES } from '../shared/records/access.ts'
import { refusal } from '../shared/refusal.ts'
import type { Permission } from '../shared/rights.ts'

const MOST = 10_000

const LINKS = {
  client: ['clients.view', 'clients'],
  job: ['jobs.view', 'jobs'],
  invoice: ['invoices.view', 'documents'],
  worker: ['workers.view', 'workers'],
} as const satisfies Record<Exclude<NotebookEntry['linkType'], 'general'>, [Permission, keyof BusinessRecords]>

/** Whether an entry may point at a record: at one that is there and that its writer may see. */
function allowedLink(records: BusinessRecords, user: User, type: unknown, id: unknown): boolean {
  if (type === 'general') return !id
  const link = typeof type === 'string' && Object.hasOwn(LINKS, type) ? LINKS[type as keyof typeof LINKS] : undefined
  return link !== undefined && can(user, link[0]) && records[link[1]].some(record => record.id === id)
}

const mayChange = (user: User, { authorId }: NotebookEntry) => authorId === user.id || can(user, 'notes.admin')

type Input = Fields<'id' | 'kind' | 'text' | 'due' | 'priority' | 'pinned' | 'shared' | 'linkType' | 'linkId'>

export function save(records: BusinessRecords, input: Input, user: User): NotebookEntry {
  assert(user, 'notes.manage')
  const { notebook } = records
  const stored = notebook.find(({ id }) => id === input.id)
  if (stored && !mayChange(user, stored)) throw refusal('Only the author or notebook admin may edit this item.')

  const kind = oneOf(NOTE_KINDS, input.kind)
  const linkType = oneOf(LINK_TYPES, input.linkType || 'general')
  const linkId = text(input.linkId, 80)
  const written = text(input.text, 4000)
  if (!kind || !linkType || !written || !allowedLink(records, user, linkType, linkId)) {
    throw refusal('Check note type, text and accessible linked record.')
  }
  const due = input.due ? instant(input.due) : ''
  const entry: NotebookEntry = {
    ...stored,
    id: stored?.id ?? newId(),
    authorId: stored?.authorId ?? user.id,
    kind,
    text: written,
    due,
    priority: oneOf(PRIORITIES, input.priority, 'normal'),
    pinned: ticked(input.pinned),
    shared: ticked(input.shared),
    completed: stored?.completed ?? false,
    // With another time it can fall due again.
    dismissed: stored?.due === due && stored.kind === kind && stored.dismissed,
    linkType,
    linkId,
    updatedAt: now().toISOString(),
  }
  if (stored) notebook[notebook.indexOf(stored)] = entry
  else if (notebook.length >= MOST) throw refusal('Maximum 10,000 notebook entries.')
  else notebook.push(entry)
  return entry
}

const SNOOZES = [10, 60, 1440]

export function action(
  records: BusinessRecords,
  input: Fields<'id' | 'action' | 'minutes' | 'confirm'>,
  user: User,
  time = now().getTime(),
): NotebookEntry {
  assert(user, 'notes.manage')
  const entry = records.notebook.find(({ id }) => id === input.id)
  if (!entry || !mayChange(user, entry)) throw refusal('Note not accessible.')
  switch (input.action) {
    case 'snooze':
      if (!SNOOZES.includes(Number(input.minutes))) throw refusal('Choose 10 minutes, 1 hour or 1 day.')
      entry.due = new Date(time + Number(input.minutes) * 60_000).toISOString()
      entry.dismissed = false
      break
    case 'complete':
      entry.completed = !entry.completed
      entry.dismissed = false
      break
    case 'dismiss':
      entry.dismissed = true
      break
    case 'delete':
      if (input.confirm !== true) throw refusal('Confirm note deletion.')
      records.notebook = records.notebook.filter(other => other !== entry)
      break
    default:
      throw refusal('Unknown notebook action.')
  }
  return entry
}

/** The reminders that a user has missed. */
export const missed = ({ notebook }: Pick<BusinessRecords, 'notebook'>, user: User, time = now().getTime()): NotebookEntry[] =>
  notebook.filter(entry => isMissed(entry, user, time))
