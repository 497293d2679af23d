import { hash } from 'node:crypto'
import { lstatSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { hasExactly } from '../records/helpers.ts'
import { requirePlainFolders } from './originals/plain-path.ts'

interface Helper {
  /** Where it lies beside its pin. */
  directory: string
  name: string
  /** The file that says how the right one is known. */
  pin: string
  largest: number
}

/** The path of a helper program, once it has proven to be the one that came with the program. */
export function checkedHelper({ directory, name, pin, largest }: Helper): string {
  const known: unknown = JSON.parse(readFileSync(plainFile(join(directory, pin), 1, 1024), 'utf8'))
  const helper = plainFile(join(directory, name), 128, largest)
  const program = readFileSync(helper)
  const isRight =
    hasExactly(known, ['version', 'sha256']) &&
    known.version === 1 &&
    known.sha256 === hash('sha256', program) &&
    program.toString('latin1', 0, 2) === 'MZ'
  if (!isRight) throw new Error(`${name} is not the one that came with the program.`)
  return helper
}

function plainFile(path: string, smallest: number, largest: number): string {
  requirePlainFolders(path)
  const file = lstatSync(path)
  if (!file.isFile() || file.nlink !== 1 || file.size < smallest || file.size > largest) throw new Error(`${path} is not a plain file.`)
  return path
}
