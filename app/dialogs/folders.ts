import { stat as statFile } from 'node:fs'
import { access, constants, lstat, mkdir, open, readdir, unlink } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { type Entry, type FileChooser, type Folder, isKind, type Meant, type Problem } from '../shared/dialog.ts'
import { isFolder } from './places.ts'
import { codeOf } from '../shared/refusal.ts'

// What the file chooser sees of the disk, and what it says when something can't be.

/** Three times as fast as that of `node:fs/promises`, which tells in full folders. */
const stat = promisify(statFile)

/** Left out: settings of programs, and what Windows leaves on every drive. */
const HIDDEN = /^(\..*|\$RECYCLE\.BIN|System Volume Information|desktop\.ini|Thumbs\.db)$/i

/** Under such a name Windows would write to a device, or where nobody finds it, without a word. */
const isTrap = (name: string) => process.platform === 'win32' && /[<>:"|?*]|^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i.test(name)

/** No drive takes longer ones, but Windows says something else about them. */
const LONGEST = 255

type Words = Problem['problem']

const SAVING: Readonly<Record<string, Words>> = {
  ENAMETOOLONG: 'This name is too long.',
  EINVAL: 'This name has characters that you cannot use in a file name.',
  ERR_INVALID_ARG_VALUE: 'This name has characters that you cannot use in a file name.',
  EACCES: 'You do not have permission to save in this folder.',
  EPERM: 'You do not have permission to save in this folder.',
  EROFS: 'This drive is read-only. You cannot save to it.',
  ENOSPC: 'This drive is full.',
  EDQUOT: 'This drive is full.',
  ENOENT: 'This folder is no longer there.',
}

const READING: Readonly<Record<string, Words>> = {
  EACCES: 'You do not have permission to open this folder.',
  EPERM: 'You do not have permission to open this folder.',
  ENOENT: 'This folder is no longer there.',
}

const unsavable = (error: unknown): Problem => ({ problem: SAVING[codeOf(error)] ?? 'This name cannot be used here.' })

/** Links count as what they lead to. What is neither file nor folder, or leads nowhere, can't be chosen. */
async function entry(folder: string, name: string): Promise<Entry | undefined> {
  const found = await stat(join(folder, name)).catch(() => undefined)
  if (!found?.isFile() && !found?.isDirectory()) return undefined
  return { name, folder: found.isDirectory(), size: found.size, time: found.mtimeMs }
}

export async function read(path: string): Promise<Omit<Folder, 'trail'>> {
  try {
    const names = await readdir(path)
    await access(path, constants.X_OK)
    const entries = await Promise.all(names.filter(name => !HIDDEN.test(name)).map(name => entry(path, name)))
    return { path, entries: entries.filter(found => found !== undefined) }
  } catch (error) {
    return { path, entries: [], problem: READING[codeOf(error)] ?? 'This folder cannot be read.' }
  }
}

/** Adds the first ending unless the name has one of them. */
function complete(path: string, endings: readonly string[]): string {
  return isKind(path, endings) ? path : `${path.replace(/\.+$/, '')}.${endings[0]}`
}

/** What is meant by a typed name or path. */
export async function find(
  what: FileChooser['choose'],
  folder: string,
  typed: string,
  endings: readonly string[],
): Promise<Meant | Problem> {
  const path = resolve(folder, typed.trim().replace(/^~(?=$|[/\\])/, homedir()))
  if (await isFolder(path)) return { folder: path }
  if (what === 'folder') return { problem: 'There is no folder “{name}”.', name: typed.trim() }
  const file = complete(path, endings)
  if (what === 'save') return /[/\\]\s*$/.test(typed) ? { problem: 'There is no folder “{name}”.', name: path } : newFile(file)
  for (const possible of [path, file]) {
    const found = await stat(possible).catch(() => undefined)
    if (found?.isFile()) return { folder: dirname(possible), name: basename(possible) }
  }
  return { problem: 'There is no file or folder “{name}”.', name: typed.trim() }
}

async function newFile(path: string): Promise<Meant | Problem> {
  const [folder, name] = [dirname(path), basename(path)]
  if (!(await isFolder(folder))) return { problem: 'There is no folder “{name}”.', name: folder }
  if (isTrap(name)) return unsavable({ code: 'EINVAL' })
  if (name.length > LONGEST) return unsavable({ code: 'ENAMETOOLONG' })
  try {
    const there = await lstat(path).catch(error => (codeOf(error) === 'ENOENT' ? undefined : Promise.reject(error)))
    if (there && (await isFolder(path))) return { folder: path }
    // A pipe or a device: neither has a content that could be replaced.
    if (there && !there.isFile() && !there.isSymbolicLink()) return unsavable({})
    await access(folder, constants.W_OK)
    if (!there) await tryName(path)
    return { folder, name, exists: there !== undefined }
  } catch (error) {
    return unsavable(error)
  }
}

/** Only the system knows which names a drive takes. */
async function tryName(path: string) {
  const created = await open(path, 'wx')
  await created.close()
  await unlink(path)
}

export async function makeFolder(parent: string, name: string): Promise<{ folder: string } | Problem> {
  const path = join(parent, name.trim())
  if (dirname(path) !== resolve(parent) || isTrap(basename(path))) return unsavable({ code: 'EINVAL' })
  if (basename(path).length > LONGEST) return unsavable({ code: 'ENAMETOOLONG' })
  try {
    await mkdir(path)
    return { folder: path }
  } catch (error) {
    return codeOf(error) === 'EEXIST'
      ? { problem: 'There is already a file or folder “{name}” here.', name: name.trim() }
      : unsavable(error)
  }
}
