import { hash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { hostname, platform } from 'node:os'

/** Never to be changed: journeys that are under way name the office computer by a code made with it. */
const LABEL = 'zrn-device-1|'

const MACHINE_ID = '/etc/machine-id'

/** Tells this computer from others: the same text of 64 hexadecimal digits at every start. */
export function deviceId(): string {
  const machine = (existsSync(MACHINE_ID) && readFileSync(MACHINE_ID, 'utf8').trim()) || hostname()
  return hash('sha256', `${LABEL}${platform()}|${machine}`)
}
