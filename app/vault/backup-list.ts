import { basename, dirname, join } from 'node:path'
import { now } from '../shared/business-date.ts'
import { list, look } from './file-content.ts'
import { isGeneration, isRotated } from './own-names.ts'

/**
 * The copies of a business in a folder with backups, here or on another drive, the newest first. Copying a folder may give its files new
 * times, so the days in their names count before these.
 */
export const copiesIn = (backups: string): string[] =>
  newestFirst(copyNames(backups)).toSorted((a, b) => dayOfCopy(b).localeCompare(dayOfCopy(a)))

/**
 * Names have a month, a day, perhaps with its time, or the moment in milliseconds. One that is still to come says nothing: the clock was wrong
 * when the copy was made.
 */
export function dayOfCopy(copy: string): string {
  const [, named = '', time] = /-(?:(\d{4}-\d\d(?:-\d\d)?)(?:T[\d.-]+Z)?|(\d{13})\b.*)\.flvault$/.exec(basename(copy)) ?? []
  const day = time ? dayAt(Number(time)) : named
  return day > dayAt(now().getTime() + A_DAY) ? '' : day
}

const A_DAY = 86_400_000
const dayAt = (time: number) => new Date(time).toISOString().slice(0, 10)

/** Every copy in a folder with backups, in no order. */
export function copyNames(backups: string): string[] {
  return list(backups).flatMap(name => {
    if (name.endsWith('.flvault')) return [join(backups, name)]
    if (!isGeneration(name)) return []
    const copies = list(join(backups, name)).filter(isRotated)
    return copies.map(copy => join(backups, name, copy))
  })
}

/** Where two versions meet, synchronised folders keep one of them under a name of its own, the newest first. */
export const beside = (file: string): string[] => {
  const names = list(dirname(file)).filter(name => name.endsWith('.flvault'))
  return newestFirst(names.map(name => join(dirname(file), name))).filter(copy => copy !== file)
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
