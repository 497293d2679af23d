import { hash } from 'node:crypto'
import { lstatSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { hasExactly } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { requirePlainFolders } from './originals/plain-path.ts'
import { windowsProgram } from '../shared/windows-program.ts'

/** Runs a program without a window and without input; answers what it has printed. */
export type Run = (program: string, args: readonly string[], limits: { timeout: number; maxBuffer: number }) => Promise<string>

const POWERSHELL = String.raw`WindowsPowerShell\v1.0\powershell.exe`
const INVENTORY = "$ErrorActionPreference = 'Stop'; [Console]::Out.Write((Get-CimInstance -ClassName Win32_ComputerSystemProduct).UUID)"

const HELPER = 'ReadHardwareUuid.exe'
/** How the right helper is known. */
export const PIN = 'hardware-native.json'
const LONGEST = 15_000
const NONE = /^[0-]+$|^[f-]+$/i

/** The number that its maker has given this computer: from Windows' inventory, or else from the firmware. */
export async function query({ timeout = LONGEST, run, directory }: { timeout?: number; run: Run; directory: string }): Promise<string> {
  const unavailable = () => Object.assign(new Error('DEVICE_HARDWARE_QUERY_UNAVAILABLE'), { code: 'DEVICE_HARDWARE_QUERY_UNAVAILABLE' })
  if (!Number.isInteger(timeout) || timeout < 1 || timeout > LONGEST || typeof run !== 'function') throw unavailable()

  const args = ['-NoProfile', '-NonInteractive', '-Command', INVENTORY]
  const listed = (await run(windowsProgram(POWERSHELL, process.env), args, { timeout, maxBuffer: 4096 }).catch(() => '')).trim()
  if (isUuid(listed)) return listed

  try {
    const limits = { timeout: Math.min(timeout, 2_000), maxBuffer: 128 }
    const read = (await run(checkedHelper(directory), ['--uuid'], limits)).trim()
    if (isUuid(read) && !NONE.test(read)) return read
  } catch {
    // Whatever it is, there is no other source.
  }
  throw unavailable()
}

/** The helper's path, once it has proven to be the one that came with the program. */
function checkedHelper(directory: string): string {
  const pinFile = plainFile(join(directory, PIN), 1, 1024)
  const pin: unknown = JSON.parse(readFileSync(pinFile, 'utf8'))
  const helper = plainFile(join(directory, HELPER), 128, 1024 * 1024)
  const program = readFileSync(helper)
  const isRight =
    hasExactly(pin, ['version', 'sha256']) &&
    pin.version === 1 &&
    pin.sha256 === hash('sha256', program) &&
    program.toString('latin1', 0, 2) === 'MZ'
  if (!isRight) throw new Error(`${HELPER} is not the one that came with the program.`)
  return helper
}

function plainFile(path: string, smallest: number, largest: number): string {
  requirePlainFolders(path)
  const file = lstatSync(path)
  if (!file.isFile() || file.nlink !== 1 || file.size < smallest || file.size > largest) throw new Error(`${path} is not a plain file.`)
  return path
}
