// Somebody's connection to the account service: the session, and every call that needs it.
//
// - Whoever waits here may find that another one is signed in by then, or that all was stopped. `capture()` before a wait, its answer after.
// - A session is renewed by one at a time, since the service takes each renewal token only once; the new one is kept although whoever
//   asked for it has been stopped.
// - The live service has to show that it keeps companies before each call about them. Asking takes its last answer away, so asking and
//   sending are one step, and no two of them overlap. The answers to what was sent may.

import { failed } from '../google/diagnostics.ts'
import type { Store } from '../google/store.ts'
import type { CacheBinding, CloudAccount, Companies, DataRequest, Reply } from './account.ts'
import { type BackendSession, type Context, contextIn, invalidReply, isLater, sessionIn } from './replies.ts'
import { savedAccount } from './saved-account.ts'
import { LIVE_CLOUD_POST_ROUTES, type Transport } from './transport.ts'

/** Renewed that long before it ends. */
const SOON = 60_000

/** They move records or originals. */
const DATA = new Set([
  'head',
  'pull',
  'push',
  'storage-reserve',
  'storage-chunk',
  'storage-complete',
  'storage-cancel',
  'storage-download',
  'storage-trash',
  'storage-recover-upload',
  'invoice-mail-journal',
  'invoice-mail-claim',
  'invoice-mail-finish',
])
const LIVE_DATA = new Set(['storage-summary', 'storage-cleanup-review', 'storage-cleanup-apply', 'storage-cleanup-retry'])

export type Check = () => void

export interface ConnectionOptions {
  store: Store
  isLive: boolean
  createTransport(installationKey: string): Transport
  /** Whether a request may move records or originals. */
  mayTransfer(asked: DataRequest): boolean
  originals: Pick<Companies, 'fetchOriginals' | 'release'>
  /** What is known of companies has changed. */
  changed(): void
}

interface Sending {
  route: string
  value: object
  parentRoute?: 'pull'
  check: Check
}

export const sessionChanged = () => failed('GOOGLE_SESSION_CHANGED')

const UNKNOWN: Context = { companies: [], canCreate: false, enrolmentPending: false, teamAccess: false }

export type Connection = ReturnType<typeof createConnection>

export function createConnection({ store, isLive, createTransport, mayTransfer, originals, changed }: ConnectionOptions) {
  const saved = savedAccount(store, isLive)
  const inFlight = new Set<AbortController>()
  const dataInFlight = new Set<AbortController>()
  let preparing: Promise<void> | undefined
  let transport: Transport | undefined
  let session: BackendSession | undefined
  let context: Context | undefined
  let epoch = 0
  let isClosed = false
  let isConfirmed = false
  /** What was confirmed still counts, but the session has been renewed since. */
  let isOutdated = false
  let renewing: Promise<void> | undefined
  let asking: Promise<unknown> = Promise.resolve()

  const service = () => {
    if (!transport) throw sessionChanged()
    return transport
  }

  /** The answer throws as soon as all was stopped, or something newer has begun. */
  function capture(): Check {
    const own = epoch
    return () => {
      if (own !== epoch || isClosed) throw sessionChanged()
    }
  }

  const validSession = () => (session && isLater(session.refreshExpires) ? session : undefined)

  function requireSession(): BackendSession {
    const valid = validSession()
    // It only ended here: the service may know better, so it stays in the store.
    if (!valid) throw failed('ACCOUNT114_SESSION_EXPIRED', { isLocal: true })
    return valid
  }

  async function prepare() {
    await saved.prepare()
    transport = createTransport(saved.installationKey)
    session = saved.current.session ?? undefined
  }
  function ready(): Promise<void> {
    preparing ??= prepare().catch((error: unknown) => {
      preparing = undefined
      throw error
    })
    return preparing
  }

  /** Takes over what the service answers to a sign-in or a renewal. */
  function adopt(next: BackendSession, own: Context) {
    isConfirmed &&= next.accountId === session?.accountId
    isOutdated = true
    session = next
    context = own
  }

  /** Somebody has signed in. */
  async function accept(reply: Reply, check: Check, displayName: string) {
    check()
    const next = sessionIn(reply['session'], saved.installationKey)
    const own = contextIn(reply)
    const { email } = reply
    await saved.update(account => {
      check()
      account.session = next
      account.profile = { email: typeof email === 'string' ? email : '', ...(displayName && { displayName }) }
    })
    check()
    adopt(next, own)
  }

  async function renewOnce() {
    const old = requireSession()
    const { refreshToken, installationKey } = old
    const reply = await service().post('refresh', { refreshToken, installationKey })
    const requireOld = (kept: BackendSession | null | undefined) => {
      if (kept?.refreshToken !== refreshToken || isClosed) throw sessionChanged()
    }
    requireOld(session)
    const next = sessionIn(reply['session'], installationKey)
    if (next.accountId !== old.accountId) throw failed('ACCOUNT114_ACCOUNT_CHANGED')
    const own = contextIn(reply)
    await saved.update(account => {
      requireOld(account.session)
      account.session = next
    })
    requireOld(session)
    adopt(next, own)
  }
  function renew(): Promise<void> {
    renewing ??= renewOnce().finally(() => (renewing = undefined))
    return renewing
  }

  const bindingOf = (company: unknown): CacheBinding | undefined =>
    saved.current.profiles.find(
      binding => binding.accountId === session?.accountId && binding.company === company && (!isLive || binding.environment === 'live'),
    )

  function requireAllowed({ route, value, parentRoute }: Sending) {
    if (!DATA.has(route) && !(isLive && LIVE_DATA.has(route))) return
    const { company } = value as { company?: unknown }
    const binding = bindingOf(company)
    const asked: DataRequest = {
      route,
      ...(parentRoute && { parentRoute }),
      accountId: session?.accountId ?? '',
      company: typeof company === 'string' ? company : undefined,
      // One that is still on its way there isn't synced yet: only its publication moves its records.
      profileId: binding?.ready ? binding.profileId : undefined,
    }
    if (!mayTransfer(asked)) throw failed('SYNC_LOCAL_ONLY')
  }

  async function requireProof() {
    const stop = new AbortController()
    inFlight.add(stop)
    try {
      await service().capabilities(stop)
    } finally {
      inFlight.delete(stop)
    }
  }

  /** The request leaves before this returns, or what speaks against it is thrown. */
  function send(sending: Sending): Promise<Reply> {
    const { route, value, check } = sending
    const requireStill = () => {
      check()
      requireAllowed(sending)
    }
    requireStill()
    const stop = new AbortController()
    const answer = service().post(route, value, session?.accessToken, stop)
    const sets = DATA.has(route) || LIVE_DATA.has(route) ? [inFlight, dataInFlight] : [inFlight]
    for (const set of sets) set.add(stop)
    return answer
      .then(reply => {
        requireStill()
        return reply
      })
      .finally(() => {
        for (const set of sets) set.delete(stop)
      })
  }

  /** Has the live service show that it keeps companies. The first time it also says which, and the store remembers it. */
  async function confirmLiveCloud(check: Check): Promise<Reply | undefined> {
    await requireProof()
    check()
    if (isConfirmed && !isOutdated) return undefined
    try {
      const reply = await send({ route: 'context', value: {}, check })
      if (reply['accountId'] !== session?.accountId) throw invalidReply()
      contextIn(reply)
      await saved.confirm(check)
      check()
      isConfirmed = true
      isOutdated = false
      changed()
      return reply
    } catch (error) {
      isConfirmed = false
      throw error
    }
  }

  /** One after another; the answer is waited for outside. */
  async function inTurn<T>(step: () => Promise<{ answer: Promise<T> }>): Promise<T> {
    const turn = asking.then(step)
    asking = turn.catch(() => {})
    return (await turn).answer
  }

  const sendProved = (sending: Sending) =>
    inTurn(async () => {
      const { route, check } = sending
      check()
      const first = await confirmLiveCloud(check)
      return { answer: first && route === 'context' ? Promise.resolve(first) : send(sending) }
    })

  /** The originals of a long snapshot outlast the answer that let it be pulled. */
  const sendDownload = (sending: Sending) =>
    inTurn(async () => {
      try {
        return { answer: send(sending) }
      } catch (error) {
        if ((error as { code?: string }).code !== 'ACCOUNT114_CLOUD_PROOF_REQUIRED') throw error
        await requireProof()
        return { answer: send(sending) }
      }
    })

  const rpc: CloudAccount['rpc'] = async (route, value = {}, { check: isWanted = () => {} } = {}) => {
    isWanted()
    if (isLive && route !== 'context' && !LIVE_CLOUD_POST_ROUTES.includes(route)) throw failed('ACCOUNT114_ROUTE')
    await ready()
    isWanted()
    const isCurrent = capture()
    const check = () => {
      isCurrent()
      isWanted()
    }
    const ask = async (way: (sending: Sending) => Promise<Reply>, sending: Sending): Promise<Reply> => {
      if (!isLater(requireSession().accessExpires, SOON - 1)) await renew()
      check()
      const used = session
      try {
        return await way(sending)
      } catch (error) {
        // It has ended by the clock of the service, and this one is slow.
        if ((error as { code?: string }).code !== 'ACCOUNT114_SESSION_EXPIRED') throw error
        check()
        if (session === used) await renew()
        check()
        return await way(sending)
      }
    }
    const reply = await ask(isLive ? sendProved : send, { route, value, check })
    if (route !== 'pull') return reply
    return originals.fetchOriginals(reply, async (route, value = {}, { check: isStillWanted = () => {} } = {}) => {
      isStillWanted()
      const answer = await ask(isLive ? sendDownload : send, { route, value, parentRoute: 'pull', check })
      isStillWanted()
      return answer
    })
  }

  return {
    saved,
    ready,
    capture,
    /** Something new begins: what is under way ends at its next step. */
    next(): Check {
      epoch++
      return capture()
    },
    get transport() {
      return service()
    },
    get session() {
      return session
    },
    validSession,
    get context() {
      return context ?? UNKNOWN
    },
    /** Whether the service has said which companies there are. */
    get hasContext() {
      return context !== undefined
    },
    /** Whether what is said of companies holds. */
    get isConfirmed() {
      return !isLive || isConfirmed
    },
    get isClosed() {
      return isClosed
    },
    setContext: (next: Context | undefined) => void (context = next),
    accept,
    renew,
    rpc,
    async confirm(check: Check) {
      if (isLive) await inTurn(async () => ({ answer: Promise.resolve(await confirmLiveCloud(check)) }))
    },
    dataTransferBusy: () => dataInFlight.size > 0,
    doubt: () => void (isConfirmed = false),
    stop() {
      epoch++
      for (const stop of inFlight) stop.abort()
      originals.release()
      isConfirmed = false
    },
    forget() {
      session = undefined
      context = undefined
      isConfirmed = false
    },
    close() {
      isClosed = true
      transport?.close()
    },
  }
}
