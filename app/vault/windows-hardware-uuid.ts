import { isUuid } from '../records/values.ts'
import { windowsProgram } from '../shared/windows-program.ts'
import { checkedHelper } from './checked-helper.ts'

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
    const read = (await run(checkedHelper({ directory, name: HELPER, pin: PIN, largest: 1024 * 1024 }), ['--uuid'], limits)).trim()
    if (isUuid(read) && !NONE.test(read)) return read
  } catch {
    // Whatever it is, there is no other source.
  }
  throw unavailable()
}
