// Somebody's own session with the account service, one for each user of each business. A sign-in that is overtaken by a lock, another user
// or Offline leaves nothing on this computer, and the service is asked to end it too.

import { randomBytes } from 'node:crypto'
import { now } from '../shared/business-date.ts'
import type { GoogleAccountStatus } from '../shared/google-account.ts'
import { isCode, labels } from '../shared/messages/index.ts'
import { type Client, loadClient } from './client.ts'
import { diagnostic, failed, type Stage } from './diagnostics.ts'
import { createFlow, type Flow, type FlowOptions, type Started } from './flow.ts'
import type { ServiceCalls } from './service-calls.ts'
import type { AccountSession, SessionFile } from './session-file.ts'
import { codeOf } from '../shared/refusal.ts'

interface Options {
  file: SessionFile
  offline(): boolean
  openBrowser: FlowOptions<unknown>['openBrowser']
  connect(installationKey: string): ServiceCalls
  notify(status: GoogleAccountStatus): void
  language(): string
  onReturnToApp(): void
  getClient?(): Client
  newFlow?: typeof createFlow
}

type Shown = Omit<GoogleAccountStatus, 'offline'>

const NOBODY: Shown = {
  status: 'signed-out',
  busy: false,
  accountId: null,
  expiresAt: null,
  message: null,
  messageCode: null,
  errorCode: null,
  cloudSync: false,
  progressStage: null,
  diagnostic: null,
}

const holds = ({ expiresAt }: AccountSession) => Date.parse(expiresAt) > now().getTime()

export type ServiceAccount = ReturnType<typeof createServiceAccount>

export function createServiceAccount(options: Options) {
  const { file, offline, connect, newFlow = createFlow, getClient = loadClient } = options
  let shown = NOBODY
  let session: AccountSession | undefined
  let running: Promise<void> | undefined
  /** Ends the sign-in that is under way. */
  let stop = () => {}
  let revision = 0
  let isClosed = false
  let stage: Stage = 'prepare'
  let reference = ''

  const status = (): GoogleAccountStatus => ({ ...shown, offline: offline() })
  function publish(change: Partial<Shown>) {
    if (isClosed) return
    shown = { ...shown, ...change }
    try {
      options.notify(status())
    } catch {
      // Whoever listens must not end a sign-in.
    }
  }
  const of = ({ accountId, expiresAt }: AccountSession) => ({ accountId, expiresAt })

  function start(first: Stage) {
    stage = first
    reference = randomBytes(8).toString('hex')
  }
  function fail(error: unknown) {
    const found = diagnostic(error, stage, reference)
    const { code } = found
    const message = isCode(code) ? labels[code].en : 'Account operation could not finish. Local records remain available.'
    const shownAs = session ? 'saved' : 'signed-out'
    publish({ busy: false, status: shownAs, messageCode: code, errorCode: code, progressStage: null, diagnostic: found, message })
  }

  /** The answer throws as soon as somebody has cancelled, signed out, locked or gone offline. */
  function capture() {
    const own = revision
    return () => {
      if (isClosed || own !== revision || offline()) throw failed('GOOGLE_SESSION_CHANGED')
    }
  }
  function requireFree() {
    if (isClosed) throw failed('GOOGLE_SESSION_CHANGED')
    if (running) throw failed('GOOGLE_LOGIN_BUSY')
    if (offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
  }
  /** One thing at a time. */
  async function run(work: () => Promise<void>) {
    running = work().finally(() => (running = undefined))
    await running
  }
  async function asking<T>(installationKey: string, work: (calls: ServiceCalls) => Promise<T>): Promise<T> {
    const calls = connect(installationKey)
    try {
      return await work(calls)
    } finally {
      calls.close()
    }
  }

  async function signIn(check: () => void) {
    let candidate: AccountSession | undefined
    let started: Started<unknown> | undefined
    let flow: Flow<unknown> | undefined
    let calls: ServiceCalls | undefined
    try {
      const { installationKey } = file.ensure()
      const service = (calls = connect(installationKey))
      const own = (flow = newFlow<unknown>({
        ...getClient(),
        installationKey,
        offline,
        openBrowser: options.openBrowser,
        language: options.language(),
        onReturnToApp: options.onReturnToApp,
        onStage(now) {
          stage = now
          publish({ progressStage: now })
        },
        issueChallenge: service.issueChallenge,
        submitProof: async (proof, stop) => (candidate = await service.submitProof(proof, stop)),
      }))
      stop = () => {
        own.close()
        service.close()
      }
      started = await own.start()
      await started.completion
      check()
      if (!candidate) throw failed('GOOGLE_LOGIN_FAILED')
      stage = 'session-save'
      file.save(candidate)
      session = candidate
      publish({
        ...NOBODY,
        ...of(candidate),
        status: 'signed-in',
        messageCode: 'signed-in',
        message: 'Google account connected. Business records remain on this computer.',
      })
      started.completeBrowser('connected')
    } catch (error) {
      // Where the sign-in itself has failed, its page knows already.
      started?.completeBrowser('error')
      if (candidate && session !== candidate) await calls?.signOut(candidate).catch(() => {})
      fail(error)
    } finally {
      flow?.close()
      calls?.close()
      stop = () => {}
    }
  }

  function cancel() {
    revision++
    stop()
  }

  async function deleting<T>(work: (calls: ServiceCalls, saved: AccountSession) => Promise<T>): Promise<T> {
    requireFree()
    const record = file.load()
    if (!record?.session) throw failed('ACCOUNT_CLIENT_SIGN_IN_REQUIRED')
    const { session: saved, installationKey } = record
    return asking(installationKey, calls => work(calls, saved))
  }

  return Object.freeze({
    status,
    cancel,

    /** Who was signed in the last time. */
    restore(): GoogleAccountStatus {
      start('session-restore')
      try {
        session = file.load()?.session ?? undefined
        publish({ ...NOBODY, ...(session && { ...of(session), status: holds(session) ? 'saved' : 'expired' }) })
      } catch (error) {
        fail(error)
      }
      return status()
    },

    /** Answers as soon as the browser is on its way. */
    begin(): GoogleAccountStatus {
      requireFree()
      if (session && holds(session)) throw failed('GOOGLE_SIGNOUT_REQUIRED')
      start('secure-storage')
      const message = 'Complete sign-in in your browser, then return here.'
      publish({ ...NOBODY, busy: true, status: 'signing-in', messageCode: 'waiting', message })
      const check = capture()
      void run(() => signIn(check))
      return status()
    },

    /** Asks the service whether the session still holds. */
    async check(): Promise<GoogleAccountStatus> {
      requireFree()
      start('session-check')
      const check = capture()
      await run(async () => {
        try {
          const record = file.load()
          session = record?.session ?? undefined
          if (!record || !session) {
            publish(NOBODY)
            return
          }
          const own = session
          publish({ busy: true, message: 'Checking your account session…' })
          await asking(record.installationKey, calls => calls.context(own))
          check()
          const message = 'Account session verified. Cloud record sync is not connected.'
          publish({ ...NOBODY, ...of(own), status: 'signed-in', messageCode: 'signed-in', message })
        } catch (error) {
          if (codeOf(error) === 'ACCOUNT_CLIENT_SIGN_IN_REQUIRED') {
            session = undefined
            file.clear()
            publish({ accountId: null, expiresAt: null })
          }
          fail(error)
        }
      })
      return status()
    },

    /** First here, then at the service, if it can be reached. */
    async signOut(): Promise<GoogleAccountStatus> {
      if (isClosed) throw failed('GOOGLE_SESSION_CHANGED')
      cancel()
      await running
      let saved: ReturnType<SessionFile['load']>
      try {
        saved = file.load()
      } catch {
        // Nobody can read it, the service least of all.
      }
      file.clear()
      session = undefined
      publish({ ...NOBODY, busy: true })
      const ended = saved?.session
      const isRevoked =
        saved !== undefined &&
        ended !== undefined &&
        ended !== null &&
        !offline() &&
        (await asking(saved.installationKey, calls => calls.signOut(ended)).then(
          () => true,
          () => false,
        ))
      const [messageCode, message] =
        isRevoked || !ended
          ? ['signed-out', isRevoked ? 'Signed out on this computer and the server.' : 'Signed out on this computer.']
          : [
              'signed-out-local',
              'Signed out on this computer. Server revocation was not confirmed; the remote session may remain valid until expiry.',
            ]
      publish({ ...NOBODY, messageCode, message })
      return status()
    },

    deletionPreview: () => deleting((calls, saved) => calls.deletionPreview(saved)),

    async deleteAccount(confirmed: unknown) {
      const check = capture()
      const receipt = await deleting((calls, saved) => calls.deleteAccount(saved, confirmed))
      try {
        check()
        file.clear()
        session = undefined
        publish(NOBODY)
      } catch {
        // It is deleted, whoever is here by now; its session is worth nothing any more.
      }
      return receipt
    },

    close() {
      isClosed = true
      cancel()
      session = undefined
    },
  })
}
