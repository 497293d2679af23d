// The program may run from a USB drive, with its data beside it. Then it touches nothing on the computer that it is plugged into.
// One program at a time works on such a drive: a note there names the session and says each 15 seconds that it goes on. Who finds an
// older one than two minutes takes over; who finds another name than his own stops.

import { randomBytes, randomUUID } from 'node:crypto'
import {
  closeSync,
  existsSync,
  ftruncateSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  statSync,
  unlinkSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { basename, join, resolve } from 'node:path'
import { isMembers } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { now as currentTime } from '../shared/business-date.ts'
import { refusal } from '../shared/refusal.ts'
import { workspaceCode } from './workspace-code.ts'

export interface Drive {
  /** The user data folder. */
  readonly folder: string
  /** Stands for this drive where an installed program names its computer. */
  readonly code: string
  /** It has one business that is away from its office. */
  readonly travel: boolean
  /** Takes the drive for this run of the program, or says who else has it. `lost`: it is gone, or somebody else has taken it. */
  take(lost: () => void): void
  /** Refuses when it is gone, is another one, or belongs to another session. Before every write, so quickly. */
  requirePresent(): void
  release(): void
}

/** A drive for whoever only reads it, and so tells nobody that he goes on. */
export interface Package extends Drive {
  readonly root: string
  acquire(now?: number): void
  heartbeat(now?: number): void
}

export const FORMAT = 'zrn-portable-workspace'
const MARKER = 'ZRN-Portable.json'
const IDENTITY = 'workspace-id.json'

const BEAT = 15_000
/** So long after its last word a session counts as ended. */
const STALE = 120_000

const isOurs = (value: unknown): value is Record<string, unknown> =>
  isMembers(value) && value['format'] === FORMAT && value['version'] === 1

function small(file: string): unknown {
  if (statSync(file).size > 2048) return undefined
  return JSON.parse(readFileSync(file, 'utf8'))
}

/** A first start from a drive that nobody has used yet gives it its identity. */
function identify(data: string, marker: string, travel: boolean): void {
  if (travel) {
    throw refusal('The travel workspace identity is missing. Keep both copies and prepare a new USB trip from the office program.')
  }
  if (existsSync(data) && readdirSync(data).some(name => name !== `${IDENTITY}.tmp`)) {
    throw refusal(
      'USB workspace identity is missing. Existing records were not reset. Restore the complete Workspace folder from your backup.',
    )
  }
  mkdirSync(data, { recursive: true })
  const identity = JSON.stringify({ format: FORMAT, version: 1, id: randomUUID() })
  try {
    writeFileSync(marker, identity, { flag: 'wx', mode: 0o600, flush: true })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
}

/** The package in a folder, or nothing where there is none. */
export function open(folder: string): Package | undefined {
  const root = resolve(folder)
  const config = join(root, MARKER)
  if (!existsSync(config)) return undefined
  const found = small(config)
  if (!isOurs(found)) throw refusal('Invalid USB package configuration.')
  const travel = found['travel'] === true

  const data = join(root, 'Workspace')
  const marker = join(data, IDENTITY)
  if (!existsSync(marker)) identify(data, marker, travel)
  const idOf = (identity: unknown) => (isOurs(identity) && isUuid(identity['id']) ? identity['id'] : undefined)
  const id = idOf(small(marker))
  if (id === undefined) throw refusal('Invalid USB workspace identity.')

  const lock = join(data, 'workspace.lock')
  const owner = () => (JSON.parse(readFileSync(lock, 'utf8')) as { nonce?: unknown }).nonce
  let nonce: string | undefined
  let beat: NodeJS.Timeout | undefined

  function isThere() {
    try {
      return existsSync(config) && idOf(small(marker)) === id
    } catch {
      return false
    }
  }

  function requirePresent() {
    if (!isThere()) throw refusal('USB workspace is unavailable or changed. Reconnect the same drive; no records were saved elsewhere.')
    if (nonce !== undefined && owner() !== nonce) {
      throw refusal('Another session owns this USB workspace. Close this session without editing.')
    }
  }

  function acquire(now = currentTime().getTime()) {
    requirePresent()
    if (existsSync(lock)) requireStale(lock, now)
    const own = randomBytes(16).toString('hex')
    // After a power cut it would be there and empty, and nobody could tell how old it is.
    writeFileSync(lock, JSON.stringify({ nonce: own, updated: now }), { flag: 'wx', mode: 0o600, flush: true })
    nonce = own
  }

  function heartbeat(now = currentTime().getTime()) {
    requirePresent()
    if (nonce === undefined) return
    const handle = openSync(lock, 'r+')
    try {
      ftruncateSync(handle, writeSync(handle, JSON.stringify({ nonce, updated: now }), 0))
      fsyncSync(handle)
    } finally {
      closeSync(handle)
    }
  }

  function release() {
    clearInterval(beat)
    const own = nonce
    nonce = undefined
    try {
      if (own !== undefined && existsSync(lock) && owner() === own) unlinkSync(lock)
    } catch {
      // The drive may be gone, or write-protected by now. In two minutes the note counts as old.
    }
  }

  return {
    root,
    folder: data,
    code: workspaceCode(id),
    travel,
    requirePresent,
    acquire,
    heartbeat,
    release,
    take(lost) {
      acquire()
      beat = setInterval(() => {
        try {
          heartbeat()
        } catch {
          clearInterval(beat)
          lost()
        }
      }, BEAT).unref()
    },
  }
}

/** Removes the note of a session that has ended without a word, which never touches records. */
function requireStale(lock: string, now: number) {
  let silence = Number.NaN
  try {
    const { updated } = JSON.parse(readFileSync(lock, 'utf8')) as { updated?: unknown }
    if (typeof updated === 'number') silence = now - updated
  } catch {
    // It says so below.
  }
  // One of these clocks is wrong, or the note is: no waiting would end that.
  if (Number.isNaN(silence) || silence <= -STALE) {
    throw refusal(
      'The USB workspace lock needs recovery. Keep a backup and remove workspace.lock only after all other ZRN Pane sessions have closed.',
    )
  }
  if (silence < STALE) {
    throw refusal(
      'This USB workspace is already open, or was disconnected less than two minutes ago. Close the other session and wait two minutes after an interrupted exit.',
    )
  }
  unlinkSync(lock)
}

/** The folder of a trip that was never finished. Its office doesn't wait for it. */
const UNFINISHED = /^\.ZRN-travel-.+\.preparing$/

/** The drive that the program in this folder runs from. */
export function findDrive(programFolder: string): Drive | undefined {
  const drive = open(programFolder)
  if (drive && UNFINISHED.test(basename(drive.root))) {
    throw refusal('This USB trip is finished or not ready. Use the office program to prepare a new trip.')
  }
  return drive
}
