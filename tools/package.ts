// npm run package: the program for Windows and its Setup, in `build/package`, as anybody can make them.
// npm run package -- FOLDER: a release, signed with the keys and the certificate of that folder. RELEASING.md tells how.
import { writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { describe, marksOf, readRelease } from './release.ts'
import { makeFolder, NAME, ownVersion } from './windows-folder.ts'
import { makeSetup, setupName } from './windows-setup.ts'

const built = resolve(import.meta.dirname, '../build/package')
const [folder, setup] = [join(built, NAME), join(built, setupName())]
const [keys] = process.argv.slice(2)
const release = keys === undefined ? undefined : readRelease(resolve(keys))

await makeFolder(folder, {
  marks: release ? marksOf(release, ownVersion) : {},
  signing: release?.signing,
  readsScans: release !== undefined,
})
console.log(`The program: ${folder}`)
await makeSetup(folder, setup, { signing: release?.signing })
console.log(`Setup: ${setup}`)
if (release) {
  const manifest = setup.replace(/exe$/, 'flmanifest')
  writeFileSync(manifest, describe(release, setup, ownVersion, release.notes))
  console.log(`Its description: ${manifest}`)
}
