// npm test: every check and test. `npm test -- unit lint` runs only those, `npm test -- app/some.test.ts` only that file.
import { spawn } from 'node:child_process'
import { globSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { prepareBrowser } from './browser.ts'
import { buildPage } from './build-page.ts'
import { wineEnvironment } from './wine.ts'

const root = resolve(import.meta.dirname, '..')
const tool = (file: string, ...args: string[]) => [join(root, 'node_modules', file), ...args]
const types = (project: string) => tool('typescript/bin/tsc', '-p', project)
const end = pathToFileURL(join(root, 'tools/test-end.ts')).href
const quickKeys = `--import=${pathToFileURL(join(root, 'tools/quick-keys.ts')).href}`
const tests = (...files: string[]) => ['--test', '--import', end, '--test-timeout=300000', '--test-reporter=spec', ...files]

const checks = {
  types: [types('tsconfig.json'), types('tsconfig.page.json'), types('tsconfig.test.json')],
  format: [tool('@biomejs/biome/bin/biome', 'check', '.')],
  lint: [tool('oxlint/bin/oxlint', '--type-aware')],
  unit: [tests('app/**/*.test.ts', 'tools/**/*.test.ts')],
  browser: [tests('test/*.test.ts')],
  // Each starts many programs.
  windows: [tests('--test-concurrency=4', 'test/windows/*.test.ts')],
}
type Check = keyof typeof checks

/**
 * Under wine programs lie at the same addresses each time. It needs one of them for itself, and where chance has given that away, a program
 * doesn't start: one in some hundreds.
 */
const steady = (underWine: boolean) => (underWine && process.platform === 'linux' ? ['setarch', '--addr-no-randomize'] : [])

/** Runs commands of Node.js side by side; answers whether all went well and what they printed. */
async function run(commands: string[][], stdio: 'inherit' | 'pipe', under: string[] = []) {
  const env = { ...process.env, NODE_OPTIONS: `${process.env['NODE_OPTIONS'] ?? ''} ${quickKeys}` }
  const outcomes = commands.map(command => {
    const [program = '', ...words] = [...under, process.execPath, ...command]
    const child = spawn(program, words, { cwd: root, env, stdio: ['ignore', stdio, stdio] })
    const printed: Buffer[] = []
    for (const stream of [child.stdout, child.stderr]) stream?.on('data', data => printed.push(data))
    return new Promise<{ ok: boolean; text: string }>((done, failed) => {
      child.on('error', failed)
      child.on('close', code => done({ ok: code === 0, text: Buffer.concat(printed).toString().trimEnd() }))
    })
  })
  const all = await Promise.all(outcomes)
  return {
    ok: all.every(({ ok }) => ok),
    text: all
      .map(({ text }) => text)
      .join('\n')
      .trim(),
  }
}

/** Of a run of tests its closing part: the counts, then the failures, which may quote those of another run. */
const closing = (text: string) => text.slice(Math.max(0, text.search(/^ℹ tests /m)))

async function check(name: Check) {
  const start = performance.now()
  const { ok, text } = await run(checks[name], 'pipe', steady(name === 'windows'))
  console.log(`${ok ? '✔' : '✖'} ${name} (${((performance.now() - start) / 1000).toFixed(1)} s)`)
  if (ok && text.includes('ℹ tests ')) console.log(closing(text))
  return ok ? [] : [{ name, text: closing(text) }]
}

const words = process.argv.slice(2)
const files = words.filter(word => !(word in checks))
const chosen = (Object.keys(checks) as Check[]).filter(name => words.length === 0 || words.includes(name))
const unknown = files.find(file => globSync(file, { cwd: root }).length === 0)
if (unknown !== undefined) {
  console.error(`"${unknown}" is neither a file nor one of: ${Object.keys(checks).join(', ')}`)
  process.exit(1)
}

if (chosen.includes('browser') || files.length > 0) {
  prepareBrowser()
  await buildPage()
}
const underWine = files.some(file => file.startsWith('test/windows/'))
if (files.length > 0 && !(await run([tests(...files)], 'inherit', steady(underWine))).ok) process.exitCode = 1

const onWindows = chosen.includes('windows') && process.platform !== 'win32'
const ready = onWindows && run([[join(root, 'tools/prepare-windows.ts')]], 'inherit')
const failures = (await Promise.all(chosen.filter(name => name !== 'browser' && name !== 'windows').map(check))).flat()
// Among what it installs is the screen for the browser's tests. Where nobody reads what was left out, that is a failure.
if (ready && !(await ready).ok && process.env['CI']) failures.push({ name: 'windows', text: 'Something that these tests need is missing.' })
// Browser tests come late: they measure time as a person would, and the others take every core.
if (chosen.includes('browser')) failures.push(...(await check('browser')))
// On Windows the others have tried all of it.
if (onWindows) {
  if (wineEnvironment()) failures.push(...(await check('windows')))
  else console.log('– windows')
}
for (const { name, text } of failures) console.log(`\n──── ${name} ────\n${text}`)
if (failures.length > 0) {
  console.log(`\nFailed: ${failures.map(({ name }) => name).join(', ')}`)
  process.exitCode = 1
}
