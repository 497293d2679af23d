// What the account service answers about the storage of its companies. Both sides check it, so nothing is shown that doesn't add up:
// people delete files by these figures.
import type { CleanupInput, CleanupItem, CleanupPage, CleanupResult, CloudStorage } from './cloud.ts'
import { isMembers } from './members.ts'
import { sum } from './money-math.ts'

const LARGEST = 107_374_182_400
const LAST_TIME = 8_640_000_000_000_000
const CATEGORIES = ['receipt', 'statement', 'supplier', 'staff', 'invoice'] as const
const REASONS = ['', 'latest-recovery-version', 'referenced-by-retained-records', 'inventory-incomplete'] as const

type Require = (holds: boolean) => asserts holds

const orRefuse =
  (message: string): Require =>
  (holds): asserts holds => {
    if (!holds) throw new Error(message)
  }

const isWhole = (value: unknown, most: number): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= most
const isSize = (value: unknown): value is number => isWhole(value, LARGEST)
const isTime = (value: unknown): value is number | null => value === null || isWhole(value, LAST_TIME)
const isOneOf = <const C>(choices: readonly C[], value: unknown): value is C => (choices as readonly unknown[]).includes(value)
const isBoolean = (value: unknown): value is boolean => typeof value === 'boolean'
const isHash = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)
const isCompany = (value: unknown, most: number): value is string =>
  typeof value === 'string' && value.length <= most && /^[\w-]+$/.test(value)
const isName = (value: unknown): value is string | undefined =>
  value === undefined ||
  (typeof value === 'string' && value !== '' && value.length <= 80 && Array.from(value, letter => letter >= ' ').every(Boolean))

/** How full the storage is, as a warning level. */
export function warningLevel(used: number, total: number): CloudStorage['warning'] {
  const ratio = total === 0 ? 1 : used / total
  return ([100, 95, 80] as const).find(level => ratio >= level / 100) ?? 0
}

/** A fresh copy with the members that we know, or `STORAGE_SUMMARY_INVALID`. */
export function validateStorage(reply: unknown, environment: CloudStorage['environment'] = 'staging'): CloudStorage {
  const must: Require = orRefuse('STORAGE_SUMMARY_INVALID')
  must(isOneOf(['staging', 'production'], environment) && isMembers(reply))
  const { includedBytes, extraBytes, totalBytes, availableBytes, recordBytes, objectBytes, usedBytes, reservedBytes } = reply
  must(isSize(includedBytes) && isSize(extraBytes) && isSize(totalBytes) && isSize(availableBytes))
  must(isSize(recordBytes) && isSize(objectBytes) && isSize(usedBytes) && isSize(reservedBytes))
  must(totalBytes === includedBytes + extraBytes && usedBytes === recordBytes + objectBytes)
  const taken = usedBytes + reservedBytes
  must(availableBytes === Math.max(0, totalBytes - taken))

  const { pending, warning, uploadsAllowed, countsTrash, countsRetainedVersions, pendingDeletionBytes, companies, objects } = reply
  must(isWhole(pending, 2) && Array.isArray(companies) && companies.length <= 10_000 && Array.isArray(objects) && objects.length <= 50_000)
  must(reply['environment'] === environment && countsTrash === true && countsRetainedVersions === true && isBoolean(uploadsAllowed))

  const seen = new Set<string>()
  const once = (key: string) => !seen.has(key) && seen.add(key)
  const rows = companies.map((row: unknown): CloudStorage['companies'][number] => {
    must(isMembers(row))
    const { company, name, bytes } = row
    must(isCompany(company, 128) && isName(name) && isSize(bytes) && Boolean(once(company)))
    return { company, bytes, ...(name !== undefined && { name }) }
  })
  const originals = objects.map((row: unknown): CloudStorage['objects'][number] => {
    must(isMembers(row))
    const { company, name, category, trashed, bytes } = row
    must(isCompany(company, 128) && isName(name) && isOneOf(CATEGORIES, category) && isOneOf([0, 1], trashed) && isSize(bytes))
    must(Boolean(once(`${company} ${category} ${trashed}`)))
    return { company, category, trashed, bytes, ...(name !== undefined && { name }) }
  })
  must(sum(rows, ({ bytes }) => bytes) === recordBytes && sum(originals, ({ bytes }) => bytes) === objectBytes)
  must(pendingDeletionBytes === undefined || (isSize(pendingDeletionBytes) && pendingDeletionBytes <= objectBytes))
  const level = warningLevel(taken, totalBytes)
  must(warning === level && !(uploadsAllowed && availableBytes === 0))
  return {
    includedBytes,
    extraBytes,
    totalBytes,
    availableBytes,
    recordBytes,
    objectBytes,
    usedBytes,
    reservedBytes,
    pending,
    warning: level,
    uploadsAllowed,
    environment,
    countsTrash,
    countsRetainedVersions,
    ...(pendingDeletionBytes && { pendingDeletionBytes }),
    companies: rows,
    objects: originals,
  }
}

const isRevision = (value: unknown): value is string =>
  typeof value === 'string' && /^(?:0|[1-9]\d{0,15})$/.test(value) && Number.isSafeInteger(Number(value))

function cleanupItem(item: unknown, kind: CleanupItem['kind'], backupAvailable: boolean, must: Require): CleanupItem {
  must(isMembers(item) && item['kind'] === kind)
  const { id, bytes, category, created, trashed, purgeAfter, protected: isKept, reason, canTrash, canRestore, canPurge, review } = item
  must((kind === 'original' ? isHash(id) : isRevision(id)) && typeof id === 'string' && isSize(bytes))
  must(isOneOf(['records', ...CATEGORIES], category) && isTime(created) && isTime(purgeAfter) && isOneOf(REASONS, reason))
  must(isBoolean(trashed) && isBoolean(isKept) && isBoolean(canTrash) && isBoolean(canRestore) && isBoolean(canPurge) && isHash(review))
  must((purgeAfter !== null) === trashed && canRestore === trashed)
  must(!(canTrash && (isKept || trashed)) && !(canPurge && (!trashed || isKept || !backupAvailable)))
  return { kind, id, bytes, category, created, trashed, purgeAfter, protected: isKept, reason, canTrash, canRestore, canPurge, review }
}

/** One page of what can be cleared out, or `CLOUD_CLEANUP_REPLY`, as for the two others. */
export function validateCleanup(reply: unknown): CleanupPage {
  const must: Require = orRefuse('CLOUD_CLEANUP_REPLY')
  must(isMembers(reply))
  const { company, kind, items, next, inventoryPending, backupAvailable, providerCleanup, pendingDeletionBytes } = reply
  must(reply['version'] === 1 && reply['environment'] === 'staging' && isCompany(company, 80) && isOneOf(['original', 'version'], kind))
  must(Array.isArray(items) && items.length <= 25 && isWhole(inventoryPending, Number.MAX_SAFE_INTEGER) && isBoolean(backupAvailable))
  must(next === null || (typeof next === 'string' && (kind === 'original' ? isHash(next) : isRevision(next))))
  must(reply['retentionDays'] === 30 && reply['keepVersions'] === 3 && reply['countsTrash'] === true)
  const checked = items.map(item => cleanupItem(item, kind, backupAvailable, must))
  must(new Set(checked.map(({ id }) => id)).size === checked.length)
  const page: CleanupPage = {
    version: 1,
    environment: 'staging',
    company,
    kind,
    items: checked,
    next,
    inventoryPending,
    retentionDays: 30,
    keepVersions: 3,
    backupAvailable,
    countsTrash: true,
  }
  if (providerCleanup === undefined) return page
  must(providerCleanup === true && isSize(pendingDeletionBytes))
  return { providerCleanup, pendingDeletionBytes, ...page }
}

export function validateCleanupResult(reply: unknown, asked: Pick<CleanupInput, 'action' | 'kind' | 'id'>): CleanupResult {
  const must: Require = orRefuse('CLOUD_CLEANUP_REPLY')
  const { action, kind, id } = asked
  must(isMembers(reply) && reply['action'] === action && reply['kind'] === kind && reply['id'] === id)
  const { releasedBytes, recoveryAvailable, operatorBackupPreserved, cloudDeletionPending } = reply
  const purged = action === 'purge'
  must(isSize(releasedBytes) && (purged || releasedBytes === 0) && recoveryAvailable === !purged && operatorBackupPreserved === purged)
  must(cloudDeletionPending === undefined || isBoolean(cloudDeletionPending))
  must(!cloudDeletionPending || (purged && releasedBytes === 0))
  return {
    action,
    kind,
    id,
    releasedBytes,
    recoveryAvailable: !purged,
    operatorBackupPreserved: purged,
    ...(cloudDeletionPending !== undefined && { cloudDeletionPending }),
  }
}

export function validateRetry(reply: unknown): { releasedBytes: number; cloudDeletionPending: boolean } {
  const must: Require = orRefuse('CLOUD_CLEANUP_REPLY')
  must(isMembers(reply))
  const { releasedBytes, cloudDeletionPending } = reply
  must(isSize(releasedBytes) && isBoolean(cloudDeletionPending))
  return { releasedBytes, cloudDeletionPending }
}
