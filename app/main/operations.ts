import { documentHandlers } from '../documents/operations.ts'
import type { Host } from '../host/host.ts'
import type { ReceiptTray } from '../evidence/pending-receipt.ts'
import { pictureHandlers } from '../pictures/operations.ts'
import { legalHandlers } from '../privacy/legal-operations.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { accountHandlers } from './session/accounts.ts'
import { backupHandlers } from './session/backups.ts'
import { bootState } from './session/boot-state.ts'
import { businessHandlers } from './session/businesses.ts'
import { figureHandlers } from './page/business-figures.ts'
import { handle } from './page/frame.ts'
import { readinessHandlers } from './page/invoice-readiness.ts'
import type { MainSide } from './main-side.ts'
import { changeMeta } from './saving/metadata.ts'
import { opening } from './session/opening.ts'
import { ownershipHandlers } from './session/ownership.ts'
import type { ProcessState } from './process.ts'
import { programSettingsHandlers } from './page/program-settings.ts'
import { recordChangeHandlers } from './saving/record-change.ts'
import { recoveryHandlers } from './session/recovery-key.ts'
import { shellHandlers } from './page/program.ts'
import { originalsHandlers } from './session/originals.ts'
import { storageFolderHandlers } from './session/storage-folder.ts'
import { storageRecoveryHandlers } from './session/storage-recovery.ts'
import { transitionHandlers } from './session/transition.ts'
import { unlockHandlers } from './session/unlock.ts'
import { join } from './subjects.ts'

/** Everything that the page can have done. */
export function operations(host: Host, state: ProcessState, side: MainSide): Partial<Handlers> {
  const { main, lock } = side
  const enter = opening(main, state, side)
  const receipts: ReceiptTray = {}
  main.onLock(() => {
    receipts.pending = undefined
  })
  return handle(
    shellHandlers(host, state, side),
    programSettingsHandlers(main),
    legalHandlers(main, change => changeMeta(state, change)),
    unlockHandlers(state, enter),
    recoveryHandlers(main, state, enter),
    storageRecoveryHandlers(main, state, enter),
    businessHandlers(main, state, { lock: () => void lock(), bootState: () => bootState(state) }),
    transitionHandlers(main, state),
    accountHandlers(main, state),
    ownershipHandlers(main),
    backupHandlers(main, state),
    originalsHandlers(main, state),
    storageFolderHandlers(main, state, host, lock),
    recordChangeHandlers(main, receipts),
    readinessHandlers(main),
    figureHandlers(main),
    documentHandlers(main, host),
    pictureHandlers(main, host),
    ...join(main, host, receipts),
  )
}
