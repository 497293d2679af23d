// The one place where the program gets its account from. It is made at the first use, for the service that this release works with, and
// bound there to everything else: the window, the open business, and what may be opened.

import { join as path } from 'node:path'
import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { openGoogle } from '../google/browser.ts'
import { isOffline, openUser, requireConnections } from '../google/gate.ts'
import type { Accounts } from '../google/join.ts'
import { osProtection } from '../google/protection.ts'
import { createStore, STORES } from '../google/store.ts'
import type { Host } from '../host/host.ts'
import type { Request } from '../https/call.ts'
import type { CloudAccountStatus } from '../shared/cloud.ts'
import { codedRefusal } from '../shared/refusal.ts'
import type { Companies, CompanyOpening, DataRequest, Reply } from './account.ts'
import { type Controller, type ControllerOptions, createController } from './controller.ts'
import { createTransport } from './transport.ts'

/** With which service the running program works. */
export interface AccountService {
  environment: 'live' | 'test'
  /** Whether the live one is offered. */
  cloudWorkspaces: boolean
  /** Its name on the network. */
  host: string
  /** A test server that stands in for it. */
  sandbox?: { kind: 'local' | 'staging'; request: Request } | undefined
}

export interface EntryOptions extends Accounts {
  carrier: Carrier
  service(): AccountService
  companies: Companies
}

export type Entry = ReturnType<typeof createEntry>

export const unavailable = () =>
  codedRefusal('ACCOUNT114_LIVE_CLOUD_UNAVAILABLE', 'Live cloud access is not available in this release. Local records were kept.')

export function createEntry(main: Main, host: Host, handed: EntryOptions, more: Partial<ControllerOptions> = {}) {
  const { carrier, companies } = handed
  let current: Controller | undefined
  let restored: Promise<unknown> | undefined

  const openCompany = () => (openUser(main) ? main.records.cloud114 : undefined)
  const isLive = () => handed.service().environment === 'live'

  /** Refuses where this release has no such account, or the open company belongs to another service. */
  function requireOffered() {
    const { environment, cloudWorkspaces } = handed.service()
    const company = openCompany()
    if (environment === 'live' && (!cloudWorkspaces || (company && company.environment !== 'live'))) throw unavailable()
  }

  const profileOf = (id: string | undefined) => main.metadata.profiles.find(profile => profile.id === id)
  const syncs = (id: string) => {
    const profile = profileOf(id)
    return profile !== undefined && profile.syncMode !== 'local'
  }

  /** Records leave this computer only for a company that shall be the same everywhere, and originals come only with its records. */
  function mayTransfer(asked: DataRequest): boolean {
    const { route, parentRoute, company, profileId, accountId } = asked
    if (profileId !== undefined) return syncs(profileId) || companies.isPublishing(asked)
    if (!isLive()) return true
    if (route === 'storage-summary') return company === undefined && accountId === current?.status().account?.id
    return route === 'pull' || (route === 'storage-download' && parentRoute === 'pull') || companies.isPublishing(asked)
  }

  async function openCached(opening: CompanyOpening, controller: Controller): Promise<boolean> {
    const binding = (await controller.bindings()).find(
      ({ accountId, company, environment }) =>
        accountId === opening.accountId && company === opening.company.id && (!isLive() || environment === 'live'),
    )
    if (profileOf(binding?.profileId)?.syncMode !== 'local') return false
    await main.transaction(() => companies.open(opening, controller))
    return true
  }

  /** A business opens for one account. Where another one is signed in, it closes. */
  function protectPersonal({ account }: CloudAccountStatus) {
    const bound = handed.boundAccount?.accountId
    if (bound === undefined || !account || account.id === bound) return
    const lock = async () => {
      const now = current?.status().account
      if (handed.boundAccount?.accountId === bound && now && now.id !== bound) await carrier.lock()
    }
    // It may be a transaction that has led here.
    main.transaction(lock, { defer: true }).catch(() => {})
  }

  function create(): Controller {
    const { host: name, sandbox } = handed.service()
    const live = isLive()
    const protection = osProtection(host.protectedStrings, host.platform)
    const store =
      (live && handed.accountStore) ||
      createStore({ directory: path(host.folders.userData, live ? STORES.cloud : STORES.testCloud), protection })
    const controller: Controller = createController({
      store,
      isLive: live,
      createTransport: installationKey =>
        createTransport({
          host: name,
          installationKey,
          offline: () => isOffline(main),
          service: live ? 'live-cloud' : 'legacy',
          request: sandbox?.request,
          stagingInvoiceMail: sandbox?.kind === 'staging',
          stagingProviderReview: sandbox?.kind === 'staging',
        }),
      offline: () => isOffline(main),
      isWorkspaceOpen: () => openUser(main) !== undefined,
      chosenBusiness: () => main.metadata.activeBusinessId,
      openCompanyLink: openCompany,
      language: () => main.language,
      openBrowser: openGoogle(host),
      onReturnToApp: () => main.toFront(),
      mayTransfer,
      originals: companies,
      openCachedCompany: opening => openCached(opening, controller),
      openCompany: (opening: CompanyOpening, pulled: Reply) => main.transaction(() => companies.open(opening, controller, pulled)),
      ...(live && {
        openPersonalWorkspace: async (input, account) => {
          const { personalBusinesses } = handed
          if (!personalBusinesses) throw codedRefusal('GOOGLE_LOCAL_PROFILE_UNAVAILABLE')
          await main.transaction(() => personalBusinesses.open(input, account))
        },
      }),
      changed(status) {
        if (controller !== current) return
        if (live) protectPersonal(status)
        if (openUser(main)) main.notify('state-changed')
        main.notify('google-start-changed', status)
      },
      ...more,
    })
    return controller
  }

  main.onLock(({ staysSignedIn }) => {
    if (!staysSignedIn) current?.pause()
  })
  main.onNetwork(now => {
    if (now !== 'offline' || !current) return
    current.pause()
    // A page may still show that somebody is signing in.
    main.notify('google-start-changed', current.status())
  })

  return {
    requireOffered,
    /** Whether this release has an account for the open business. A copy on a drive has none: there only the password counts. */
    isOffered() {
      try {
        requireOffered()
        return main.workspace.mode !== 'usb'
      } catch {
        return false
      }
    },
    isLive,
    /** As it is now, for whoever must not wait; none before its first use. */
    get status(): CloudAccountStatus | null {
      return current?.status() ?? null
    },
    /** Whoever held it before may find that it isn't the account any more. */
    isCurrent: (controller: Controller) => controller === current,
    /** `manages`: somebody wants to do something with it, and not the program with the company that is open. */
    async account({ manages = true } = {}): Promise<Controller> {
      requireOffered()
      if (manages) requireConnections(main)
      const controller = (current ??= create())
      restored ??= controller.restore()
      try {
        await restored
      } catch (error) {
        // The store may be held by another program for a moment.
        restored = undefined
        throw error
      }
      return controller
    },
    /** Its keys were taken out of the store: the next use begins with what is left there. */
    forget() {
      current?.close()
      current = undefined
      restored = undefined
    },
  }
}
