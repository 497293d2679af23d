// Setup has the new program keep a copy of the old one and of the user's data before it puts itself in place. Nothing of that is needed
// for the update, which changes no records; so where a copy can't be kept, the update goes on without.
// 1 A copy takes its place among the others only once it is whole and read back.
// 2 While a deletion is unfinished, copies neither come nor go: it has noted which there are.
// 3 What deletions can't reach isn't copied: of the program's folder only what Setup has put there, and nothing that many businesses share
//   and that is easily made anew, such as the permission to send through Gmail.
// 4 Whoever removes the program keeps the copies of his records, and no programs.

import { randomUUID } from 'node:crypto'
import { closeSync, fsyncSync, mkdirSync, openSync, readdirSync, rmSync, statfsSync, statSync, writeFileSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { flushFolder, onceFree, rename } from '../vault/durable-write.ts'
import { fileDigest } from '../vault/file-content.ts'
import {
  COMPLETE,
  COMPLETE_TEXT,
  ERASURE_JOURNAL,
  ERASURE_NOTES,
  LARGEST_MANIFEST,
  MANIFEST,
  type Manifest,
  MOST_RECORDS,
  SNAPSHOTS,
  type SnapshotRecord,
  snapshotName,
} from './installer-snapshots.ts'

const KEPT = 2
/** What other programs may need meanwhile. */
const SPARE = 256 * 1024 * 1024

/** All that Setup puts into the program's folder. Whatever else lies there is somebody's own. */
const PROGRAM = new Set(['ZRNPane.exe', 'Uninstall.exe', 'LICENSE.txt', 'resources'])
/** Copies themselves, or of no use to anybody who goes back: what was being written, and what was damaged. */
const LEFT_OUT = /^updates$|\.(backups|tmp|corrupt-\d+-[0-9a-f]+)$/
/** As `google/store.ts` and `main/page/storage.ts` call them, which would bring half of the program along. */
const SHARED = new Set(['Account106', 'page-storage.json'])

interface Places {
  /** The program's folder. */
  program: string
  /** The user data folder. */
  profile: string
  /** The user's local application data. */
  localData: string
}

/** Answers the name of the copy, or nothing where none may be made or there is no room. `tell` hears now and then that it goes on. */
export function keepSnapshot({ program, profile, localData }: Places, tell: () => void = () => {}): string | undefined {
  const { root, work, isDeleting } = begin(profile, localData)
  if (isDeleting) return undefined

  const members = [
    ...membersOf(program, 'Program', name => PROGRAM.has(name)),
    ...membersOf(profile, 'Profile', name => !LEFT_OUT.test(name) && !SHARED.has(name), true),
  ]
  const size = members.reduce((sum, { size }) => sum + size, 0)
  const { bavail, bsize } = statfsSync(localData)
  if (members.length > MOST_RECORDS || size + SPARE > bavail * bsize) return undefined

  const name = `{${randomUUID()}}`
  const copy = join(work, name)
  try {
    for (const tree of ['Program', 'Profile']) mkdirSync(join(copy, tree), { recursive: true, mode: 0o700 })
    const records = members.map(({ from, way, isFolder }): SnapshotRecord => {
      const [path, to] = [way.join('\\'), join(copy, ...way)]
      if (!isFolder) return { path, sha256: copyProven(from, to, tell) }
      mkdirSync(to, { mode: 0o700 })
      return { path, directory: true }
    })
    const manifest = JSON.stringify({ schema: 2, complete: true, records } satisfies Manifest)
    if (manifest.length > LARGEST_MANIFEST) return undefined
    writeFileSync(join(copy, MANIFEST), manifest, { flush: true })
    writeFileSync(join(copy, COMPLETE), COMPLETE_TEXT, { flush: true })
    flushFolder(copy)
    mkdirSync(root, { recursive: true, mode: 0o700 })
    rename(copy, join(root, name))
    flushFolder(root)
    dropOlder(root, work)
    return name
  } finally {
    rmSync(work, { recursive: true, force: true, maxRetries: 5 })
  }
}

function begin(profile: string, localData: string) {
  const root = join(localData, SNAPSHOTS)
  // Beside the others: there every folder has to be a whole copy.
  const work = `${root}.new`
  rmSync(work, { recursive: true, force: true, maxRetries: 5 })
  const isDeleting = namesIn(join(profile, ERASURE_JOURNAL)).length > 0 || namesIn(root).some(name => name.startsWith(ERASURE_NOTES))
  return { root, work, isDeleting }
}

/** Takes the programs out of what is kept of earlier versions: the Setup files, and in each copy what Setup had installed. */
export function dropPrograms({ profile, localData }: Omit<Places, 'program'>): void {
  const updates = join(profile, 'updates')
  // The note about a Setup file that was started, as `updates/cache.ts` calls it: the next installation would ask for that file.
  rmSync(join(updates, 'pending-install.json'), { force: true })
  for (const name of namesIn(updates)) if (name.startsWith('staging-')) rmSync(join(updates, name), { recursive: true, maxRetries: 5 })

  const { root, work, isDeleting } = begin(profile, localData)
  if (isDeleting) return
  mkdirSync(work, { mode: 0o700 })
  for (const name of namesIn(root).filter(snapshotName)) {
    const program = join(root, name, 'Program')
    // In one step: with half a program in it, no copy could be proved any more.
    if (statSync(program, { throwIfNoEntry: false })) rename(program, join(work, name))
  }
  rmSync(work, { recursive: true, maxRetries: 5 })
}

function namesIn(folder: string): string[] {
  return statSync(folder, { throwIfNoEntry: false }) ? readdirSync(folder) : []
}

interface Member {
  from: string
  /** From the copy's own folder. */
  way: string[]
  isFolder: boolean
  size: number
}

/** All files and folders, each folder before what it holds. Links lead elsewhere and are left out. `deep`: the choice holds below as well. */
function membersOf(folder: string, tree: string, choose: (name: string) => boolean, deep = false): Member[] {
  const list = (from: string, way: string[], choose: (name: string) => boolean): Member[] =>
    readdirSync(from, { withFileTypes: true })
      .filter(entry => choose(entry.name) && (entry.isFile() || entry.isDirectory()))
      .flatMap(entry => {
        const own = { from: join(from, entry.name), way: [...way, entry.name], isFolder: entry.isDirectory() }
        if (!own.isFolder) return { ...own, size: statSync(own.from).size }
        return [{ ...own, size: 0 }, ...list(own.from, own.way, deep ? choose : () => true)]
      })
  return list(folder, [tree], choose)
}

/** Copies a file and reads the copy back; answers the digest of both. */
function copyProven(from: string, to: string, tell: () => void): string {
  const source = onceFree(() => openSync(from, 'r'))
  try {
    const target = openSync(to, 'wx+', 0o600)
    try {
      const read = fileDigest(source, piece => {
        writeSync(target, piece)
        tell()
      })
      fsyncSync(target)
      if (fileDigest(target, tell) !== read) throw new Error(`${to} does not hold what was written.`)
      return read
    } finally {
      closeSync(target)
    }
  } finally {
    closeSync(source)
  }
}

/** Half a copy among the others would be refused by every later deletion, so one leaves as a whole first. */
function dropOlder(root: string, work: string) {
  const time = (name: string) => statSync(join(root, name, MANIFEST), { throwIfNoEntry: false })?.mtimeMs ?? 0
  const copies = readdirSync(root).filter(snapshotName)
  for (const old of copies.toSorted((a, b) => time(b) - time(a)).slice(KEPT)) rename(join(root, old), join(work, old))
}

/**
 * As Setup calls it. It takes a program that says nothing for a while for one that hangs. When Setup itself is gone, nobody listens any
 * more, and that ends this too.
 */
export function keepSnapshotForSetup([program = '', profile = '', localData = '']: readonly string[]): never {
  let said = 0
  const tell = () => {
    if (Date.now() < said + 1000) return
    said = Date.now()
    writeSync(1, '.\n')
  }
  try {
    process.exit(keepSnapshot({ program, profile, localData }, tell) === undefined ? 1 : 0)
  } catch {
    process.exit(1)
  }
}

/** As Setup calls it when it removes the program. */
export function dropProgramsForSetup([profile = '', localData = '']: readonly string[]): never {
  try {
    dropPrograms({ profile, localData })
    process.exit(0)
  } catch {
    process.exit(1)
  }
}
