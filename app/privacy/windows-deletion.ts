// On Windows, where Setup keeps copies of its own, a deletion takes the business out of them too, while Setup stays away:
// 1 Setup is kept away, and works on the same folder as this program
// 2 every copy is proved, and what is going to change is known: until here a doubt refuses
// 3 still the same person has the business open: it is decided, and closed, without a wait in between
// 4 the copies lose it, then all that a deletion takes anywhere
// 5 Setup may work again
// A start that finds it unfinished does 4 once more, the copies last.

import { rmSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import type { Ending } from '../carrier.ts'
import type { InstallerSnapshot } from '../shared/privacy.ts'
import { codedRefusal, type Refusal } from '../shared/refusal.ts'
import { realFolder, realPlace } from '../vault/originals/plain-path.ts'
import { begin, type Erased, type Journal, pending, prepare, targets } from './erasure.ts'
import * as leases from './lease.ts'
import { create, type Protection } from './snapshot-worker.ts'
import { finish, unfinished } from './unfinished.ts'

export interface WithCopies {
  protection: Protection
  acquire?: () => Promise<leases.Lease>
}

const PATIENCE = { planning: 300_000, finishing: 3_600_000 }

/** Runs work while Setup is away. Once that can't be relied on any more, the work ends, and has failed. */
async function withoutSetup<T>(
  root: string,
  acquire: () => Promise<leases.Lease>,
  work: (lease: leases.Lease, signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const lease = await acquire()
  const lost = new AbortController()
  void lease.closed.then(({ expected }) => expected || lost.abort())
  let result: T
  try {
    // Windows tells folders apart by their letters alone.
    if (realFolder(lease.workspaceRoot).toLowerCase() !== root.toLowerCase()) throw codedRefusal('INSTALLER_ERASURE_WORKSPACE_MISMATCH')
    // What Setup was copying as the power went.
    rmSync(`${lease.backupRoot}.new`, { recursive: true, force: true, maxRetries: 5 })
    result = await work(lease, lost.signal)
    lease.assertHeld()
  } catch (error) {
    await lease.release().catch(() => {})
    throw lost.signal.aborted ? Object.assign(codedRefusal('INSTALLER_PRIVACY_LEASE_LOST'), { cause: error }) : error
  }
  await lease.release()
  return result
}

const specOf = ({ profileId, installationId, userIds }: Journal, backupRoot: string, isDecided: boolean) => ({
  backupRoot: realPlace(backupRoot),
  profileId,
  installationId,
  userIds,
  isDecided,
})

/** Somebody has just confirmed it. */
export async function eraseWithCopies(
  root: string,
  journal: Journal,
  ending: Ending,
  { protection, acquire = leases.acquire }: WithCopies,
): Promise<Erased & { installerSnapshots: InstallerSnapshot[] }> {
  let isDecided = false
  try {
    return await withoutSetup(root, acquire, async ({ backupRoot, assertHeld }, signal) => {
      const worker = create({ protection, timeoutMs: PATIENCE.planning })
      const spec = specOf(journal, backupRoot, false)
      targets(root, journal)
      await worker.plan(spec, { signal })
      assertHeld()
      if (!ending.isSame()) {
        throw codedRefusal('INSTALLER_ERASURE_CONTEXT_CHANGED', 'The business or Owner session changed before deletion.')
      }
      begin(root, journal)
      isDecided = true
      await ending.lock()
      const { snapshots } = await worker.execute(spec, { signal })
      assertHeld()
      return { ...(await finish(root, journal, ending)), installerSnapshots: snapshots }
    })
  } catch (error) {
    if (!isDecided) throw error
    // Setup may have been at work again before all was done: the next start looks once more.
    if (!pending(root).some(({ profileId }) => profileId === journal.profileId)) begin(root, prepare(journal))
    throw unfinished(error)
  }
}

/** Setup has perhaps just started this program, and is about to end. */
async function acquirePatiently(acquire: () => Promise<leases.Lease>): Promise<leases.Lease> {
  for (let tries = 0; ; tries++) {
    try {
      return await acquire()
    } catch (error) {
      if (tries >= 20 || (error as Refusal).code !== 'INSTALLER_PRIVACY_LEASE_BUSY') throw error
      await wait(500)
    }
  }
}

/** At the start: the copies lose what was confirmed and not finished. */
export async function finishCopies(folder: string, journal: Journal, { protection, acquire = leases.acquire }: WithCopies): Promise<void> {
  await withoutSetup(
    realFolder(folder),
    () => acquirePatiently(acquire),
    async ({ backupRoot }, signal) => {
      const worker = create({ protection, timeoutMs: PATIENCE.finishing })
      await worker.execute(specOf(journal, backupRoot, true), { signal })
    },
  )
}
