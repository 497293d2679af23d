import { attempt } from '../attempt.ts'
import { notify } from '../window/lifecycle.ts'
import { closeSession, type ProcessState } from '../process.ts'

const failure = 'Something of the locked business could not be closed'

/** What subjects hold of the open business, to be forgotten when it is closed. */
export function createLock(state: ProcessState) {
  const held: (() => unknown)[] = []

  /**
   * Closes the open business. Whatever fails on the way, afterwards its key, its records and its user are gone. The answer
   * never fails; it waits for what takes a while to end.
   */
  async function lock(): Promise<void> {
    const ends = held.map(forget => attempt(forget, failure))
    closeSession(state)
    void attempt(() => notify(state.window, 'session-locked'), failure)
    await Promise.all(ends)
  }

  return { lock, onLock: (forget: () => unknown) => void held.push(forget) }
}
