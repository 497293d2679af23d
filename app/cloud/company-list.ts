// The companies of an account: which there are, how one opens or is made, and the keys of those that are on this computer.

import { failed } from '../google/diagnostics.ts'
import type { CloudCompany } from '../shared/cloud.ts'
import type { CacheBinding, CloudAccount, Companies, CompanyOpening, Reply } from './account.ts'
import { type Connection, sessionChanged } from './connection.ts'
import { companyIn, contextIn, invalidReply } from './replies.ts'

export interface CompanyDoors {
  offline(): boolean
  /** With what the service has of it. */
  openCompany(opening: CompanyOpening, pulled: Reply): Promise<void>
  /** With what is on this computer alone. Answers whether it did. */
  openCachedCompany(opening: CompanyOpening): Promise<boolean>
  originals: Pick<Companies, 'release'>
  isLive: boolean
}

export function companyList(connection: Connection, { offline, openCompany, openCachedCompany, originals, isLive }: CompanyDoors) {
  const { ready, capture, rpc, saved } = connection

  function find(company: string): CloudCompany {
    const found = connection.context.companies.find(({ id }) => id === company)
    if (!found) throw failed('ACCOUNT114_FORBIDDEN')
    return found
  }

  /** Asks which there are now. `otherwise`: what it means when the answer is about somebody else. */
  async function refresh(otherwise = 'ACCOUNT114_RESPONSE'): Promise<string> {
    await ready()
    const check = capture()
    const reply = await rpc('context', {}, { check })
    const { accountId } = connection.session ?? {}
    if (!accountId) throw sessionChanged()
    if (reply['accountId'] !== accountId) throw failed(otherwise)
    connection.setContext(contextIn(reply))
    return accountId
  }

  const remember: CloudAccount['remember'] = async (binding, { check = () => {} } = {}) => {
    check()
    await ready()
    const isCurrent = capture()
    const isListed = connection.context.companies.some(({ id }) => id === binding.company)
    const isOurs = connection.validSession()?.accountId === binding.accountId && isListed
    if (!isOurs || !connection.isConfirmed || (isLive && binding.environment !== 'live')) throw failed('ACCOUNT114_FORBIDDEN')
    await saved.update(account => {
      isCurrent()
      check()
      const others = account.profiles.filter(({ accountId, company }) => !(accountId === binding.accountId && company === binding.company))
      account.profiles = [...others, binding]
    })
  }

  return {
    refresh,
    remember,
    async forget({ accountId, company, profileId }: CacheBinding) {
      await saved.update(account => {
        account.profiles = account.profiles.filter(
          other => other.ready || other.accountId !== accountId || other.company !== company || other.profileId !== profileId,
        )
      })
    },
    read: async () => structuredClone((await saved.read()).profiles),

    async open(company: string, automatic: boolean): Promise<void> {
      await ready()
      const check = capture()
      find(company)
      if (offline()) throw failed('SYNC_OFFLINE')
      const accountId = await refresh('ACCOUNT114_ACCOUNT_CHANGED')
      check()
      const opening = { accountId, company: find(company), automatic }
      if (!(await openCachedCompany(opening))) {
        check()
        const pulled = await rpc('pull', { company }, { check })
        try {
          if (pulled['company'] !== company) throw invalidReply()
          await openCompany(opening, pulled)
        } finally {
          originals.release(pulled)
        }
      }
      check()
    },

    async create(name: string, requestId: string, { check = () => {} } = {}): Promise<CloudCompany> {
      check()
      const { canCreate, enrolmentPending } = connection.context
      if (!canCreate || enrolmentPending) throw failed('ACCOUNT114_CREATION_DISABLED')
      const reply = await rpc('create-company', { name, requestId }, { check })
      const company = companyIn(reply['company'])
      const { context } = connection
      const companies = [...context.companies.filter(({ id }) => id !== company.id), company]
      connection.setContext(contextIn({ ...context, companies }))
      return company
    },
  }
}
