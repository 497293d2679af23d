import { join } from 'node:path'
import manifest from '../../package.json' with { type: 'json' }
import type { AccountService } from '../cloud/entry.ts'
import { load } from '../updates/feed.ts'
import type { ProcessState } from './process.ts'

/** The program's version. */
export const { version } = manifest

/** How this release calls itself in the window's title. */
export const releaseLabel = version

/** Where accounts and cloud companies are kept, and the maker's test server that can stand in for it. */
export const accountService = 'account.zrnpane.example'
export const stagingService = 'staging.zrnpane.example'

/** Which environment of the account service the packaged program works with, and whether companies may be kept there. */
export const release: { environment: 'live' | 'test'; cloudWorkspaces: boolean } = { environment: 'live', cloudWorkspaces: false }

/** What `release` says of the running program. With the live environment no test server can be meant. */
export function releaseFor({ sandbox }: Pick<ProcessState, 'sandbox'>): typeof release {
  if (sandbox && release.environment === 'live')
    throw new Error('This test build is set to the live service. Build it for the test service.')
  return release
}

/** The account service as the running program reaches it. */
export const serviceFor = (state: Pick<ProcessState, 'sandbox'>): AccountService => ({
  ...releaseFor(state),
  host: accountService,
  sandbox: state.sandbox,
})

/** Where the maker tells of new versions; empty where this release may not say so by itself. */
export const publisher = ({ workspace }: Pick<ProcessState, 'workspace'>): string =>
  load({ directory: join(import.meta.dirname, '..'), appVersion: version, portable: workspace.mode === 'usb' })

/** Whether new businesses get a store of originals, and older ones are offered the move into one. */
export const keepsOriginals = true

/** Whether people are offered to log in with Google. */
export function googleWelcome(state: ProcessState): boolean {
  const { environment, cloudWorkspaces } = releaseFor(state)
  return !state.mini && state.workspace.accountsAvailable && (environment !== 'live' || cloudWorkspaces)
}
