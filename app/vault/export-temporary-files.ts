import { randomBytes } from 'node:crypto'
import { type BigIntStats, existsSync, lstatSync, realpathSync } from 'node:fs'
import { type FileHandle, open } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { remove, rename as renameFile } from './durable-write.ts'
import { isSameFile } from './originals/plain-path.ts'

// A readable export is not encrypted. So a half-written one must not stay behind under a name that nobody knows, and
// cleaning up must never hit a file of the user's that has taken its place.

interface TemporaryFile {
  folder: string
  folderFound: BigIntStats
  path: string
  opened?: BigIntStats | undefined
  finished: boolean
}

export interface ExportOptions {
  /** Called before every step: throws to stop the export, say when the user has logged out meanwhile. */
  check?: () => void
  /** Gets the last step, which puts the file in its place, to run it within a transaction of its own. */
  publish?: (rename: () => void) => unknown
}

export function create() {
  const registered = new Set<TemporaryFile>()

  function clean(temporary: TemporaryFile) {
    if (!registered.has(temporary)) return
    try {
      if (!temporary.finished) throw new Error('The export is still being written.')
      verify(temporary)
      remove(temporary.path)
      registered.delete(temporary)
    } catch (cause) {
      const error = codedRefusal('EXPORT_TEMP_CLEANUP_REQUIRED', 'The temporary export file could not be cleaned up.')
      throw Object.assign(error, { cause })
    }
  }

  return {
    /** Writes an export beside its place and moves it there once it is complete; answers what `write` does. */
    async save<T>(
      file: string,
      write: (handle: FileHandle) => T | Promise<T>,
      { check = () => {}, publish }: ExportOptions = {},
    ): Promise<T> {
      check()
      const name = basename(resolve(file))
      const folder = realpathSync(dirname(resolve(file)))
      const folderFound = lstatSync(folder, { bigint: true })
      if (!folderFound.isDirectory() || folderFound.ino <= 0n) throw refusal('The export folder identity could not be verified.')

      const path = join(folder, `.${name}.${randomBytes(12).toString('hex')}.tmp`)
      const handle = await open(path, 'wx', 0o600)
      const temporary: TemporaryFile = { folder, folderFound, path, finished: false }
      registered.add(temporary)
      const ready = () => {
        check()
        verify(temporary)
      }
      const rename = () => {
        ready()
        renameFile(path, join(folder, name))
        registered.delete(temporary)
      }
      try {
        temporary.opened = await handle.stat({ bigint: true })
        ready()
        const result = await write(handle)
        check()
        await handle.sync()
        await handle.close()
        await (publish ? publish(rename) : rename())
        if (registered.has(temporary)) throw refusal('The export file was not published.')
        return result
      } finally {
        temporary.opened ??= await handle.stat({ bigint: true }).catch(() => undefined)
        await handle.close().catch(() => {})
        temporary.finished = true
        clean(temporary)
      }
    },

    /** Tries again to delete what could not be deleted; throws the first failure once all were tried. */
    retry() {
      const failures: unknown[] = []
      for (const temporary of registered) {
        // Its drive is away, perhaps for good. The user has heard of it, and must be able to end the program.
        if (temporary.finished && !existsSync(temporary.folder)) registered.delete(temporary)
        try {
          clean(temporary)
        } catch (error) {
          failures.push(error)
        }
      }
      if (failures.length > 0) throw failures[0]
    },

    /** How many temporary files may still exist. */
    get pending() {
      return registered.size
    },
  }
}

/** Refuses when folder or file are no longer the ones that the export began with. */
function verify({ folder, folderFound, path, opened }: TemporaryFile) {
  if (!isSame(lstatSync(folder, { bigint: true, throwIfNoEntry: false }), folderFound)) throw refusal('The export folder changed.')
  const named = lstatSync(path, { bigint: true, throwIfNoEntry: false })
  if (!named?.isFile() || named.nlink !== 1n || named.ino <= 0n || !isSame(named, opened)) {
    throw refusal('The temporary export file identity changed.')
  }
}

/** On Windows a number is never given to a second file. Elsewhere the next new one may get it, but it was born later. */
const isSame = (one: BigIntStats | undefined, other: BigIntStats | undefined) =>
  isSameFile(one, other) && (process.platform === 'win32' || one?.birthtimeNs === other?.birthtimeNs)
