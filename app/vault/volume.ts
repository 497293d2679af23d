import { hash } from 'node:crypto'
import { lstatSync, readdirSync, readFileSync, realpathSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Which drive a path lies on, in digits that stay the same for it. Windows numbers its drives so. Elsewhere the number depends on the
 * order in which they were connected, and the identity of the file system on them tells more.
 */
export function volumeOf(path: string): string {
  const { dev } = lstatSync(path, { bigint: true })
  const name = process.platform === 'win32' ? undefined : nameOf(path, dev)
  return name === undefined ? `${dev}` : `${BigInt(`0x${hash('sha256', name).slice(0, 18)}`)}`
}

/** Type and identity of the mounted file system on which a path lies, or what else the system calls it. */
function nameOf(path: string, dev: bigint): string | undefined {
  const number = `${((dev >> 8n) & 0xfffn) | ((dev >> 32n) & ~0xfffn)}:${(dev & 0xffn) | ((dev >> 12n) & 0xffffff00n)}`
  try {
    const mounts = readFileSync('/proc/self/mountinfo', 'utf8').trimEnd().split('\n')
    const all = mounts.map(line => line.split(' '))
    // Where one file system has several parts, as btrfs has, the number of a part stands nowhere.
    const mount = all.find(fields => fields[2] === number) ?? leadingTo(path, all)
    const [type, source = ''] = mount?.slice(mount.indexOf('-') + 1) ?? []
    return type && `${type} ${identityOf(source) ?? source}`
  } catch {
    return undefined
  }
}

/** The last mount on the longest way to a path. */
function leadingTo(path: string, mounts: readonly string[][]): string[] | undefined {
  const wayOf = ([, , , , place = '']: readonly string[]) =>
    `${place.replace(/\\(\d{3})/g, (_, code: string) => String.fromCharCode(parseInt(code, 8)))}/`.replace('//', '/')
  return mounts
    .filter(mount => `${path}/`.startsWith(wayOf(mount)))
    .toSorted((one, other) => wayOf(one).length - wayOf(other).length)
    .at(-1)
}

const IDENTITIES = '/dev/disk/by-uuid'

function identityOf(device: string): string | undefined {
  try {
    const real = realpathSync(device)
    return readdirSync(IDENTITIES).find(name => realpathSync(join(IDENTITIES, name)) === real)
  } catch {
    // A file system that lies on no drive of its own.
    return undefined
  }
}
