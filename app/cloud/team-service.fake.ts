// The people of the companies of the test service: who asks to join, is invited, works there and leaves.

import { hash, randomInt, randomUUID } from 'node:crypto'
import { now } from '../shared/business-date.ts'
import { ensure, type Json, members } from './service-checks.fake.ts'

interface Company {
  id: string
  name: string
  members: Map<string, 'owner' | 'admin'>
}
interface Member {
  accountId: string
  installationKey: string
}

const SIGNS = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ'
const HALF_AN_HOUR = 30 * 60_000
const GRANT = 60_000

export function teamService(companies: ReadonlyMap<string, Company>, emailOf: (accountId: string) => string | undefined) {
  /** By their codes. */
  const requests = new Map<string, { accountId: string; expires: number }>()
  const invitations = new Map<string, { company: string; accountId: string }>()

  const of = ({ id }: Company) => [...invitations].filter(([, { company }]) => company === id)
  /** Differs as soon as anybody comes or goes. */
  const revision = (company: Company) => hash('sha256', JSON.stringify([[...company.members], of(company)]))
  function requester({ id }: Company, code: unknown): string {
    const found = requests.get(String(code))
    ensure(found && found.expires > now().getTime(), 'ACCOUNT114_TEAM_REQUEST', 404)
    ensure(!companies.get(id)?.members.has(found.accountId), 'ACCOUNT114_TEAM_MEMBER', 409)
    return found.accountId
  }
  const review = (company: Company, code: unknown) => hash('sha256', `${company.id} ${String(code)} ${requester(company, code)}`)
  function invitation({ accountId }: Member, { input }: Json) {
    const { confirm, id } = members(input, 'confirm', 'id')
    const found = invitations.get(String(id))
    ensure(confirm === true && found?.accountId === accountId, 'ACCOUNT114_INVITATION', 404)
    invitations.delete(String(id))
    const company = companies.get(found.company)
    ensure(company)
    return company
  }

  return {
    personal: {
      'team-request'({ accountId }: Member, value: unknown) {
        const { confirm, format } = members(members(value, 'input').input, 'confirm', 'format')
        ensure(confirm === true && format === 'short-v1')
        const group = () => Array.from({ length: 4 }, () => SIGNS[randomInt(SIGNS.length)]).join('')
        const code = ['TEAM', group(), group(), group(), group()].join('-')
        requests.set(code, { accountId, expires: now().getTime() + HALF_AN_HOUR })
        return { code }
      },
      'team-invitations': ({ accountId }: Member, value: unknown) => ({
        invitations: [...(members(value) && invitations)].flatMap(([id, { company, accountId: invited }]) =>
          invited === accountId ? [{ id, company: { name: companies.get(company)?.name } }] : [],
        ),
      }),
      'team-accept'(member: Member, value: unknown) {
        const company = invitation(member, members(value, 'input'))
        company.members.set(member.accountId, 'admin')
        return { state: 'accepted', company: { id: company.id, name: company.name } }
      },
      'team-decline'(member: Member, value: unknown) {
        invitation(member, members(value, 'input'))
        return {}
      },
    },

    ofCompany: {
      'team-members': {
        owner: true,
        work: (company: Company) => ({
          members: [...company.members].map(([accountId, role]) => ({ accountId, email: emailOf(accountId), role })),
          invitations: of(company).map(([id, { accountId }]) => ({ id, email: emailOf(accountId) })),
          revision: revision(company),
        }),
      },
      'team-review': {
        owner: true,
        more: ['input'],
        work(company: Company, { input }: Json) {
          const { code } = members(input, 'code')
          return { email: emailOf(requester(company, code)), company: { name: company.name }, review: review(company, code) }
        },
      },
      'team-invite': {
        owner: true,
        more: ['input'],
        work(company: Company, { input }: Json) {
          const { confirm, code, review: reviewed } = members(input, 'confirm', 'code', 'review')
          ensure(confirm === true && reviewed === review(company, code), 'ACCOUNT114_TEAM_CHANGED', 409)
          invitations.set(randomUUID(), { company: company.id, accountId: requester(company, code) })
          requests.delete(String(code))
          return {}
        },
      },
      'team-cancel': {
        owner: true,
        more: ['input'],
        work(company: Company, { input }: Json) {
          const { confirm, id, revision: reviewed } = members(input, 'confirm', 'id', 'revision')
          ensure(confirm === true && reviewed === revision(company), 'ACCOUNT114_TEAM_CHANGED', 409)
          ensure(invitations.get(String(id))?.company === company.id && invitations.delete(String(id)))
          return {}
        },
      },
      'team-remove': {
        owner: true,
        more: ['input'],
        work(company: Company, { input }: Json) {
          const { confirm, accountId, revision: reviewed } = members(input, 'confirm', 'accountId', 'revision')
          ensure(confirm === true && reviewed === revision(company), 'ACCOUNT114_TEAM_CHANGED', 409)
          ensure(company.members.get(String(accountId)) === 'admin' && company.members.delete(String(accountId)))
          return {}
        },
      },
      'team-access': {
        work: ({ id, members }: Company, _: Json, { accountId, installationKey }: Member) => ({
          company: id,
          accountId,
          sessionInstallation: installationKey,
          role: members.get(accountId),
          write: true,
          onlineOnly: true,
          expiresAt: new Date(now().getTime() + GRANT).toISOString(),
        }),
      },
    },
  } as const
}
