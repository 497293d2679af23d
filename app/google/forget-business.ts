// A business is gone for good: the keys with which its people opened it go out of the protected store.
import type { Deleted } from '../contract.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { isMembers } from '../records/helpers.ts'
import { entry } from '../vault/originals/plain-path.ts'
import { bindings, type PersonalBinding, retiredBindings } from './bindings.ts'
import type { Store, StoreRecord } from './store.ts'

interface CompanyKey {
  profileId: string
  installationId: string
  userId: string
}

/** A company whose copy here is gone comes from the service again: with the key of that copy, nothing of it could be fetched any more. */
function companies(profiles: unknown): CompanyKey[] {
  if (!Array.isArray(profiles)) throw new Error('The saved companies are no list.')
  return profiles as CompanyKey[]
}

/** The record without the keys of that business; the same object where it has none. */
function without(record: StoreRecord, { profileId, installationId, userIds }: Deleted): StoreRecord {
  const account = record['cloud114']
  if (account === undefined || account === null) return record
  if (!isMembers(account)) throw new Error('The saved account is no record.')
  const isOther = (binding: Pick<PersonalBinding, 'profileId' | 'installationId' | 'ownerId'>) =>
    binding.profileId !== profileId || binding.installationId !== installationId || !userIds.includes(binding.ownerId)
  const next = { ...account }
  let isChanged = false
  for (const [name, read] of Object.entries({
    personalProfiles: bindings,
    retiredPersonalProfiles: retiredBindings,
    profiles: companies,
  })) {
    if (!(name in account)) continue
    const all: (PersonalBinding | CompanyKey)[] = read(account[name])
    const others = all.filter(binding => isOther('userId' in binding ? { ...binding, ownerId: binding.userId } : binding))
    if (others.length === all.length) continue
    next[name] = others
    isChanged = true
  }
  return isChanged ? { ...record, cloud114: next } : record
}

/** Answers whether there was anything to forget. What it can't prove, it refuses. */
export async function forgetBusiness(store: Store, business: Deleted): Promise<boolean> {
  // Where nothing was ever kept, nothing needs to be made either.
  if (!entry(store.file)) return false
  try {
    const kept = await store.load()
    if (!kept || without(kept, business) === kept) return false
    const written = await store.update(record => without(record, business))
    const found = await store.load()
    if (!found || JSON.stringify(found) !== JSON.stringify(written) || without(found, business) !== found) {
      throw new Error('The store holds something else than was written.')
    }
    return true
  } catch (error) {
    throw Object.assign(codedRefusal('INSTALLER_ERASURE_PERSONAL_BINDINGS_REQUIRED'), { cause: error })
  }
}
