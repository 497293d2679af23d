// A business is gone for good: the keys with which its people opened it go out of the protected store.
import type { Deleted } from '../contract.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { isMembers } from '../records/helpers.ts'
import { entry } from '../vault/originals/plain-path.ts'
import { bindings, type PersonalBinding, retiredBindings } from './bindings.ts'
import type { Store, StoreRecord } from './store.ts'

/** The record without the keys of that business; the same object where it has none. */
function without(record: StoreRecord, { profileId, installationId, userIds }: Deleted): StoreRecord {
  const account = record['cloud114']
  if (account === undefined || account === null) return record
  if (!isMembers(account)) throw new Error('The saved account is no record.')
  const isOther = (binding: PersonalBinding) =>
    binding.profileId !== profileId || binding.installationId !== installationId || !userIds.includes(binding.ownerId)
  const next = { ...account }
  let isChanged = false
  for (const [name, read] of Object.entries({ personalProfiles: bindings, retiredPersonalProfiles: retiredBindings })) {
    if (!(name in account)) continue
    const all = read(account[name])
    const others = all.filter(isOther)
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
