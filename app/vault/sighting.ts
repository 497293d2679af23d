// A synchronised folder, a second computer or somebody with a file manager can put another vault in the place of the one that
// is open. So whoever replaces a vault first looks whether it is still the one that this program read or wrote last.

import { randomBytes } from 'node:crypto'
import { closeSync, existsSync, openSync, readSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { now } from '../shared/business-date.ts'
import { refusal } from '../shared/refusal.ts'
import { atomic, isHeld, onceFree } from './durable-write.ts'
import { NEWER } from './envelope.ts'
import { fileVersion, look } from './file-content.ts'
import { isContainer, peekHead } from './originals/database.ts'
import { realPlace } from './originals/plain-path.ts'
import { backupsFolder } from './own-names.ts'
import { readEnvelope } from './vault-copy.ts'

/** A vault as the program saw it last. */
export interface Sighting {
  version: string
  /** Drawn anew for each sealing, so no two vaults have the same; none where there was no vault. */
  iv: string | undefined
  salt: string | undefined
  /** The version of its envelope. */
  form: number | undefined
  /** Which folder it was: a drive that is gone may leave an empty one under the same name. */
  folder: string
}

/** `known` tells how a vault begins, if somebody knows that without reading ten years of records. */
export function sight(file: string, known?: () => string | undefined): Sighting {
  const version = fileVersion(file)
  return { version, folder: folderOf(file), ...sealOf(file, known) }
}

function folderOf(file: string) {
  const found = look(dirname(file))
  return found && 'ino' in found ? [found.dev, found.ino].join() : ''
}

type Seal = Pick<Sighting, 'iv' | 'salt' | 'form'>

const HEAD = /^\{"format":"fernlight-vault","version":(\d+),"salt":"([^"]+)","iv":"([^"]+)"/

/** The version of an envelope that this program has written. */
export const formOf = (content: Buffer) => Number(HEAD.exec(content.toString('latin1', 0, 256))?.[1])

/** What tells vaults apart. Those that this program writes begin with it, and needn't be read as a whole. */
function sealOf(file: string, known?: () => string | undefined): Seal {
  try {
    const [, form, salt, iv] = HEAD.exec(known?.() ?? headOf(file)) ?? []
    if (form !== undefined) return { form: Number(form), salt, iv }
    const { version, ...sealed } = readEnvelope(file)
    return { form: version, salt: sealed.salt, iv: sealed.iv }
  } catch {
    return { form: undefined, salt: undefined, iv: undefined }
  }
}

function headOf(file: string): string {
  if (isContainer(file)) return peekHead(realPlace(file))
  const head = Buffer.alloc(256)
  // Whoever has it open for a moment would make it look like another vault.
  const handle = onceFree(() => openSync(file, 'r'))
  try {
    readSync(handle, head, 0, head.length, 0)
  } finally {
    closeSync(handle)
  }
  return head.toString('latin1')
}

/** The code of that refusal. */
export const ANOTHER_VERSION = 'ANOTHER_VERSION'

/**
 * Refuses unless the vault may be replaced by `content`, which is kept then: whoever wrote the other one has lost nothing, and
 * neither has the user. A vault that was seen and is damaged or gone since may be replaced.
 */
export function requireSame(file: string, seen: Sighting | undefined, content: Buffer, opens: (file: string) => boolean): void {
  const found = look(file)
  if (found instanceof Error) throw found
  if (!found) {
    if (!seen || folderOf(file) === seen.folder) return
    throw refusal('The folder “{folder}” is missing, so nothing was saved. If it is on another drive, connect that drive and try again.', {
      folder: dirname(file),
    })
  }
  if (!isAnother(file, seen, opens)) return
  throw refusal(
    'Another computer or program changed these records after you opened them. Nothing was replaced: that version is in “{theirs}”, and yours, with your last change, is in “{yours}”. Lock the business and open it again to see the other version.',
    { theirs: file, yours: keepUnsaved(file, content) },
    ANOTHER_VERSION,
  )
}

/** Keeps a version whose place another one has taken; answers where. Two attempts may hold different changes, so none replaces the other. */
export function keepUnsaved(file: string, content: Buffer): string {
  const kept = join(backupsFolder(file), `not-saved-${now().getTime()}-${randomBytes(2).toString('hex')}.flvault`)
  // Where the drive has gone, nothing is made in its place.
  atomic(kept, content, { makesFolder: existsSync(dirname(file)) })
  return kept
}

/** Whether it is still the vault that was seen, though others may have touched the file, as synchronised folders and virus scanners do. */
export const isStill = (file: string, seen: Sighting | undefined): boolean =>
  fileVersion(file) === seen?.version || (seen?.iv !== undefined && sealOf(file).iv === seen.iv)

function isAnother(file: string, seen: Sighting | undefined, opens: (file: string) => boolean): boolean {
  if (isStill(file, seen)) return false
  try {
    readEnvelope(file)
  } catch (error) {
    // Whoever has it open may have just written it.
    if (isHeld(error)) throw error
    return (error as { code?: string }).code === NEWER
  }
  // Under another key it can't be opened here, and is good all the same.
  return sealOf(file).salt !== seen?.salt || opens(file)
}
