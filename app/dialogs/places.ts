import { readFile, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, isAbsolute, join, parse, relative, sep } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { Place } from '../shared/dialog.ts'
import { type OwnFolder, windowsFolder } from './windows-folders.ts'

// Where people keep their files: their own folders, and drives.

export const isFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    found => found.isDirectory(),
    () => false,
  )

const OWN = { desktop: ['DESKTOP', 'Desktop'], documents: ['DOCUMENTS', 'Documents'], downloads: ['DOWNLOAD', 'Downloads'] } as const

/** Linux names these folders in the language of the desktop: `XDG_DOCUMENTS_DIR="$HOME/Dokumente"`. */
async function linuxFolder(home: string, kind: OwnFolder) {
  const settings = join(process.env['XDG_CONFIG_HOME'] ?? join(home, '.config'), 'user-dirs.dirs')
  const text = await readFile(settings, 'utf8').catch(() => '')
  return new RegExp(`^XDG_${OWN[kind][0]}_DIR="(.*)"`, 'm').exec(text)?.[1]?.replace(/^\$HOME/, home)
}

async function ownFolders(home: string): Promise<Place[]> {
  const found = (Object.keys(OWN) as OwnFolder[]).map(async kind => {
    const set = process.platform === 'win32' ? windowsFolder(kind) : await linuxFolder(home, kind)
    const path = join(set ?? join(home, OWN[kind][1]))
    // A folder that somebody doesn't want to have is set to the home folder.
    return relative(home, path) && (await isFolder(path)) ? { kind, name: basename(path), path } : undefined
  })
  return (await Promise.all(found)).filter(place => place !== undefined)
}

const VOLUME = /^\/(media(\/[^/]+){1,2}|run\/media\/[^/]+\/[^/]+|mnt(\/[^/]+)?)$/

/** A network drive that has gone may take half a minute to say so. */
const isThere = (drive: string) => Promise.race([isFolder(drive), setTimeout(500, false, { ref: false })])

async function drives(): Promise<Place[]> {
  if (process.platform === 'win32') {
    const letters = 'CDEFGHIJKLMNOPQRSTUVWXYZ'.split('')
    const there = await Promise.all(letters.map(letter => isThere(`${letter}:\\`)))
    return letters.filter((_, i) => there[i]).map(letter => ({ kind: 'drive', name: `${letter}:`, path: `${letter}:\\` }))
  }
  const mounts = await readFile('/proc/self/mountinfo', 'utf8').catch(() => '')
  return [{ kind: 'computer', name: '/', path: '/' }, ...volumes(mounts)]
}

/** Drives and shares that the system has mounted for people. */
export function volumes(mounts: string): Place[] {
  const paths = mounts
    .split('\n')
    .map(line => (line.split(' ')[4] ?? '').replace(/\\(\d{3})/g, (_, code) => String.fromCharCode(parseInt(code, 8))))
  return [...new Set(paths)].filter(path => VOLUME.test(path)).map(path => ({ kind: 'drive', name: basename(path), path }))
}

export async function places(): Promise<Place[]> {
  const home = homedir()
  return [{ kind: 'home', name: basename(home), path: home }, ...(await ownFolders(home)), ...(await drives())]
}

/** As the system sees it: Windows doesn't tell large letters from small ones. */
const encloses = (outer: string, path: string) => {
  const way = relative(outer, path)
  return way.split(sep)[0] !== '..' && !isAbsolute(way)
}

/** The way to a folder: from its drive, or from the home folder when it lies there. */
export function trail(path: string, all: readonly Place[]): Place[] {
  const starts = all.filter(({ kind, path: start }) => ['home', 'drive', 'computer'].includes(kind) && encloses(start, path))
  const { root } = parse(path)
  const start = starts.toSorted((a, b) => b.path.length - a.path.length)[0] ?? { kind: 'folder', name: root, path: root }
  const way = [start]
  for (const name of relative(start.path, path).split(sep).filter(Boolean)) {
    const next = join((way.at(-1) as Place).path, name)
    way.push(all.find(place => !relative(place.path, next)) ?? { kind: 'folder', name, path: next })
  }
  return way
}
