import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** A folder that goes when the test ends. */
export function temporaryFolder(t: { after(work: () => void): void }): string {
  const folder = mkdtempSync(join(tmpdir(), 'business-'))
  t.after(() => {
    try {
      rmSync(folder, { recursive: true, force: true })
    } catch (error) {
      // Windows keeps what is open, as a business is at the end of many tests.
      if (process.platform !== 'win32') throw error
    }
  })
  return folder
}
