// Notices new and changed files in a folder while it is open.
import { realpathSync, watch } from 'node:fs'
import { lstat } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import { isArchive, isInvoiceSource } from './files.ts'

/** More names than this are no longer told apart. */
const MOST_NAMES = 256
/** A file that is being copied changes many times. */
const CALM = 500
const NOTICE = 1_500

export interface FolderWatch {
  active(): boolean
  /** Whether something changed, and nothing more just now. */
  changed(): boolean
  /** What changed, in lower case; null where that could be anything. */
  names(): ReadonlySet<string> | null
  stop(): void
}

export function watchFolder(folder: string, onChange: (() => void) | undefined): FolderWatch {
  let names: Set<string> | null = new Set()
  let last: number | undefined
  let notice: NodeJS.Timeout | undefined
  let watcher: ReturnType<typeof watch> | undefined
  const stop = () => {
    clearTimeout(notice)
    watcher?.close()
    watcher = undefined
  }
  const change = (name: string | null) => {
    if (!watcher) return
    last = performance.now()
    if (name === null || (names && names.size >= MOST_NAMES)) names = null
    else names?.add(normalize(name).toLowerCase())
    clearTimeout(notice)
    notice = setTimeout(() => onChange?.(), NOTICE).unref()
  }
  const isFolder = async (name: string) => (await lstat(join(folder, name)).catch(() => undefined))?.isDirectory()
  try {
    if (realpathSync(folder) === folder) watcher = watch(folder, { recursive: true, persistent: false })
    watcher?.on('error', stop).on('change', (event, given) => {
      const name = given === null ? null : String(given)
      const isRename = event === 'rename'
      if (name === null || isInvoiceSource(name) || isArchive(name) || (isRename && !extname(name))) change(name)
      else if (isRename) void isFolder(name).then(found => found && change(name))
    })
  } catch {
    // Folders on some drives can't be watched. They are checked when somebody asks.
  }
  return {
    active: () => watcher !== undefined,
    changed: () => last !== undefined && performance.now() - last >= CALM,
    names: () => names && new Set(names),
    stop,
  }
}
