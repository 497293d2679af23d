// The main side as few files, for the packaged program. Modules keep the place that they have in the source, below one folder, so
// whatever they name by it (a thread, a page, a helper) is found as in the source.
import { copyFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, resolve, sep } from 'node:path'
import type { Plugin } from 'esbuild'

const root = resolve(import.meta.dirname, '..')

const banner = (
  files: string,
) => `import * as __module from 'node:module'; import * as __path from 'node:path'; import * as __url from 'node:url'
const __place = way => __path.join(__path.dirname(process.execPath), '${files}', way)
const __address = way => __url.pathToFileURL(__place(way)).href
const require = __module.createRequire(__address('any.js'))`

const OTHER_MODULE = /(readFileSync\()?new URL\('(\.[^']+)\.ts', import\.meta\.url\)/g

interface Packing {
  /** The program's folder. */
  folder: string
  /** The file in it that gets the main side, and the folder for what has to be a file of its own. */
  archive: string
  files: string
  /** The module that goes into the archive, and others that are started by themselves. */
  main: string
  others: readonly string[]
  version: string
}

/** Makes the archive and, as files of their own, all modules that run in a thread of their own. */
export async function packScripts({ folder, archive, files, main, others, version }: Packing): Promise<void> {
  const { build } = await import('esbuild')
  const modules = new Set(others)
  const texts = new Set<string>()

  const places: Plugin = {
    name: 'places',
    setup({ onLoad }) {
      onLoad({ filter: /package\.json$/ }, ({ path }) =>
        path === join(root, 'package.json') ? { loader: 'json', contents: JSON.stringify({ version }) } : undefined,
      )
      onLoad({ filter: /[\\/]app[\\/].*\.ts$/ }, ({ path }) => {
        const own = relative(root, path).replaceAll(sep, '/')
        const contents = readFileSync(path, 'utf8')
          .replaceAll(OTHER_MODULE, (all: string, isRead: string | undefined, name: string) => {
            const module = join(dirname(own), name)
            if (!existsSync(join(root, `${module}.ts`))) return all
            ;(isRead ? texts : modules).add(module)
            return isRead ? all : `new URL('${name}.js', import.meta.url)`
          })
          .replaceAll('import.meta.dirname', `__place('${dirname(own)}')`)
          .replaceAll('import.meta.url', `__address('${own}')`)
          .replaceAll(/import\.meta\.resolve\('(.+?)'\)/g, "__address('node_modules/$1')")
        return { loader: 'ts', contents }
      })
    },
  }
  const pack = (module: string, outfile: string) =>
    build({
      entryPoints: [join(root, `${module}.ts`)],
      outfile,
      bundle: true,
      platform: 'node',
      format: 'esm',
      target: 'node26',
      charset: 'utf8',
      // Functions are handed to the page as text, so nothing is made shorter.
      external: ['pdfjs-dist/*'],
      legalComments: 'none',
      logLevel: 'error',
      banner: { js: banner(files) },
      plugins: [places],
    })

  await pack(main, join(folder, archive))
  // A module may name others while it is packed: the set grows.
  for (const module of modules) await pack(module, join(folder, files, `${module}.js`))
  for (const text of texts) {
    const copy = join(folder, files, `${text}.ts`)
    mkdirSync(dirname(copy), { recursive: true })
    copyFileSync(join(root, `${text}.ts`), copy)
  }
}
