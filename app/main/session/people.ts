// Records can go back: to a copy that somebody chooses, or to an older vault that a synchronised folder brings. Their people must not go back
// with them. Whoever was shut out since would get in as he was, and read all that is saved from then on. So other records of the business
// that have more are heard on who gets in.

import type { Main } from '../../contract.ts'
import { goesOnFrom, logEnd } from '../../records/activity/newest.ts'
import { isOwner } from '../../records/users/users.ts'
import type { BusinessRecords, User } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { translator } from '../../shared/texts/translator.ts'
import { unwrap } from '../../vault/key-slots.ts'

type Access = BusinessRecords['access']

const entryOf = (user: User | undefined) => user && JSON.stringify([user.active, user.role, user.permissions, user.slot?.wrapped])

/** Refuses whom newer records don't let in with this password. An Owner stays one: nobody else could let him in again. */
export async function requireKnown(me: User, { access, installationId }: BusinessRecords, password: unknown): Promise<void> {
  const other = access.users.find(({ id }) => id === me.id)
  if (isOwner(me) && isOwner(other)) return
  const isSame = other?.slot?.wrapped === me.slot?.wrapped
  // He may have got the same password once more.
  const key = isSame || !other?.active ? undefined : await unwrap(other.slot, password, installationId).catch(() => undefined)
  key?.fill(0)
  if (!other?.active || !(isSame || key)) throw refusal('User disabled or credentials have changed.')
}

/**
 * Who gets into records from now on, where `known` has something that they lack: the people of `known`, if it has all that these have.
 * Where each has something of its own, or passwords of another key, nobody can tell which of them is right. Then whoever differs waits until
 * somebody lets him in again, but for Owners in both. Whoever is at it keeps the password that he has just typed.
 */
export function peopleOf(records: BusinessRecords, known: BusinessRecords, me: User, isSameKey: boolean): Access {
  const { access } = records
  if (goesOnFrom(records, logEnd(known))) return access
  const others = known.access.users
  if (isSameKey && goesOnFrom(known, logEnd(records))) {
    // Somebody else may have his old name by now.
    const mine = ({ name, role, permissions }: User): User => ({
      ...me,
      name,
      role,
      permissions,
      ...(me.slot && { slot: { ...me.slot, name } }),
    })
    return { ...access, users: others.map(other => (other.id === me.id ? mine(other) : other)) }
  }
  const isRight = (user: User) => {
    const other = others.find(({ id }) => id === user.id)
    return user.id === me.id || (isOwner(user) && isOwner(other)) || entryOf(user) === entryOf(other)
  }
  // Where the ownership went to somebody else in one of them, nobody may be left who could let the others in.
  const keeps = access.users.some(user => isOwner(user) && isRight(user)) ? isRight : (user: User) => isRight(user) || isOwner(user)
  return { ...access, users: access.users.map(user => (keeps(user) ? user : { ...user, active: false })) }
}

/** Whose access is another one than before. */
export const changed = ({ users }: Access, after: Access): User[] =>
  after.users.filter(user => entryOf(users.find(({ id }) => id === user.id)) !== entryOf(user))

/** Whoever is at it has just logged in, and needn't hear of himself. */
export function tellPeople(main: Main, before: Access, after: Access, me: string): void {
  const isMissing = ({ id, active }: User) => active && !after.users.some(user => user.id === id)
  const others = [...changed(before, after), ...before.users.filter(isMissing)].filter(({ id }) => id !== me)
  const names = others.map(({ name }) => name)
  if (!names.length) return
  const message = translator(main.language)(
    'The copy gives these people different access from the records that were here: {names}. If one of them can’t log in now, an Owner or Admin gives them access again under “Users & Access”.',
    { names: names.join(', ') },
  )
  void main.ask({ type: 'info', title: 'ZRN Pane', message, buttons: ['Close'] })
}
