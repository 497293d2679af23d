// Every request of the page comes through here: who asks, whether it may run now, when, and how the answer looks.
// 1 it comes from the program's own page, and nothing under way forbids it, such as the last saves before the end
// 2 rights that a server lends are renewed, and downloads end before a switch to Offline: neither waits for the turn of the operation
// 3 a change waits for its turn
// 4 nothing under way forbids it now, and the session is still the one in which it was asked for
// 5 this user may do it, and the business is still in use
// 6 the password is asked for, where the operation wants it
// 7 its handler runs. A state goes back as what differs from the last one, a failure as words

import type { Answer, AppWindow, PageCall } from '../../host/host.ts'
import { scope } from '../../records/attachment-context.ts'
import { fields } from '../../records/helpers.ts'
import { run } from '../../request.ts'
import { type Failure, wire } from '../../shared/messages/failure.ts'
import { confirmation, type Handlers, isOperation, type OperationName, operationNames, rule } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'
import { type ListsSent, pack, replaceState, takeState } from '../../shared/state-changes.ts'
import { inWords } from '../../shared/system-errors.ts'
import type { Text } from '../../shared/texts/index.ts'
import { ONLY_IN_OFFICE } from '../../shared/travel.ts'
import { permits } from '../environment/mini.ts'
import { erasureRecoveryError, permit, requireOpen } from '../session/gates.ts'
import { liveWindow } from '../window/lifecycle.ts'
import { firstScreen } from './first-screen.ts'
import { currentUser, type ProcessState, type Session } from '../process.ts'

type Reply = { ok: true; value: unknown } | Failure | { ok: false; error: string }
type Handler = (...args: readonly unknown[]) => unknown

/** Puts the handlers of all subjects together. Two for one operation, or none, are a mistake that must not wait for its call. */
export function handle(...subjects: Partial<Handlers>[]): Handlers {
  const all: Partial<Handlers> = {}
  for (const subject of subjects) {
    const twice = Object.keys(subject).find(name => Object.hasOwn(all, name))
    if (twice) throw new Error(`Two handlers for ${twice}.`)
    Object.assign(all, subject)
  }
  const missing = operationNames.filter(name => !Object.hasOwn(all, name))
  if (missing.length) throw new Error(`No handler for ${missing.join(', ')}.`)
  return all as Handlers
}

/** Only the program's own page in the main window is answered, and no frame inside it. */
const safeSender = ({ window, topFrame, address }: PageCall, main: AppWindow | undefined): boolean =>
  liveWindow(main) && window === main && topFrame && address.startsWith('fernlight://app/')

const PREPARING = 'USB preparation is in progress. Please wait; keep the USB connected.'

/** What a page needs to go on showing where it is, while a USB copy is prepared. */
const DURING_PREPARATION: ReadonlySet<OperationName> = new Set(['activity-ping', 'public-state', 'boot-state'])

const refused = (error: Text | 'Access denied.'): Reply => ({ ok: false, error })

interface Doorkeeper {
  /** Asks who is there once more. */
  confirm(typed: { password: unknown }): Promise<void>
  /** The business is about to be switched to Offline. */
  leaving(): void
}

export function createFrame(state: ProcessState, handlers: Handlers, { confirm, leaving }: Doorkeeper): Answer {
  /** What the page got last of each open business. */
  const pages = new WeakMap<Session, ListsSent>()
  let states = 0

  /** A state is sent as what differs from the one that the page has. After the login that is nothing, and the home page comes first. */
  function forPage(name: OperationName, answer: unknown, known: unknown): unknown {
    const { session } = state
    if (!session) return answer
    return replaceState(answer, whole => {
      const before = pages.get(session)
      const first = name === 'vault-unlock' ? firstScreen(whole) : whole
      const { sent, lists } = pack(first, ++states, before?.number === known ? before : undefined)
      pages.set(session, lists)
      return first === whole ? sent : { ...sent, unfinished: true }
    })
  }

  /** Refusals that needn't wait for the operation's turn. */
  function atTheDoor(call: PageCall): Reply | undefined {
    const { name } = call
    if (!isOperation(name) || !safeSender(call, state.window)) return refused('Access denied.')
    if (state.mini && !permits(name, takeState(call.args).args)) return refused('This action is unavailable in ZRN Pane MINI preview.')
    const { class: kind, erasureSafe } = rule(name)
    if (state.erasureRecoveryPending && !erasureSafe) return wire(erasureRecoveryError())
    if (kind === 'immediate') return undefined
    if (state.usbPreparing) return refused(PREPARING)
    if (state.closing) return refused('ZRN Pane is finishing pending work before closing.')
    return undefined
  }

  /** What must not wait for the operation's turn: rights that only a server can renew, and downloads that would hold up Offline. */
  async function beforeItsTurn(name: OperationName, args: readonly unknown[]): Promise<void> {
    if (!rule(name).public) await Promise.all(state.admissions.map(({ renew }) => renew(name, args).catch(() => {})))
    if (name !== 'connection-mode-set' || fields(args[0])['offline'] !== true) return
    try {
      permit(state, name, args)
    } catch {
      return
    }
    leaving()
  }

  async function perform(name: OperationName, args: readonly unknown[], epoch: number): Promise<unknown> {
    const { class: kind, erasureSafe, public: isPublic, notOnTravelCopy } = rule(name)
    const handler = handlers[name] as Handler
    if (state.quitting) throw refusal('ZRN Pane is closing. Reopen it before making changes.')
    if (state.erasureRecoveryPending) {
      if (!erasureSafe) throw erasureRecoveryError()
      return handler(...args)
    }
    if (!isPublic && state.sessionEpoch !== epoch) throw refusal('Session changed. Retry after login.')
    if (state.usbPreparing && !DURING_PREPARATION.has(name)) throw refusal(PREPARING)
    permit(state, name, args)
    if (kind === 'export-dialog' || kind === 'vault-dialog') requireOpen(state)
    if (notOnTravelCopy && state.workspace.travel) {
      throw refusal(ONLY_IN_OFFICE)
    }
    const typed = confirmation(name, args)
    const work = () =>
      scope(state.originals, async () => {
        if (typed) await confirm(typed)
        return handler(...(typed?.args ?? args))
      })
    return isPublic ? work() : run(currentUser(state), epoch, work, { channel: name, args })
  }

  return async call => {
    const stopped = atTheDoor(call)
    if (stopped) return stopped
    const { name } = call as PageCall & { name: OperationName }
    const { known, args } = takeState(call.args)
    const epoch = state.sessionEpoch
    const { class: kind, uncounted } = rule(name)

    const work = async (): Promise<Reply> => {
      if (!uncounted) state.pendingOperations++
      try {
        return { ok: true, value: forPage(name, await perform(name, args, epoch), known) }
      } catch (error) {
        return wire(inWords(error))
      } finally {
        if (!uncounted) state.pendingOperations--
      }
    }
    await beforeItsTurn(name, args)
    // Where somebody is asked something, it may stand there for hours.
    const locksNow = name === 'session-lock' && state.writes.waitsForUser
    return kind === 'queued' && !locksNow ? state.writes.run(work) : work()
  }
}
