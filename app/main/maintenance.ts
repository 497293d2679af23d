import { run } from '../request.ts'
import { now } from '../shared/business-date.ts'
import { isIdle } from './session/gates.ts'
import { currentUser, type ProcessState } from './process.ts'

const PERIOD = 15_000

/** Work of the program itself. It may take its time; a failure says so in a line and is tried again with the next tick. */
export interface Job {
  work(): unknown
  failure: string
}

const JOBS: readonly Job[] = [
  // here: rate rises that are due, and after them the next e-mail; reminders; what has been in the Trash for long enough
]

/** Does the jobs while nothing else is going on: nobody shall wait for them. */
export function tick(state: ProcessState, jobs: readonly Job[]): void {
  if (state.writes.pending || state.closing || state.usbPreparing) return
  run(currentUser(state), state.sessionEpoch, () => {
    for (const { work, failure } of jobs) {
      Promise.try(work).catch(() => console.error(failure))
    }
  })
}

/** Locks a business that nobody has touched for as long as it allows. A file chooser that stands open doesn't keep it. */
export function lockIfIdle(state: ProcessState, lock: () => Promise<void>): void {
  const { writes, closing, usbPreparing } = state
  if (closing || usbPreparing || (writes.pending && !writes.waitingOnFileDialog)) return
  // After the clock was set back, the user would seem to have been here in the future.
  state.lastActivity = Math.min(state.lastActivity, now().getTime())
  if (isIdle(state)) void lock()
}

/** Starts the program's clockwork. */
export function maintain(state: ProcessState, lock: () => Promise<void>): void {
  setInterval(() => tick(state, JOBS), PERIOD).unref()
  setInterval(() => lockIfIdle(state, lock), PERIOD).unref()
}
