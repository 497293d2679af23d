// While a business is deleted for good, Setup stays away: both work on the same copies. A small helper program keeps a name in being that
// Setup respects, for as long as the program holds its standard input open. It also tells which folders Setup works on.

import { type ChildProcess, spawn } from 'node:child_process'
import { join, win32 } from 'node:path'
import { hasExactly } from '../records/helpers.ts'
import type { Code } from '../shared/messages/index.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { checkedHelper } from '../vault/checked-helper.ts'
import { fileVersion } from '../vault/file-content.ts'
import { entry } from '../vault/originals/plain-path.ts'
import { SNAPSHOTS } from './installer-snapshots.ts'

const DIRECTORY = join(import.meta.dirname, '../../build/helpers')
const HELPER = 'InstallerPrivacyLease.exe'
/** How the right helper is known. */
export const PIN = 'installer-privacy-native.json'
const WORKSPACE = 'fernlight-desktop'
const LONGEST_LINE = 8192
const BUSY = 10

type LeaseCode = Extract<Code, `INSTALLER_PRIVACY_LEASE_${string}`>
const failed = (code: LeaseCode) => codedRefusal(code)

export interface Lease {
  /** The folder of Setup's copies. */
  readonly backupRoot: string
  /** The user data folder of the installed program. */
  readonly workspaceRoot: string
  /** Throws once Setup may be at work again. */
  assertHeld(): void
  /** The helper has ended; `expected`, since it was told to. */
  readonly closed: Promise<{ code: number | null; signal: string | null; expected: boolean }>
  /** Only once nothing works on the copies any more. */
  release(): Promise<void>
}

interface Options {
  platform?: string
  /** Where the helper and its pin lie. */
  directory?: string
  launch?: (program: string, args: readonly string[]) => ChildProcess
  timeoutMs?: number
  exitTimeoutMs?: number
}

const launchHidden: NonNullable<Options['launch']> = (program, args) => spawn(program, args, { windowsHide: true, stdio: 'pipe' })

function ownHelper(directory: string): string {
  if (!entry(join(directory, HELPER)) || !entry(join(directory, PIN))) throw failed('INSTALLER_PRIVACY_LEASE_UNAVAILABLE')
  try {
    return checkedHelper({ directory, name: HELPER, pin: PIN, largest: 1024 * 1024 })
  } catch {
    throw failed('INSTALLER_PRIVACY_LEASE_UNTRUSTED')
  }
}

/** Where the helper says that Setup works. */
function folders(line: string, processId: number | undefined) {
  let told: unknown
  try {
    told = JSON.parse(line)
  } catch {
    throw failed('INSTALLER_PRIVACY_LEASE_PROTOCOL')
  }
  const isFolder = (path: unknown, name: string): path is string =>
    typeof path === 'string' &&
    path.length <= 1024 &&
    !path.includes('\0') &&
    win32.isAbsolute(path) &&
    win32.normalize(path) === path &&
    win32.basename(path) === name
  const isSound =
    hasExactly(told, ['version', 'status', 'processId', 'backupRoot', 'workspaceRoot']) &&
    told.version === 1 &&
    told.status === 'held' &&
    told.processId === processId &&
    isFolder(told.backupRoot, SNAPSHOTS) &&
    isFolder(told.workspaceRoot, WORKSPACE)
  if (!isSound) throw failed('INSTALLER_PRIVACY_LEASE_PROTOCOL')
  const { backupRoot, workspaceRoot } = told as Pick<Lease, 'backupRoot' | 'workspaceRoot'>
  return { backupRoot, workspaceRoot }
}

const isWithin = (value: number, most: number) => Number.isInteger(value) && value >= 1 && value <= most

/** Keeps Setup away from now on, or refuses while it runs. What it refuses has ended by then. */
export async function acquire(options: Options = {}): Promise<Lease> {
  const { platform = process.platform, directory = DIRECTORY, launch = launchHidden, timeoutMs = 10_000, exitTimeoutMs = 5000 } = options
  if (!isWithin(timeoutMs, 30_000) || !isWithin(exitTimeoutMs, 10_000)) throw failed('INSTALLER_PRIVACY_LEASE_CONFIGURATION')
  if (platform !== 'win32') throw failed('INSTALLER_PRIVACY_LEASE_WINDOWS_REQUIRED')
  const program = ownHelper(directory)
  const before = fileVersion(program)
  let child: ChildProcess
  try {
    child = launch(program, ['--hold'])
  } catch {
    throw failed('INSTALLER_PRIVACY_LEASE_UNAVAILABLE')
  }
  return held(child, () => fileVersion(program) === before && ownHelper(directory) === program, { timeoutMs, exitTimeoutMs })
}

function held(child: ChildProcess, isUnchanged: () => boolean, { timeoutMs, exitTimeoutMs }: { timeoutMs: number; exitTimeoutMs: number }) {
  const { stdin, stdout, stderr } = child
  /** Why it can't be relied on. */
  let fault: LeaseCode | undefined
  let isReleasing = false
  let isClosed = false
  let isHeld = false

  function refuse(code: LeaseCode) {
    if (fault || isReleasing) return
    fault = code
    stdin?.destroy()
    if (!isClosed) child.kill('SIGKILL')
  }
  const closed: Lease['closed'] = new Promise(resolve => {
    child.once('close', (code, signal) => {
      isClosed = true
      resolve({ code, signal, expected: isReleasing })
    })
    // Where it never started, nothing closes.
    child.once('error', () => {
      refuse('INSTALLER_PRIVACY_LEASE_UNAVAILABLE')
      if (child.pid === undefined) resolve({ code: null, signal: null, expected: false })
    })
  })
  child.once('exit', () => {
    if (isHeld && !isReleasing) fault ??= 'INSTALLER_PRIVACY_LEASE_LOST'
  })
  for (const stream of [stdin, stdout, stderr]) stream?.on('error', () => refuse('INSTALLER_PRIVACY_LEASE_LOST'))
  // Unread, it could hold the helper up.
  stderr?.resume()

  let release: Promise<void> | undefined
  async function end() {
    isReleasing = true
    let isLate = false
    const timer = setTimeout(() => {
      isLate = true
      child.kill('SIGKILL')
    }, exitTimeoutMs)
    stdin?.end()
    const { code, signal, expected } = await closed
    clearTimeout(timer)
    if (isLate) throw failed('INSTALLER_PRIVACY_LEASE_RELEASE_TIMEOUT')
    if (fault || !expected || code !== 0 || signal) throw failed('INSTALLER_PRIVACY_LEASE_LOST')
  }

  return new Promise<Lease>((resolve, reject) => {
    const timer = setTimeout(() => refuse('INSTALLER_PRIVACY_LEASE_TIMEOUT'), timeoutMs)
    let told = Buffer.alloc(0)
    stdout?.on('data', (bytes: Buffer) => {
      if (fault || isReleasing) return
      told = Buffer.concat([told, bytes])
      const ends = told.indexOf(10)
      if (isHeld || told.length > LONGEST_LINE || (ends >= 0 && ends < told.length - 1)) {
        refuse('INSTALLER_PRIVACY_LEASE_PROTOCOL')
        return
      }
      if (ends < 0) return
      try {
        const found = folders(new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(told), child.pid)
        if (!isUnchanged()) throw failed('INSTALLER_PRIVACY_LEASE_UNTRUSTED')
        clearTimeout(timer)
        isHeld = true
        resolve({
          ...found,
          closed,
          assertHeld() {
            if (fault || isReleasing || isClosed) throw failed('INSTALLER_PRIVACY_LEASE_LOST')
          },
          release: () => (release ??= end()),
        })
      } catch (error) {
        const { code } = error as { code?: LeaseCode }
        refuse(code === 'INSTALLER_PRIVACY_LEASE_PROTOCOL' ? code : 'INSTALLER_PRIVACY_LEASE_UNTRUSTED')
      }
    })
    void closed.then(({ code }) => {
      clearTimeout(timer)
      if (!isHeld) reject(failed(fault ?? (code === BUSY ? 'INSTALLER_PRIVACY_LEASE_BUSY' : 'INSTALLER_PRIVACY_LEASE_UNAVAILABLE')))
    })
  })
}
