import type { Restored } from '../records/rules.ts'

/** Whose writer is no user here would remind nobody any more: such notes go to whoever brings the records back. */
export const restored: Restored = (records, by) => {
  if (!by) return
  const users = new Set(records.access.users.map(({ id }) => id))
  records.notebook = records.notebook.map(entry => (users.has(entry.authorId) ? entry : { ...entry, authorId: by.id }))
}
