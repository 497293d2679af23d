import type { NotebookEntry, User } from './records.ts'

/** Whether a reminder of this user is due and was neither done nor put away. Those of others never are. */
export const isMissed = (entry: NotebookEntry, { id }: Pick<User, 'id'>, time: number): boolean =>
  entry.authorId === id &&
  entry.kind === 'reminder' &&
  entry.due !== '' &&
  Date.parse(entry.due) <= time &&
  !entry.completed &&
  !entry.dismissed
