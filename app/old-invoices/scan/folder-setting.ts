// The folder that somebody imports invoices from, and how.
import { lstatSync, readFileSync } from 'node:fs'
import { isAbsolute } from 'node:path'
import { refusal } from '../../shared/refusal.ts'
import { atomic, endSecondName } from '../../vault/durable-write.ts'
import { COMPANIONS } from '../../vault/rotated-backups.ts'
import { checkPlainFiles, connect, openSidecar, SHORTEST, withSoundDatabase } from './sidecar.ts'

const FOLDER = 'remembered folder'
const OPTIONS = 'folder options'
const ARCHIVES = 'archive directory'
const ROWS = { [OPTIONS]: 1, [ARCHIVES]: 2 } as const

const LONGEST_FILE = 4096
const LONGEST = { [OPTIONS]: 49_072, [ARCHIVES]: LONGEST_FILE } as const

interface FolderOptions {
  folder: string
  /** Whether new files in it are looked for. */
  watch: boolean
  /** Folders are read by their text alone. */
  useOcr: false
}

const invalid = () => refusal('Invalid import folder setting.')
const isPath = (path: string | undefined): path is string =>
  path !== undefined && isAbsolute(path) && !path.includes('\0') && Buffer.byteLength(path) <= 4068

export function folderSetting(vault: string, vaultKey: Uint8Array, user: string) {
  const sidecar = openSidecar(vault, vaultKey, user)
  const { folderFile, databaseFile } = sidecar

  function stored(context: keyof typeof ROWS): string | undefined {
    return withSoundDatabase(databaseFile, () => {
      using db = connect(databaseFile, true)
      if (!db?.prepare(`SELECT 1 FROM sqlite_schema WHERE type = 'table' AND name = 'folder_preferences'`).get()) return undefined
      const data = db.prepare('SELECT data FROM folder_preferences WHERE id = ?').get(ROWS[context])?.['data']
      if (data === undefined) return undefined
      return (data instanceof Uint8Array && data.length <= LONGEST[context] && sidecar.open(data, context)) || ''
    })
  }

  function store(context: keyof typeof ROWS, text: string): void {
    withSoundDatabase(databaseFile, () => {
      using db = connect(databaseFile)
      db.exec('CREATE TABLE IF NOT EXISTS folder_preferences (id INTEGER PRIMARY KEY, data BLOB NOT NULL)')
      db.prepare('INSERT OR REPLACE INTO folder_preferences VALUES (?, ?)').run(ROWS[context], sidecar.seal(text, context))
    })
  }

  /** The remembered folder, if there is one that this user can read. */
  function read(): string | undefined {
    endSecondName(folderFile)
    checkPlainFiles(folderFile, [])
    const found = lstatSync(folderFile, { throwIfNoEntry: false })
    if (!found) return undefined
    if (found.size > LONGEST_FILE) throw invalid()
    const folder = found.size < SHORTEST ? undefined : sidecar.open(readFileSync(folderFile), FOLDER)
    return isPath(folder) ? folder : undefined
  }

  function options(): FolderOptions | undefined {
    const folder = read()
    if (folder === undefined) return undefined
    const text = stored(OPTIONS)
    // Who chose a folder before there were options wants to hear of new files.
    return { folder, watch: text === undefined || watchOf(text, folder), useOcr: false }
  }

  return {
    read,
    options,
    /** Remembers a folder. Whatever fails, the folder that is remembered afterwards has its own options. */
    write(folder: string, { watch }: Pick<FolderOptions, 'watch'>): void {
      endSecondName(folderFile)
      checkPlainFiles(folderFile, COMPANIONS)
      if (!isPath(folder)) throw invalid()
      const current = options()
      const previous = current && current.folder !== folder ? { previous: current } : {}
      store(OPTIONS, JSON.stringify({ folder, watch, useOcr: false, ...previous }))
      if (current?.folder === folder) return
      const validate = (bytes: Buffer) => {
        if (!isPath(sidecar.open(bytes, FOLDER))) throw invalid()
      }
      atomic(folderFile, sidecar.seal(folder, FOLDER), { maxBytes: LONGEST_FILE, validate })
    },
    /** Where the last archive was chosen. */
    archiveDirectory(): string | undefined {
      const directory = stored(ARCHIVES)
      return isPath(directory) ? directory : undefined
    },
    rememberArchiveDirectory(directory: string): void {
      if (!isPath(directory)) throw invalid()
      store(ARCHIVES, directory)
    },
    close: sidecar.close,
  }
}

interface Choice {
  folder?: unknown
  watch?: unknown
  previous?: Choice
}

/** What was chosen for this very folder. */
function watchOf(text: string, folder: string): boolean {
  try {
    const choice = JSON.parse(text) as Choice
    return [choice, choice.previous].find(choice => choice?.folder === folder)?.watch === true
  } catch {
    return false
  }
}
