// The Gmail accounts that people have connected. Connecting goes through the browser; from then on letters leave from the person's own
// address. A letter is handed over once. Whatever fails before that has not left, and says so.

import { randomBytes, randomUUID } from 'node:crypto'
import type { Letter } from '../email/submission.ts'
import type { Request } from '../https/call.ts'
import { now } from '../shared/business-date.ts'
import { assert as assertAddress } from '../shared/email-address.ts'
import type { GmailStatus } from '../shared/gmail.ts'
import { loadClient } from './client.ts'
import { type Diagnostic, diagnostic, failed, type SignInCode, type Stage } from './diagnostics.ts'
import { refresh, send } from './endpoints.ts'
import { exchange } from './exchange.ts'
import { createFlow, type Flow, type Started } from './flow.ts'
import { canSend, emailOf, type Grant, maySend, tokenSet, type TokenSet } from './grants.ts'
import { idTokenVerifier } from './id-token.ts'
import { type Claims, createProof, isKey } from './proof.ts'
import type { RenewableStore, Store, StoreRecord } from './store.ts'

const LARGEST = 20 * 1024 * 1024
const LASTING = 30 * 86_400_000
/** An access token that ends sooner is renewed first. */
const MARGIN = 60_000

/** Google takes somebody's word back: the person has to connect again. */
const ENDED: readonly unknown[] = ['GOOGLE_SESSION_EXPIRED', 'GOOGLE_IDENTITY_REJECTED', 'GMAIL_RECONNECT_REQUIRED']

interface Options {
  store: RenewableStore
  /** The business may not use the internet now. */
  offline(): boolean
  openBrowser(address: string): unknown
  /** Something about the connections has changed. */
  changed(): void
  language(): string
  onReturnToApp(): void
  request?: Request | undefined
}

export type Gmail = ReturnType<typeof createGmail>

type Person = Pick<Grant, 'accountId' | 'email'>

const grantIn = (record: StoreRecord | undefined, key: string) => record?.gmail[key] as Grant | undefined

export function createGmail({ store, offline, request, ...options }: Options) {
  /** Of the attempt that is under way. A later one, or its end, makes it stale. */
  let attempt: AbortController | undefined
  let stage: Stage | undefined
  let trouble: { errorCode: SignInCode; diagnostic: Diagnostic } | undefined
  /** The grants as last read or written, without any token: whoever draws a screen can't wait for a file. */
  let known: ReadonlyMap<string, { email: string; connected: boolean }> | undefined

  /** Whoever listens must not change what became of a letter. */
  function changed() {
    try {
      options.changed()
    } catch {
      // The page asks again when it is drawn.
    }
  }
  function see(record: StoreRecord | undefined) {
    const grants = Object.entries(record?.gmail ?? {}) as [string, Grant][]
    known = new Map(grants.map(([key, grant]) => [key, { email: grant.email, connected: canSend(grant) }]))
    return record
  }
  const update = async (change: Parameters<Store['update']>[0]) => see(await store.update(change)) as StoreRecord
  /** Changes a grant, if it is still the same one. */
  async function change(key: string, { id }: Grant, change: (grant: Grant) => Grant): Promise<Grant> {
    const record = await update(record => {
      const grant = grantIn(record, key)
      if (grant?.id !== id) throw failed('GOOGLE_SESSION_CHANGED')
      return { ...record, gmail: { ...record.gmail, [key]: change(grant) } }
    })
    return grantIn(record, key)!
  }

  function note(thrown: unknown) {
    const told = diagnostic(thrown, stage ?? 'prepare', randomBytes(8).toString('hex'))
    trouble = { errorCode: told.code, diagnostic: told }
  }
  function requireOnline() {
    if (offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
  }

  // ---- Connecting

  async function connect(key: string, signal: AbortSignal) {
    const check = () => {
      if (signal.aborted) throw failed('GOOGLE_SESSION_CHANGED')
      requireOnline()
    }
    const enter = (next: Stage) => {
      if (signal.aborted) return
      stage = next
      changed()
    }
    // What Windows can't open any more holds nothing but permissions, and Google gives them again.
    await store.renew()
    const { installationKey } = await update(record => record)
    check()
    const client = loadClient()
    let claims: Claims = {}
    let tokens: TokenSet | undefined
    const verify = idTokenVerifier({ signal, request })
    const proof = createProof(client.clientId, async asked => (claims = await verify(asked)))
    let flow: Flow<Person> | undefined
    let started: Started<Person> | undefined
    try {
      flow = createFlow({
        ...client,
        installationKey,
        purpose: 'gmail',
        offline,
        openBrowser: options.openBrowser,
        onReturnToApp: options.onReturnToApp,
        language: options.language(),
        onStage: enter,
        issueChallenge: proof.challenge,
        async getTokens(code, stop) {
          check()
          const answer = await exchange(client, code, { ...stop, request })
          check()
          tokens = tokenSet(answer)
          return { id_token: tokens.id_token }
        },
        async submitProof(given) {
          const { accountId } = await proof.verify(given)
          check()
          return { accountId, email: emailOf(claims) }
        },
      })
      started = await flow.start({ signal })
      const person = await started.completion
      check()
      if (!tokens || !maySend(tokens)) throw failed('GMAIL_PERMISSION_REQUIRED')
      const at = now().getTime()
      const grant: Grant = {
        ...person,
        verifiedAt: new Date(at).toISOString(),
        expiresAt: new Date(tokens.refresh_token ? at + LASTING : Math.max(at, tokens.expiry_date)).toISOString(),
        tokens,
        id: randomUUID(),
      }
      await update(record => {
        check()
        return { ...record, gmail: { ...record.gmail, [key]: grant } }
      })
      started.completeBrowser('connected')
    } catch (error) {
      // Where the sign-in itself has failed, its page knows already.
      started?.completeBrowser('error')
      throw error
    } finally {
      flow?.close()
      proof.close()
    }
  }

  function forgetAttempt() {
    attempt = undefined
    stage = undefined
  }
  function end(of: AbortController) {
    if (attempt !== of) return
    forgetAttempt()
    changed()
  }

  // ---- Sending

  async function renewed(key: string, grant: Grant, signal: AbortSignal): Promise<Grant> {
    const { refresh_token, scope } = grant.tokens
    try {
      if (!refresh_token) throw failed('GOOGLE_SESSION_EXPIRED')
      const answer = await refresh(loadClient(), refresh_token, { signal, request })
      const expiry_date = now().getTime() + Number(answer['expires_in']) * 1000
      const tokens = tokenSet({ refresh_token, scope, ...answer, expiry_date })
      return await change(key, grant, current => ({ ...current, tokens, verifiedAt: now().toISOString() }))
    } catch (error) {
      if (!ENDED.includes((error as { code?: string }).code)) throw error
      await change(key, grant, current => ({ ...current, reconnectRequired: true })).catch(() => {})
      throw failed('GMAIL_RECONNECT_REQUIRED')
    }
  }

  return {
    /** What is known without a wait. Nothing, until the store was read. */
    known: (key: string) => known?.get(key),
    isRead: () => known !== undefined,
    read: async () => void see(await store.load()),
    /** Somebody has logged out: ends what is under way for them, but for a letter. */
    forget() {
      attempt?.abort()
      forgetAttempt()
      known = undefined
      trouble = undefined
    },

    async status(key: string): Promise<GmailStatus> {
      const grant = grantIn(see(await store.load()), key)
      const connected = grant !== undefined && canSend(grant)
      return {
        connected,
        email: grant?.email ?? null,
        busy: attempt !== undefined,
        progressStage: stage ?? null,
        errorCode: trouble?.errorCode ?? null,
        diagnostic: trouble?.diagnostic ?? null,
        reconnectRequired: grant !== undefined && !connected,
      }
    },

    /** Sends the person to the browser. What comes of it is told by `changed`. */
    begin(key: string): void {
      if (attempt) throw failed('GOOGLE_LOGIN_BUSY')
      requireOnline()
      if (!isKey(key)) throw failed('GOOGLE_LOGIN_CONFIGURATION')
      const own = (attempt = new AbortController())
      stage = 'prepare'
      trouble = undefined
      changed()
      connect(key, own.signal)
        .catch((error: unknown) => {
          if (attempt === own) note(error)
        })
        .finally(() => end(own))
    },

    /** Ends the attempt to connect. It leaves no trace; a letter that is under way goes on. */
    cancel(): void {
      if (!attempt) return
      attempt.abort()
      end(attempt)
    },

    /** Forgets grants here. At Google the person takes the permission back themselves. */
    async disconnect(...keys: string[]): Promise<void> {
      this.cancel()
      trouble = undefined
      // Where nothing was ever kept, nothing needs to be written either.
      const record = see(await store.load())
      if (!record || !keys.some(key => grantIn(record, key))) return
      await update(record => ({
        ...record,
        gmail: Object.fromEntries(Object.entries(record.gmail).filter(([key]) => !keys.includes(key))),
      }))
    },

    /**
     * Hands a letter over, and answers how Gmail names it; nothing, if `mayLeave` says no in the last moment. What it throws carries
     * `isUncertain` where Gmail may have taken the letter all the same.
     */
    async send(key: string, { recipient, message }: Letter, signal: AbortSignal, mayLeave: () => boolean): Promise<string | undefined> {
      assertAddress(recipient)
      requireOnline()
      if (message.length > LARGEST) throw failed('GMAIL_MESSAGE_INVALID')
      let grant = grantIn(see(await store.load()), key)
      if (!grant || grant.reconnectRequired) throw failed('GMAIL_RECONNECT_REQUIRED')
      if (grant.tokens.expiry_date < now().getTime() + MARGIN) grant = await renewed(key, grant, signal)
      requireOnline()
      if (signal.aborted || !mayLeave()) return undefined
      // No wait from here to the request.
      try {
        const name = await send(message, grant.tokens.access_token, { signal, request })
        trouble = undefined
        return name
      } catch (error) {
        if ((error as { code?: string }).code === 'GMAIL_RECONNECT_REQUIRED') {
          await change(key, grant, current => ({ ...current, reconnectRequired: true })).catch(() => {})
        }
        note(error)
        changed()
        throw error
      }
    },
  }
}
