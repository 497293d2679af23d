import { spawnSync } from 'node:child_process'
import { globSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { makersNotice, website } from '../app/shared/product.ts'
import { installPackages } from './debian.ts'
import { iconFile, iconPictures } from './icon.ts'
import { type Signing, signingCommand } from './signing.ts'
import { ownVersion } from './windows-folder.ts'

const source = resolve(import.meta.dirname, '../helpers/setup.nsi')
const COMPILER = 'makensis'
const PACKAGE = 'nsis'

const isThere = () => spawnSync(COMPILER, ['-VERSION']).status === 0

/** False when the maker of Setup programs is missing and can't be installed without asking. */
export function hasSetupMaker(): boolean {
  if (!isThere()) installPackages('the maker of Setup programs', '--no-install-recommends', PACKAGE)
  return isThere()
}

export const WITHOUT_SETUP_MAKER = `the maker of Setup programs is missing. On Debian: sudo apt-get install ${PACKAGE}`

export const setupName = (version = ownVersion) => `ZRNPane-Setup-${version}.exe`

interface Options {
  version?: string
  /** Doesn't compress: done in seconds, for tests. */
  quick?: boolean
  /** Signs Setup, and the program in it that removes all again. */
  signing?: Signing | undefined
}

/** Makes the program that installs what is in `folder`. */
export async function makeSetup(
  folder: string,
  file: string,
  { version = ownVersion, quick = false, signing }: Options = {},
): Promise<void> {
  if (!hasSetupMaker()) throw new Error(WITHOUT_SETUP_MAKER)
  const work = mkdtempSync(`${file}-`)
  try {
    const icon = join(work, 'pane.ico')
    writeFileSync(icon, iconFile(await iconPictures()))
    const size = globSync('**/*', { cwd: folder }).reduce((sum, name) => sum + statSync(join(folder, name)).size, 0)
    const given = {
      OUT: file,
      FOLDER: folder,
      ICON: icon,
      VERSION: version,
      WEBSITE: website,
      NOTICE: makersNotice,
      KILOBYTES: Math.ceil(size / 1024),
      ...(signing && { SIGN: signingCommand }),
    }
    const words = Object.entries(given).map(([name, value]) => `-D${name}=${value}`)
    const { status, stdout, stderr } = spawnSync(
      COMPILER,
      ['-V2', '-WX', '-INPUTCHARSET', 'UTF8', ...words, ...(quick ? ['-DQUICK'] : []), source],
      { encoding: 'utf8', env: { ...process.env, SIGNING: JSON.stringify(signing) } },
    )
    if (status !== 0) throw new Error(`Setup could not be made:\n${stdout}${stderr}`)
  } finally {
    rmSync(work, { recursive: true })
  }
}
