// A lock, or the end of the program, in an order that counts:
// 1 subjects forget what they hold; what they do before their first wait is done while there is still a key
// 2 key, records and user go, whatever failed before
// 3 the page hears of it, unless the program ends
// 4 what takes a while to end is waited for, unless the program ends

import { attempt } from '../attempt.ts'
import { notify } from '../window/lifecycle.ts'
import { closeSession, type ProcessState } from '../process.ts'

const failure = 'Something of the locked business could not be closed'

/** What subjects hold of the open business, to be forgotten when it is closed. */
export function createLock(state: ProcessState) {
  const held: (() => unknown)[] = []

  /** Closes the open business at once. The answer never fails; it waits for what takes a while to end. */
  function close(): Promise<unknown> {
    const ends = held.map(forget => attempt(forget, failure))
    closeSession(state)
    return Promise.all(ends)
  }

  /** The same, and the page goes back to the login. */
  async function lock(): Promise<void> {
    const end = close()
    void attempt(() => notify(state.window, 'session-locked'), failure)
    await end
  }

  return { close, lock, onLock: (forget: () => unknown) => void held.push(forget) }
}
