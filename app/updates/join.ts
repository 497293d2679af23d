import { existsSync, readFileSync } from 'node:fs'
import { join as path } from 'node:path'
import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { verifyFile } from './authenticode.ts'
import { updateHandlers } from './operations.ts'

/** With which every release must be signed in the end. Whoever makes the release lays it here; without it none is ever installed. */
const ROOT_KEY = path(import.meta.dirname, '../update-public.pem')

/** What the running program is. */
export interface OwnRelease {
  version: string
  /** Where the maker tells of new versions, if this release may ask by itself. */
  publisher: string
}

export function join(main: Main, host: Host, { carrier, release }: { carrier: Carrier; release: OwnRelease }) {
  const { leaving, backup } = carrier
  return updateHandlers(main, {
    ...release,
    platform: host.platform,
    folder: host.folders.userData,
    portable: main.workspace.mode === 'usb',
    rootKey: existsSync(ROOT_KEY) ? readFileSync(ROOT_KEY, 'utf8') : '',
    leaving,
    backup,
    verifySignature: verifyFile,
  })
}
