// A copy that can't be proved is of no use to Setup any more, and still holds records that shall be gone.

import { readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { belongings } from '../../vault/belongings.ts'
import { remove } from '../../vault/durable-write.ts'
import { entry } from '../../vault/originals/plain-path.ts'
import { ACCOUNT_SESSIONS, VAULT } from '../../vault/own-names.ts'
import { take } from '../erasure.ts'
import { accountsOf, type Business, identityIn, ownerOf, SETTINGS, UPDATE, withoutBusiness } from './business.ts'
import { place, put } from './files.ts'
import type { Seal } from './seal.ts'

/** What of a business lies in a copy goes by the names of its files. */
export function takeByName(snapshot: string, business: Business, seal: Seal): void {
  const { profileId, installationId } = business
  const profile = join(snapshot, 'Profile')
  // Where a link leads is no part of the copy.
  const isInside = (...way: string[]) => way.every((_, depth) => entry(join(profile, ...way.slice(0, depth + 1)))?.isDirectory())
  if (!entry(profile)?.isDirectory()) return
  const way = profileId === 'legacy' ? [] : ['businesses', profileId]
  const folder = join(profile, ...way)
  // Where nobody says that it is another's, it is taken for this one.
  const owner = ownerOf(join(folder, VAULT)) ?? identityIn(join(folder, `${VAULT}.identity.json`)) ?? installationId
  if (isInside(...way) && owner === installationId) {
    belongings(folder, { isShared: true }).own.forEach(take)
  }
  for (const copy of isInside('updates') ? readdirSync(join(profile, 'updates')) : []) {
    const file = join(profile, 'updates', copy)
    if (UPDATE.test(`Profile\\updates\\${copy}`) && ownerOf(file) === installationId) remove(file)
  }
  for (const account of isInside(ACCOUNT_SESSIONS) ? accountsOf(business) : []) {
    rmSync(place(snapshot, account), { recursive: true, force: true, maxRetries: 5 })
  }
  if (owner !== installationId && profileId === 'legacy') return
  for (const left of readdirSync(profile)) {
    const file = join(profile, left)
    if (!SETTINGS.test(`Profile\\${left}`) || !entry(file)?.isFile()) continue
    const next = withoutBusiness(file, business, seal)
    if (next) put(file, next, `${file}.new`)
    else if (next === null) remove(file)
  }
}
