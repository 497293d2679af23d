// Who works in a cloud company: asking to join one, and what its Owner says to that. The service decides; here the answers are checked.

import type { Main } from '../contract.ts'
import { failed } from '../google/diagnostics.ts'
import { openUser } from '../google/gate.ts'
import { isMembers } from '../records/helpers.ts'
import { isOwner } from '../records/users/users.ts'
import type { Mark, TeamAction, TeamReply, TeamStatus } from '../shared/cloud.ts'
import type { Reply } from './account.ts'
import type { Entry } from './entry.ts'
import { invalidReply, isId } from './replies.ts'

const JOINING = ['request', 'invitations', 'accept', 'decline'] as const satisfies TeamAction[]
const OWNERS = ['members', 'review', 'invite', 'cancel', 'remove'] as const satisfies TeamAction[]
const has = <T extends string>(list: readonly T[], value: unknown): value is T => list.some(entry => entry === value)

const MOST = 1000
const LONGEST = 320

// ---- Answers

function text(value: unknown): string {
  if (typeof value !== 'string' || !value.trim() || value.length > LONGEST) throw invalidReply()
  return value
}
function id(value: unknown): string {
  if (!isId(value)) throw invalidReply()
  return value
}
function mark(value: unknown): Mark {
  return typeof value === 'number' && Number.isSafeInteger(value) ? value : text(value)
}
function rows<T>(value: unknown, read: (row: Reply) => T): T[] {
  if (!Array.isArray(value) || value.length > MOST) throw invalidReply()
  return value.map(row => read(members(row)))
}
function members(value: unknown): Reply {
  if (!isMembers(value)) throw invalidReply()
  return value
}

const CODE = /^TEAM(-[2-9A-HJ-NP-Z]{4}){4}$|^TEAM(-[0-9A-F]{6}){4}$/

/** The code by which an Owner finds whoever wants to join. */
export function codeIn({ code }: Reply): { code: string } {
  if (typeof code !== 'string' || !CODE.test(code)) throw invalidReply()
  return { code }
}

const read: { readonly [A in Exclude<TeamAction, 'access' | 'accept'>]: (reply: Reply) => TeamReply<A> } = {
  request: codeIn,
  invitations: ({ invitations }) => ({
    invitations: rows(invitations, row => ({ id: id(row['id']), company: { name: text(members(row['company'])['name']) } })),
  }),
  decline: () => ({}),
  members: reply => ({
    members: rows(reply['members'], ({ accountId, email, role }) => {
      if (role !== 'owner' && role !== 'admin') throw invalidReply()
      return { accountId: id(accountId), email: typeof email === 'string' ? email.slice(0, LONGEST) : '', role }
    }),
    invitations: rows(reply['invitations'], row => ({ id: id(row['id']), email: text(row['email']) })),
    revision: mark(reply['revision']),
  }),
  review: ({ email, company, review }) => ({
    email: text(email),
    company: { name: text(members(company)['name']) },
    review: mark(review),
  }),
  invite: () => ({}),
  cancel: () => ({}),
  remove: () => ({}),
}

// ---- The request

export const teamRequests = (main: Main, entry: Entry, refresh: () => Promise<TeamStatus>) =>
  async function ask(given: unknown): Promise<TeamReply> {
    const account = await entry.account()
    const { teamAccess, account: own, needsRefresh } = account.status()
    if (!teamAccess || !own || needsRefresh) throw failed('ACCOUNT114_TEAM_DISABLED')
    const { action, input = {}, ...others } = isMembers(given) ? given : { none: true }
    if (!isMembers(input) || Object.keys(others).length) throw failed('ACCOUNT114_REQUEST')

    const wasOpen = openUser(main) !== undefined
    const unchanged = wasOpen ? main.session() : () => {}
    const company = wasOpen ? main.records.cloud114?.company : undefined
    /** Who asked is still there, and the answer is about the same company. */
    const check = () => {
      let isSame = entry.isCurrent(account) && account.status().account?.id === own.id && (openUser(main) !== undefined) === wasOpen
      try {
        unchanged()
        isSame &&= !wasOpen || main.records.cloud114?.company === company
      } catch {
        isSame = false
      }
      if (!isSame) throw failed('TEAM_CONTEXT_CHANGED')
    }
    const send = async (route: string, value: object) => {
      const reply = await account.rpc(route, value, { check })
      check()
      return reply
    }

    async function answer(): Promise<TeamReply> {
      if (has(JOINING, action)) {
        const reply = await send(`team-${action}`, action === 'invitations' ? {} : { input })
        if (action !== 'accept') return read[action](reply)
        const joined = members(reply['company'])
        if (reply['state'] !== 'accepted') throw invalidReply()
        const context = await account.refreshContext()
        check()
        return { state: 'accepted', company: { ...(isId(joined['id']) && { id: joined['id'] }), name: text(joined['name']) }, context }
      }
      main.requireOpen()
      const { cloud114 } = main.records
      const isOurs = cloud114?.accountId === own!.id && company !== undefined
      const mayAsk = has(OWNERS, action) ? isOwner(main.user) : action === 'access' && main.user.role === 'Admin'
      if (!has(OWNERS, action) && action !== 'access') throw failed('ACCOUNT114_REQUEST')
      if (!isOurs || !mayAsk) throw failed('ACCOUNT114_FORBIDDEN')
      if (action === 'access') {
        const status = await refresh()
        check()
        return status
      }
      return read[action](await send(`team-${action}`, action === 'members' ? { company } : { company, input }))
    }

    try {
      return await answer()
    } finally {
      // What it lets somebody do may differ now, also after a refusal.
      if (openUser(main)) main.notify('state-changed')
    }
  }
