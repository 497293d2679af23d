import { isAbsolute } from 'node:path'
import { parseArgs } from 'node:util'

export interface Launch {
  /** A user data folder of its own, so that another copy of the program may run beside this one. */
  folder?: string
  /** Where the USB drive is that it runs from, if that isn't where the program lies. */
  drive?: string
  /** Start out of sight, as Windows does at login. */
  background: boolean
  /** The small edition. */
  mini: boolean
  /** Why the program can't start like this. */
  fault?: string
}

export function commandLine(args: readonly string[]): Launch {
  const { values } = parseArgs({
    args: [...args],
    options: { 'user-data-dir': { type: 'string' }, 'mini-preview': { type: 'string' }, 'portable-root': { type: 'string' } },
    strict: false,
  })
  const folder = values['user-data-dir']
  const drive = values['portable-root']
  const launch = {
    ...(typeof drive === 'string' && { drive }),
    background: args.includes('--background'),
    mini: values['mini-preview'] === '1',
  }
  if (typeof drive === 'string' && !isAbsolute(drive)) return { ...launch, fault: 'USB workspace root must be absolute.' }
  if (typeof folder !== 'string' || !folder) return launch
  // Relative to what? The folder in which somebody happened to start the program is no place for records.
  return isAbsolute(folder) ? { folder, ...launch } : { ...launch, fault: 'Profile path must be absolute.' }
}
