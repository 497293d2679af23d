// Puts the engine that reads scanned bank statements beside the program, for the system that this runs on, with the list of its
// files by which the program checks it.
import { cpSync, globSync, linkSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve, sep } from 'node:path'
import { FOLDER, hashOf, type Inventory, INTERPRETER, INVENTORY } from '../app/recognition/ocr-runtime.ts'

/** A package with all that it needs, as far as it is made for the system of these packages. */
function withDependencies(packages: string, name: string, found = new Set<string>()): Set<string> {
  const manifest = join(packages, name, 'package.json')
  if (found.has(name) || !statSync(manifest, { throwIfNoEntry: false })) return found
  found.add(name)
  const { dependencies, optionalDependencies } = JSON.parse(readFileSync(manifest, 'utf8')) as Record<string, Record<string, string>>
  for (const other of Object.keys({ ...dependencies, ...optionalDependencies })) withDependencies(packages, other, found)
  return found
}

/** All packages that the engine consists of, but for its words. */
export const enginePackages = (packages: string): string[] => [
  ...new Set(['tesseract.js', 'sharp', '@napi-rs/canvas', 'pdfjs-dist'].flatMap(name => [...withDependencies(packages, name)])),
]

function place(from: string, to: string) {
  mkdirSync(dirname(to), { recursive: true })
  try {
    linkSync(from, to)
  } catch {
    // Another drive
    cpSync(from, to)
  }
}

interface System {
  /** The packages that suit the system, with its Node.js. */
  packages: string
  node: string
}
const OWN: System = { packages: resolve(import.meta.dirname, '../node_modules'), node: process.execPath }

/** Makes the folder of the engine in `resources`, and beside it the list of its files, whose path it answers. */
export async function makeRuntime(resources: string, { packages, node }: System = OWN): Promise<string> {
  const root = join(resources, FOLDER)
  rmSync(root, { recursive: true, force: true })
  place(node, join(root, INTERPRETER))
  place(join(packages, '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz'), join(root, 'models/4.0.0_best_int/eng.traineddata.gz'))
  for (const name of enginePackages(packages)) {
    for (const file of globSync('**/*', { cwd: join(packages, name), exclude: ['**/*.map', '**/*.d.ts'], withFileTypes: true })) {
      const path = join(file.parentPath, file.name)
      if (file.isFile()) place(path, join(root, 'runtime/node_modules', path.slice(packages.length)))
    }
  }
  const files: Inventory['files'] = {}
  for (const file of globSync('**/*', { cwd: root, withFileTypes: true })) {
    const path = join(file.parentPath, file.name)
    if (file.isFile()) files[path.slice(root.length + 1).replaceAll(sep, '/')] = await hashOf(path)
  }
  const inventory = `${root}.json`
  writeFileSync(inventory, JSON.stringify({ version: 1, backend: 'onnx', files } satisfies Inventory))
  return inventory
}

if (import.meta.main) await makeRuntime(dirname(INVENTORY))
