import { isAbsolute } from 'node:path'
import { parseArgs } from 'node:util'

export interface Launch {
  /** A user data folder of its own, so that another copy of the program may run beside this one. */
  folder: string | undefined
  /** Start out of sight, as Windows does at login. */
  background: boolean
}

export function commandLine(args: readonly string[]): Launch {
  const { values } = parseArgs({ args: [...args], options: { 'user-data-dir': { type: 'string' } }, strict: false })
  const folder = values['user-data-dir']
  // Relative to what? The folder in which somebody happened to start the program is no place for records.
  if (typeof folder === 'string' && folder && !isAbsolute(folder)) throw new Error('Profile path must be absolute.')
  return { folder: typeof folder === 'string' && folder ? folder : undefined, background: args.includes('--background') }
}
