import { readdirSync } from 'node:fs'
import { join, relative, sep } from 'node:path'
import { kindOf } from './own-names.ts'

/** The settings, and the recovery key that a test has saved. */
const BESIDE = /^(activation\.json|key\.)/

/** What the program has left in the folder of a business, with all that it doesn't know to be its own. */
export const strangers = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => relative(folder, join(entry.parentPath, entry.name)))
    .filter(way => !BESIDE.test(way) && !kindOf(way.split(sep)))
