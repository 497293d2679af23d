import { notify } from '../window/lifecycle.ts'
import { closeSession, type ProcessState } from '../process.ts'

/** Drops something that belongs to the open business. It may go on by itself; the page hears of the end of the lock. */
export type Forget = () => unknown

/** What subjects hold of the open business, to be forgotten when it is closed. */
export function createLock(state: ProcessState) {
  const held: Forget[] = []

  /**
   * Closes the open business. Whatever fails on the way, afterwards its key, its records and its user are gone. The answer
   * never fails; it waits for what takes a while to end.
   */
  async function lock(): Promise<void> {
    const ends = held.map(forget => attempt(forget))
    closeSession(state)
    void attempt(() => notify(state.window, 'session-locked'))
    await Promise.all(ends)
  }

  return { lock, onLock: (forget: Forget) => void held.push(forget) }
}

async function attempt(work: Forget): Promise<void> {
  try {
    await work()
  } catch (error) {
    console.error(`Something of the locked business could not be closed: ${(error as Error).message}`)
  }
}
