import { basename, join } from 'node:path'
import { list, look } from './file-content.ts'
import { isGeneration, isRotated } from './own-names.ts'

/**
 * The copies of a business in a folder with backups, here or on another drive, the newest first. Copying a folder may give its files new
 * times, so the days in their names count before these.
 */
export const copiesIn = (backups: string): string[] =>
  newestFirst(copyNames(backups)).toSorted((a, b) => dayOfCopy(b).localeCompare(dayOfCopy(a)))

/** Names have a day, perhaps with its time, or the moment in milliseconds. */
export function dayOfCopy(copy: string): string {
  const [, day = '', time] = /-(?:(\d{4}-\d\d-\d\d)(?:T[\d.-]+Z)?|(\d{13})\b.*)\.flvault$/.exec(basename(copy)) ?? []
  return time ? new Date(Number(time)).toISOString().slice(0, 10) : day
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
