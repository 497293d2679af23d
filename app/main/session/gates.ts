// Who may do what in which session. Handlers and background work ask here; the frame asks for every request.
// A change of the records has these gates, and the user reads the first that doesn't hold:
// 1 the business is open, in the same session
// 2 the USB drive is there
// 3 nobody works on the business elsewhere
// 4 the current terms are accepted
// 5 the business is not archived
// 6 servers that lend a right have not withdrawn it

import { deletes, enforce } from '../../records/company/business-lifecycle.ts'
import type { Identity } from '../../contract.ts'
import { accepted } from '../../privacy/legal.ts'
import { context } from '../../request.ts'
import { now } from '../../shared/business-date.ts'
import { type OperationName, rule } from '../../shared/operations/index.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import { authorize } from '../../rights/authorize.ts'
import { requireHere } from '../../travel/rules.ts'
import { activeProfile, currentUser, type ProcessState, vault } from '../process.ts'

export const erasureRecoveryError = () =>
  codedRefusal(
    'INSTALLER_ERASURE_PENDING',
    'A confirmed local deletion must finish before records can be opened or settings changed. Close and reopen ZRN Pane to retry recovery.',
  )

export function requireErasureClear({ erasureRecoveryPending }: ProcessState): void {
  if (erasureRecoveryPending) throw erasureRecoveryError()
}

/** Before anything is written: no deletion is unfinished, and the USB drive that the program runs from is still there, and ours. */
export function requireStorage(state: ProcessState): void {
  requireErasureClear(state)
  state.drive?.requirePresent()
}

interface Gate {
  /** Somebody is at work, so the automatic lock counts anew. */
  activity?: boolean
}

/** Refuses unless a business is open, in the session that the running request belongs to. */
export function requireOpen(state: ProcessState, { activity = true }: Gate = {}): void {
  requireErasureClear(state)
  if (!currentUser(state)) throw refusal('Unlock the app first.')
  const running = context()
  if (running && running.epoch !== state.sessionEpoch) throw refusal('Session changed. Retry after login.')
  if (activity) state.lastActivity = now().getTime()
}

/** The first three gates of a change, which also hold for one's own password. */
export function requireOpenHere(state: ProcessState, gate?: Gate): void {
  requireOpen(state, gate)
  requireStorage(state)
  requireHere(state.session!.db)
}

/** Refuses unless the open records may be changed now. Work in the background counts as a change of them. */
export function requireWrite(state: ProcessState, gate?: Gate): void {
  requireOpenHere(state, gate)
  const { channel = 'record-change', args = [] } = (context()?.request ?? {}) as { channel?: OperationName; args?: readonly unknown[] }
  if (!deletes(channel, args) && !accepted(state.meta)) {
    throw codedRefusal('LEGAL_REVIEW_REQUIRED', 'Review and accept the current terms in Help before making changes.')
  }
  enforce(state.session?.db, activeProfile(state), channel, args)
  if (context()?.request) for (const { check } of state.admissions) check(channel, args)
}

/** Refuses unless the user may run the operation, and the business is still in use or the operation harmless. */
export function permit(state: ProcessState, name: OperationName, args: readonly unknown[]): void {
  authorize(state.session?.db, currentUser(state), name, args)
  if (!rule(name).public) for (const { check } of state.admissions) check(name, args)
  enforce(state.session?.db, activeProfile(state), name, args)
}

/** The account that is asked in place of the password. Offline only the password can be. */
export const identityOf = ({ session, identities }: ProcessState): Identity | undefined =>
  session && !session.db.preferences.offline ? identities.find(account => account.owns()) : undefined

/** The gate of every change as a question, for work that is left out quietly. */
export function canWrite(state: ProcessState, { newest = false } = {}): boolean {
  try {
    requireWrite(state, { activity: false })
    return !newest || state.admissions.every(({ isNewest = () => true }) => isNewest())
  } catch {
    return false
  }
}

/** Whether anything is under way, apart from as many operations of the page as the caller knows of. */
export const isWorking = ({ pendingOperations, besides }: ProcessState, known = 0) => pendingOperations > known || besides > 0

/** Nobody has touched the program for as long as the business allows. */
export function isIdle({ session, lastActivity }: ProcessState): boolean {
  if (!session || session.db.preferences.autoLock === false) return false
  return now().getTime() - lastActivity > session.db.lockMinutes * 60_000
}

/** Everything that makes a session this one. */
const identity = (state: ProcessState) => {
  const user = currentUser(state)
  return {
    epoch: state.sessionEpoch,
    key: state.session?.key,
    installation: state.session?.db.installationId,
    business: state.meta.activeBusinessId,
    file: vault(state),
    user: user?.id,
    role: user?.role,
  }
}

/**
 * Remembers who works on which business. After a wait the answer tells whether that is still so; with `records`, also
 * whether nobody has saved anything meanwhile.
 */
export function captureSession(state: ProcessState, { records = false } = {}): () => boolean {
  const before = { ...identity(state), db: records && state.session?.db }
  return () => {
    const after = { ...identity(state), db: records && state.session?.db }
    return (Object.keys(before) as (keyof typeof before)[]).every(part => before[part] === after[part])
  }
}

/** The program ends or is being copied: nobody may count on the session any more. */
export const isLeaving = ({ closing, quitting, usbPreparing }: ProcessState) => closing || quitting || usbPreparing

/** For a readable export of the running request. The answer refuses when anything has changed that the export tells of. */
export function exportSession(state: ProcessState): () => void {
  requireOpen(state)
  const isSame = captureSession(state, { records: true })
  const running = context()?.request as { channel: OperationName; args: readonly unknown[] } | undefined
  return () => {
    requireOpen(state, { activity: false })
    if (isLeaving(state) || !isSame() || isIdle(state)) throw refusal('Session changed during export. Unlock and try again.')
    if (running) permit(state, running.channel, running.args)
  }
}
