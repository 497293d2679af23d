// Files in a folder that the user has chosen: nothing leads out of it.
import { hash as digestOf } from 'node:crypto'
import { lstat, realpath } from 'node:fs/promises'
import { join, parse, resolve, sep } from 'node:path'
import { readWhole } from '../file.ts'
import { MOST_BYTES } from './members.ts'

export const hash = (bytes: Uint8Array): string => digestOf('sha256', bytes)

/** Whether a folder is a whole drive, with all that lies on it. */
export const isVolumeRoot = (folder: string): boolean => resolve(folder) === parse(resolve(folder)).root

export const isInvoiceSource = (name: string): boolean => /\.pdf$/i.test(name)
export const isArchive = (name: string): boolean => /\.(?:zip|rar)$/i.test(name)

/** Tells whether a file is still what it was. Nothing where its file system can't say. */
export async function stampOf(file: string): Promise<string | undefined> {
  const found = await lstat(file, { bigint: true })
  if (!found.isFile() || found.ino === 0n) return undefined
  return [found.dev, found.ino, found.size, found.mtimeNs, found.ctimeNs].join(':')
}

const unreadable = () => Object.assign(new Error('UNREADABLE'), { code: 'UNREADABLE' })

/** The path of a file in a folder. Throws where it leads out of it, or through a link. */
export async function pathInside(root: string, relative: string): Promise<string> {
  const path = join(root, relative)
  if (!path.startsWith(root.endsWith(sep) ? root : root + sep) || (await realpath(path)) !== path) throw unreadable()
  return path
}

/** Hands the bytes on if `check` finds nothing wrong now that they are read. Otherwise they are filled with zeros. */
export async function checked(bytes: Uint8Array, check: () => unknown): Promise<Uint8Array> {
  try {
    await check()
    return bytes
  } catch (error) {
    bytes.fill(0)
    throw error
  }
}

export async function readInside(root: string, relative: string): Promise<Uint8Array> {
  const path = await pathInside(root, relative)
  return checked(await readWhole(path, MOST_BYTES), () => pathInside(root, relative))
}
