import { hash, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { now as currentTime } from '../shared/business-date.ts'
import { refusal } from '../shared/refusal.ts'
import { wordsFor } from '../shared/system-errors.ts'
import type { BackupStatus } from '../shared/state.ts'
import { atomicCopy, flushFolder, remove, rename } from './durable-write.ts'
import { holds } from './file-content.ts'
import { backupsFolder } from './own-names.ts'
import { readDirectory, readEnvelope } from './vault-copy.ts'

/** How many copies of each kind are kept. */
const KEPT = { daily: 7, weekly: 5, monthly: 12 }
type Kind = keyof typeof KEPT

/** What a durable write leaves beside a file, or may leave when it is interrupted. */
export const COMPANIONS = ['.previous', '.tmp', '.previous.tmp'] as const

/** Where a business has its backups on another drive. */
export const secondFolder = (location: string, installationId: string) => join(location, `ZRNPane-${installationId}`)

/** Copies of one vault key lie together. Those from before a recovery need the key and the passwords of their time. */
export const generation = (salt: string): string => hash('sha256', salt).slice(0, 12)

export interface RotateOptions {
  /** The vault's own, if it is known already. */
  salt?: string
  /** Whether a vault file opens and holds sound records; asked of the vault, and of each copy before it is replaced. */
  isSound?: (file: string) => boolean
  /** Whether a copy has what the vault lacks: then it is kept, under another name. */
  hasMore?: (file: string) => boolean
  /** Hears of each file that holds the same as the vault. */
  copied?: (file: string) => void
  /** What the copies hold, where that isn't the whole file. */
  content?: Buffer
  /** Another way to bring a copy up to the vault, for what is too large to be written as a whole each time. */
  update?: (copy: string) => void
  /** Brings what such copies need beside them, before they are made. Answers what is still missing. */
  complete?: (location: string) => string | undefined
  /** A folder on another drive that gets the same copies. */
  secondLocation?: string
  installationId?: string
  now?: Date
}

/** Brings the copies of today, of this week and of this month up to the saved vault. */
export function rotate(file: string, options: RotateOptions = {}): BackupStatus {
  const { salt = readEnvelope(file).salt, isSound = () => true, hasMore = () => false, copied } = options
  const { secondLocation = '', installationId = '' } = options
  const { now = currentTime(), content = file, update, complete } = options
  if (!isSound(file)) throw refusal('Current file verification failed. Use verified previous storage.')
  const folder = generation(salt)
  const roots = [[dirname(file), join(backupsFolder(file), folder)]]
  if (secondLocation) roots.push([secondLocation, join(secondFolder(secondLocation, installationId), folder)])

  const results: NonNullable<BackupStatus['results']> = []
  const errors: BackupStatus['errors'] = []
  for (const [drive = '', location = ''] of roots) {
    try {
      // A drive that is gone must be missed: a folder made in its place would lie on the computer's own disk. It may leave an empty one.
      if (!existsSync(location) && !readdirSync(drive).length) {
        throw refusal('A file or folder is missing. If it is on another drive, connect that drive and try again.')
      }
      mkdirSync(location, { recursive: true })
      const missing = complete?.(location)
      let same = content
      for (const [kind, period] of Object.entries(periods(now))) {
        const name = `${kind}-${period}.flvault`
        const copy = join(location, name)
        if (update || !existsSync(copy) || !holds(copy, content)) {
          if (existsSync(copy) && hasMore(copy)) keepNewer(copy, dirname(location))
          if (update) update(copy)
          else atomicCopy(content, copy, isSound, same)
        }
        same = copy
        copied?.(copy)
        prune(location, kind as Kind, name)
      }
      flushFolder(location)
      if (missing === undefined) results.push({ location, verifiedAt: currentTime().toISOString() })
      else errors.push({ location, error: missing })
    } catch (error) {
      errors.push({ location, error: wordsFor(error) })
    }
  }
  return { results, errors, verifiedAt: results[0]?.verifiedAt ?? null, secondLocationConfigured: secondLocation !== '' }
}

const NEWER = /^newer-.*\.flvault$/

/**
 * Nothing ever takes the place of a copy that has more than the vault. Those of a day, a week and a month are mostly the same: one is
 * enough.
 */
function keepNewer(copy: string, folder: string) {
  const isKept = readdirSync(folder).some(name => NEWER.test(name) && isAlike(join(folder, name), copy))
  if (isKept) remove(copy)
  else rename(copy, join(folder, `newer-${currentTime().getTime()}-${randomBytes(2).toString('hex')}.flvault`))
  flushFolder(folder)
}

/** Each sealing draws its own beginning: so these are the same records, in whatever form. */
function isAlike(one: string, other: string): boolean {
  try {
    return readDirectory(one).iv === readDirectory(other).iv
  } catch {
    // Damaged since it was kept: then this one is needed all the more.
    return false
  }
}

/** In UTC: a computer that travels doesn't give a day two names. */
function periods(now: Date): Record<Kind, string> {
  const daysSinceMonday = (now.getUTCDay() + 6) % 7
  const monday = new Date(now.getTime() - daysSinceMonday * 86_400_000)
  const [daily, weekly] = [now, monday].map(date => date.toISOString().slice(0, 10)) as [string, string]
  return { daily, weekly, monthly: daily.slice(0, 7) }
}

function prune(location: string, kind: Kind, justWritten: string) {
  const copies = readdirSync(location).filter(name => new RegExp(`^${kind}-[\\d-]+\\.flvault$`).test(name))
  for (const name of copies.toSorted().toReversed().slice(KEPT[kind])) {
    // With a clock that is years behind, the newest copy has the oldest name.
    if (name === justWritten) continue
    for (const companion of ['', '-journal', ...COMPANIONS]) remove(join(location, name + companion))
  }
}
