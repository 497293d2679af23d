import type { Main } from './contract.ts'
import type { Host } from './host/host.ts'
import { refusal } from './shared/refusal.ts'

/** Opens instructions on the internet, in the user's browser. */
export async function openInstructions({ records }: Main, host: Host, address: string): Promise<true> {
  if (records.preferences.offline) throw refusal('Turn off Offline mode to open online instructions.', 'INSTRUCTIONS_OFFLINE')
  await host.openAddress(address)
  return true
}
