// Windows tells this computer from others by two numbers. The one of the machine comes from services that may be slow or away for a
// moment, so the last good one is kept, protected for this user.

import { hash } from 'node:crypto'
import { mkdirSync, readFileSync } from 'node:fs'
import { dirname, isAbsolute } from 'node:path'
import type { ProtectedStrings } from '../host/host.ts'
import { hasExactly } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { refusal } from '../shared/refusal.ts'
import { atomic, remove } from './durable-write.ts'
import { entry } from './originals/plain-path.ts'

const MAX_BYTES = 8192
const MAX_DATA = 6144

/** With a known number a short look is enough. */
const SHORT = 3_000
const LONG = 15_000

const refuse = (code: 'DEVICE_IDENTITY_CONFIGURATION' | 'DEVICE_IDENTITY_PATH' | 'DEVICE_IDENTITY_UNAVAILABLE') =>
  refusal(
    '{code}: Windows could not verify this computer. Your records were kept. Retry when Windows services are available.',
    { code },
    code,
  )

export interface Machine {
  /** Where the last good number is kept. */
  file: string
  machineGuid: string
  protection?: ProtectedStrings | undefined
  queryHardware(options: { timeout: number }): Promise<string>
}

/** The two numbers in one text; its hash is this computer's code. */
export async function identify({ file, machineGuid, protection, queryHardware }: Machine): Promise<string> {
  if (!isAbsolute(file) || !isUuid(machineGuid) || typeof queryHardware !== 'function') throw refuse('DEVICE_IDENTITY_CONFIGURATION')
  requirePlain(file)
  const machine = hash('sha256', machineGuid)
  const keeper = protection?.available() ? protection : undefined
  const known = keeper && knownNumber(() => readFileSync(file), machine, keeper)
  const identity = (uuid: string) => `${machineGuid}|${uuid}`

  for (const timeout of known === undefined ? [LONG, LONG] : [SHORT]) {
    const uuid = (await queryHardware({ timeout }).catch(() => '')).trim()
    if (!isUuid(uuid)) continue
    // The code depends on the letters' case, which may change with the service that answers.
    if (uuid.toLowerCase() === known?.toLowerCase()) return identity(known)
    if (!keeper) return identity(uuid)
    mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
    requirePlain(file)
    keep(file, { machine, uuid }, keeper)
    return identity(uuid)
  }
  if (known === undefined) throw refuse('DEVICE_IDENTITY_UNAVAILABLE')
  return identity(known)
}

/** For the next start. A full disk or a virus scanner may prevent it; this start has its number all the same. */
function keep(file: string, { machine, uuid }: { machine: string; uuid: string }, keeper: ProtectedStrings) {
  try {
    const data = keeper.encrypt(JSON.stringify({ v: 1, machine, uuid }))
    // Replacing it would give the old one a second name for a moment. If the power went then, every later start would refuse it.
    remove(file)
    atomic(file, JSON.stringify({ v: 1, protected: true, data: Buffer.from(data).toString('base64') }), {
      maxBytes: MAX_BYTES,
      validate(bytes) {
        if (knownNumber(() => bytes, machine, keeper) !== uuid) throw refuse('DEVICE_IDENTITY_UNAVAILABLE')
      },
    })
  } catch (error) {
    console.error((error as Error).message)
  }
}

/** Neither the file nor a folder above it may be a link: somebody else could put theirs in its place. */
function requirePlain(file: string) {
  const found = entry(file)
  if (found && !(found.isFile() && found.nlink === 1n && found.size <= MAX_BYTES)) throw refuse('DEVICE_IDENTITY_PATH')
  for (let folder = dirname(file); ; folder = dirname(folder)) {
    if (entry(folder)?.isDirectory() === false) throw refuse('DEVICE_IDENTITY_PATH')
    if (dirname(folder) === folder) return
  }
}

/** The kept number, if it can be read, is sound and of this Windows. */
function knownNumber(read: () => Buffer, machine: string, protection: ProtectedStrings): string | undefined {
  try {
    const kept = JSON.parse(read().toString()) as { v?: unknown; protected?: unknown; data?: unknown }
    if (kept.v !== 1 || kept.protected !== true || typeof kept.data !== 'string' || kept.data.length > MAX_DATA) return undefined
    const inner: unknown = JSON.parse(protection.decrypt(Buffer.from(kept.data, 'base64')))
    if (!hasExactly(inner, ['v', 'machine', 'uuid'])) return undefined
    return inner.v === 1 && inner.machine === machine && isUuid(inner.uuid) ? inner.uuid : undefined
  } catch {
    return undefined
  }
}
