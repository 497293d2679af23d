// The account's own business on this computer, as the store remembers it. A link holds the key of a vault: none is ever lost, and none
// changes but in the one way that it can.

import { binding as checked, bindings, isSame, type PersonalBinding, retire, retiredBindings } from '../google/bindings.ts'
import { failed } from '../google/diagnostics.ts'
import type { PersonalContext } from '../google/signed-in.ts'
import type { Journey } from '../shared/cloud.ts'
import type { CacheBinding } from './account.ts'
import { type Check, type Connection, sessionChanged } from './connection.ts'
import { sessionIn } from './replies.ts'

const MOST = 100

interface Options {
  connection: Connection
  isLive: boolean
  journey(): Journey | undefined
  /** Somebody is being signed in. */
  isBusy(): boolean
}

/** A link gets ready, and its recovery key is saved at some time. */
function mayBecome(earlier: PersonalBinding, later: PersonalBinding): boolean {
  const { pendingRecovery: one = '', ready: wasReady } = earlier
  const { pendingRecovery: other = '', ready } = later
  return (ready || !wasReady) && (one === other || !one || !other) && isSame({ ...later, pendingRecovery: one, ready: wasReady }, earlier)
}

export function personalLinks({ connection, isLive, journey, isBusy }: Options) {
  const { saved, capture, validSession } = connection
  const all = () => (isLive ? bindings(saved.current.personalProfiles) : [])

  return {
    of: (accountId: string) => all().find(link => link.accountId === accountId),
    /** Whether the account can open a business here. */
    isReady(accountId: string | undefined) {
      try {
        return all().some(link => link.ready && link.accountId === accountId)
      } catch {
        return false
      }
    },

    /** The account whose business opens without the service, even with a session that has ended. */
    openable(): string | undefined {
      const { session, profiles } = saved.current
      if (!isLive || !session) return undefined
      const { accountId } = sessionIn(session, saved.installationKey, { lapsed: true })
      const [only, ...others] = all().filter(link => link.ready && link.accountId === accountId)
      const isCompany = profiles.some(
        ({ environment, publishedLocal, ready, profileId }) =>
          environment === 'live' && publishedLocal && ready && profileId === only?.profileId,
      )
      return only && !others.length && !isCompany ? accountId : undefined
    },

    /** The company that the business has become since. */
    companyOf: ({ accountId, profileId, installationId, ownerId, key }: PersonalBinding): CacheBinding | undefined =>
      saved.current.profiles.find(
        cache =>
          cache.ready &&
          cache.environment === 'live' &&
          cache.publishedLocal &&
          cache.accountId === accountId &&
          cache.profileId === profileId &&
          cache.installationId === installationId &&
          cache.userId === ownerId &&
          cache.key === key,
      ),

    context(): PersonalContext {
      const session = validSession()
      if (!isLive || isBusy() || !session || !connection.hasContext) throw sessionChanged()
      const isCurrent = capture()
      const { email = '', displayName = '' } = saved.current.profile ?? {}
      return {
        accountId: session.accountId,
        email,
        displayName,
        check() {
          isCurrent()
          if (isBusy() || validSession() !== session) throw sessionChanged()
        },
      }
    },

    read: async () => bindings((await saved.read()).personalProfiles),

    async remember(given: PersonalBinding) {
      const { accountId } = validSession() ?? {}
      const added = checked(given)
      if (!isLive || journey() !== 'personal' || added.accountId !== accountId) throw failed('ACCOUNT114_FORBIDDEN')
      await saved.update(account => {
        if (account.session?.accountId !== accountId) throw sessionChanged()
        const links = bindings(account.personalProfiles)
        const earlier = links.find(({ profileId }) => profileId === added.profileId)
        if (links.some(other => other !== earlier && other.accountId === accountId)) throw failed('GOOGLE_LOCAL_PROFILE_CHOICE_REQUIRED')
        if (earlier ? !mayBecome(earlier, added) : links.length >= MOST) throw failed('GOOGLE_LOCAL_PROFILE_BINDING')
        account.personalProfiles = [...links.filter(other => other !== earlier), added]
      })
    },

    async forget(reserved: PersonalBinding, instead?: PersonalBinding) {
      await connection.ready()
      await saved.update(account => {
        const links = bindings(account.personalProfiles)
        const found = links.find(other => isSame({ ...other, ready: reserved.ready }, reserved))
        if (found) account.personalProfiles = [...links.filter(other => other !== found), ...(instead ? [checked(instead)] : [])]
      })
    },

    /** Puts a link aside, with its key, if `verify` still agrees at that moment. */
    retire: (expected: PersonalBinding, verify: () => boolean, check: Check) =>
      saved.update(account => {
        check()
        if (!verify()) throw failed('GOOGLE_LOCAL_PROFILE_REVIEW_CHANGED')
        const { active, retired } = retire(bindings(account.personalProfiles), retiredBindings(account.retiredPersonalProfiles), expected)
        Object.assign(account, { personalProfiles: active, retiredPersonalProfiles: retired })
      }),
  }
}
