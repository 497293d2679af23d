import type { BusinessProfile } from '../shared/installation.ts'
import type { BootState } from '../shared/state.ts'

/** What the locked screen may know of the businesses: nothing of where they lie or whose they are. */
export const choices = (profiles: readonly BusinessProfile[]): BootState['businesses'] =>
  profiles.map(({ id, label, status = 'active', vaultCreated = false }) => ({ id, label, status, vaultCreated }))
