import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** A home folder for the program. It goes last of all: the program still uses it while the test's own hooks run. */
export function homeFolder(): string {
  const home = mkdtempSync(join(tmpdir(), 'zrn-home-'))
  process.once('exit', () => rmSync(home, { recursive: true, force: true, maxRetries: 5 }))
  return home
}
