import type { Carrier } from '../carrier.ts'
import type { Identity, Main } from '../contract.ts'
import { isOwner } from '../records/users/users.ts'
import { refusal } from '../shared/refusal.ts'
import { isSameKey, type PersonalBinding } from './bindings.ts'
import type { BoundAccount } from './bound-account.ts'
import type { SignedIn } from './signed-in.ts'
import type { Store } from './store.ts'

interface Means {
  carrier: Carrier
  boundAccount: BoundAccount
  accountStore: Store
  /** Whether this release has accounts; without them the Owner's password counts. */
  isOffered(): boolean
  signedIn(): Promise<SignedIn>
}

/** The Google account that a business opens with, in place of its Owner's password. */
export const personalIdentity = (main: Main, { carrier, boundAccount, accountStore, isOffered, signedIn }: Means): Identity => ({
  owns: () => isOffered() && boundAccount.ownerId === main.user.id,

  async confirm() {
    const unchanged = main.session()
    const account = await signedIn()
    await account.confirmPersonalIdentity()
    const { account: who, needsRefresh, errorCode } = account.status()
    const links = await account.personalBindings()
    unchanged()
    const own = links.find(
      link =>
        link.ready &&
        link.accountId === who?.id &&
        link.profileId === main.profile.id &&
        link.installationId === main.records.installationId &&
        link.ownerId === main.user.id,
    )
    if (needsRefresh || errorCode || !own || !isOwner(main.user)) {
      throw refusal('Sign in again with the Google account linked to these local records.')
    }
    if (!isSameKey(own.key, carrier.session.key)) throw refusal('The saved Google profile needs recovery.')
  },

  /** Whoever has the recovery key needs no account: from then on it is a business like any other, which can be linked anew. */
  async rekeyed(old) {
    const { activeBusinessId } = main.metadata
    if (!main.profile.googleLocal) return
    const key = Buffer.from(old).toString('base64')
    main.changeMetadata(({ profiles }) => {
      const profile = profiles.find(({ id }) => id === activeBusinessId)
      if (!profile) return
      profile.authMode = 'local'
      delete profile.googleLocal
      delete profile.offlineConfigured
    })
    await accountStore.update(record => {
      const section = record['cloud114'] as { personalProfiles?: PersonalBinding[] } | undefined
      const links = section?.personalProfiles
      if (links) section.personalProfiles = links.filter(link => !(link.profileId === activeBusinessId && link.key === key))
      return record
    })
  },
})
