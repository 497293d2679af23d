// Opens the business that belongs to a Google account, or makes it. It is a local business like any other; only the key lies in the
// protected store too, so that its owner needs no password.
// 1 which link the account has, and which business that is
// 2 the business opens with the key of the link, or begins with it where there is none yet
// 3 the settings and the link say that it opens with Google
// 4 the protected store is read once more: what it says now must open what is open
// Whatever fails: the business closes, another one is the chosen one as before, and a link that nothing was made for is gone.

import { randomBytes, randomUUID } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
import type { Carrier, Entrant } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { initialize, isOwner, user } from '../records/users/users.ts'
import type { BusinessProfile } from '../shared/installation.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import type { PublicState } from '../shared/state.ts'
import type { VaultEnvelope } from '../vault/envelope.ts'
import { slot } from '../vault/key-slots.ts'
import { recoveryToken, wrapRecovery } from '../vault/recovery-key.ts'
import { displayName, type PersonalBinding } from './bindings.ts'
import type { BoundAccount } from './bound-account.ts'
import { failed } from './diagnostics.ts'
import { openUser } from './gate.ts'
import { opensWithGoogle, type PersonalVaults } from './personal-vaults.ts'
import type { PersonalContext, PersonalOpening, SignedIn } from './signed-in.ts'

export interface PersonalMeans {
  main: Main
  carrier: Carrier
  vaults: PersonalVaults
  boundAccount: BoundAccount
}

export const nameOf = (person: Pick<PersonalContext, 'displayName' | 'email'>): string =>
  displayName(person.displayName) || displayName(person.email.slice(0, 80)) || 'Google account'

/** Whoever answers for the records. The vault file must know just the people who may open them. */
export function ownerOf(records: BusinessRecords, { userSlots = [] }: VaultEnvelope, ownerId: string): User {
  const active = records.access.users.filter(other => other.active)
  const areKnown =
    userSlots.length === active.length &&
    active.every(({ id, slot }) =>
      isDeepStrictEqual(
        slot,
        userSlots.find(other => other.id === id),
      ),
    )
  const owner = user(records, ownerId)
  if (!owner || !isOwner(owner) || !areKnown || records.cloud114) throw failed('GOOGLE_LOCAL_PROFILE_BINDING')
  return owner
}

/** Another business is the chosen one, and stays it unless `work` fails. */
export async function choosing<T>(main: Main, id: string, work: () => Promise<T>): Promise<T> {
  const before = main.metadata.activeBusinessId
  const choose = (chosen: string) => {
    if (main.metadata.activeBusinessId !== chosen) main.changeMetadata(metadata => void (metadata.activeBusinessId = chosen))
  }
  choose(id)
  try {
    return await work()
  } catch (error) {
    try {
      choose(before)
    } catch {
      // The locked screen offers the other business first, and all of them.
    }
    throw error
  }
}

const cantDecrypt = (error: unknown) => (error as Error).message.includes('unable to authenticate data')

type Opening = Omit<PersonalOpening, 'reportStage'> & Partial<Pick<PersonalOpening, 'reportStage'>>

/** `separate`: the business that was reserved for the account, beside others. */
export async function openPersonal(
  { main, carrier, vaults, boundAccount }: PersonalMeans,
  opening: Opening,
  account: SignedIn,
  separate?: string,
): Promise<PublicState> {
  const { accountId, existingOnly, reportStage = () => {} } = opening
  const check = () => {
    opening.check()
    if (account.status().account?.id !== accountId) throw failed('GOOGLE_SESSION_CHANGED')
  }

  function entrant(binding: PersonalBinding): Entrant {
    let sealed: VaultEnvelope | undefined
    return {
      key(found) {
        sealed = found
        return { key: Buffer.from(binding.key, 'base64') }
      },
      signIn(records) {
        check()
        // One that is on its way to the cloud opens too: nobody has to know a password, and somebody has to finish that.
        const isLocal = !records.sync99
        if (records.installationId !== binding.installationId || (existingOnly && !isLocal)) throw failed('GOOGLE_LOCAL_PROFILE_BINDING')
        return ownerOf(records, sealed!, binding.ownerId)
      },
    }
  }

  async function openExisting(profile: BusinessProfile, binding: PersonalBinding): Promise<PublicState> {
    if (vaults.changed(binding) !== undefined) throw failed('GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED')
    if (!binding.ready && !binding.pendingRecovery) throw failed('GOOGLE_LOCAL_LINK_RETRY_REQUIRED')
    try {
      return await carrier.open(entrant(binding))
    } catch (error) {
      // A store refuses another key before anything is decrypted: what fails after that is damaged. Of a plain file nobody can tell.
      if (cantDecrypt(error) && vaults.hasStore(profile)) throw failed('LOCAL_OBJECT_RECORDS')
      if (!cantDecrypt(error) && (error as { code?: string }).code !== 'LOCAL_OBJECT_KEY') throw error
      vaults.misfits(profile, binding)
      throw failed('GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED')
    }
  }

  /** Begins the business, and the link with it. */
  async function begin(profile: BusinessProfile): Promise<[PersonalBinding, PublicState]> {
    const isFree = () => vaults.isReserved(profile) || vaults.untouched()?.id === profile.id
    if (!isFree()) throw failed('GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED')
    const records = carrier.newRecords()
    const { installationId } = records
    const name = nameOf(opening)
    records.preferences.offline = false
    records.company.name = name
    const key = randomBytes(32)
    const pendingRecovery = recoveryToken()
    const binding: PersonalBinding = {
      version: 1,
      accountId,
      profileId: profile.id,
      key: key.toString('base64'),
      ownerId: randomUUID(),
      installationId,
      ready: false,
      pendingRecovery,
    }
    // First, so that no business is ever left whose key nobody has.
    await account.rememberPersonal(binding)
    try {
      check()
      const state = await carrier.begin({
        key,
        records,
        vault: { recovery: wrapRecovery(key, pendingRecovery, installationId) },
        async signIn(begun) {
          const owner: User = { id: binding.ownerId, name, role: 'Owner', active: true, permissions: [] }
          // Until its user chooses one, nobody knows a password.
          owner.slot = await slot(owner.id, name, randomBytes(48).toString('base64url'), key, installationId)
          check()
          if (!isFree()) throw failed('GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED')
          initialize(begun).access.users.push(owner)
          return owner
        },
      })
      return [binding, state]
    } catch (error) {
      key.fill(0)
      if (!vaults.exists(profile)) await account.forgetPersonal(binding)
      throw error
    }
  }

  async function open(profile: BusinessProfile, binding: PersonalBinding | undefined): Promise<[PersonalBinding, PublicState]> {
    if (!binding) return begin(profile)
    // Nobody has to know a password, or have saved the recovery key: the account's key opens the copies too.
    const recovered = binding.ready && vaults.isLost(profile) && (await carrier.recover(entrant(binding)))
    if (recovered) return [binding, recovered]
    if (vaults.exists(profile)) return [binding, await openExisting(profile, binding)]
    const wasMade = existingOnly || binding.ready || profile.vaultCreated || !binding.pendingRecovery
    if (wasMade) throw failed('GOOGLE_LOCAL_PROFILE_MISSING_RECOVERY_REQUIRED')
    // The program ended before there was a business for this link.
    await account.forgetPersonal(binding)
    check()
    return begin(profile)
  }

  async function enter(profile: BusinessProfile, known: PersonalBinding | undefined): Promise<PublicState> {
    const [binding, opened] = await open(profile, known)
    try {
      reportStage('binding-check')
      check()
      if (!existingOnly) {
        if (!opensWithGoogle(main.profile)) main.changeMetadata(() => markAsPersonal(main.profile))
        if (!binding.ready) await account.rememberPersonal({ ...binding, ready: true })
      }
      const confirmed = await boundAccount.confirm()
      check()
      if (confirmed !== accountId) throw failed('GOOGLE_LOCAL_PROFILE_BINDING_UNCONFIRMED', { bindingOutcome: boundAccount.outcome })
      reportStage('workspace-start', 'accepted')
      return existingOnly ? opened : main.publicState()
    } catch (error) {
      await carrier.lock({ staysSignedIn: true })
      throw error
    }
  }

  reportStage('personal-prepare')
  if (openUser(main) || main.workspace.mode === 'usb') throw failed('GOOGLE_SESSION_CHANGED')
  check()
  const [known, ...others] = (await account.personalBindings()).filter(other => other.accountId === accountId)
  check()
  if (others.length) throw failed('GOOGLE_LOCAL_PROFILE_CHOICE_REQUIRED')
  if (existingOnly && !known?.ready) throw failed('GOOGLE_LOCAL_PROFILE_BINDING')
  const profile = known || separate !== undefined ? vaults.profile(known?.profileId ?? separate!) : vaults.untouched()
  if (!profile && !known) throw failed('GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED')
  if (!profile || (existingOnly && !opensWithGoogle(profile))) throw failed('GOOGLE_LOCAL_PROFILE_BINDING')
  return choosing(main, profile.id, () => enter(profile, known))
}

function markAsPersonal(profile: BusinessProfile) {
  delete profile.googleLocalCreationPending
  Object.assign(profile, { authMode: 'google', googleLocal: true })
}
