import { refusal } from './refusal.ts'
import type { Text } from './texts/index.ts'

const FULL: Text = 'The drive is full. Make some room on it and try again.'
const FORBIDDEN: Text =
  'ZRN Pane cannot use one of its files or folders. Close any other program that has it open, and check that you have permission to change it.'

/** Why the system refuses a file. */
const REASONS: Readonly<Record<string, Text>> = {
  ENOSPC: FULL,
  EDQUOT: FULL,
  EACCES: FORBIDDEN,
  EPERM: FORBIDDEN,
  EBUSY: FORBIDDEN,
  EROFS: 'You cannot save to this drive because it is read-only. Use another drive.',
  ENOENT: 'A file or folder is missing. If it is on another drive, connect that drive and try again.',
  ENOTDIR: 'ZRN Pane needs a folder here, but there is a file with the same name. Move or rename the file.',
  EEXIST: 'ZRN Pane needs a folder here, but there is a file with the same name. Move or rename the file.',
  EISDIR: 'ZRN Pane needs a file here, but there is a folder with the same name. Move or rename the folder.',
  EIO: 'There is a problem with this drive. Save a backup to another drive now.',
}

/** What a database has against its file, by the lower byte of its number. */
const DATABASE = { busy: 5, locked: 6, readOnly: 8, unreadable: 10, damaged: 11, full: 13, missing: 14, none: 26 } as const

/** Whether a failure is a database's, and one of these. */
export function databaseSays(failure: unknown, ...faults: (keyof typeof DATABASE)[]): boolean {
  const { errcode = 0 } = (failure ?? {}) as { errcode?: number }
  return faults.some(fault => DATABASE[fault] === (errcode & 0xff))
}

/** Whether a drive has no room left, whoever says so: the system, or a database. */
export const isFull = (failure: unknown): boolean =>
  ['ENOSPC', 'EDQUOT'].includes((failure as { code?: string } | undefined)?.code ?? '') || databaseSays(failure, 'full')

const SAME: Readonly<Record<number, keyof typeof REASONS>> = {
  [DATABASE.busy]: 'EBUSY',
  [DATABASE.readOnly]: 'EROFS',
  [DATABASE.unreadable]: 'EIO',
  [DATABASE.full]: 'ENOSPC',
  [DATABASE.missing]: 'ENOENT',
}

/**
 * A failure in a sentence for the user, where only the system has spoken: its "EACCES: permission denied" would read as if a
 * right in the program were missing.
 */
export function inWords(failure: unknown): unknown {
  const { code = '', syscall, path, errcode } = (failure ?? {}) as { code?: string; syscall?: string; path?: string; errcode?: number }
  // Whatever else it has against a file is too rare for a sentence of its own. A server has no path.
  const reason =
    errcode !== undefined
      ? (REASONS[SAME[errcode & 0xff] ?? ''] ?? UNREADABLE)
      : syscall === undefined
        ? undefined
        : (REASONS[code] ?? (path === undefined ? undefined : FORBIDDEN))
  return reason === undefined ? failure : Object.assign(refusal(reason), { cause: failure })
}

/** The reason for a failure, to stand within another text. Stored data that nobody expects makes the language itself complain. */
export const wordsFor = (failure: unknown): string =>
  [SyntaxError, TypeError, RangeError].some(own => failure instanceof own) ? UNREADABLE : (inWords(failure) as Error).message

const UNREADABLE: Text = 'Invalid business records.'
