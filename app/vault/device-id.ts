import { execFile } from 'node:child_process'
import { hash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { hostname, platform } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { ProtectedStrings } from '../host/host.ts'
import { refusal } from '../shared/refusal.ts'
import { windowsProgram } from '../shared/windows-program.ts'
import { realPlace } from './originals/plain-path.ts'
import { identify } from './windows-device-identity.ts'
import { query, type Run } from './windows-hardware-uuid.ts'

/** Never to be changed: journeys that are under way name the office computer by a code made with it. */
const LABEL = 'zrn-device-1|'

const MACHINE_ID = '/etc/machine-id'
const HELPERS = join(import.meta.dirname, '../../build/helpers')

export interface Installation {
  /** The user data folder. */
  folder: string
  protection: ProtectedStrings | undefined
}

/** Tells this computer from others: the same text of 64 hexadecimal digits at every start. */
export async function deviceId(installation: Installation): Promise<string> {
  const machine = platform() === 'win32' ? await windowsMachine(installation) : `${platform()}|${machineId()}`
  return hash('sha256', `${LABEL}${machine}`)
}

const machineId = () => (existsSync(MACHINE_ID) && readFileSync(MACHINE_ID, 'utf8').trim()) || hostname()

const run: Run = async (program, args, limits) => {
  const running = promisify(execFile)(program, args, { ...limits, windowsHide: true })
  running.child.stdin?.end()
  return (await running).stdout
}

async function windowsMachine({ folder, protection }: Installation): Promise<string> {
  const key = ['query', String.raw`HKLM\SOFTWARE\Microsoft\Cryptography`, '/v', 'MachineGuid', '/reg:64']
  const text = await run(windowsProgram('reg.exe', process.env), key, { timeout: 10_000, maxBuffer: 4096 }).catch(() => '')
  const machineGuid = /^\s*MachineGuid\s+REG_SZ\s+(\S+)/im.exec(text)?.[1]
  if (machineGuid === undefined) throw refusal('Cannot read Windows device identity.')
  return identify({
    file: realPlace(join(folder, 'device-identity.protected')),
    machineGuid,
    protection,
    queryHardware: ({ timeout }) => query({ timeout, run, directory: HELPERS }),
  })
}
