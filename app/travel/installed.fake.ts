// Loaded before a program (`node --import`), it has the folder in INSTALLED taken for the installed program, which can go along on a drive.

import { registerHooks } from 'node:module'

const FOLDER = new URL('../program-folder.ts', import.meta.url).href

registerHooks({
  resolve(specifier, context, next) {
    const found = next(specifier, context)
    return found.url === FOLDER ? { ...found, url: import.meta.url } : found
  },
})

export const isPackaged = false
export const programFolder = process.env['INSTALLED'] ?? ''
