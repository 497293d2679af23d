import type { CloudAccountStatus } from '../../shared/cloud.ts'
import type { PublicState } from '../../shared/state.ts'

/** Whether this release keeps companies at the account service. Otherwise nothing of the cloud is shown, in the help neither. */
export const cloudOffered = (state: Pick<PublicState, 'googleWelcome'> | null): boolean => state?.googleWelcome === true

/** The Google account that is signed in, as far as the open business knows. */
export const accountId = (state: Pick<PublicState, 'cloudAccount'>): string | undefined => state.cloudAccount?.account?.id

/** How that account stands with the service, for those who may know whose it is. */
export const accountStatus = ({ cloudAccount }: Pick<PublicState, 'cloudAccount'>): CloudAccountStatus | undefined =>
  cloudAccount && 'version' in cloudAccount ? cloudAccount : undefined
