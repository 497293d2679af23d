// Copies the program onto a USB drive: in a thread of its own, since that takes minutes. Every file is read back and compared.
import { closeSync, existsSync, fsyncSync, lstatSync, mkdirSync, openSync, readdirSync, statSync, writeSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { refusal } from '../shared/refusal.ts'
import { fileDigest } from '../vault/file-content.ts'

export interface CopyProgress {
  phase: 'copying' | 'verifying'
  totalBytes: number
  totalFiles: number
  copiedBytes: number
  copiedFiles: number
}

/** The program and what it needs beside it: neither an uninstaller, nor anything that a user has put there. */
const TOP = /^(?:ZRNPane\.exe|locales|LICENSE.*|.*\.(?:dll|pak|bin|dat))$/i
const RESOURCES = ['program.mjs', 'program.mjs.unpacked']

interface Entry {
  path: string
  size: number
}

function* filesIn(root: string, path: string): Generator<Entry> {
  const found = lstatSync(join(root, path))
  if (found.isSymbolicLink()) throw refusal('A program file is a symbolic link. Use the installed Windows build.')
  if (found.isDirectory()) for (const name of readdirSync(join(root, path))) yield* filesIn(root, join(path, name))
  else if (found.isFile()) yield { path, size: found.size }
}

/** All files of the installed program that go along: those of the version that runs. */
function programFiles(root: string, version: string): Entry[] {
  const own = join('resources', version)
  const parts = RESOURCES.map(name => join(own, name)).filter(path => existsSync(join(root, path)))
  const files = [...readdirSync(root).filter(name => TOP.test(name)), ...parts].flatMap(path => [...filesIn(root, path)])
  if (!['ZRNPane.exe', join(own, 'program.mjs')].every(path => files.some(file => file.path === path))) {
    throw refusal('The installed Windows program files were not found. USB preparation did not change office records.')
  }
  return files
}

export function copyProgram(from: string, version: string, to: string, tell: (progress: CopyProgress) => void): void {
  const files = programFiles(from, version)
  const progress = {
    totalBytes: files.reduce((sum, { size }) => sum + size, 0),
    totalFiles: files.length,
    copiedBytes: 0,
    copiedFiles: 0,
  }
  let last = 0
  const report = (phase: CopyProgress['phase'], always = false) => {
    const now = performance.now()
    if (!always && now - last < 100) return
    last = now
    tell({ phase, ...progress })
  }
  report('copying', true)
  for (const { path, size } of files) {
    mkdirSync(dirname(join(to, path)), { recursive: true })
    const written = copy(join(from, path), join(to, path), bytes => {
      progress.copiedBytes += bytes
      report('copying')
    })
    if (statSync(join(to, path)).size !== size) throw refusal('USB copy was incomplete. Office records were kept.')
    if (digestOf(join(to, path)) !== written) throw refusal('USB copy verification failed. Office records were kept.')
    progress.copiedFiles++
    report('verifying', true)
  }
}

/** Answers the digest of what was read. */
function copy(from: string, to: string, copied: (bytes: number) => void): string {
  const target = openSync(to, 'wx')
  try {
    const digest = digestOf(from, piece => {
      for (let at = 0; at < piece.length; ) at += writeSync(target, piece, at)
      copied(piece.length)
    })
    fsyncSync(target)
    return digest
  } finally {
    closeSync(target)
  }
}

function digestOf(file: string, each?: (piece: Buffer) => unknown): string {
  const handle = openSync(file, 'r')
  try {
    return fileDigest(handle, each)
  } finally {
    closeSync(handle)
  }
}
