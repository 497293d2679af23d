import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import { osProtection } from '../google/protection.ts'
import type { Host } from '../host/host.ts'
import { isPackaged } from '../program-folder.ts'
import { deletionHandlers } from './operations.ts'

export function join(main: Main, host: Host, { carrier }: { carrier: Carrier }) {
  const hasCopies = isPackaged && host.platform === 'win32' && main.workspace.mode !== 'usb'
  return deletionHandlers(main, host, carrier, hasCopies ? { protection: osProtection(host.protectedStrings) } : undefined)
}
