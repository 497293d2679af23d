import { chmodSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Stands in for the system's own way of opening addresses, for a program that has this folder in its PATH. Answers the file in which they stand. */
export function recordOpened(folder: string): string {
  const opened = join(folder, 'opened.txt')
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> '${opened}'\n`)
  chmodSync(join(folder, 'xdg-open'), 0o755)
  return opened
}
