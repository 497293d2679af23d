// The program's own file for Windows: Node.js with our icon, name and version, which starts the program beside it.
import { spawnSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit'
import { iconPictures } from './icon.ts'

/** The kind of resource that names program and maker. */
const VERSION = 16
const ENGLISH = 1033
const UNICODE = 1200

/** Where Windows reads what kind of program it is, counted from the start of its second head. */
const SUBSYSTEM = 92
const TRAITS = 22
const WITH_WINDOWS = 2
/** From a stick or over the network Windows first loads the whole program, which then outlives the way to it. */
const LOAD_WHOLE = 0xc00

interface Product {
  /** Windows' Node.js. */
  node: string
  version: string
  name: string
  maker: string
}

async function ourFace({ node, version, name, maker }: Product): Promise<Uint8Array> {
  // The signature of those who made Node.js ends with the first changed byte.
  const program = NtExecutable.from(readFileSync(node), { ignoreCert: true })
  const resources = NtExecutableResource.from(program)
  const { entries } = resources
  const icons = (await iconPictures()).map(({ size, png }) => Data.RawIconItem.from(png, size, size, 32))
  for (const { id, lang } of Resource.IconGroupEntry.fromEntries(entries))
    Resource.IconGroupEntry.replaceIconsForResource(entries, id, lang, icons)

  const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number)
  const details = Resource.VersionInfo.createEmpty()
  details.lang = ENGLISH
  details.setFileVersion(major, minor, patch, 0, ENGLISH)
  details.setProductVersion(major, minor, patch, 0, ENGLISH)
  const texts = { FileDescription: name, ProductName: name, CompanyName: maker, InternalName: name, OriginalFilename: 'ZRNPane.exe' }
  details.setStringValues({ lang: ENGLISH, codepage: UNICODE }, texts)
  resources.entries = entries.filter(({ type }) => type !== VERSION)
  details.outputToResourceEntries(resources.entries)
  resources.outputResource(program)
  return new Uint8Array(program.generate())
}

/** `start` runs inside; it can load files only by `createRequire`. `folder` is for what lies about meanwhile. */
export async function makeProgramFile(file: string, product: Product, start: string, folder: string): Promise<void> {
  const [base, main, settings] = [join(folder, 'base.exe'), join(folder, 'main.cjs'), join(folder, 'sea.json')] as const
  writeFileSync(base, await ourFace(product))
  writeFileSync(main, start)
  writeFileSync(
    settings,
    JSON.stringify({
      main,
      mainFormat: 'commonjs',
      executable: base,
      output: file,
      useCodeCache: false,
      disableExperimentalSEAWarning: true,
      // As `tools/run.js` has it. What somebody has set for other programs changes nothing.
      execArgv: ['--max-semi-space-size=16', '--no-memory-pool-share-memory-on-teardown', '--disable-warning=ExperimentalWarning'],
      execArgvExtension: 'none',
    }),
  )
  const { status, stderr } = spawnSync(process.execPath, ['--build-sea', settings], { encoding: 'utf8' })
  if (status !== 0) throw new Error(`The program's file could not be made:\n${stderr}`)
  const program = readFileSync(file)
  const head = program.readUInt32LE(60)
  program.writeUInt16LE(WITH_WINDOWS, head + SUBSYSTEM)
  program.writeUInt16LE(program.readUInt16LE(head + TRAITS) | LOAD_WHOLE, head + TRAITS)
  writeFileSync(file, program)
}
