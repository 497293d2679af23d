import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { BuildOptions, Plugin } from 'esbuild'
import { icons } from '../app/shared/icons.ts'
import { LATE, type Script, scripts, styles } from '../app/ui/scripts.ts'

const root = resolve(import.meta.dirname, '..')
const common: BuildOptions = {
  bundle: true,
  format: 'esm',
  target: 'es2024',
  charset: 'utf8',
  legalComments: 'none',
  logLevel: 'error',
  loader: { '.woff2': 'file' },
  assetNames: '[name]',
}

/**
 * Bundles each page script by itself. An import of another page script stays an import, so that each runs once and may
 * import in a circle. The exports also stand under the script's global, unless it has put something else there itself.
 * The last one, which nobody imports, calls every `start` in list order.
 */
export async function bundleScripts(all: readonly Script[], from: string, to: string) {
  const { build } = await import('esbuild')
  const otherScripts = (own: Script): Plugin => ({
    name: 'other page scripts',
    setup(build) {
      build.onResolve({ filter: /^\.{1,2}\// }, ({ path, resolveDir }) => {
        const other = all.find(script => script !== own && join(from, script.file) === resolve(resolveDir, path))
        return other && { path: `./${other.name}.js`, external: true }
      })
    },
  })
  const withPageParts = all.filter(({ name, file }) => name !== LATE && !file.startsWith('app/shared/'))
  const starting = `${withPageParts.map(({ file }, i) => `import * as script${i} from './${file}'`).join('\n')}
    for (const { start } of [${withPageParts.map((_, i) => `script${i}`).join()}]) start?.()`
  const built = await Promise.all(
    all.map(script => {
      const contents = `export * from './${script.file}'
        ${script.global ? `import * as all from './${script.file}'; globalThis.${script.global} ??= all` : ''}
        ${script === all.at(-1) ? starting : ''}`
      const outfile = join(to, `${script.name}.js`)
      return build({
        ...common,
        stdin: { contents, resolveDir: from },
        plugins: [otherScripts(script)],
        outfile,
        metafile: true,
        absWorkingDir: from,
      })
    }),
  )
  refuseDoubles(built.map(({ metafile }, i) => [all[i]?.name ?? '', Object.values(metafile.outputs)[0]?.inputs ?? {}]))
}

/** What several scripts may bring along: it keeps nothing in mind. And the entry that each is built from. */
const STATELESS = /^(app\/shared\/|app\/ui\/common\/|node_modules\/|<stdin>)/

/** A module in two scripts would have two states, and a button in one of them would do nothing. */
function refuseDoubles(built: readonly (readonly [script: string, parts: Record<string, { bytesInOutput: number }>])[]) {
  const scriptsOf = new Map<string, string[]>()
  for (const [script, parts] of built) {
    for (const [file, { bytesInOutput }] of Object.entries(parts)) {
      if (bytesInOutput > 0 && !STATELESS.test(file)) scriptsOf.set(file, [...(scriptsOf.get(file) ?? []), script])
    }
  }
  const doubles = [...scriptsOf].filter(([, scripts]) => scripts.length > 1)
  if (doubles.length === 0) return
  const list = doubles.map(([file, scripts]) => `  ${file}: ${scripts.join(', ')}`).join('\n')
  throw new Error(
    `These modules lie in several page scripts, where each would have a state of its own:\n${list}\nImport the script that has it (app/ui/scripts.ts), or move what both need to app/ui/common.`,
  )
}

/** All icons, drawn once; `icon` in the builders shows one. */
export function sprite(): string {
  const symbols = Object.entries(icons).map(([name, source]) => {
    const drawing = readFileSync(join(root, `node_modules/lucide-static/icons/${source}.svg`), 'utf8')
    const lines = drawing.slice(drawing.indexOf('>', drawing.indexOf('<svg')) + 1, drawing.lastIndexOf('</svg>'))
    return `<symbol id="icon-${name}" viewBox="0 0 24 24">${lines.replace(/\s*\n\s*/g, '')}</symbol>`
  })
  return `<svg hidden>${symbols.join('')}</svg>`
}

/** What the pages are made of, with sizes and times: the same text means the same pages. Every start asks, so it has to be quick. */
function sources() {
  const folders = ['ui', 'dialog-ui', 'shared'].flatMap(name =>
    readdirSync(join(root, 'app', name), { recursive: true, withFileTypes: true }).filter(entry => entry.isFile()),
  )
  return ['tools/build-page.ts', 'package-lock.json']
    .map(file => join(root, file))
    .concat(folders.map(({ parentPath, name }) => join(parentPath, name)))
    .filter(file => !file.endsWith('.test.ts'))
    .toSorted()
    .map(file => {
      const { size, mtimeMs } = statSync(file)
      return `${file} ${size} ${mtimeMs}`
    })
    .join('\n')
}

/** Brings `build/page` and `build/dialog` up to date. */
export async function buildPage() {
  const stamp = join(root, 'build/sources.txt')
  const now = sources()
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === now) return
  const { build } = await import('esbuild')
  // Built aside, since several tests may build at once, also in one process, or a window may be loading its page.
  const fresh = join(root, `build/new-${crypto.randomUUID()}`)
  const [page, dialog] = [join(fresh, 'page'), join(fresh, 'dialog')]

  const windowIcon = readFileSync(join(root, 'app/ui/brand-icon.png'), 'base64')
  const one = (file: string, outfile: string) => build({ ...common, entryPoints: [join(root, file)], outfile })
  const html = (file: string, folder: string) => {
    const links = styles.map(({ name }) => `<link rel="stylesheet" href="${name}.css">`)
    const loads = scripts.map(
      ({ name }) => `<script type="module"${name === LATE ? ' async fetchpriority="low"' : ''} src="${name}.js"></script>`,
    )
    const text = readFileSync(join(root, file), 'utf8')
      .replace('<!-- styles -->', links.join('\n'))
      .replace('<!-- icons -->', sprite)
      .replace('<!-- window icon -->', `<link rel="icon" href="data:image/png;base64,${windowIcon}">`)
      .replace('<!-- scripts -->', loads.join('\n'))
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, 'index.html'), text)
  }

  html('app/ui/index.html', page)
  html('app/dialog-ui/index.html', dialog)
  copyFileSync(join(root, 'app/ui/brand-icon.png'), join(page, 'brand-icon.png'))
  const work = [
    bundleScripts(scripts, root, page),
    ...styles.map(({ name, file }) => one(file, join(page, `${name}.css`))),
    one('app/dialog-ui/dialog.ts', join(dialog, 'dialog.js')),
    one('app/dialog-ui/style.css', join(dialog, 'style.css')),
  ]
  try {
    await Promise.all(work)
    for (const folder of readdirSync(fresh)) {
      const place = join(root, 'build', folder)
      mkdirSync(place, { recursive: true })
      const files = readdirSync(join(fresh, folder))
      for (const file of files) renameSync(join(fresh, folder, file), join(place, file))
      for (const old of readdirSync(place).filter(name => !files.includes(name))) rmSync(join(place, old), { force: true })
    }
    writeFileSync(stamp, now)
  } finally {
    rmSync(fresh, { recursive: true, force: true })
  }
}

if (import.meta.main) await buildPage()
