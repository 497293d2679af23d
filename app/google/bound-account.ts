// Which Google account the open business belongs to. The key in the protected store must be the one that the business was opened with:
// then, and only then, the account can stand in for the Owner's password.

import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { isOwner, user } from '../records/users/users.ts'
import type { BindingOutcome } from '../shared/cloud.ts'
import type { BusinessProfile } from '../shared/installation.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { bindings, isSameKey, keyHash, type PersonalBinding } from './bindings.ts'
import type { Store } from './store.ts'

/** Whether a business opens with a Google account without being a cloud company. */
export const isPersonal = ({ cloud114 }: Pick<BusinessRecords, 'cloud114'>, { googleLocal, authMode }: BusinessProfile): boolean =>
  !cloud114 && googleLocal === true && authMode === 'google'

export interface BoundAccount {
  /** Reads the store for the open business; done at every opening. Never fails: `outcome` tells. */
  confirm(): Promise<string | undefined>
  readonly outcome: BindingOutcome
  /** The account, as long as all that was confirmed still holds. */
  readonly accountId: string | undefined
  /** Its Owner's id on this computer. */
  readonly ownerId: string | undefined
  forget(): void
}

type Confirmed = Omit<PersonalBinding, 'key' | 'ready' | 'version' | 'pendingRecovery'> & { keyHash: string }

export function createBoundAccount(main: Main, carrier: Carrier, store: Store): BoundAccount {
  let confirmed: Confirmed | undefined
  let outcome: BindingOutcome = 'no-match'

  const answersFor = (id: string) => isOwner(user(main.records, id))

  async function read(): Promise<BindingOutcome> {
    if (!isPersonal(main.records, main.profile)) return 'no-match'
    const unchanged = main.session()
    const saved = await store.load()
    try {
      unchanged()
    } catch {
      return 'state-changed'
    }
    const { id } = main.profile
    const { installationId } = main.records
    const own = bindings((saved?.['cloud114'] as { personalProfiles?: unknown } | undefined)?.personalProfiles).filter(
      binding => binding.ready && binding.profileId === id && binding.installationId === installationId && answersFor(binding.ownerId),
    )
    const [binding] = own
    if (!binding || own.length > 1) return 'no-match'
    if (!isSameKey(binding.key, carrier.session.key)) return 'key-mismatch'
    const { accountId, ownerId } = binding
    confirmed = { accountId, profileId: id, installationId, ownerId, keyHash: keyHash(carrier.session.key) }
    return 'accepted'
  }

  function current(): Confirmed | undefined {
    try {
      const holds =
        confirmed &&
        isPersonal(main.records, main.profile) &&
        main.profile.id === confirmed.profileId &&
        main.records.installationId === confirmed.installationId &&
        answersFor(confirmed.ownerId) &&
        keyHash(carrier.session.key) === confirmed.keyHash
      return holds ? confirmed : undefined
    } catch {
      // Nothing is open.
      return undefined
    }
  }

  return {
    async confirm() {
      confirmed = undefined
      outcome = 'no-match'
      try {
        outcome = await read()
      } catch {
        outcome = 'read-refused'
      }
      return current()?.accountId
    },
    get outcome() {
      return outcome
    },
    get accountId() {
      return current()?.accountId
    },
    get ownerId() {
      return current()?.ownerId
    },
    forget() {
      confirmed = undefined
      outcome = 'no-match'
    },
  }
}
