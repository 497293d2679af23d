import type { Host } from '../host/host.ts'
import { AUTHORIZATION } from './google.ts'

/** Opens Google's sign-in in the user's browser, and no other address. */
export const openGoogle =
  (host: Host) =>
  async (address: string): Promise<void> => {
    const { origin, pathname } = new URL(address)
    if (origin + pathname !== AUTHORIZATION) throw new Error('Google sign-in destination refused.')
    await host.openAddress(address)
  }
