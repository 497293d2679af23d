// Takes a deleted business out of the copies that Setup keeps, each of which stays provable: its manifest stays as Setup wrote it, and a
// receipt, which only this user of this computer can have written, says what of it has gone.
// 1 every copy is read and proved, and all that is going to change in it is planned
// 2 the plan is written down: from here on it comes to its end, whatever comes in between
// 3 each copy is marked, its files go or are written anew, then its folders, and the receipt says so
// 4 every changed copy is proved once more, and the plan goes
// Until 2 a doubt refuses. Once the deletion is decided, a copy that can't be proved any more loses the business by the names of its files:
// otherwise no other business would open again.

import { randomUUID } from 'node:crypto'
import { readdirSync, renameSync, rmdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { hasExactly } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { now } from '../shared/business-date.ts'
import type { InstallerSnapshot } from '../shared/privacy.ts'
import { flushFolder, remove, rename } from '../vault/durable-write.ts'
import { entry } from '../vault/originals/plain-path.ts'
import { COMPLETE, ERASURE_NOTES, LARGEST_MANIFEST, MANIFEST, snapshotName } from './installer-snapshots.ts'
import { accountsOf, type Business, emptied, findOwn, isBusiness, isWithin, SETTINGS, withoutBusiness } from './snapshots/business.ts'
import {
  blocked,
  BY_WINDOWS,
  digestOf,
  json,
  MIB,
  must,
  place,
  plainFile,
  plainFolder,
  put,
  readControl,
  sha256,
} from './snapshots/files.ts'
import { KEPT_COMPLETE, prove, proveMarks, readManifest, RECEIPT, REDACTED, REDACTED_TEXT } from './snapshots/proof.ts'
import {
  areOwn,
  attested,
  type Change,
  expected,
  FORMAT,
  LARGEST_RECEIPT,
  MOST_REDACTIONS,
  type Receipt,
  readReceipt,
} from './snapshots/receipt.ts'
import { createSeal, type Strings } from './snapshots/seal.ts'
import { takeByName } from './snapshots/unproved.ts'

const MOST_SNAPSHOTS = 128
const LARGEST_PLAN = 32 * MIB
const LARGEST_JOURNAL = 48 * MIB

export interface Spec {
  /** The folder of all copies. */
  backupRoot: string
  profileId: string
  installationId: string
  userIds: string[]
  /** The deletion was decided before: nothing may hold it up any more. */
  isDecided: boolean
}

export interface Summary {
  transactionId: string
  /** An earlier run was cut off. */
  pending: boolean
  snapshots: InstallerSnapshot[]
  externalPathsFollowed: false
}

/** The names of durable steps, in their order. */
export type Stage =
  | 'journal-prepared'
  | 'journal-written'
  | 'snapshot-marked'
  | 'member-written'
  | 'directory-removed'
  | 'receipt-written'
  | 'before-journal-removal'

interface SnapshotPlan {
  name: string
  manifestSHA256: string
  priorReceiptHash: string | null
  receiptBytes: string
  changes: Change[]
  directories: string[]
  userIds: string[]
}
interface Plan {
  format: typeof FORMAT
  transactionId: string
  profileId: string
  installationId: string
  createdAt: string
  folders: string[]
  snapshots: SnapshotPlan[]
}

export function create({ backupRoot, isDecided, ...given }: Spec, strings: Strings) {
  const seal = createSeal(strings)
  const business: Business = { ...given, userIds: [...new Set(given.userIds)] }
  must(isBusiness(business), 'Invalid installer erasure configuration.')
  const { profileId, installationId } = business
  const journal = join(backupRoot, `${ERASURE_NOTES}${sha256(JSON.stringify([profileId, installationId]))}.json`)
  const preparation = `${journal}.prepare`

  /** All copies. What else lies there is somebody's own, but for another deletion that isn't finished. */
  function copies(): string[] {
    if (!entry(backupRoot)) return []
    plainFolder(backupRoot)
    const names = readdirSync(backupRoot)
    const others = names.filter(name => name.startsWith(ERASURE_NOTES) && ![journal, preparation].includes(join(backupRoot, name)))
    must(others.length === 0, 'Unknown or concurrent installer backup transaction.')
    const found = names.filter(name => snapshotName(name) && entry(join(backupRoot, name))?.isDirectory())
    must(found.length <= MOST_SNAPSHOTS, 'Too many installer snapshots to erase in one transaction.')
    return found.toSorted()
  }

  /** Reads a copy and proves it. */
  function read(name: string, isRead = false) {
    const snapshot = join(backupRoot, name)
    const manifest = readManifest(snapshot, !name.startsWith('{'))
    const { receipt, digest } = readReceipt(snapshot, manifest, seal)
    proveMarks(snapshot, manifest, receipt.redactions.length > 0)
    const tree = expected(manifest, receipt)
    prove(snapshot, tree, manifest, isRead)
    return { snapshot, manifest, receipt, digest, tree }
  }

  // ---- 1 What is going to change

  function planCopy(name: string, isRead: boolean, transactionId: string, createdAt: string): SnapshotPlan {
    const { snapshot, manifest, receipt, digest, tree } = read(name, isRead)
    const live = [...tree].flatMap(([path, member]) => (!member.directory && member.sha256 !== null ? [path] : []))
    const { gone, userIds, owner } = findOwn(snapshot, live, business)
    const own = { ...business, userIds }
    for (const path of live) if (accountsOf(own).some(folder => isWithin(path, folder))) gone.add(path)

    const digestIn = (path: string) => (tree.get(path) as { sha256: string }).sha256
    const changes: Change[] = [...gone].toSorted().map(path => ({ path, before: digestIn(path), after: null }))
    // The id of the first business is the same in every installation.
    if (owner === installationId || profileId !== 'legacy') {
      for (const path of live.filter(path => SETTINGS.test(path))) {
        const next = withoutBusiness(place(snapshot, path), business, seal)
        if (next === undefined) continue
        changes.push({ path, before: digestIn(path), after: next && sha256(next), ...(next && { bytes: next.toString('base64') }) })
      }
    }
    const directories = emptied(tree, gone, own, owner === installationId)
    const next: Receipt = structuredClone(receipt)
    if (changes.length || directories.length) {
      const recorded = changes.map(({ path, before, after }) => ({ path, before, after }))
      next.redactions.push({ transactionId, profileId, installationId, createdAt, changes: recorded, directories, userIds })
      must(next.redactions.length <= MOST_REDACTIONS, 'Invalid installer replay receipt.')
      next.attestation = seal.sealed(attested(next))
    }
    const receiptBytes = Buffer.from(JSON.stringify(next))
    must(receiptBytes.length <= LARGEST_RECEIPT, 'Installer replay receipt is too large.')
    return {
      name,
      manifestSHA256: manifest.sha256,
      priorReceiptHash: digest,
      receiptBytes: receiptBytes.toString('base64'),
      changes,
      directories,
      userIds,
    }
  }

  // ---- 2 The plan is written down

  function readJournal(): Plan | undefined {
    if (!entry(journal)) return undefined
    try {
      const value = json(readControl(journal, LARGEST_JOURNAL))
      must(hasExactly(value, ['format', 'protectedPlan']) && value.format === FORMAT, 'Invalid protected installer replay journal.')
      const plan = JSON.parse(seal.opened(String(value.protectedPlan))) as Plan
      const isOurs =
        plan.format === FORMAT &&
        plan.profileId === profileId &&
        plan.installationId === installationId &&
        isUuid(plan.transactionId) &&
        plan.snapshots.length <= MOST_SNAPSHOTS &&
        plan.snapshots.every(copy => snapshotName(copy.name) && areOwn(copy, { ...business, userIds: copy.userIds }))
      must(isOurs, 'Invalid installer erasure replay journal.')
      return plan
    } catch {
      throw blocked('Installer replay journal authentication failed.')
    }
  }

  function writeJournal(plan: Plan, after: AfterStep) {
    const text = JSON.stringify(plan)
    must(Buffer.byteLength(text) <= LARGEST_PLAN, 'Installer erasure journal is too large.')
    // Without its final name no copy was changed yet, so a torn one is of no use to anybody.
    remove(preparation)
    writeFileSync(preparation, JSON.stringify({ format: FORMAT, protectedPlan: seal.sealed(text) }), {
      flag: 'wx',
      mode: 0o600,
      flush: true,
    })
    after('journal-prepared')
    renameSync(preparation, journal)
    flushFolder(backupRoot)
    must(JSON.stringify(readJournal()) === text, 'Installer replay journal changed.')
    after('journal-written')
  }

  // ---- 3 It is done; what was done before is left out

  function apply({ name, manifestSHA256, changes, directories, receiptBytes }: SnapshotPlan, transactionId: string, after: AfterStep) {
    const snapshot = join(backupRoot, name)
    const temporary = (what: string | number) => join(snapshot, `${ERASURE_NOTES}${transactionId}-${what}.tmp`)
    must(sha256(readControl(join(snapshot, MANIFEST), LARGEST_MANIFEST)) === manifestSHA256, 'Installer manifest changed during erasure.')
    const complete = join(snapshot, COMPLETE)
    if (entry(complete)) {
      plainFile(complete)
      rename(complete, join(snapshot, KEPT_COMPLETE))
      flushFolder(snapshot)
    }
    put(join(snapshot, REDACTED), REDACTED_TEXT, temporary('mark'))
    after('snapshot-marked')
    for (const [index, { path, before, after: digest, bytes }] of changes.entries()) {
      const file = place(snapshot, path)
      if (digest === null && entry(file)) {
        must(digestOf(file) === before, 'Installer erasure target changed.')
        remove(file)
        flushFolder(dirname(file))
      } else if (digest !== null && digestOf(file) !== digest) {
        must(digestOf(file) === before, 'Installer metadata changed.')
        put(file, Buffer.from(bytes ?? '', 'base64'), temporary(index))
      }
      after('member-written')
    }
    for (const path of directories) {
      const folder = place(snapshot, path)
      if (entry(folder)) {
        plainFolder(folder)
        for (const left of readdirSync(folder)) if (BY_WINDOWS.test(left)) remove(join(folder, left))
        rmdirSync(folder)
        flushFolder(dirname(folder))
      }
      after('directory-removed')
    }
    put(join(snapshot, RECEIPT), Buffer.from(receiptBytes, 'base64'), temporary('receipt'))
    for (const left of readdirSync(snapshot)) if (left.startsWith(ERASURE_NOTES)) remove(join(snapshot, left))
    after('receipt-written')
  }

  /** What can't be proved refuses as long as nothing is decided; then it loses the business by the names of its files. */
  function orByName<T>(name: string, work: () => T): T | undefined {
    try {
      return work()
    } catch (error) {
      if (!isDecided) throw error
      seal.requireProtection()
      takeByName(join(backupRoot, name), business, seal)
      return undefined
    }
  }

  const isChanged = ({ changes, directories }: SnapshotPlan) => changes.length > 0 || directories.length > 0

  function planAll(isRead = false): Plan {
    const [transactionId, createdAt, folders] = [randomUUID(), now().toISOString(), copies()]
    const snapshots = folders.flatMap(name => orByName(name, () => planCopy(name, isRead, transactionId, createdAt)) ?? [])
    return { format: FORMAT, transactionId, profileId, installationId, createdAt, folders, snapshots }
  }

  const summary = ({ transactionId, snapshots }: Plan, pending = false): Summary => ({
    transactionId,
    pending,
    snapshots: snapshots.filter(isChanged).map(({ name, changes }) => ({
      transaction: name,
      removedFiles: changes.filter(({ after }) => after === null).length,
      metadataCopies: changes.filter(({ after }) => after !== null).length,
    })),
    externalPathsFollowed: false,
  })

  /** Carries out a plan that is written down, from wherever it was cut off. */
  function finish(plan: Plan, after: AfterStep) {
    for (const copy of plan.snapshots.filter(isChanged)) {
      // One that somebody has deleted meanwhile is done.
      if (!entry(join(backupRoot, copy.name))) continue
      orByName(copy.name, () => {
        apply(copy, plan.transactionId, after)
        read(copy.name)
      })
    }
    after('before-journal-removal')
    remove(journal)
    flushFolder(backupRoot)
  }

  return {
    /** Proves every copy and answers what a deletion would change, as long as it isn't decided. Writes nothing. */
    plan(): Summary {
      const begun = readJournal()
      return begun ? summary(begun, true) : summary(planAll())
    },

    /** As long as it isn't decided, only right after `plan`. */
    execute(after: AfterStep = () => {}): Summary {
      let begun: Plan | undefined
      try {
        begun = readJournal()
      } catch (error) {
        if (!isDecided) throw error
        seal.requireProtection()
        remove(journal)
      }
      if (begun) finish(begun, after)
      // Setup may have added a copy since it was planned. Right after `plan` there is none, and what changes is proved all the same.
      const plan = planAll(!isDecided && !begun)
      if (plan.snapshots.some(isChanged)) {
        writeJournal(plan, after)
        finish(plan, after)
      }
      remove(preparation)
      const done = summary(plan)
      return begun ? { ...done, snapshots: [...summary(begun).snapshots, ...done.snapshots] } : done
    },
  }
}

type AfterStep = (stage: Stage) => void
