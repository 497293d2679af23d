import { setTimeout as wait } from 'node:timers/promises'
import type { Main } from '../contract.ts'
import { failed } from '../google/diagnostics.ts'
import { isPersonal } from '../google/bound-account.ts'
import { openUser } from '../google/gate.ts'
import { journeyIn } from '../google/journey.ts'
import type { Host } from '../host/host.ts'
import { fields } from '../records/helpers.ts'
import { isOwner } from '../records/users/users.ts'
import type { CloudAccountStatus } from '../shared/cloud.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { SyncedOldInvoices } from '../old-invoices/operations.ts'
import type { Reply } from './account.ts'
import { createCompanies } from './companies.ts'
import type { ControllerOptions } from './controller.ts'
import { createEntry, type EntryOptions, unavailable } from './entry.ts'
import { companiesIn, isId } from './replies.ts'
import { requireOldInvoices } from './support.ts'
import { createGrant, permits, requireTeam, type TeamContext } from './team.ts'
import { codeIn, teamRequests } from './team-requests.ts'

const PATIENCE = 5000

export function join(
  main: Main,
  host: Host,
  handed: Omit<EntryOptions, 'companies'> & SyncedOldInvoices,
  { joinCompanies = createCompanies, ...more }: Partial<ControllerOptions & { joinCompanies: typeof createCompanies }> = {},
) {
  const { companies, handlers, isNewest, engineStatus, claimLetter } = joinCompanies({
    main,
    carrier: handed.carrier,
    userData: host.folders.userData,
    isLive: () => entry.isLive(),
    isStaging: () => handed.service().sandbox?.kind === 'staging',
    requireOffered: () => entry.requireOffered(),
    account: () => entry.account({ manages: false }),
    team: { isRequired: () => needsGrant(), refresh: () => grant.refresh() },
  })
  const entry = createEntry(main, host, Object.assign(handed, { companies }), more)
  Object.assign(handed, {
    engineStatus,
    // A release that has no account for the company never reaches its other computers.
    claimLetter: async (id: string) => !entry.isOffered() || claimLetter(id),
  })
  handed.signedIn = async () => {
    if (!entry.isLive()) throw unavailable()
    return entry.account()
  }
  handed.forgetAccount = entry.forget

  const company = () => (openUser(main) ? main.records.cloud114 : undefined)
  /** The open company belongs to whoever is signed in, as far as anybody knows right now. */
  const connected = (): CloudAccountStatus | undefined => {
    const { status } = entry
    const link = company()
    return status?.cloudSync && link && status.account?.id === link.accountId && entry.isOffered() ? status : undefined
  }
  main.share('cloudAccount', () => entry.status)
  main.share('cloudSync', () => company() !== undefined && entry.isOffered() && (!entry.isLive() || entry.status?.cloudSync === true))

  /** What the service says to whoever the open company belongs to. `manages`: and that has to be whoever sits here. */
  async function ownContext({ check = () => {}, manages = true } = {}): Promise<Reply> {
    const account = await entry.account({ manages })
    const reply = await account.rpc('context', {}, { check })
    const { accountId, company: id } = company() ?? {}
    const role = isOwner(main.user) ? 'owner' : 'admin'
    const isTheirs = companiesIn(reply['companies']).some(other => other.id === id && (!manages || other.role === role))
    if (reply['accountId'] !== accountId || !isTheirs) throw refusal('Cloud access changed. Sign in again; local records were kept.')
    return reply
  }
  handed.requireOldInvoices = async check =>
    requireOldInvoices({ ...main.records, version: 2 }, await ownContext({ check, manages: false }))

  // ---- In place of a password

  main.identity({
    owns: () => company() !== undefined && entry.isOffered(),
    async confirm() {
      await ownContext()
    },
  })

  // ---- Admins of somebody else's company

  /** Differs after every opening and every lock. */
  let epoch = 0
  const count = () => (epoch += 1)
  main.onOpen(count)
  main.onLock(count)
  const needsGrant = () => company()?.teamOnlineRequired === true && openUser(main)?.role === 'Admin'

  function teamContext(): TeamContext | undefined {
    const status = needsGrant() && !main.records.preferences.offline ? connected() : undefined
    const { accountId, company: id } = company() ?? {}
    if (!status?.teamAccess || !accountId || !isId(id)) return undefined
    return { identity: JSON.stringify([epoch, accountId, id, main.user.id]), accountId, company: id }
  }
  const grant = createGrant({
    context: teamContext,
    installation: async () => (await entry.account()).installation(),
    changed: () => main.notify('state-changed'),
    ask: async id => (await entry.account()).rpc('team-access', { company: id }),
  })
  function teamStatus() {
    if (!entry.isLive() || connected()) return grant.status()
    const message = 'This saved team profile is not connected to the Live service. Your local records were kept.'
    return { allowed: false, kind: 'live-team-unavailable', message } as const
  }
  main.share('teamStatus', () => (needsGrant() ? teamStatus() : null))
  main.admit({
    isNewest: () => !entry.isOffered() || isNewest(),
    async renew(name) {
      const isDue = name !== 'public-state' && permits(name) && teamContext() && !grant.status().allowed
      // Where the service doesn't answer, whoever clicks is told so soon.
      if (isDue) await Promise.race([grant.refresh(), wait(PATIENCE, undefined, { ref: false })])
    },
    check(name, args) {
      if (needsGrant()) requireTeam(name, args, teamStatus())
    },
  })

  /** While a business is open, the next step is to work in it. */
  const shown = (status: CloudAccountStatus): CloudAccountStatus => (openUser(main) ? { ...status, nextAction: 'workspace' } : status)

  /** The open company goes on with its account. */
  async function continueSync(status: CloudAccountStatus) {
    const link = company()
    const found = status.companies.find(({ id }) => id === link?.company)
    if (!found || status.errorCode || status.account?.id !== link?.accountId || companies.syncs()) return
    const account = await entry.account()
    await main.transaction(async () => {
      if (company() === link && !companies.syncs()) await companies.startSync(account, found)
    })
  }

  return {
    ...handlers,
    'google-start-status': async () => shown((await entry.account()).status()),
    async 'google-start-sign-in'(choice) {
      const journey = journeyIn(choice)
      return (await entry.account()).begin(journey)
    },
    async 'google-start-resume'(choice) {
      const journey = journeyIn(choice)
      const status = await (await entry.account()).resume(journey)
      await continueSync(status)
      return status
    },
    async 'google-start-cancel'() {
      const account = await entry.account()
      account.pause()
      return account.status()
    },
    async 'google-start-sign-out'() {
      const status = await (await entry.account()).signOut()
      // Whoever has signed out doesn't leave open what the account has opened.
      await main.transaction(async () => {
        if (company() || (openUser(main) && isPersonal(main.records, main.profile))) await handed.carrier.lock()
      })
      return status
    },
    async 'cloud-company-choose'(choice) {
      const { company: id, confirmSwitch } = fields(choice)
      if (openUser(main) && confirmSwitch !== true) throw refusal('Confirm switching company. Save your work first.')
      if (!isId(id)) throw failed('ACCOUNT114_REQUEST')
      return (await entry.account()).choose(id)
    },
    async 'cloud-company-create'(input) {
      const { name, requestId } = fields(input)
      if (openUser(main)) throw refusal('Close the current workspace before creating a cloud company.')
      const isSound = typeof name === 'string' && name.trim() !== '' && name.trim().length <= 80 && isId(requestId)
      if (!isSound) throw failed('ACCOUNT114_REQUEST')
      return (await entry.account()).createCompany(name.trim(), requestId)
    },
    'company-team': teamRequests(main, entry, grant.refresh),
    async 'company-access-request'() {
      if (entry.isLive()) {
        throw codedRefusal('ACCOUNT114_LIVE_CLOUD_UNAVAILABLE', 'Use the Live team access request in this release.')
      }
      return codeIn(await (await entry.account()).rpc('access-request'))
    },
  } satisfies Partial<Handlers>
}
