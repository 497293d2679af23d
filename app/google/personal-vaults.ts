// What an account has to know of the businesses on this computer before one of them opens. Nothing is opened here, and nothing changed.

import { existsSync, readdirSync } from 'node:fs'
import { dirname } from 'node:path'
import type { Main } from '../contract.ts'
import { isUuid } from '../records/values.ts'
import type { PersonalChoices } from '../shared/cloud.ts'
import type { BusinessProfile } from '../shared/installation.ts'
import { fileVersion } from '../vault/file-content.ts'
import { isContainer } from '../vault/originals/database.ts'
import { entry } from '../vault/originals/plain-path.ts'
import * as profiles from '../vault/profiles.ts'
import { requireAvailable } from '../vault/storage-folder.ts'
import { directory, inspect } from '../vault/storage-inspection.ts'
import { readDirectory } from '../vault/vault-copy.ts'
import { keyHash, type PersonalBinding } from './bindings.ts'
import { failed } from './diagnostics.ts'

/** A link whose business isn't there any more in the form in which it was linked. */
export interface StaleLink {
  binding: PersonalBinding
  /** Another text as soon as anything about its vault file changes. */
  seen: string
}

/** Whether a business opens with Google, as far as the settings know. */
export const opensWithGoogle = ({ authMode, googleLocal }: BusinessProfile): boolean => authMode === 'google' && googleLocal === true
/** Whether a business is a company at the account service. */
export const isCompany = (profile: BusinessProfile) => profile.authMode === 'google' && !opensWithGoogle(profile)

export type PersonalVaults = ReturnType<typeof personalVaults>

/** `root`: the user data folder. */
export function personalVaults(main: Main, root: string) {
  /** Vaults that the key of a link didn't open: how each file looked. Another key may be the right one. */
  const misfits = new Map<string, string>()
  const pair = ({ profileId, key }: PersonalBinding) => `${profileId} ${keyHash(Buffer.from(key, 'base64'))}`

  const profile = (id: string) => main.metadata.profiles.find(other => other.id === id)

  /** Where a business lies. A link in place of the file could lead anywhere. */
  function file(of: BusinessProfile): string {
    try {
      requireAvailable(of)
    } catch (cause) {
      throw failed('GOOGLE_LOCAL_PROFILE_MISSING_RECOVERY_REQUIRED', { cause })
    }
    const path = profiles.file(main.metadata, root, of.id)
    const found = entry(path)
    if (found && !found.isFile()) throw failed('ACCOUNT114_CACHE_LOCATION_REFUSED')
    return path
  }

  /** Answers how the vault looks, if it isn't the one that was linked. */
  function changed(binding: PersonalBinding): string | undefined {
    const own = profile(binding.profileId)
    if (!own) throw failed('GOOGLE_LOCAL_PROFILE_REVIEW_CHANGED')
    const path = file(own)
    const { installationId, userSlots = [] } = readDirectory(path)
    if (!isUuid(installationId) || !userSlots.length) throw failed('GOOGLE_LOCAL_PROFILE_REVIEW_CHANGED')
    const seen = fileVersion(path)
    const isLinked =
      installationId === binding.installationId &&
      userSlots.some(({ id }) => id === binding.ownerId) &&
      // A recovery has given it another key, and a password of its own.
      (!binding.ready || opensWithGoogle(own)) &&
      misfits.get(pair(binding)) !== seen
    return isLinked ? undefined : seen
  }

  /** The account's link, if it leads to a business that has become another one. */
  function stale(accountId: string, active: readonly PersonalBinding[]): StaleLink | undefined {
    const [binding, ...others] = active.filter(other => other.accountId === accountId)
    if (!binding || others.length) return undefined
    try {
      const seen = changed(binding)
      return seen === undefined ? undefined : { binding, seen }
    } catch {
      return undefined
    }
  }

  /** Whether a business was only reserved for an account: then it can be taken, or given back. */
  function isReserved(of: BusinessProfile): boolean {
    const { id, label: _, googleLocalCreationPending, ...others } = of
    if (id === 'legacy' || googleLocalCreationPending !== true || Object.keys(others).length) return false
    try {
      return !readdirSync(dirname(file(of))).length
    } catch {
      return false
    }
  }
  const reserved = (active: readonly PersonalBinding[]) =>
    main.metadata.profiles.find(other => isReserved(other) && !active.some(({ profileId }) => profileId === other.id))

  /** The first business, if nobody has begun anything here. */
  const untouched = () => (main.metadata.profiles.length === 1 ? profiles.unusedLegacyPlaceholder(main.metadata, root) : undefined)

  function users(of: BusinessProfile): { id: string; name: string }[] {
    try {
      return directory(file(of)).users
    } catch {
      return []
    }
  }

  return {
    profile,
    exists: (of: BusinessProfile) => existsSync(file(of)),
    /** Whether its vault is damaged or gone. */
    isLost: (of: BusinessProfile) => opensWithGoogle(of) && inspect(file(of), true).recoveryRequired,
    hasStore: (of: BusinessProfile) => isContainer(file(of)),
    changed,
    stale,
    isReserved,
    reserved,
    untouched,
    /** The key of this link didn't open the vault as it lies there. */
    misfits: (of: BusinessProfile, binding: PersonalBinding) => void misfits.set(pair(binding), fileVersion(file(of))),

    /** What somebody who has signed in can choose from. */
    choices(accountId: string, active: readonly PersonalBinding[]): PersonalChoices {
      const own = active.filter(other => other.accountId === accountId)
      const left = stale(accountId, active)
      const canLink = (of: BusinessProfile) => {
        const link = active.find(({ profileId }) => profileId === of.id)
        const isFree = !link || (link.accountId === accountId && (!link.ready || link === left?.binding))
        return (
          isFree && of.status !== 'archived' && !isCompany(of) && (left !== undefined || own.every(({ profileId }) => profileId === of.id))
        )
      }
      const hasRoom = main.metadata.profiles.length < profiles.MAX_BUSINESSES || reserved(active) !== undefined
      return {
        profiles: main.metadata.profiles.map(of => {
          const known = users(of)
          return { id: of.id, label: of.label, users: known, canLink: known.length > 0 && canLink(of) }
        }),
        canCreateSeparate: (!own.length || left !== undefined) && hasRoom,
        ...(left && { staleLink: true as const }),
      }
    },
  }
}
