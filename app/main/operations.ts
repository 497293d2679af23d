import { documentHandlers } from '../documents/operations.ts'
import type { Host } from '../host/host.ts'
import { pictureHandlers } from '../pictures/operations.ts'
import { legalHandlers } from '../privacy/legal-operations.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { accountHandlers } from './session/accounts.ts'
import { backupHandlers } from './session/backups.ts'
import { bootState } from './session/boot-state.ts'
import { carrierOf } from './session/carrier.ts'
import { businessHandlers } from './session/businesses.ts'
import { figureHandlers } from './page/business-figures.ts'
import { handle } from './page/frame.ts'
import { readinessHandlers } from './page/invoice-readiness.ts'
import type { MainSide } from './main-side.ts'
import { changeMeta } from './saving/metadata.ts'
import { opening } from './session/opening.ts'
import { ownershipHandlers } from './session/ownership.ts'
import type { ProcessState } from './process.ts'
import { forgetBusiness } from './page/storage.ts'
import { programSettingsHandlers } from './page/program-settings.ts'
import { recordChangeHandlers } from './saving/record-change.ts'
import { publisher, serviceFor, version } from './release.ts'
import { recoveryHandlers } from './session/recovery-key.ts'
import { shellHandlers } from './page/program.ts'
import { originalsHandlers } from './session/originals.ts'
import { storageRecoveryHandlers } from './session/storage-recovery.ts'
import { transitionHandlers } from './session/transition.ts'
import { unlockHandlers } from './session/unlock.ts'
import { type Handed, join } from './subjects.ts'

/** Everything that the page can have done. */
export function operations(host: Host, state: ProcessState, side: MainSide): Handlers {
  const { main, lock } = side
  const enter = opening(main, state, side)
  const handed: Handed = {
    carrier: carrierOf(state, side, enter),
    release: { version, publisher: publisher(state) },
    service: () => serviceFor(state),
  }
  main.onLock(() => {
    handed.pending = undefined
  })
  main.onDeletion(({ profileId }) => forgetBusiness(state.folder, profileId))
  return handle(
    shellHandlers(host, state, side),
    programSettingsHandlers(main),
    legalHandlers(main, change => changeMeta(state, change)),
    unlockHandlers(main, state, enter),
    recoveryHandlers(main, state, enter),
    storageRecoveryHandlers(main, state, enter),
    businessHandlers(main, state, { lock: () => void lock(), bootState: () => bootState(state) }),
    transitionHandlers(main, state),
    accountHandlers(main, state),
    ownershipHandlers(main),
    backupHandlers(main, state),
    originalsHandlers(main, state),
    recordChangeHandlers(main, handed),
    readinessHandlers(main),
    figureHandlers(main),
    documentHandlers(main, host),
    pictureHandlers(main, host),
    ...join(main, host, handed),
  )
}
