import { existsSync } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, join, parse, relative, sep } from 'node:path'
import type { Place } from '../shared/dialog.ts'

// Where people keep their files: their own folders, and drives.

export const isFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    found => found.isDirectory(),
    () => false,
  )

const KNOWN = { desktop: 'Desktop', documents: 'Documents', downloads: 'Downloads' } as const

/** Linux names these folders in the language of the desktop: `XDG_DOCUMENTS_DIR="$HOME/Dokumente"`. */
async function ownFolders(home: string): Promise<Place[]> {
  const settings = join(process.env['XDG_CONFIG_HOME'] ?? join(home, '.config'), 'user-dirs.dirs')
  const text = await readFile(settings, 'utf8').catch(() => '')
  const found = await Promise.all(
    Object.entries(KNOWN).map(async ([kind, name]) => {
      const [, set] = new RegExp(`^XDG_${kind === 'downloads' ? 'DOWNLOAD' : kind.toUpperCase()}_DIR="(.*)"`, 'm').exec(text) ?? []
      const path = set === undefined ? join(home, name) : join(set.replace(/^\$HOME/, home))
      // A folder that somebody doesn't want to have is set to the home folder.
      return relative(home, path) && (await isFolder(path)) ? { kind: kind as keyof typeof KNOWN, name: basename(path), path } : undefined
    }),
  )
  return found.filter(place => place !== undefined)
}

const VOLUME = /^\/(media(\/[^/]+){1,2}|run\/media\/[^/]+\/[^/]+|mnt(\/[^/]+)?)$/

/** Never looked into here: a network drive that doesn't answer would stop the program's other work with files. */
async function drives(): Promise<Place[]> {
  if (process.platform === 'win32') {
    const letters = 'CDEFGHIJKLMNOPQRSTUVWXYZ'.split('').filter(letter => existsSync(`${letter}:\\`))
    return letters.map(letter => ({ kind: 'drive', name: `${letter}:`, path: `${letter}:\\` }))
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

const encloses = (outer: string, path: string) => path === outer || path.startsWith(outer.endsWith(sep) ? outer : outer + sep)

/** The way to a folder: from its drive, or from the home folder when it lies there. */
export function trail(path: string, all: readonly Place[]): Place[] {
  const starts = all.filter(({ kind, path: start }) => ['home', 'drive', 'computer'].includes(kind) && encloses(start, path))
  const { root } = parse(path)
  const start = starts.toSorted((a, b) => b.path.length - a.path.length)[0] ?? { kind: 'folder', name: root, path: root }
  const way = [start]
  for (const name of relative(start.path, path).split(sep).filter(Boolean)) {
    const next = join((way.at(-1) as Place).path, name)
    way.push(all.find(place => place.path === next) ?? { kind: 'folder', name, path: next })
  }
  return way
}
