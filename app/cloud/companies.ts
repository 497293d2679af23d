// Cloud companies on this computer, joined: the copy that opens, the sync of the open one, and its storage.

import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { openUser } from '../google/gate.ts'
import { fromBase64 } from '../records/values.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { open } from '../vault/originals/container.ts'
import { isContainer } from '../vault/originals/database.ts'
import { realPlace } from '../vault/originals/plain-path.ts'
import * as profiles from '../vault/profiles.ts'
import type { CloudAccount, Companies } from './account.ts'
import { createCache } from './cache.ts'
import { createKeepCopy, requireOwnPlace } from './kept-copies.ts'
import { createPublication } from './publication.ts'
import { storageOperations } from './storage-operations.ts'
import type { BusinessSnapshot } from './sync-types.ts'
import { createTransfers } from './transfers.ts'
import { createWorkspace, type TeamAccess, type Workspace } from './workspace.ts'

export interface CompaniesOptions {
  main: Main
  carrier: Carrier
  /** The user data folder. */
  userData: string
  isLive(): boolean
  /** The service is the maker's own test server. */
  isStaging?(): boolean
  /** Refuses where this release has no account for the open business. */
  requireOffered(): void
  account(): Promise<CloudAccount>
  team: TeamAccess
}

export interface Joined extends Pick<Workspace, 'isNewest' | 'engineStatus' | 'claimLetter'> {
  companies: Companies
  handlers: Partial<Handlers>
}

export function createCompanies(options: CompaniesOptions): Joined {
  const { main, carrier, userData, isLive } = options
  const keepCopy = createKeepCopy(main, carrier)

  /** Otherwise a company that opens would fetch each time what lies here. */
  async function closedStore(company: unknown) {
    const account = await options.account()
    const id = account.status().account?.id
    const binding = (await account.bindings()).find(other => other.accountId === id && other.company === company)
    const key = binding && fromBase64(binding.key, 32)
    if (!key) return undefined
    try {
      const file = profiles.file(main.metadata, userData, binding.profileId)
      requireOwnPlace(file)
      return isContainer(file) ? open(realPlace(file), key, carrier.rules, { readOnly: true }) : undefined
    } catch {
      // What is wrong with it is said when it opens.
      return undefined
    } finally {
      key.fill(0)
    }
  }
  const transfers = createTransfers({ userData, isLive, carrier, closedStore })
  const workspace = createWorkspace({ ...options, transfers, keepCopy })
  const openCompany = createCache({ main, carrier, transfers, keepCopy, root: userData, isLive })
  const { startSync, syncs, isNewest, engineStatus, claimLetter } = workspace
  const { isPublishing, ...publishing } = createPublication(main, carrier, { ...options, transfers, keepCopy, startSync })

  return {
    isNewest,
    engineStatus,
    claimLetter,
    companies: {
      isPublishing,
      fetchOriginals: transfers.fetchOriginals,
      release: transfers.release,
      async open(opening, controller, pulled) {
        // Nobody has asked for it: the work that is open stays.
        if (opening.automatic && openUser(main)) return
        await openCompany(opening, controller, pulled)
        await startSync(controller, opening.company)
        const { fields } = (pulled?.['snapshot'] ?? {}) as Partial<BusinessSnapshot>
        if (fields) workspace.has(fields)
        main.notify('google-start-changed', { ...controller.status(), opened: true, nextAction: 'workspace' })
      },
      startSync,
      syncs,
    },
    handlers: { ...workspace.handlers, ...publishing, ...storageOperations({ ...options, workspace, keepCopy }) },
  }
}
