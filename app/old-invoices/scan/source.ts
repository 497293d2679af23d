// What somebody wants checked: a folder or an archive that they choose now, or the one from last time.
import { lstat, realpath } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { Main } from '../../contract.ts'
import { savesLocally } from '../scope.ts'
import { isVolumeRoot } from './files.ts'
import type { InvoiceFolderScan } from './folder-scan.ts'
import { folderSetting } from './folder-setting.ts'

export interface Source {
  path: string
  source: 'folder' | 'archive'
  watch: boolean
  /** Looks for what is new in what is known. */
  background: boolean
}

/** A whole drive is never taken. */
export interface Subfolder {
  status: 'chooseSubfolder'
}

export interface Wanted {
  /** True and "archive" ask for another source, "folder" means the remembered one, false whatever was checked last. */
  choose: boolean | 'archive' | 'folder'
  watch?: boolean | undefined
  /** Nobody has asked: only a folder that is watched is meant. */
  background?: boolean | undefined
}

type Setting = ReturnType<typeof folderSetting>

function withSetting<T>({ vault, user }: Main, work: (setting: Setting) => T): T {
  const setting = folderSetting(vault.file, vault.key, user.id)
  try {
    return work(setting)
  } finally {
    setting.close()
  }
}

const isDirectory = async (path: string | undefined) =>
  path !== undefined && ((await lstat(path).catch(() => undefined))?.isDirectory() ?? false)

async function choose(main: Main, source: Source['source'], check: () => void): Promise<string | undefined> {
  const [folder, archives] = withSetting(main, setting => [setting.read(), setting.archiveDirectory()])
  const known = source === 'archive' && (await isDirectory(archives)) ? archives : folder
  const { canceled, filePaths } = await main.openFile({
    ...(source === 'folder' ? { folder: true } : { filters: [{ name: 'ZIP or RAR', extensions: ['zip', 'rar'] }] }),
    ...(known !== undefined && (await isDirectory(known)) && { defaultPath: known }),
  })
  check()
  const [chosen, ...others] = filePaths
  if (canceled || chosen === undefined || others.length > 0) return undefined
  const path = isVolumeRoot(chosen) ? chosen : await realpath(chosen)
  check()
  return path
}

/** Nothing where nobody has chosen anything. `last` is the check that is open now. */
export async function sourceOf(
  main: Main,
  { choose: wanted, watch: given, background: isUnasked = false }: Wanted,
  last: InvoiceFolderScan | undefined,
  check: () => void,
): Promise<Source | Subfolder | undefined> {
  if (wanted === false && last?.source === 'archive') {
    return isUnasked ? undefined : { path: last.folder, source: 'archive', watch: false, background: given === undefined }
  }
  if (wanted === 'archive') {
    const path = await choose(main, 'archive', check)
    if (path === undefined) return undefined
    withSetting(main, setting => setting.rememberArchiveDirectory(dirname(path)))
    return { path, source: 'archive', watch: false, background: false }
  }

  const chosen = wanted === true ? await choose(main, 'folder', check) : undefined
  if (wanted === true && chosen === undefined) return undefined
  return withSetting(main, setting => {
    const remembered = setting.options()
    const path = chosen ?? remembered?.folder
    if (path === undefined || (isUnasked && !remembered?.watch)) return undefined
    if (isVolumeRoot(path)) return { status: 'chooseSubfolder' }
    const isDecided = chosen !== undefined || given !== undefined
    const watch = given ?? (chosen !== undefined || remembered?.watch === true)
    if (isDecided && (remembered?.folder !== path || remembered.watch !== watch)) setting.write(path, { watch })
    return { path, source: 'folder', watch: watch && savesLocally(main), background: !isDecided }
  })
}
