import { hash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { now as currentTime } from '../shared/business-date.ts'
import { refusal } from '../shared/refusal.ts'
import { wordsFor } from '../shared/system-errors.ts'
import type { BackupStatus } from '../shared/state.ts'
import { atomicCopy, flushFolder, remove } from './durable-write.ts'
import { holds } from './file-content.ts'
import { readEnvelope } from './vault-copy.ts'

/** How many copies of each kind are kept. */
const KEPT = { daily: 7, weekly: 5, monthly: 12 }
type Kind = keyof typeof KEPT

/** What a durable write leaves beside a file, or may leave when it is interrupted. */
export const COMPANIONS = ['.previous', '.tmp', '.previous.tmp'] as const

export const backupsFolder = (file: string) => `${file}.backups`

/** Where a business has its backups on another drive. */
export const secondFolder = (location: string, installationId: string) => join(location, `ZRNPane-${installationId}`)

/** Copies of one vault key lie together. Those from before a recovery need the key and the passwords of their time. */
const generation = (salt: string) => hash('sha256', salt).slice(0, 12)

export interface RotateOptions {
  /** The vault's own, if it is known already. */
  salt?: string
  /** Whether a vault file opens and holds sound records; asked of the vault, and of each copy before it is replaced. */
  isSound?: (file: string) => boolean
  /** Hears of each file that holds the same as the vault. */
  copied?: (file: string) => void
  /** What the copies hold, where that isn't the whole file. */
  content?: Buffer
  /** Brings what such copies need beside them, before they are made. Answers what is still missing. */
  complete?: (location: string) => string | undefined
  /** A folder on another drive that gets the same copies. */
  secondLocation?: string
  installationId?: string
  now?: Date
}

/** Brings the copies of today, of this week and of this month up to the saved vault. */
export function rotate(file: string, options: RotateOptions = {}): BackupStatus {
  const { salt = readEnvelope(file).salt, isSound = () => true, copied, secondLocation = '', installationId = '' } = options
  const { now = currentTime(), content = file, complete } = options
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
        if (!existsSync(copy) || !holds(copy, content)) atomicCopy(content, copy, isSound, same)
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
    for (const companion of ['', ...COMPANIONS]) remove(join(location, name + companion))
  }
}
