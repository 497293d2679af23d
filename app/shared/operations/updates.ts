import type { UpdateCheck } from '../updates.ts'
import { operation } from './row.ts'

export const updates = {
  /** The business's own address is asked, or the maker's. */
  'update-check': operation<(from?: { source: 'publisher' }) => UpdateCheck>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
  /** Answers whether Setup was started: then the program ends. */
  'update-online': operation<(release: { version: string; digest: string }) => boolean>({
    class: 'queued',
    right: 'settings.manage',
    archived: true,
  }),
  'update-from-file': operation<() => boolean>({ class: 'queued', right: 'settings.manage', archived: true }),
  'update-rollback': operation<() => boolean>({ class: 'queued', right: 'settings.manage', archived: true }),
} as const
