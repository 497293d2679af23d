import { run } from '../request.ts'
import { now } from '../shared/business-date.ts'
import { decrypt, encrypt } from '../vault/aes.ts'
import { isIdle } from './session/gates.ts'
import { currentUser, type ProcessState } from './process.ts'
import { liveWindow } from './window/lifecycle.ts'

const PERIOD = 15_000
/** So long may the page take to save what is being written. */
const PATIENCE = 5_000

interface Job {
  work(): unknown
  failure: string
}

/** Work of the program itself. Nobody shall wait for it. */
export function createMaintenance(state: ProcessState) {
  const jobs: Job[] = []
  /** The session in which the jobs are being done. One that hangs doesn't keep the next session from its own. */
  let busy: number | undefined

  const isFree = (epoch: number) =>
    state.session && state.sessionEpoch === epoch && !state.writes.pending && !state.closing && !state.usbPreparing

  /** Does the jobs, one after another, while nothing else is going on. Never fails. */
  async function tick(): Promise<void> {
    const epoch = state.sessionEpoch
    if (busy === epoch) return
    busy = epoch
    for (const { work, failure } of jobs) {
      if (!isFree(epoch)) break
      await run(currentUser(state), epoch, () => Promise.try(work)).catch(() => console.error(failure))
    }
    if (busy === epoch) busy = undefined
  }

  /** Does the jobs as soon as no save runs or waits. */
  async function tickWhenFree(): Promise<void> {
    while (state.writes.pending) await state.writes.drain()
    await tick()
  }

  return { every: (work: Job['work'], failure: string) => void jobs.push({ work, failure }), tick, tickWhenFree }
}

/** Locks a business that nobody has touched for as long as it allows. A file chooser that stands open doesn't keep it. */
export async function lockIfIdle(state: ProcessState, lock: () => Promise<void>): Promise<void> {
  const { writes, closing, usbPreparing } = state
  if (closing || usbPreparing || (writes.pending && !writes.waitsForUser)) return
  // After the clock was set back, the user would seem to have been here in the future.
  state.lastActivity = Math.min(state.lastActivity, now().getTime())
  if (isIdle(state)) await lockFromOutside(state, lock)
}

/**
 * Locks where the page can't ask about what is typed. An invoice that is being written becomes a draft before, or waits for its user. A page
 * that can't do that keeps no business open.
 */
export async function lockFromOutside(state: ProcessState, lock: () => Promise<void>): Promise<void> {
  const { writes, window, sessionEpoch } = state
  let unfinished: unknown
  if (liveWindow(window)) {
    const { promise: over, resolve } = Promise.withResolvers<unknown>()
    setTimeout(resolve, PATIENCE).unref()
    const question = `globalThis.ZRNExit?.keepDraft(${Date.now() + PATIENCE}, { isHeldUp: ${writes.waitsForUser} })`
    unfinished = await Promise.race([window.evaluate(question).catch(() => {}), over])
  }
  const end = async () => {
    if (state.sessionEpoch !== sessionEpoch || state.closing) return
    if (unfinished) keepUnfinished(state, unfinished)
    await lock()
  }
  // A save that has begun meanwhile is not cut off.
  await (writes.pending && !writes.waitsForUser ? writes.run(end) : end())
}

/** Keeps what couldn't become a draft yet in memory. Only its user's next login makes it readable. */
function keepUnfinished(state: ProcessState, document: unknown) {
  const { key, currentUserId } = state.session!
  const content = Buffer.from(JSON.stringify(document))
  state.unfinished.set(currentUserId, encrypt(key, content, currentUserId))
  content.fill(0)
}

/** Gives it back to him. */
export function takeUnfinished(state: ProcessState): object | undefined {
  const { session, unfinished } = state
  const sealed = session && unfinished.get(session.currentUserId)
  if (!sealed) return undefined
  unfinished.delete(session.currentUserId)
  try {
    return JSON.parse(decrypt(session.key, sealed, session.currentUserId).toString()) as object
  } catch {
    // The vault has another key by now.
    return undefined
  }
}

/** Starts the program's clockwork. */
export function maintain(state: ProcessState, { lock, tick }: { lock(): Promise<void>; tick(): Promise<void> }): void {
  const round = () => {
    // First of all: a job that is saving would count as somebody at work.
    void lockIfIdle(state, lock).then(tick)
  }
  setInterval(round, PERIOD).unref()
}
