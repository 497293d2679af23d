import manifest from '../../package.json' with { type: 'json' }
import type { WorkspaceState } from '../shared/state.ts'

/** The program's version. */
export const { version } = manifest

/** How this release calls itself in the window's title. */
export const releaseLabel = version

/** Which account service the packaged program works with, and whether companies may be kept there. */
export const release: { environment: 'live' | 'test'; cloudWorkspaces: boolean } = { environment: 'live', cloudWorkspaces: false }

/** Whether new businesses get a store of originals, and older ones are offered the move into one. */
export const keepsOriginals = true

/** Whether people are offered to log in with Google. */
export const googleWelcome = ({ mode }: WorkspaceState) => mode !== 'usb' && (release.environment !== 'live' || release.cloudWorkspaces)
