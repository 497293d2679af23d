// Businesses that open with a Google account, as the page asks for them, and the account in place of their Owner's password.

import type { Main } from '../contract.ts'
import { append } from '../records/activity/audit.ts'
import { fields, hasExactly } from '../records/helpers.ts'
import { user } from '../records/users/users.ts'
import type { PersonalChoices } from '../shared/cloud.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { PublicState } from '../shared/state.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { slot } from '../vault/key-slots.ts'
import * as profiles from '../vault/profiles.ts'
import { isPersonal } from './bound-account.ts'
import { failed } from './diagnostics.ts'
import { openUser } from './gate.ts'
import type { Accounts } from './join.ts'
import { linkExisting } from './personal-link.ts'
import { nameOf, openPersonal, type PersonalMeans } from './personal-business.ts'
import { personalVaults } from './personal-vaults.ts'
import type { PersonalContext, SignedIn } from './signed-in.ts'

const LONGEST_NAME = 68

interface Given extends Pick<PersonalMeans, 'carrier' | 'boundAccount'> {
  /** Proves that the account of the open business is still its Owner's. */
  confirm(): Promise<void>
  handed: Accounts
}

/** `root`: the user data folder. */
export function personalHandlers(main: Main, root: string, { carrier, boundAccount, confirm: confirmAccount, handed }: Given) {
  const vaults = personalVaults(main, root)
  const means: PersonalMeans = { main, carrier, vaults, boundAccount }

  async function signedIn(): Promise<SignedIn> {
    const account = await handed.signedIn?.()
    if (!account) throw failed('GOOGLE_LOCAL_PROFILE_UNAVAILABLE')
    return account
  }

  /** Somebody has signed in for records of their own, and may choose. */
  async function chooser() {
    const account = await signedIn()
    const context = account.personalContext()
    context.check()
    if (account.status().onboardingIntent !== 'personal') throw refusal('Choose personal Google sign-in before linking local records.')
    return { account, context }
  }

  async function choicesOf({ account, context }: Awaited<ReturnType<typeof chooser>>): Promise<PersonalChoices> {
    const active = await account.personalBindings()
    context.check()
    return vaults.choices(context.accountId, active)
  }

  /** Puts the link to a business aside that has become another one. The key is kept: it may be the last one to some copy. */
  async function retireStale(account: SignedIn, { accountId, check }: PersonalContext): Promise<PersonalContext> {
    const active = await account.personalBindings()
    check()
    const stale = vaults.stale(accountId, active)
    if (!stale) throw codedRefusal('GOOGLE_LOCAL_PROFILE_REVIEW_CHANGED')
    await account.retirePersonal(stale.binding, () => vaults.stale(accountId, [stale.binding])?.seen === stale.seen)
    return account.personalContext()
  }

  function reserve(person: PersonalContext, free: string | undefined): string {
    let id = free
    main.changeMetadata(metadata => {
      const name = nameOf(person)
      let label = name
      for (let n = 2; profiles.isLabelTaken(metadata.profiles, label, free); n++) label = `${name.slice(0, LONGEST_NAME)} (${n})`
      const profile = metadata.profiles.find(other => other.id === free) ?? profiles.add(metadata, root, label)
      Object.assign(profile, { label, googleLocalCreationPending: true })
      id = profile.id
    })
    return id!
  }

  /** Nothing came of it. */
  function release(id: string) {
    const profile = vaults.profile(id)
    if (profile && vaults.isReserved(profile)) {
      main.changeMetadata(metadata => void (metadata.profiles = metadata.profiles.filter(other => other.id !== id)))
    }
  }

  handed.personalBusinesses = {
    async open(opening, account) {
      await openPersonal(means, opening, account)
      // Whoever goes on with a saved sign-in is told by the answer.
      if (!opening.existingOnly) main.notify('google-start-changed', { ...account.status(), opened: true, nextAction: 'workspace' })
    },
  }

  return {
    'personal-google-choices': async () => choicesOf(await chooser()),

    async 'personal-google-link'(input) {
      const { profileId, userId, password, confirm, confirmRelink } = fields(input)
      const isSound =
        typeof profileId === 'string' &&
        typeof userId === 'string' &&
        typeof password === 'string' &&
        password.length <= 256 &&
        confirm === true &&
        (confirmRelink === undefined || confirmRelink === true)
      if (!isSound) throw refusal('Choose existing records and their Owner login, enter its current password and confirm.')
      if (openUser(main)) throw refusal('Lock before switching local accounts.')
      if (carrier.attempts.mustWait()) throw refusal('Too many attempts. Please wait a few seconds.')
      const found = await chooser()
      const { account, context } = found
      const { profiles: all, staleLink } = await choicesOf(found)
      if (staleLink && !confirmRelink) throw codedRefusal('GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED')
      const chosen = all.find(({ id, canLink, users }) => id === profileId && canLink && users.some(other => other.id === userId))
      if (!chosen) throw refusal('These records cannot be linked to this Google account. Use their existing local login.')
      const renew = () => (staleLink ? retireStale(account, context) : Promise.resolve(context))
      return linkExisting(means, { profileId, userId, password }, account, context, renew)
    },

    async 'personal-google-create'(input) {
      const isSound =
        (hasExactly(input, ['confirm']) || hasExactly(input, ['confirm', 'confirmRelink'])) &&
        Object.values(input).every(member => member === true)
      if (!isSound) throw refusal('Confirm a new separate empty profile. Existing records will remain separate.')
      if (openUser(main)) throw refusal('Close the current workspace before creating a separate profile.')
      const found = await chooser()
      const { account } = found
      let { context } = found
      const { canCreateSeparate, staleLink } = await choicesOf(found)
      if (!canCreateSeparate) throw refusal('This Google account already has local records, or the active business limit has been reached.')
      if (staleLink) {
        if (!('confirmRelink' in input)) throw codedRefusal('GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED')
        context = await retireStale(account, context)
      }
      const open = async (separate?: string): Promise<PublicState> => {
        const state = await openPersonal(means, { ...context, existingOnly: false }, account, separate)
        try {
          await account.completePersonalWorkspace(context)
          return state
        } catch (error) {
          await carrier.lock({ staysSignedIn: true })
          throw error
        }
      }
      if (vaults.untouched()) return { created: true, opened: true, state: await open() }
      const active = await account.personalBindings()
      context.check()
      const separate = reserve(context, vaults.reserved(active)?.id)
      try {
        return { created: true, opened: true, state: await open(separate) }
      } catch (error) {
        release(separate)
        throw error
      }
    },

    async 'offline-password-set'(input) {
      main.requireWrite()
      const { password, confirm } = fields(input)
      const { cloud114: company } = main.records
      const isSound = confirm === true && typeof password === 'string' && password.length >= 12 && password.length <= 256
      if (!isSound || !(company || isPersonal(main.records, main.profile))) {
        throw refusal('Choose a separate offline password of 12–256 characters and confirm.')
      }
      const unchanged = main.session()
      if (company) {
        const { account, needsRefresh } = (await signedIn()).status()
        if (account?.id !== company.accountId || needsRefresh) throw refusal('Confirm the Google account online first.')
      } else await confirmAccount()
      const { id, name } = main.user
      const changed = await slot(id, name, password, carrier.session.key, main.records.installationId)
      unchanged()
      main.requireWrite()
      const copy = main.copy()
      user(copy, id)!.slot = changed
      if (copy.cloud114) copy.cloud114.offlineConfigured = true
      append(copy, 'Configured optional offline password')
      main.commit(copy)
      main.changeMetadata(() => void (main.profile.offlineConfigured = true))
      return main.publicState()
    },
  } satisfies Partial<Handlers>
}
