import { setImmediate as pause, setTimeout as wait } from 'node:timers/promises'
import type { Main } from '../../contract.ts'
import { provePack, unproven } from '../../records/activity/packed.ts'
import { wordsFor } from '../../shared/system-errors.ts'
import { prepare } from '../../vault/seal.ts'
import type { ProcessState } from '../process.ts'

/**
 * What a business with years of records needs before its first change, done in small steps while its user looks at the first
 * screen. Whoever is quicker waits for the rest of it with his save.
 */
export async function lookAhead(main: Main, state: ProcessState, lock: () => Promise<void>): Promise<void> {
  const { session } = state
  if (!session) return
  const { db, key } = session
  const isLeft = () => state.session !== session
  // The first screen still has to be sent and drawn. What the page is asked now, it hears after that.
  await wait(0)
  await Promise.try(() => state.window?.evaluate('new Promise(drawn => requestIdleCallback(() => drawn()))')).catch(() => {})
  try {
    for (const pack of unproven(db.activity)) {
      if (isLeft()) return
      await pause()
      provePack(pack)
    }
  } catch (error) {
    await lock()
    await main.ask({ type: 'error', title: 'ZRN Pane', message: wordsFor(error), buttons: ['Close'] })
    return
  }
  if (isLeft()) return
  for (const _ of steps(state.originals?.prepare(db), prepare(db, key))) {
    await pause()
    if (isLeft() || session.db !== db) return
  }
}

function* steps(...works: (Iterable<unknown> | undefined)[]): Generator {
  for (const work of works) yield* work ?? []
}
