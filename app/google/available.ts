import type { Host } from '../host/host.ts'
import { hasClient } from './client.ts'
import { osProtection } from './protection.ts'

/** Whether anything of Google can work here. */
export const accountsAvailable = ({ protectedStrings, platform }: Host): boolean =>
  osProtection(protectedStrings, platform).available() && hasClient()
