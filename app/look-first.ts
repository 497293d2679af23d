import { randomBytes } from 'node:crypto'
import type { Main } from './contract.ts'
import { now } from './shared/business-date.ts'
import type { BusinessRecords } from './shared/records.ts'
import { refusal } from './shared/refusal.ts'
import type { Text } from './shared/texts/index.ts'

interface Options {
  /** So long may somebody think about it. */
  minutes: number
  /** What the user reads where it no longer holds. */
  changed: Text | (() => Error)
  /** What the user reads where only the time is over. */
  expired?: () => Error
  /** Whether records that were saved meanwhile are the same for him. */
  isSame?: (before: BusinessRecords, after: BusinessRecords) => boolean
}

/**
 * Look first, then confirm: what is done is what somebody was shown, by himself, in the same session, and while nobody has saved
 * anything else. The last thing shown is the one that counts.
 */
export function lookFirst<T>(main: Main, { minutes, changed, expired, isSame = (before, after) => before === after }: Options) {
  const refused = () => (typeof changed === 'string' ? refusal(changed) : changed())
  let shown: { token: string; what: T; check: () => void } | undefined
  const forget = () => {
    shown = undefined
  }
  main.onLock(forget)

  return {
    forget,

    /** Answers the token that confirms it. */
    show(what: T): string {
      const token = randomBytes(32).toString('hex')
      const { records } = main
      const at = now().getTime()
      const sameSession = main.session()
      const check = () => {
        try {
          sameSession()
        } catch {
          throw refused()
        }
        if (!isSame(records, main.records)) throw refused()
        if (now().getTime() - at > minutes * 60_000) throw expired?.() ?? refused()
      }
      shown = { token, what, check }
      return token
    },

    /** What was shown under this token. `check` it again after each wait, and `forget` it when it is done. */
    confirmed(token: unknown): { what: T; check: () => void } {
      if (!shown || shown.token !== token) throw refused()
      shown.check()
      return shown
    },
  }
}
