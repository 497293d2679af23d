// The account at the account service: who is signed in, what they came for, and what comes next. It opens companies and the account's own
// business, and tells the page after every change.
//
// `at.next` is where somebody stands, and what the page offers:
//   sign-in              nobody is signed in
//   resume               somebody was, when the program ended or a business was locked
//   continue-personal    the same, and a business of their own opens without the service
//   checking             Google is asked who it is
// From there, or from `resume`, one run leads to one of these:
//   workspace            a business is open
//   choose-company, create-company, enrolment-pending   the service has said which companies there are
//   offline-choice       it can't be asked
//   service-unavailable  it doesn't answer, and the session may hold
//   local-choice         the user has to say which records on this computer are meant
//   sign-in              it failed
//
// There is one run at a time (`at.run`). `pause` gives it up: whatever comes of it later changes nothing.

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
import { codeOf } from '../shared/refusal.ts'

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

/** All that changes. */
interface Standing {
  next: Next
  run?: Run | undefined
  /** What the last run has failed with. */
  failure?: Told | undefined
  journey?: Journey | undefined
  /** Whose business was opened without asking the service. */
  localAccount?: string | undefined
  /** The company that was opened last. */
  company?: string | undefined
}

/** Somebody is being signed in, or asked who they are. */
interface Run {
  /** Throws once it was given up. */
  check: Check
  stage: SignInStage
  outcome?: BindingOutcome
  flow?: Flow<unknown>
}

/** How a run has ended. */
type End = Pick<Standing, 'failure'> & { next?: Next }

interface Told {
  code: string
  diagnostic?: NonNullable<CloudAccountStatus['errorDiagnostic']>
}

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
function told({ stage, outcome }: Run, error: unknown): Told {
  const { code, bindingOutcome = outcome, httpStatus, serverError } = error as Failure
  const isLocal = LOCAL_STAGES.includes(stage)
  return {
    code: code ?? (isLocal ? 'GOOGLE_LOCAL_PROFILE_OPEN_FAILED' : 'ACCOUNT114_SERVICE_UNAVAILABLE'),
    diagnostic: {
      stage,
      ...(isLocal && bindingOutcome && OUTCOMES.includes(bindingOutcome) && { bindingOutcome }),
      ...(httpStatus !== undefined && { httpStatus }),
      ...(serverError !== undefined && { serverError }),
    },
  }
}

/** Whether what it belongs to still goes on. */
const holds = (check: Check) => {
  try {
    check()
    return true
  } catch {
    return false
  }
}

export function createController(options: ControllerOptions): Controller {
  const { isLive, offline, isWorkspaceOpen, openPersonalWorkspace, newFlow = createFlow, getClient = loadClient } = options
  const connection = createConnection({ ...options, changed: publish })
  const { saved, ready, capture, rpc } = connection
  let at: Standing = { next: 'sign-in' }
  const become = (change: Partial<Standing>) => void (at = { ...at, ...change })

  const accountId = () => connection.validSession()?.accountId ?? at.localAccount
  const companies = companyList(connection, options)
  const links = personalLinks({ connection, isLive, journey: () => at.journey, isBusy: () => at.run !== undefined })

  function status(): CloudAccountStatus {
    const id = accountId()
    const { email = '', displayName = '' } = saved.current.profile ?? {}
    const { context } = connection
    const isShown = connection.isConfirmed
    const link = options.openCompanyLink?.()
    const own = link && link.accountId === id ? context.companies.find(company => company.id === link.company) : undefined
    const { next, run, failure, journey, localAccount, company } = at
    const localOnly = localAccount !== undefined && !connection.hasContext
    return {
      version: 2,
      busy: run !== undefined,
      onboardingIntent: journey ?? null,
      localOnly,
      ...(isLive && { personalWorkspaceReady: links.isReady(id) }),
      status: run ? 'checking' : localOnly ? 'local' : connection.validSession() ? 'signed-in' : 'signed-out',
      account: id === undefined ? null : { id, email, displayName },
      companies: isShown ? structuredClone(context.companies) : [],
      canCreate: isShown && context.canCreate,
      enrolmentPending: isShown && context.enrolmentPending,
      needsRefresh: id !== undefined && !connection.hasContext,
      nextAction: isShown || !dependsOnCloud() ? next : 'cloud-unconfirmed',
      errorCode: failure?.code ?? null,
      errorDiagnostic: failure?.diagnostic ? { ...failure.diagnostic } : null,
      selectedCompany: (isShown && (own?.id ?? company)) || null,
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
    at.next === 'choose-company' ||
    at.next === 'create-company' ||
    at.next === 'enrolment-pending' ||
    (at.next === 'workspace' && at.journey !== 'personal')

  function publish() {
    try {
      options.changed(status())
    } catch {
      // Whoever listens must not end a sign-in.
    }
  }
  function goOn(next: Next): CloudAccountStatus {
    become({ next })
    publish()
    return status()
  }

  function requireIdle() {
    if (at.run || connection.isClosed) throw failed('GOOGLE_LOGIN_BUSY')
  }
  function start(stage: SignInStage): Run {
    const run = { stage, check: connection.next() }
    become({ run, failure: undefined })
    return run
  }
  /** From here on another one may begin. */
  function finish({ check }: Run, end: End) {
    if (!holds(check)) return
    become({ ...end, run: undefined })
    publish()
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
    become({ localAccount: undefined, company: undefined })
  }

  async function chooseJourney(journey: Journey | undefined, check: Check) {
    await saved.update(account => {
      check()
      account.onboardingIntent = journey ?? null
    })
    check()
    become({ journey })
  }

  // ---- Signing in

  async function signIn(journey: Journey | undefined, run: Run) {
    const { check } = run
    let started: Started<Reply> | undefined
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
    let end: End = {}
    try {
      await chooseJourney(journey, check)
      const { transport } = connection
      const wantsName = isLive && journey === 'personal' && !isWorkspaceOpen()
      const flow = newFlow<Reply>({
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
      run.flow = flow
      started = await flow.start()
      const reply = await started.completion
      check()
      become({ localAccount: undefined })
      const before = connection.session?.accountId
      await connection.accept(reply, check, name)
      if (connection.session?.accountId !== before) become({ company: undefined })
      end = await resolve(run)
      started.completeBrowser('connected')
    } catch (error) {
      started?.completeBrowser('error')
      const reason = refusal ?? error
      end = { next: LOCAL_CHOICES.includes(codeOf(reason)) ? 'local-choice' : 'sign-in', failure: told(run, reason) }
    } finally {
      run.flow?.close()
      finish(run, end)
    }
  }

  /** What comes after it is known who somebody is. */
  async function resolve(run: Run): Promise<End> {
    const { check } = run
    check()
    run.stage = 'resolve'
    const { accountId = '' } = connection.session ?? {}
    const own = at.journey === 'personal' ? links.of(accountId) : undefined
    const { companies: known } = connection.context
    const chosen = own && known.find(({ id }) => id === chosenCompany(accountId))?.id
    const published = own && links.companyOf(own)
    if (isLive && at.journey === 'personal' && !isWorkspaceOpen() && !chosen && !published && (own || !known.length)) {
      return offline() ? { next: 'offline-choice' } : openPersonal(run, false)
    }
    try {
      await connection.confirm(check)
    } catch (error) {
      check()
      if (!UNCONFIRMED.includes(codeOf(error))) throw error
      // What it has shown before counts no more.
      connection.doubt()
      return { next: afterContext(), failure: told(run, error) }
    }
    if (offline()) return { next: 'offline-choice' }
    const [first, ...others] = connection.context.companies
    const only = chosen ?? published?.company ?? (others.length ? undefined : first?.id)
    if (only === undefined || isWorkspaceOpen()) return { next: afterContext() }
    return openCompany(only, true).catch((error: unknown) => {
      // His business should have become this company and hasn't: he may have no other way in.
      if (own && codeOf(error) === 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED') return openPersonal(run, false)
      throw error
    })
  }

  const beforeSignIn = (): Next => (accountId() === undefined ? 'sign-in' : 'resume')
  const afterContext = (): Next => {
    const { companies: known, enrolmentPending } = connection.context
    return known.length ? 'choose-company' : enrolmentPending ? 'enrolment-pending' : 'create-company'
  }

  async function openPersonal(run: Run, existingOnly: boolean): Promise<End> {
    const { session } = connection
    const id = session?.accountId ?? at.localAccount
    run.stage = 'personal-prepare'
    if (!openPersonalWorkspace || id === undefined) throw failed('GOOGLE_LOCAL_PROFILE_UNAVAILABLE')
    const { email = '', displayName = '' } = saved.current.profile ?? {}
    const input = {
      accountId: id,
      existingOnly,
      email,
      displayName,
      check() {
        run.check()
        if (connection.session !== session) throw sessionChanged()
      },
      reportStage(now: SignInStage, found?: BindingOutcome) {
        if (LOCAL_STAGES.includes(now)) run.stage = now
        if (found) run.outcome = found
      },
    }
    await openPersonalWorkspace(input, controller)
    return { next: 'workspace' }
  }

  async function resume(journey?: Journey): Promise<CloudAccountStatus> {
    requireIdle()
    await ready()
    requireIdle()
    const run = start('session-prepare')
    publish()
    let end: End = {}
    let hasOpened = false
    try {
      await chooseJourney(journey, run.check)
      const own = journey === 'personal' && !isWorkspaceOpen() ? links.openable() : undefined
      if (own && !chosenCompany(own)) {
        become({ localAccount: own, company: undefined })
        connection.setContext(undefined)
        connection.doubt()
        end = await openPersonal(run, true).catch(async (error: unknown) => {
          if (codeOf(error) !== 'GOOGLE_LOCAL_PROFILE_RELINK_REQUIRED') throw error
          // Whoever gives the account another business must be there.
          run.stage = 'refresh'
          await connection.renew()
          run.stage = 'personal-prepare'
          throw error
        })
        hasOpened = true
      } else if (offline()) end = { next: 'offline-choice' }
      else {
        run.stage = 'refresh'
        await connection.renew()
        end = await resolve(run)
      }
    } catch (error) {
      run.check()
      end = { failure: told(run, error) }
      await forgetRevoked(error, run.check)
      const isSignedIn = connection.validSession() !== undefined
      end.next = !isSignedIn ? 'sign-in' : LOCAL_CHOICES.includes(codeOf(error)) ? 'local-choice' : 'service-unavailable'
    } finally {
      finish(run, end)
    }
    return { ...status(), ...(hasOpened && { opened: true as const }) }
  }

  // ---- Companies

  async function openCompany(company: string, automatic = false): Promise<End> {
    await companies.open(company, automatic)
    become({ company })
    return { next: 'workspace' }
  }

  async function open(company: string): Promise<CloudAccountStatus> {
    await openCompany(company)
    return { ...goOn('workspace'), opened: true }
  }

  // ---- The account's own business

  async function confirmPersonalIdentity() {
    requireIdle()
    await ready()
    requireIdle()
    if (offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
    const run = start('refresh')
    publish()
    const end: End = {}
    const before = accountId()
    try {
      await connection.renew()
      run.check()
      if (before !== undefined && connection.session?.accountId !== before) throw failed('ACCOUNT114_ACCOUNT_CHANGED')
    } catch (error) {
      if (holds(run.check)) {
        end.failure = told(run, error)
        await forgetRevoked(error, run.check)
      }
      throw error
    } finally {
      finish(run, end)
    }
  }

  const retirePersonal: SignedIn['retirePersonal'] = async (given, verify) => {
    const expected = checkedBinding(given)
    const requireOwn = (id: string | undefined) => {
      if (id !== expected.accountId || at.journey !== 'personal') throw sessionChanged()
    }
    requireOwn(connection.validSession()?.accountId)
    await confirmPersonalIdentity()
    const { accountId, check } = links.context()
    requireOwn(accountId)
    await links.retire(expected, verify, check)
    check()
    become({ failure: { code: 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED' } })
    return goOn('local-choice')
  }

  const controller: Controller = {
    status,
    rpc,
    dataTransferBusy: connection.dataTransferBusy,
    resume,
    choose: open,
    createCompanyOnly: companies.create,
    bindings: companies.read,
    remember: companies.remember,
    forget: companies.forget,
    personalContext: links.context,
    rememberPersonal: links.remember,
    forgetPersonal: links.forget,
    confirmPersonalIdentity,
    retirePersonal,

    async restore() {
      await ready()
      const journey = saved.current.onboardingIntent ?? undefined
      become({ journey, localAccount: journey === 'join' ? undefined : links.openable() })
      become({ next: beforeSignIn() })
      return status()
    },

    async begin(journey) {
      requireIdle()
      await ready()
      requireIdle()
      if (offline()) throw failed('GOOGLE_LOGIN_OFFLINE')
      const run = start('google-sign-in')
      const first = goOn('checking')
      void signIn(journey, run)
      return first
    },

    pause() {
      connection.stop()
      at.run?.flow?.close()
      become({ run: undefined })
      if (accountId() !== undefined && at.journey === 'personal' && links.isReady(accountId())) {
        become({ next: 'continue-personal', failure: undefined })
      } else if (at.next === 'checking') become({ next: beforeSignIn() })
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
      at = { next: 'sign-in', run: at.run }
      // Here it is done. The service is only told: whoever leaves doesn't wait long for it.
      if (session && !offline()) {
        const signal = AbortSignal.timeout(PATIENCE)
        try {
          await connection.transport.post('logout', {}, session.accessToken, { signal })
        } catch {
          if (holds(isCurrent)) become({ failure: { code: 'ACCOUNT114_REMOTE_SIGNOUT_UNCONFIRMED' } })
        }
      }
      publish()
      return status()
    },

    close() {
      controller.pause()
      connection.close()
      connection.forget()
      become({ localAccount: undefined })
    },

    async refreshContext() {
      await companies.refresh()
      // The service has answered: what an earlier run has failed with is over, and nobody shall wait for it.
      become({ failure: undefined })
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
      become({ failure: undefined })
      return goOn('workspace')
    },

    async personalBindings() {
      if (!isLive || accountId() === undefined) throw failed('ACCOUNT114_FORBIDDEN')
      return links.read()
    },
  }
  return controller
}
