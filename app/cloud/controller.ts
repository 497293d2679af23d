// The account at the account service: who is signed in, what they came for, and what comes next. It opens companies and the account's own
// business, and tells the page after every change. One step at a time: whatever begins ends what was under way.

import { binding as checkedBinding, displayName, verifiedName } from '../google/bindings.ts'
import { type Client, loadClient } from '../google/client.ts'
import { failed } from '../google/diagnostics.ts'
import { type Challenge, createFlow, type Flow, type FlowOptions, type Started } from '../google/flow.ts'
import type { PersonalBusinesses, SignedIn } from '../google/signed-in.ts'
import { type BindingOutcome, type CloudAccountStatus, type Journey, type SignInStage } from '../shared/cloud.ts'
import type { CloudLink } from '../shared/records.ts'
import type { CloudAccount, Reply } from './account.ts'
import { type CompanyDoors, companyList } from './company-list.ts'
import { type Check, type ConnectionOptions, createConnection, sessionChanged } from './connection.ts'
import { personalLinks } from './personal-links.ts'
import { sessionIn } from './replies.ts'

export interface ControllerOptions extends Omit<ConnectionOptions, 'changed'>, Omit<CompanyDoors, 'originals'> {
  isWorkspaceOpen(): boolean
  /** The business of this computer that is chosen, also while it is locked. */
  chosenBusiness?(): string
  /** The open company, however somebody got in. */
  openCompanyLink?(): CloudLink | undefined
  openBrowser: FlowOptions<unknown>['openBrowser']
  onReturnToApp?(): void
  language(): string
  openPersonalWorkspace?: PersonalBusinesses['open']
  changed(status: CloudAccountStatus): void
  getClient?(): Client
  newFlow?: typeof createFlow
}

export interface Controller extends CloudAccount {
  /** Learns from the store who was signed in. */
  restore(): Promise<CloudAccountStatus>
  close(): void
}

type Next = CloudAccountStatus['nextAction']

/** The user has to say which records on this computer are meant. */
const LOCAL_CHOICES = [
  'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED',
  'GOOGLE_LOCAL_LINK_RETRY_REQUIRED',
  'GOOGLE_LOCAL_PROFILE_CHOICE_REQUIRED',
  'GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED',
]
const LOCAL_STAGES: readonly SignInStage[] = ['personal-prepare', 'binding-check', 'workspace-start']
const OUTCOMES: readonly unknown[] = ['accepted', 'state-changed', 'no-match', 'key-mismatch', 'read-refused']
/** The live service is there, but can't be trusted with companies right now. */
const UNCONFIRMED = ['ACCOUNT114_CLOUD_PROOF_REFUSED', 'ACCOUNT114_SERVICE_UNAVAILABLE', 'SYNC_NETWORK']

const PATIENCE = 5000

interface Failure {
  code?: string
  isLocal?: boolean
  bindingOutcome?: BindingOutcome
  httpStatus?: number
  serverError?: string
}
const codeOf = (error: unknown) => (error as Failure).code ?? ''

export function createController(options: ControllerOptions): Controller {
  const { isLive, offline, isWorkspaceOpen, openPersonalWorkspace, newFlow = createFlow, getClient = loadClient } = options
  const connection = createConnection({ ...options, changed: publish })
  const { saved, ready, capture, rpc } = connection
  let isBusy = false
  let intent: Journey | undefined
  /** Whose business was opened without asking the service. */
  let localAccount: string | undefined
  let selected: string | undefined
  let next: Next = 'sign-in'
  let errorCode: string | null = null
  let diagnostic: CloudAccountStatus['errorDiagnostic'] = null
  let stage: SignInStage | undefined
  let outcome: BindingOutcome | undefined
  let flow: Flow<unknown> | undefined

  const accountId = () => connection.validSession()?.accountId ?? localAccount
  const companies = companyList(connection, options)
  const links = personalLinks({ connection, isLive, journey: () => intent, isBusy: () => isBusy })

  function status(): CloudAccountStatus {
    const id = accountId()
    const { email = '', displayName = '' } = saved.current.profile ?? {}
    const { context } = connection
    const isShown = connection.isConfirmed
    const link = options.openCompanyLink?.()
    const own = link && link.accountId === id ? context.companies.find(company => company.id === link.company) : undefined
    const localOnly = localAccount !== undefined && !connection.hasContext
    return {
      version: 2,
      busy: isBusy,
      onboardingIntent: intent ?? null,
      localOnly,
      ...(isLive && { personalWorkspaceReady: links.isReady(id) }),
      status: isBusy ? 'checking' : localOnly ? 'local' : connection.validSession() ? 'signed-in' : 'signed-out',
      account: id === undefined ? null : { id, email, displayName },
      companies: isShown ? structuredClone(context.companies) : [],
      canCreate: isShown && context.canCreate,
      enrolmentPending: isShown && context.enrolmentPending,
      needsRefresh: id !== undefined && !connection.hasContext,
      nextAction: isShown || !dependsOnCloud() ? next : 'cloud-unconfirmed',
      errorCode,
      errorDiagnostic: diagnostic && { ...diagnostic },
      selectedCompany: (isShown && (own?.id ?? selected)) || null,
      cloudSync: isShown,
      companyDiscovery: isShown,
      teamAccess: isShown && context.teamAccess,
    }
  }
  /** Whoever has chosen a company goes on with it, and not with a business of his own. */
  const chosenCompany = (accountId: string) =>
    saved.current.profiles.find(cache => cache.ready && cache.accountId === accountId && cache.profileId === options.chosenBusiness?.())
      ?.company
  const dependsOnCloud = () =>
    next === 'choose-company' ||
    next === 'create-company' ||
    next === 'enrolment-pending' ||
    (next === 'workspace' && intent !== 'personal')

  function publish() {
    try {
      options.changed(status())
    } catch {
      // Whoever listens must not end a sign-in.
    }
  }
  function goOn(to: Next): CloudAccountStatus {
    next = to
    publish()
    return status()
  }

  function requireIdle() {
    if (isBusy || connection.isClosed) throw failed('GOOGLE_LOGIN_BUSY')
  }
  function clearError() {
    errorCode = null
    diagnostic = null
  }
  /** From here on nothing else may begin. */
  function start(first: SignInStage): Check {
    isBusy = true
    clearError()
    stage = first
    outcome = undefined
    return connection.next()
  }
  const holds = (check: Check) => {
    try {
      check()
      return true
    } catch {
      return false
    }
  }
  function finish(check: Check) {
    if (!holds(check)) return
    isBusy = false
    publish()
  }

  function keepFailure(error: unknown) {
    const { code, bindingOutcome = outcome, httpStatus, serverError } = error as Failure
    const isLocal = stage !== undefined && LOCAL_STAGES.includes(stage)
    errorCode = code ?? (isLocal ? 'GOOGLE_LOCAL_PROFILE_OPEN_FAILED' : 'ACCOUNT114_SERVICE_UNAVAILABLE')
    diagnostic = stage
      ? {
          stage,
          ...(isLocal && bindingOutcome && OUTCOMES.includes(bindingOutcome) && { bindingOutcome }),
          ...(httpStatus !== undefined && { httpStatus }),
          ...(serverError !== undefined && { serverError }),
        }
      : null
  }

  /** The service takes the session no more. One that has only ended by the clock here stays. */
  async function forgetRevoked(error: unknown, check: Check) {
    const { isLocal } = error as Failure
    if (isLocal || !/SESSION_EXPIRED|REFRESH_REPLAY|SESSION_REQUIRED/.test(codeOf(error))) return
    await saved.update(account => {
      check()
      account.session = null
    })
    connection.forget()
    localAccount = undefined
    selected = undefined
  }

  async function chooseJourney(journey: Journey | undefined, check: Check) {
    await saved.update(account => {
      check()
      account.onboardingIntent = journey ?? null
    })
    check()
    intent = journey
  }

  // ---- Signing in

  async function signIn(journey: Journey | undefined, check: Check) {
    let started: Started<Reply> | undefined
    let own: Flow<Reply> | undefined
    /** What the service said: the browser's way home has words of its own. */
    let refusal: unknown
    const asking = async <T>(signal: AbortSignal, work: () => Promise<T>) => {
      try {
        return await work()
      } catch (error) {
        if (!signal.aborted) refusal = error
        throw error
      }
    }
    let name = ''
    try {
      await chooseJourney(journey, check)
      const { transport } = connection
      const wantsName = isLive && journey === 'personal' && !isWorkspaceOpen()
      own = newFlow<Reply>({
        ...getClient(),
        persistent: true,
        requestProfile: wantsName,
        installationKey: saved.installationKey,
        offline,
        openBrowser: options.openBrowser,
        language: options.language(),
        onReturnToApp: () => options.onReturnToApp?.(),
        issueChallenge: (asked, { signal }) =>
          asking(signal, async () => (await transport.post('challenge', asked, undefined, { signal })) as unknown as Challenge),
        submitProof: (proof, { signal }) =>
          asking(signal, async () => {
            const reply = await transport.post('login', { proof }, undefined, { signal })
            check()
            const { accountId } = sessionIn(reply['session'], saved.installationKey)
            name = (wantsName && verifiedName(proof.idToken, accountId)) || displayName(reply['displayName'])
            return reply
          }),
      })
      flow = own
      started = await own.start()
      const reply = await started.completion
      check()
      localAccount = undefined
      const before = connection.session?.accountId
      await connection.accept(reply, check, name)
      if (connection.session?.accountId !== before) selected = undefined
      stage = 'resolve'
      await resolve(check)
      started.completeBrowser('connected')
    } catch (error) {
      started?.completeBrowser('error')
      if (holds(check)) {
        const reason = refusal ?? error
        keepFailure(reason)
        next = LOCAL_CHOICES.includes(codeOf(reason)) ? 'local-choice' : 'sign-in'
      }
    } finally {
      own?.close()
      finish(check)
    }
  }

  /** What comes after it is known who somebody is. */
  async function resolve(check: Check) {
    check()
    const { accountId = '' } = connection.session ?? {}
    const own = intent === 'personal' ? links.of(accountId) : undefined
    const { companies: known } = connection.context
    const chosen = own && known.find(({ id }) => id === chosenCompany(accountId))?.id
    const published = own && links.companyOf(own)
    if (isLive && intent === 'personal' && !isWorkspaceOpen() && !chosen && !published && (own || !known.length)) {
      if (offline()) next = 'offline-choice'
      else await openPersonal(check, false)
      return
    }
    try {
      await connection.confirm(check)
    } catch (error) {
      check()
      if (!UNCONFIRMED.includes(codeOf(error))) throw error
      // What it has shown before counts no more.
      connection.doubt()
      keepFailure(error)
      next = afterContext()
      return
    }
    if (offline()) {
      next = 'offline-choice'
      return
    }
    const [first, ...others] = connection.context.companies
    const only = chosen ?? published?.company ?? (others.length ? undefined : first?.id)
    if (only !== undefined && !isWorkspaceOpen()) await open(only, true)
    else next = afterContext()
  }

  const afterContext = (): Next => {
    const { companies: known, enrolmentPending } = connection.context
    return known.length ? 'choose-company' : enrolmentPending ? 'enrolment-pending' : 'create-company'
  }

  async function openPersonal(check: Check, existingOnly: boolean) {
    const { session } = connection
    const id = session?.accountId ?? localAccount
    stage = 'personal-prepare'
    if (!openPersonalWorkspace || id === undefined) throw failed('GOOGLE_LOCAL_PROFILE_UNAVAILABLE')
    const { email = '', displayName = '' } = saved.current.profile ?? {}
    const input = {
      accountId: id,
      existingOnly,
      email,
      displayName,
      check() {
        check()
        if (connection.session !== session) throw sessionChanged()
      },
      reportStage(now: SignInStage, found?: BindingOutcome) {
        if (LOCAL_STAGES.includes(now)) stage = now
        if (found) outcome = found
      },
    }
    await openPersonalWorkspace(input, controller)
    goOn('workspace')
  }

  async function resume(journey?: Journey): Promise<CloudAccountStatus> {
    requireIdle()
    await ready()
    requireIdle()
    const check = start('session-prepare')
    publish()
    let hasOpened = false
    try {
      await chooseJourney(journey, check)
      const own = journey === 'personal' && !isWorkspaceOpen() ? links.openable() : undefined
      if (own && !chosenCompany(own)) {
        localAccount = own
        selected = undefined
        connection.setContext(undefined)
        connection.doubt()
        await openPersonal(check, true).catch(async (error: unknown) => {
          if (codeOf(error) !== 'GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED') throw error
          // Whoever gives the account another business must be there.
          stage = 'refresh'
          await connection.renew()
          stage = 'personal-prepare'
          throw error
        })
        hasOpened = true
      } else if (offline()) next = 'offline-choice'
      else {
        stage = 'refresh'
        await connection.renew()
        check()
        stage = 'resolve'
        await resolve(check)
      }
    } catch (error) {
      check()
      keepFailure(error)
      await forgetRevoked(error, check)
      const isSignedIn = connection.validSession() !== undefined
      next = !isSignedIn ? 'sign-in' : LOCAL_CHOICES.includes(codeOf(error)) ? 'local-choice' : 'service-unavailable'
    } finally {
      finish(check)
    }
    return { ...status(), ...(hasOpened && { opened: true as const }) }
  }

  // ---- Companies

  async function open(company: string, automatic = false): Promise<CloudAccountStatus> {
    await companies.open(company, automatic)
    selected = company
    return { ...goOn('workspace'), opened: true }
  }

  // ---- The account's own business

  async function confirmPersonalIdentity() {
    requireIdle()
    await ready()
    requireIdle()
    if (offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
    const check = start('refresh')
    publish()
    const before = accountId()
    try {
      await connection.renew()
      check()
      if (before !== undefined && connection.session?.accountId !== before) throw failed('ACCOUNT114_ACCOUNT_CHANGED')
    } catch (error) {
      if (holds(check)) {
        keepFailure(error)
        await forgetRevoked(error, check)
      }
      throw error
    } finally {
      finish(check)
    }
  }

  const retirePersonal: SignedIn['retirePersonal'] = async (given, verify) => {
    const expected = checkedBinding(given)
    const requireOwn = (id: string | undefined) => {
      if (id !== expected.accountId || intent !== 'personal') throw sessionChanged()
    }
    requireOwn(connection.validSession()?.accountId)
    await confirmPersonalIdentity()
    const { accountId, check } = links.context()
    requireOwn(accountId)
    await links.retire(expected, verify, check)
    check()
    errorCode = 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED'
    diagnostic = null
    return goOn('local-choice')
  }

  const controller: Controller = {
    status,
    rpc,
    dataTransferBusy: connection.dataTransferBusy,
    resume,
    choose: company => open(company),
    createCompanyOnly: companies.create,
    bindings: companies.read,
    remember: companies.remember,
    personalContext: links.context,
    rememberPersonal: links.remember,
    forgetPersonal: links.forget,
    confirmPersonalIdentity,
    retirePersonal,

    async restore() {
      await ready()
      intent = saved.current.onboardingIntent ?? undefined
      localAccount = intent === 'join' ? undefined : links.openable()
      next = accountId() === undefined ? 'sign-in' : 'resume'
      return status()
    },

    async begin(journey) {
      requireIdle()
      await ready()
      requireIdle()
      if (offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
      const check = start('google-sign-in')
      const first = goOn('checking')
      void signIn(journey, check)
      return first
    },

    pause() {
      connection.stop()
      flow?.close()
      flow = undefined
      isBusy = false
      // What was being found out isn't any more.
      if (next === 'checking') next = accountId() === undefined ? 'sign-in' : 'resume'
      if (accountId() !== undefined && intent === 'personal' && links.isReady(accountId())) {
        next = 'continue-personal'
        clearError()
      }
    },

    async signOut() {
      await ready()
      controller.pause()
      const isCurrent = capture()
      await saved.update(account => {
        account.session = null
        account.onboardingIntent = null
      })
      // A renewal may have ended meanwhile: the service knows only its session.
      const { session } = connection
      connection.forget()
      intent = undefined
      localAccount = undefined
      selected = undefined
      clearError()
      next = 'sign-in'
      // Here it is done. The service is only told: whoever leaves doesn't wait long for it.
      if (session && !offline()) {
        const signal = AbortSignal.timeout(PATIENCE)
        try {
          await connection.transport.post('logout', {}, session.accessToken, { signal })
        } catch {
          if (holds(isCurrent)) errorCode = 'ACCOUNT114_REMOTE_SIGNOUT_UNCONFIRMED'
        }
      }
      publish()
      return status()
    },

    close() {
      controller.pause()
      connection.close()
      connection.forget()
      localAccount = undefined
    },

    async refreshContext() {
      await companies.refresh()
      return goOn(afterContext())
    },

    async createCompany(name, requestId) {
      const { id } = await companies.create(name, requestId)
      return open(id)
    },

    async installation() {
      await ready()
      return saved.installationKey
    },

    async completePersonalWorkspace({ accountId, check }) {
      check()
      if (!isWorkspaceOpen() || !links.isReady(accountId)) throw failed('GOOGLE_LOCAL_PROFILE_BINDING')
      clearError()
      return goOn('workspace')
    },

    async personalBindings() {
      if (!isLive || accountId() === undefined) throw failed('ACCOUNT114_FORBIDDEN')
      return links.read()
    },
  }
  return controller
}
