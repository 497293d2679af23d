// Runs Windows programs on Linux, for tests: wine, a Windows folder of its own in `build/wine`, and Windows' own Node.js.
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, existsSync, mkdirSync, mkdtempSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { installPackages } from './debian.ts'
import { ESBUILD, installProject, NODE, windowsProject } from './windows-packages.ts'

const root = resolve(import.meta.dirname, '..')
const prefix = join(root, 'build/wine')
const sources = join(root, 'test/windows')

const COMPILER = 'x86_64-w64-mingw32-gcc'
const PACKAGES = ['wine', 'wine64', 'gcc-mingw-w64-x86-64-win32', 'xvfb', 'openbox', 'xdotool']
const packages = windowsProject(NODE, ESBUILD)

/** Windows' own Node.js, made to run in wine. There once the environment is ready. */
export const wineNode = join(prefix, 'packages', NODE)

/** What Windows has and wine lacks, by its place there. */
const MISSING = {
  'windows/system32/bcryptprimitives.dll': ['bcryptprimitives.c', '-shared', '-ladvapi32'],
  'Program Files (x86)/Microsoft/Edge/Application/msedge.exe': ['msedge.c', '-municode', '-lws2_32'],
} as const

/** How Windows programs see a file of this computer. */
export const windowsPath = (file: string) => `Z:${resolve(file).replaceAll('/', '\\')}`

const moduleAddress = (tool: string) => pathToFileURL(windowsPath(join(root, 'tools', tool)), { windows: true }).href

/** Without a screen wine makes no windows, and the last two stand for a person at it. */
const PROGRAMS = ['wine', COMPILER, 'Xvfb', 'openbox', 'xdotool']
const isComplete = () => PROGRAMS.every(program => spawnSync('which', [program]).status === 0)

/** False when wine is missing and can't be installed without asking. */
function hasWine(): boolean {
  if (process.platform !== 'linux') return false
  if (isComplete()) return true
  installPackages('wine, which runs the tests of the Windows program', '--no-install-recommends', ...PACKAGES)
  return isComplete()
}

// Of the test that starts a program here, whose results have another form.
const { NODE_TEST_CONTEXT: _, ...around } = process.env

const environment = (folder: string) => ({
  ...around,
  WINEPREFIX: folder,
  WINEARCH: 'win64',
  WINEDEBUG: '-all',
  // Without them wine asks whether to install a browser and a runtime that nothing here needs.
  WINEDLLOVERRIDES: 'mscoree=;mshtml=',
  // Node.js takes wine for a Windows that is too old.
  NODE_SKIP_PLATFORM_CHECK: '1',
  // Node.js says once that the way to Windows' own functions is an experiment.
  NODE_NO_WARNINGS: '1',
  ESBUILD_BINARY_PATH: windowsPath(join(prefix, 'packages', ESBUILD)),
  NODE_COMPILE_CACHE: windowsPath(join(root, 'build/compiled/windows')),
  NODE_OPTIONS: ['quick-keys.ts', 'wine-imports.ts'].map(tool => `--import=${moduleAddress(tool)}`).join(' '),
})

function run(command: string, args: string[], options: { cwd?: string; env?: NodeJS.ProcessEnv }) {
  const { status, stdout, stderr } = spawnSync(command, args, { ...options, encoding: 'utf8' })
  if (status !== 0) throw new Error(`${command} ${args.join(' ')} has failed:\n${stdout}${stderr}`)
}

/** Wine has this function without the part that Node.js uses; when it is missing, Node.js takes its older way. */
function suitWine(program: string) {
  const bytes = readFileSync(program)
  const name = bytes.indexOf('VirtualAlloc2\0')
  if (name !== -1) bytes.write('X', name + 'VirtualAlloc'.length)
  writeFileSync(program, bytes)
}

/** Builds the Windows folder; takes 20 s. */
function build(folder: string) {
  const env = environment(folder)
  run('wineboot', ['--init'], { env })
  run('winecfg', ['-v', 'win10'], { env })
  for (const [place, [source, ...switches]] of Object.entries(MISSING)) {
    const file = join(folder, 'drive_c', place)
    mkdirSync(dirname(file), { recursive: true })
    run(COMPILER, ['-std=c2x', '-O2', '-o', file, join(sources, source), ...switches], {})
  }
  installProject(join(folder, 'packages'), packages)
  suitWine(join(folder, 'packages', NODE))
  // Wine's own server still writes for a moment.
  run('wineserver', ['--wait'], { env })
}

/** The environment in which `wine some.exe` runs, made ready at the first call; nothing on a computer without wine. */
export function wineEnvironment(): NodeJS.ProcessEnv | undefined {
  if (!hasWine()) return undefined
  const files = [import.meta.filename, ...Object.values(MISSING).map(([source]) => join(sources, source))]
  const madeFrom = [...files.map(file => readFileSync(file, 'utf8')), ...Object.values(packages)].join('\n')
  const mark = join(prefix, 'made-from')
  const isReady = () => existsSync(mark) && readFileSync(mark, 'utf8') === madeFrom
  if (!isReady()) {
    // Built aside, since several may build at once.
    mkdirSync(dirname(prefix), { recursive: true })
    const fresh = mkdtempSync(`${prefix}-`)
    build(fresh)
    writeFileSync(join(fresh, 'made-from'), madeFrom)
    const old = `${fresh}-old`
    if (!isReady()) {
      if (existsSync(prefix)) renameSync(prefix, old)
      renameSync(fresh, prefix)
    }
    for (const folder of [fresh, old]) rmSync(folder, { recursive: true, force: true })
  }
  return environment(prefix)
}

export interface Outcome {
  status: number | null
  printed: string
}

/** Runs a program of the Windows folder or of this computer to its end. */
export async function runInWine(env: NodeJS.ProcessEnv, program: string, ...args: string[]): Promise<Outcome> {
  // What wine starts first can't print to a pipe.
  const folder = mkdtempSync(join(tmpdir(), 'zrn-wine-'))
  const file = join(folder, 'printed')
  const output = openSync(file, 'w')
  try {
    const child = spawn('wine', [program, ...args], { cwd: root, env, stdio: ['ignore', output, output] })
    const [status] = (await once(child, 'exit')) as [number | null]
    return { status, printed: readFileSync(file, 'utf8') }
  } finally {
    closeSync(output)
    rmSync(folder, { recursive: true })
  }
}

/** Runs test files on Windows' own Node.js. */
export function testOnWindows(env: NodeJS.ProcessEnv, ...files: string[]) {
  const switches = ['--import', moduleAddress('test-end.ts'), '--test-timeout=300000', '--test-concurrency=3', '--test-reporter=spec']
  return runInWine(env, wineNode, '--test', ...switches, ...files)
}

export const WITHOUT_WINE = `wine is missing. On Debian: sudo apt-get install --no-install-recommends ${PACKAGES.join(' ')}`

// By hand: one program, or test files.
if (import.meta.main) {
  const env = wineEnvironment()
  const [file = '', ...rest] = process.argv.slice(2)
  if (!env) {
    console.error(WITHOUT_WINE)
    process.exit(1)
  }
  const { status, printed } = await (file.endsWith('.exe') ? runInWine(env, file, ...rest) : testOnWindows(env, file, ...rest))
  console.log(printed)
  process.exitCode = status ?? 1
}
