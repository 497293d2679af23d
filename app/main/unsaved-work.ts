import { setTimeout as wait } from 'node:timers/promises'
import { decrypt, encrypt, type Sealed } from '../vault/aes.ts'
import type { ProcessState, Session } from './process.ts'

/** A page that doesn't answer must not hold up the lock. */
const PATIENCE = 2_000

/**
 * The invoice that somebody was writing when the business locked by itself. It is kept encrypted with the key of that business,
 * which the lock forgets: so nobody but its writer gets it back, after the next login.
 */
export function unsavedWork(state: ProcessState) {
  let kept: { user: string; sealed: Sealed } | undefined
  const inPage = async (call: string) => state.window?.evaluate(`globalThis.ZRNExit?.${call}`)

  return {
    async keep() {
      const { session } = state
      const typed = await Promise.race([inPage('writing?.()'), wait(PATIENCE, undefined, { ref: false })]).catch(() => undefined)
      if (typeof typed !== 'string' || !session || session !== state.session) return
      kept = { user: session.currentUserId, sealed: encrypt(session.key, Buffer.from(typed)) }
    },

    giveBack({ key, currentUserId }: Session) {
      if (kept?.user !== currentUserId) return
      try {
        const typed = decrypt(key, kept.sealed).toString()
        kept = undefined
        inPage(`goOn?.(${JSON.stringify(typed)})`).catch(() => {})
      } catch {
        // It belongs to another business, and waits for that one.
      }
    },
  }
}
