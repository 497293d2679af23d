import { existsSync, statSync } from 'node:fs'
import { extname, join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { refusal } from '../shared/refusal.ts'

// Where the PDF library's own files lie: its fonts, character tables and decoders, and its two modules.

const MODULE = 'pdf.min.mjs'
export const WORKER = 'pdf.worker.min.mjs'

const installed = () => join(fileURLToPath(import.meta.resolve('pdfjs-dist/package.json')), '..')

/** Where the main side's own readers find them. */
export function locate(root = installed()) {
  const [module, worker, fonts] = [join(root, 'legacy/build', MODULE), join(root, 'legacy/build', WORKER), join(root, 'standard_fonts')]
  if (![module, worker, fonts].every(existsSync)) {
    throw refusal('PDF decoder resources are missing. Reinstall this version or import a CSV/XLSX statement.', 'PDF_RESOURCES_MISSING')
  }
  const part = (name: string) => `${join(root, name).replaceAll('\\', '/')}/`
  return {
    root,
    moduleURL: pathToFileURL(module).href,
    workerURL: pathToFileURL(worker).href,
    fonts: part('standard_fonts'),
    cMaps: part('cmaps'),
    wasm: part('wasm'),
  }
}

const TYPES: Readonly<Record<string, string>> = {
  '.mjs': 'text/javascript;charset=utf-8',
  '.js': 'text/javascript;charset=utf-8',
  '.wasm': 'application/wasm',
}

/** A file that the page may load of the library, under `pdf-assets/`. */
export function asset(path: string, folder = installed()): { file: string; type: string } | undefined {
  const [, module, part, name] = /^pdf-assets\/(?:(pdf(?:\.worker)?\.min\.mjs)|(standard_fonts|cmaps|wasm)\/([\w.-]+))$/.exec(path) ?? []
  if (path.includes('..') || !(module || name)) return undefined
  const file = module ? join(folder, 'build', module) : join(folder, part as string, name as string)
  if (!statSync(file, { throwIfNoEntry: false })?.isFile()) return undefined
  return { file, type: TYPES[extname(file)] ?? 'application/octet-stream' }
}
