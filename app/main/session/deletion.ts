// The end of a business, as the rest of the program lives through it.
import type { Carrier } from '../../carrier.ts'
import { attempt } from '../attempt.ts'
import type { MainSide } from '../main-side.ts'
import type { ProcessState } from '../process.ts'
import { changeOnlyMeta } from '../saving/metadata.ts'
import { notify } from '../window/lifecycle.ts'
import { bootState } from './boot-state.ts'
import { captureSession, isLeaving } from './gates.ts'

export function ending(state: ProcessState, { lock, forgetDeleted }: Pick<MainSide, 'lock' | 'forgetDeleted'>): Carrier['end'] {
  return async work => {
    let isDecided = false
    const isSame = captureSession(state, { records: true })
    state.erasureRecoveryPending = true
    try {
      const result = await work({
        isSame: () => !isLeaving(state) && isSame(),
        async lock() {
          isDecided = true
          await lock({}, false)
        },
        changeSettings(change) {
          // Without a wait, so nobody else comes through.
          state.erasureRecoveryPending = false
          try {
            changeOnlyMeta(state, change)
          } finally {
            state.erasureRecoveryPending = true
          }
        },
        forget: forgetDeleted,
      })
      // Another business may begin in the same place.
      state.sightings.clear()
      state.backupStatus = null
      state.erasureRecoveryPending = false
      return { ...result, boot: bootState(state) }
    } catch (error) {
      if (isDecided) void attempt(() => notify(state.window, 'session-locked'), 'The page could not be told')
      else state.erasureRecoveryPending = false
      throw error
    }
  }
}
