import { basename, join } from 'node:path'
import { list, look } from './file-content.ts'
import { isGeneration, isRotated } from './own-names.ts'

/**
 * The copies of a business in a folder with backups, here or on another drive, the newest first. Copying a folder may give its files new
 * times, so the days in their names count before these.
 */
export function copiesIn(backups: string): string[] {
  const dayOf = (path: string) => /daily-([\d-]+)\.flvault$/.exec(basename(path))?.[1] ?? ''
  return newestFirst(copyNames(backups)).toSorted((a, b) => dayOf(b).localeCompare(dayOf(a)))
}

/** The same in no order. */
export function copyNames(backups: string): string[] {
  return list(backups).flatMap(name => {
    if (name.endsWith('.flvault')) return [join(backups, name)]
    if (!isGeneration(name)) return []
    const copies = list(join(backups, name)).filter(isRotated)
    return copies.map(copy => join(backups, name, copy))
  })
}

/** Those of them that are files. */
export function newestFirst(paths: readonly string[]): string[] {
  const age = (path: string) => {
    const found = look(path)
    return found && !(found instanceof Error) && found.isFile() ? [{ path, time: found.mtimeMs }] : []
  }
  return paths
    .flatMap(age)
    .toSorted((a, b) => Number(b.time - a.time))
    .map(({ path }) => path)
}
