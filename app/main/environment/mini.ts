// The small edition: invoices, workers and clients, and nothing else. So far it can only be tried from the source, on a folder of its own.
import { basename, dirname, isAbsolute, resolve } from 'node:path'
import type { ActionName, OperationName } from '../../shared/operations/index.ts'
import { type Folders, isUnlinked } from './own-folder.ts'

/** `otherwise`: the program is packaged, or runs in another environment already. */
export function validateProfile({ appData, folder }: Folders, { otherwise }: { otherwise: boolean }): void {
  if (otherwise || !isAbsolute(folder) || !isAbsolute(appData)) {
    throw new Error('MINI preview needs an unpackaged app and a separate preview profile.')
  }
  const own = resolve(folder)
  if (dirname(own) !== resolve(appData) || !/^ZRNPane-Mini-Preview-[\da-f]{32}$/.test(basename(own))) {
    throw new Error('MINI preview cannot open this profile.')
  }
  if (!isUnlinked(own)) throw new Error('MINI preview cannot use a linked profile directory.')
}

const OPERATIONS: ReadonlySet<string> = new Set<OperationName>([
  'activity-ping',
  'boot-state',
  'public-state',
  'vault-unlock',
  'session-lock',
  'unfinished-document',
  'page-renew',
  'quit-request',
  'window-theme-set',
  'locale-set',
  'legal-texts',
  'legal-accept',
  'recovery-key-export',
  'record-change',
  'document-readiness',
  'document-preview',
  'document-pdf-save',
  'document-print',
])

const CHANGES: ReadonlySet<unknown> = new Set<ActionName>([
  'company',
  'client',
  'worker',
  'document',
  'issue',
  'payment',
  'payment-method-save',
])

/** Whether the page may ask for this. */
export function permits(operation: string, [change, input]: readonly unknown[]): boolean {
  if (!OPERATIONS.has(operation)) return false
  if (operation !== 'record-change') return true
  const { kind = 'invoice', jobId } = (input ?? {}) as { kind?: unknown; jobId?: unknown }
  return CHANGES.has(change) && (change !== 'document' || (kind === 'invoice' && !jobId))
}
