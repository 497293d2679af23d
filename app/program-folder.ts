import { dirname, resolve } from 'node:path'
import { isSea } from 'node:sea'

/** The program as people install it, and not its source. */
export const isPackaged = isSea()

/** Where the program itself lies. An update replaces all of it, so nothing of the user's may be kept there. */
export const programFolder = isPackaged ? dirname(process.execPath) : resolve(import.meta.dirname, '..')
