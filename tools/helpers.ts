// Builds the programs in `helpers`, which do for ZRN Pane what only a Windows program can, into `build/helpers`.
import { spawnSync } from 'node:child_process'
import { hash } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { PIN as LEASE } from '../app/privacy/lease.ts'
import { PIN as SIGNATURE } from '../app/updates/authenticode.ts'
import { PIN as HARDWARE } from '../app/vault/windows-hardware-uuid.ts'
import { installPackages } from './debian.ts'
import { icon, iconFile } from './icon.ts'

const root = resolve(import.meta.dirname, '..')
const sources = join(root, 'helpers')
const built = join(root, 'build/helpers')

const COMPILER = 'x86_64-w64-mingw32-gcc'
const PACKAGE = 'gcc-mingw-w64-x86-64-win32'
/** Without the time in it, the same source gives the same program. */
const REPEATABLE = '-Wl,--no-insert-timestamp'
const OPTIONS = ['-std=c17', '-O2', '-s', '-municode', '-Wall', '-Wextra', '-Werror', '-D_WIN32_WINNT=0x0A00', REPEATABLE]

/** Each program with its source and what it is linked with. */
const helpers = {
  ZRNDesktop: ['desktop', '-mwindows', '-lgdiplus', '-lshlwapi', '-lole32', '-luuid', '-lcrypt32', '-lwinspool'],
  ReadHardwareUuid: ['hardware-uuid'],
  VerifyAuthenticode: ['authenticode', '-lcrypt32', '-lbcrypt'],
  InstallerPrivacyLease: ['privacy-lease', '-lshell32', '-lole32', '-luuid'],
} as const

/** How the program knows that a helper is the right one, by the file that says so. */
const pins = { [HARDWARE]: 'ReadHardwareUuid', [SIGNATURE]: 'VerifyAuthenticode', [LEASE]: 'InstallerPrivacyLease' } as const

export const helperFile = (name: keyof typeof helpers) => join(built, `${name}.exe`)

const hasCompiler = () => spawnSync(COMPILER, ['--version']).status === 0

function prepareCompiler() {
  if (!hasCompiler()) installPackages('the compiler for Windows programs', '--no-install-recommends', PACKAGE)
  if (!hasCompiler()) throw new Error(`The compiler for Windows programs is missing. On Debian:\n  sudo apt-get install ${PACKAGE}`)
}

function run(command: string, ...args: string[]) {
  const { status, stderr } = spawnSync(command, args, { cwd: sources, encoding: 'utf8' })
  if (status !== 0) throw new Error(`${command} has failed:\n${stderr}`)
}

const changed = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0

/** Brings `build/helpers` up to date. */
export function buildHelpers() {
  mkdirSync(built, { recursive: true })
  for (const [name, [source, ...libraries]] of Object.entries(helpers)) {
    const program = join(built, `${name}.exe`)
    const [code, details] = [join(sources, `${source}.c`), join(sources, `${source}.rc`)]
    if (changed(program) > Math.max(changed(code), changed(details), changed(icon), changed(import.meta.filename))) continue
    prepareCompiler()
    // Built aside, since several may build at once.
    const fresh = mkdtempSync(join(built, 'new-'))
    const [result, compiledDetails] = [join(fresh, 'program.exe'), join(fresh, 'details.o')]
    const parts = [code]
    if (existsSync(details)) {
      writeFileSync(join(fresh, 'pane.ico'), iconFile([{ size: 256, png: readFileSync(icon) }]))
      run('x86_64-w64-mingw32-windres', '-I', fresh, '-O', 'coff', details, compiledDetails)
      parts.push(compiledDetails)
    }
    run(COMPILER, ...OPTIONS, '-o', result, ...parts, ...libraries)
    renameSync(result, program)
    rmSync(fresh, { recursive: true })
  }
  pinHelpers(built)
}

/** Notes which programs lie in a folder. */
export function pinHelpers(folder: string) {
  for (const [pin, name] of Object.entries(pins)) {
    const sha256 = hash('sha256', readFileSync(join(folder, `${name}.exe`)))
    writeFileSync(join(folder, pin), JSON.stringify({ version: 1, sha256 }))
  }
}

if (import.meta.main) buildHelpers()
