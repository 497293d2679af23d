// A trip's folder on the drive: the program and one business. It is built out of sight and gets its name last, so that nobody can
// start half of it.
import { existsSync, mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { now } from '../shared/business-date.ts'
import type { Metadata } from '../shared/installation.ts'
import { refusal } from '../shared/refusal.ts'
import { inThread } from '../threads/thread.ts'
import { flushFolder, rename } from '../vault/durable-write.ts'
import { FORMAT } from './drive.ts'
import type * as copy from './program-copy.ts'

const README = [
  'ZRN Pane - Work outside the office',
  '',
  '1. Open ZRNPane.exe and use your existing account and password.',
  '2. Save your work normally. Records remain encrypted inside Workspace.',
  '3. Exit ZRN Pane completely, then safely eject the USB drive in Windows.',
  '4. At the office, open the installed app, Work on USB, Return USB work. Review changes and confirm.',
  '5. If the office computer was replaced meanwhile, restore Workspace\\business.flvault there as you would a backup, and stop working here.',
  '',
  'The office copy of this business is read-only until return. Other businesses are available. This is a checkout/return workflow, not simultaneous editing. Keep a separate encrypted backup. Do not delete, rename or combine Workspace folders. This release does not use cloud synchronization.',
].join('\r\n')

/** The folder of a new trip. `seed`: not the trip's own id, which nobody shall read from a name. */
export const destination = (root: string, seed: string) =>
  join(resolve(root), `ZRN-Pane-Travel-${now().toISOString().slice(0, 10)}-${seed.slice(0, 8)}`)

/** Where a trip is built. The program refuses to start from such a folder. */
export const stagingOf = (folder: string, tripId: string) => join(dirname(folder), `.ZRN-travel-${tripId}.preparing`)

export const VAULT = join('Workspace', 'business.flvault')

interface Stage {
  /** The installed program's folder. */
  runtime: string
  /** The one that runs, and goes along. */
  version: string
  destination: string
  tripId: string
  workspaceId: string
  meta: Partial<Metadata>
  writeVault: (file: string) => Promise<void>
  onProgress: (progress: copy.CopyProgress | { phase: 'workspace' }) => void
}

/** Builds a trip's folder as a whole. What fails leaves nothing of it. */
export async function stage({ runtime, version, destination: folder, tripId, workspaceId, meta, writeVault, onProgress }: Stage) {
  const staging = stagingOf(folder, tripId)
  if (existsSync(folder) || existsSync(staging)) throw refusal('The USB destination already exists. Choose another folder.')
  mkdirSync(staging)
  let isOut = false
  /** Answers whether nobody can begin to work in the folder. */
  const discard = () => {
    if (isOut) return false
    try {
      rmSync(staging, { recursive: true, force: true })
    } catch {
      // The drive may be gone, and the office has to go on without it. Nothing starts from what is left there.
    }
    return true
  }
  try {
    await inThread<typeof copy.copyProgram>(new URL('./program-copy.ts', import.meta.url), 'copyProgram', [runtime, version, staging], {
      progress: value => onProgress(value as copy.CopyProgress),
      seconds: 86_400,
      stopped: 'USB copying stopped before completion. Office records were kept.',
    })
    onProgress({ phase: 'workspace' })
    const write = (path: string, content: object | string, mode = 0o600) =>
      writeFileSync(join(staging, path), typeof content === 'string' ? content : JSON.stringify(content), { flag: 'wx', mode, flush: true })
    mkdirSync(join(staging, 'Workspace'))
    write('Workspace/workspace-id.json', { format: FORMAT, version: 1, id: workspaceId })
    write('Workspace/activation.json', { protected: false, data: JSON.stringify(meta) })
    await writeVault(join(staging, VAULT))
    write('ZRN-Portable.json', { format: FORMAT, version: 1, travel: true })
    write('READ-ME-USB.txt', README, 0o666)
    flushFolder(join(staging, 'Workspace'))
    flushFolder(staging)
    // A drive that went in the middle may have left a folder in its place, where only the rest of it would be.
    statSync(join(staging, 'Workspace/workspace-id.json'))
  } catch (error) {
    const isThere = existsSync(staging)
    discard()
    throw isThere ? error : refusal('A file or folder is missing. If it is on another drive, connect that drive and try again.')
  }
  return {
    /** From now on the folder has its name. */
    publish() {
      if (existsSync(folder)) throw refusal('USB destination changed before completion.')
      rename(staging, folder)
      isOut = true
      flushFolder(dirname(folder))
    },
    discard,
  }
}
