// The copy of a cloud company on this computer: a business like any other, but for its key, which lies in the protected store of the
// account. So it also opens while the service can't be reached, and nobody has to know a password.
// 1 what the service has sent is checked, and which business here belongs to the company, before anything closes
// 2 for a company that is new here, first its key is stored: whatever breaks off, the next attempt goes on with it
// 3 the open business closes, since there is one store of originals at a time
// 4 the copy opens, if it is the one of this account, company and service, and not newer than the service itself; or it begins
// 5 newer records of the service come in, after a copy of those here. What hasn't been sent yet is never replaced: the sync sends it, or
//   somebody decides

import { randomBytes, randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import type { Carrier, Entrant } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { afterForgottenClaims } from '../email/recovery.ts'
import { failed } from '../google/diagnostics.ts'
import { openUser } from '../google/gate.ts'
import { isCompany } from '../google/personal-vaults.ts'
import { fromBase64 } from '../records/values.ts'
import { initialize, user } from '../records/users/users.ts'
import type { CloudCompany } from '../shared/cloud.ts'
import type { BusinessProfile } from '../shared/installation.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { isFull } from '../shared/system-errors.ts'
import { slot } from '../vault/key-slots.ts'
import * as profiles from '../vault/profiles.ts'
import { recoveryToken, wrapRecovery } from '../vault/recovery-key.ts'
import { requireAvailable } from '../vault/storage-folder.ts'
import { inspect } from '../vault/storage-inspection.ts'
import type { CacheBinding, CloudAccount, CompanyOpening, Reply } from './account.ts'
import { headIn } from './company-requests.ts'
import { requireOwnPlace } from './kept-copies.ts'
import { createSnapshots, digestOf, measure, positionIn, setPosition } from './snapshot.ts'
import type { BusinessSnapshot, Head, KeepCopy, SyncPosition, Transfers } from './sync-types.ts'

export interface CacheOptions {
  main: Main
  carrier: Carrier
  transfers: Transfers
  keepCopy: KeepCopy
  /** The user data folder. */
  root: string
  isLive(): boolean
}

interface Received extends Head {
  snapshot?: BusinessSnapshot
  reply: Reply
}

const KEY = 32
const STILL_HERE = 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED'

const CODES: Readonly<Record<string, string>> = {
  EACCES: 'ACCOUNT114_CACHE_PERMISSION',
  EPERM: 'ACCOUNT114_CACHE_PERMISSION',
  ENOENT: 'ACCOUNT114_CACHE_MISSING_RECOVERY_REQUIRED',
  EIO: 'ACCOUNT114_CACHE_IO',
}

const keyOf = ({ key }: CacheBinding) => Buffer.from(key, 'base64')

const roleOf = ({ role }: CloudCompany) => (role === 'owner' ? 'Owner' : 'Admin')

export function createCache({ main, carrier, transfers, keepCopy, root, isLive }: CacheOptions) {
  const snapshots = createSnapshots(carrier.rules)
  const mismatch = () => failed('ACCOUNT114_CACHE_IDENTITY_MISMATCH')
  const missing = () => failed('ACCOUNT114_CACHE_MISSING_RECOVERY_REQUIRED')
  /** The records are still those of a business on this computer: there they are, and nobody shall land in an empty company. */
  const stillHere = () => failed(STILL_HERE)
  const environment = () => (isLive() ? ({ environment: 'live' } as const) : {})

  function received(reply: Reply, company: string): Received {
    try {
      const head = headIn(reply, company)
      if (head.digest === null) {
        if (reply['snapshot']) throw new Error('There are records of no version.')
        return { ...head, reply }
      }
      const snapshot = snapshots.validate(reply['snapshot'], transfers.of(reply))
      if (measure(snapshot).digest !== head.digest) throw new Error('These are other records than announced.')
      return { ...head, snapshot, reply }
    } catch {
      throw failed('ACCOUNT114_RESPONSE')
    }
  }

  // ---- Which business it is

  const profileOf = (id: string) => main.metadata.profiles.find(other => other.id === id)

  async function reserve({ accountId, company }: CompanyOpening, account: CloudAccount): Promise<CacheBinding> {
    let profile: BusinessProfile | undefined
    main.changeMetadata(metadata => {
      // A company may be called like a business that is here.
      const label = profiles.freeName(company.name, label => profiles.isLabelTaken(metadata.profiles, label))
      const unused = isLive() ? undefined : profiles.unusedLegacyPlaceholder(metadata, root)
      profile = unused ? Object.assign(unused, { label }) : profiles.add(metadata, root, label)
      profile.authMode = 'google'
    })
    const binding: CacheBinding = {
      accountId,
      company: company.id,
      profileId: profile!.id,
      key: randomBytes(KEY).toString('base64'),
      userId: randomUUID(),
      installationId: randomUUID(),
      ready: false,
      ...environment(),
    }
    await account.remember(binding)
    return binding
  }

  /** A business of this computer that was made a company keeps its place; any other first business is a local one. */
  function fits({ environment: own, profileId, publishedLocal, ready }: CacheBinding): boolean {
    if (!isLive()) return own === undefined
    return own === 'live' && (profileId !== 'legacy' || (publishedLocal === true && ready))
  }

  // ---- Opening it

  /** The user who stands for the account, in the records that are really its own. */
  function ownUser(records: BusinessRecords, binding: CacheBinding): User {
    const { cloud114: link, installationId } = records
    const found = user(records, binding.userId)
    const isOurs =
      installationId === binding.installationId &&
      link?.accountId === binding.accountId &&
      link.company === binding.company &&
      link.userId === binding.userId &&
      link.environment === binding.environment
    if (!isOurs || !found?.active) throw mismatch()
    const position = positionIn(records)
    // Only one that was never filled has none yet.
    if (position ? position.accountId !== binding.accountId || position.company !== binding.company : binding.ready) throw mismatch()
    return found
  }

  function requireForward(records: BusinessRecords, { revision, digest }: Head) {
    const position = positionIn(records)
    if (position && (revision < position.revision || (revision === position.revision && digest !== position.digest))) {
      throw failed('ACCOUNT114_SERVER_ROLLBACK')
    }
  }

  const entrant = (binding: CacheBinding, theirs?: Received): Entrant => ({
    key: () => ({ key: keyOf(binding) }),
    signIn(records) {
      // The program ended just before they were linked.
      if (binding.publishedLocal && !records.cloud114 && records.cloudPublish116) throw stillHere()
      const own = ownUser(records, binding)
      if (theirs) requireForward(records, theirs)
      return own
    },
  })

  async function begin({ company }: CompanyOpening, binding: CacheBinding): Promise<void> {
    const { accountId, userId, installationId } = binding
    const key = keyOf(binding)
    const records = Object.assign(carrier.newRecords(), { installationId })
    records.preferences.offline = false
    records.cloud114 = { accountId, company: company.id, userId, offlineConfigured: false, ...environment() }
    await carrier.begin({
      key,
      records,
      // A company comes back through its account: there is no recovery key to be kept.
      vault: { recovery: wrapRecovery(key, recoveryToken(), installationId) },
      async signIn(begun) {
        const name = 'Google account'
        const own: User = { id: userId, name, role: roleOf(company), active: true, permissions: [] }
        // Until somebody sets one, nobody knows a password.
        own.slot = await slot(userId, name, randomBytes(48).toString('base64url'), key, installationId)
        initialize(begun).access.users.push(own)
        return own
      },
    })
    main.changeMetadata(() => delete main.profile.recoveryExportRequired)
  }

  /**
   * Whether the records of the service may take the place of these: all that is here is there too. A copy that was never filled has nothing
   * of its own, whatever a business begins with. One that waits for its USB drive has to stay as it was, or the work there can't come home.
   */
  function givesWay(records: BusinessRecords, position: SyncPosition | undefined): boolean {
    if (!position) return true
    if (records.travelState?.active) return false
    try {
      return !position.pending && digestOf(records) === position.digest
    } catch {
      // It has grown too large to be sent, and opens all the same.
      return false
    }
  }

  /** The records as they stand with this account, and with what the service has. */
  async function bringUpToDate({ accountId, company }: CompanyOpening, theirs: Received | undefined, teamAccess: boolean): Promise<void> {
    const before = main.records
    const position = positionIn(before)
    const isNewer = theirs?.snapshot && theirs.revision > (position?.revision ?? 0) && givesWay(before, position)
    const link = { ...before.cloud114, ...(company.role === 'admin' && teamAccess && { teamOnlineRequired: true as const }) }
    const own = user(before, link.userId ?? '')
    const isSame =
      !isNewer &&
      (position || !theirs) &&
      own?.role === roleOf(company) &&
      !before.preferences.offline &&
      link.teamOnlineRequired === before.cloud114?.teamOnlineRequired
    if (isSame) return

    const next = main.copy()
    if (isNewer) {
      snapshots.apply(next, theirs.snapshot!)
      afterForgottenClaims(before, next)
    }
    next.cloud114 = link
    next.preferences.offline = false
    Object.assign(user(next, link.userId ?? '') ?? {}, { role: roleOf(company) })
    if (theirs && (isNewer || !position)) {
      const { revision, digest } = theirs
      const at: SyncPosition = { version: 1, accountId, company: company.id, revision, digest, pending: null }
      setPosition(next, at)
      if (revision === 0) next.company.name = company.name
    }
    if (isNewer) {
      // Nothing has ever been in a copy that has just begun.
      if (position) await keepCopy('newer')
      const originals = transfers.of(theirs.reply)
      if (originals && (await carrier.fetchOriginals(next, originals)).length) throw failed('ACCOUNT114_RESPONSE')
    }
    main.commit(next, { cloud: true })
  }

  /** Opens a company; without `pulled` with what is here alone. Only inside the running transaction. */
  return async function openCompany(opening: CompanyOpening, account: CloudAccount, pulled?: Reply): Promise<void> {
    const { accountId, company } = opening
    const check = () => {
      if (account.status().account?.id !== accountId) throw failed('ACCOUNT114_CONTEXT_CHANGED')
    }
    check()
    const theirs = pulled && received(pulled, company.id)
    const found = (await account.bindings()).find(other => other.accountId === accountId && other.company === company.id)
    check()
    const isOnItsWay = found?.publishedLocal === true && !found.ready
    const source = found && profileOf(found.profileId)
    if (isOnItsWay && source && !isCompany(source)) throw stillHere()
    const known = isOnItsWay ? undefined : found
    if (known && !fits(known)) throw mismatch()
    const { cloudSync, teamAccess } = account.status()
    if (isLive() && !cloudSync) throw failed('ACCOUNT114_CLOUD_PROOF_REFUSED')
    if (!theirs && !(known?.ready && profileOf(known.profileId)?.syncMode === 'local')) throw missing()
    const binding = known ?? (await reserve(opening, account))
    const profile = profileOf(binding.profileId)
    if (!profile) throw failed('ACCOUNT114_CACHE_PROFILE_MISSING')
    if (fromBase64(binding.key, KEY)?.length !== KEY) throw failed('ACCOUNT114_CACHE_KEY_UNAVAILABLE')
    requireAvailable(profile)
    const file = profiles.file(main.metadata, root, profile.id)
    requireOwnPlace(file)
    // Nobody has to know a password, so storage recovery could ask for none: the account's key opens the copies too.
    const { recoveryRequired, candidateCount } = inspect(file, binding.ready || profile.vaultCreated)
    const exists = existsSync(file)
    if (!exists && (recoveryRequired ? !candidateCount : !theirs)) throw missing()
    check()

    if (openUser(main)) await carrier.lock({ staysSignedIn: true })
    const before = main.metadata.activeBusinessId
    const choose = (id: string) => main.changeMetadata(metadata => void (metadata.activeBusinessId = id))
    try {
      choose(profile.id)
      if (recoveryRequired) {
        if (!(await carrier.recover(entrant(binding)))) throw exists ? failed('ACCOUNT114_CACHE_DAMAGED') : missing()
        // An older service must not have an even older copy taken.
        if (theirs) requireForward(main.records, theirs)
      } else if (exists) await carrier.open(entrant(binding, theirs))
      else await begin(opening, binding)
      check()
      await bringUpToDate(opening, theirs, teamAccess)
      main.changeMetadata(() => {
        Object.assign(main.profile, { authMode: 'google', offlineConfigured: main.records.cloud114?.offlineConfigured === true })
      })
      if (!binding.ready) await account.remember({ ...binding, ready: true })
    } catch (error) {
      if (openUser(main)) await carrier.lock({ staysSignedIn: true })
      try {
        choose(before)
      } catch {
        // The locked screen offers all businesses.
      }
      const { code = '' } = error as { code?: string }
      if (code.startsWith('ACCOUNT114_') || code === STILL_HERE) throw error
      console.error('A company could not be opened from this computer', error)
      throw failed(isFull(error) ? 'ACCOUNT114_CACHE_DISK_FULL' : (CODES[code] ?? 'ACCOUNT114_CACHE_DAMAGED'))
    }
  }
}
