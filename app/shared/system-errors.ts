import { refusal } from './refusal.ts'
import type { Text } from './texts/index.ts'

const FULL: Text = 'The drive is full. Make some room on it and try again.'
const FORBIDDEN: Text =
  'The computer does not let ZRN Pane use a file or folder. Check who may change it, and whether another program has it open.'

/** Why the system refuses a file. */
const REASONS: Readonly<Record<string, Text>> = {
  ENOSPC: FULL,
  EDQUOT: FULL,
  EACCES: FORBIDDEN,
  EPERM: FORBIDDEN,
  EBUSY: FORBIDDEN,
  EROFS: 'The drive can only be read. Allow changes on it, or use another one.',
  ENOENT: 'A file or folder that is needed is not there. If it is on another drive, connect that drive and try again.',
  ENOTDIR: 'There is a file where a folder is needed.',
  EEXIST: 'There is a file where a folder is needed.',
  EIO: 'The drive does not work properly. Save an encrypted backup to another drive.',
}

/**
 * A failure in a sentence for the user, where only the system has spoken: its "EACCES: permission denied" would read as if a
 * right in the program were missing.
 */
export function inWords(failure: unknown): unknown {
  const { code = '', syscall } = (failure ?? {}) as { code?: string; syscall?: string }
  const reason = syscall === undefined ? undefined : REASONS[code]
  return reason === undefined ? failure : Object.assign(refusal(reason), { cause: failure })
}

export const wordsFor = (failure: unknown): string => (inWords(failure) as Error).message
