import { spawnSync } from 'node:child_process'
import { renameSync, rmSync } from 'node:fs'
import { resolve } from 'node:path'
import { installPackages } from './debian.ts'

const SIGNER = 'osslsigncode'

const isThere = () => spawnSync(SIGNER, ['--version']).error === undefined

/** False when it is missing and can't be installed without asking. */
export function hasSigner(): boolean {
  if (!isThere()) installPackages('the signer of Windows programs', '--no-install-recommends', SIGNER)
  return isThere()
}

export const WITHOUT_SIGNER = `the signer of Windows programs is missing. On Debian: sudo apt-get install ${SIGNER}`

/** With what programs are signed, in the signer's own words: a key can be a file, or lie in a token that never gives it away. */
export interface Signing {
  words: readonly string[]
  /** Where the files are that the words name. */
  folder: string
}

/** Gives a program for Windows its signature. */
export function signProgram(file: string, { words, folder }: Signing): void {
  if (!hasSigner()) throw new Error(WITHOUT_SIGNER)
  const signed = `${file}.signed`
  rmSync(signed, { force: true })
  const given = ['sign', '-h', 'sha256', '-n', 'ZRN Pane', ...words, '-in', file, '-out', signed]
  const { status, stdout, stderr } = spawnSync(SIGNER, given, { cwd: folder, encoding: 'utf8' })
  // The words may hold a password, so they aren't repeated.
  if (status !== 0) throw new Error(`${file} could not be signed:\n${stdout}${stderr}`)
  renameSync(signed, file)
}

/** Setup's maker has each of its programs signed by this command, which finds the words in `SIGNING`. */
export const signingCommand = `"${process.execPath}" "${import.meta.filename}" "%1"`
if (import.meta.main) signProgram(resolve(process.argv[2] ?? ''), JSON.parse(process.env['SIGNING'] ?? '') as Signing)
