// A lock, or the end of the program, in an order that counts:
// 1 subjects forget what they hold; what they do before their first wait is done while there is still a key
// 2 what was saved last is kept, should another version have taken its place
// 3 key, records and user go, whatever failed before
// 4 the page hears of it, unless the program ends or another business of the same account opens next
// 5 what takes a while to end is waited for, unless the program ends
// 6 what was read of the records leaves the memory. That of the page goes once nobody is at the locked screen

import { setTimeout as wait } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import type { Lock } from '../../contract.ts'
import { attempt } from '../attempt.ts'
import { notify } from '../window/lifecycle.ts'
import { closeSession, type ProcessState } from '../process.ts'
import { keepLast } from '../saving/vault-file.ts'

/** The locked screen comes first. */
const SOON = 100

/**
 * Clears the memory of what nobody holds any more. Left to itself that may take hours on a locked screen, with all records still there
 * to be read.
 */
export async function forgetRead(state: ProcessState): Promise<void> {
  await wait(SOON, undefined, { ref: false })
  if (state.session) return
  setFlagsFromString('--expose-gc')
  const gc = runInNewContext('gc') as (how: object) => void
  const collect = () => gc({ type: 'major', flavor: 'last-resort' })
  // Small buffers share one, which stays until the next one is begun.
  for (let i = 0; i < 3; i++) Buffer.allocUnsafe(Buffer.poolSize / 2 - 1)
  collect()
  writeOver()
  collect()
}

/**
 * What was given back can be read until something else is written there: that takes pieces of all sizes. On Linux `tools/run.js` has the
 * system do it, Windows has no setting for that.
 */
function writeOver() {
  const pieces: ArrayBuffer[] = []
  for (let size = 2 ** 17; size >= 2 ** 7; size /= 2) {
    for (let room = EACH; room > 0; room -= size) pieces.push(new ArrayBuffer(size - 32))
  }
}
const EACH = 2 ** 21

const failure = 'Something of the locked business could not be closed'

/** What subjects hold of the open business, to be forgotten when it is closed. */
export function createLock(state: ProcessState) {
  const held: ((how: Lock) => unknown)[] = []

  /** Closes the open business at once. The answer never fails; it waits for what takes a while to end. */
  function close({ staysSignedIn = false }: Partial<Lock> = {}): Promise<unknown> {
    const ends = held.map(forget => attempt(() => forget({ staysSignedIn }), failure))
    void attempt(() => keepLast(state), 'What was saved last could not be kept')
    closeSession(state)
    return Promise.all(ends)
  }

  /** Closes the open business, and the page goes back to the login, unless it is going to hear of more than that. */
  async function lock(how: Partial<Lock> = {}, tellsPage = !how.staysSignedIn): Promise<void> {
    const end = close(how)
    if (tellsPage) void attempt(() => notify(state.window, 'session-locked'), failure)
    await end
    void forgetRead(state)
  }

  return { close, lock, onLock: (forget: (how: Lock) => unknown) => void held.push(forget) }
}
