// What of a folder belongs to a business, and goes with it. Somebody may have put files of his own beside a vault: they stay, and he is told.

import { readdirSync, realpathSync } from 'node:fs'
import { join } from 'node:path'
import { entry } from './originals/plain-path.ts'
import { isOwnFolder, kindOf, MARKER, tellsOfVault } from './own-names.ts'

/** To be deleted in this order: what lies in a folder comes before it. */
export interface Belonging {
  path: string
  /** A folder goes empty, or with all that is in it. */
  folder?: 'empty' | 'whole'
}

export interface Belongings {
  own: Belonging[]
  /** What isn't the program's, and where its links lead: nothing behind a link is touched. */
  others: string[]
  /** Nothing else lies there. */
  isEmpty: boolean
}

/** Where a link leads, if that is there. */
export function behind(link: string): string[] {
  try {
    return [realpathSync.native(link)]
  } catch {
    return []
  }
}

/**
 * `isShared`: other things of the program lie there as well, as in the user data folder. `isElsewhere`: it lies where nobody looks for
 * businesses, so a name alone that begins as the vault's does is no reason to take what somebody has put there.
 */
export function belongings(root: string, { isShared = false, isElsewhere = false } = {}): Belongings {
  const own: Belonging[] = []
  const others: string[] = []

  /** Answers whether the folder will be empty. */
  function look(folder: string, way: readonly string[]): boolean {
    let isEmpty = true
    for (const name of readdirSync(folder)) {
      const path = join(folder, name)
      const inside = [...way, name]
      const isTop = way.length === 0
      const found = entry(path)
      if (!found || (isTop && name === MARKER)) continue
      // Whatever begins as the vault does would be taken for what is left of a business.
      if (kindOf(inside) === undefined && !isOwnFolder(inside) && !(isTop && !isElsewhere && tellsOfVault(name))) {
        isEmpty = false
        if (!isTop || !isShared) others.push(path)
      } else if (found.isSymbolicLink()) {
        own.push({ path })
        others.push(...behind(path))
      } else if (!found.isDirectory()) own.push({ path })
      else if (!isOwnFolder(inside)) own.push({ path, folder: 'whole' })
      else if (look(path, inside)) own.push({ path, folder: 'empty' })
      else isEmpty = false
    }
    return isEmpty
  }
  const isEmpty = look(root, [])
  return { own, others, isEmpty }
}
