import { existsSync } from 'node:fs'
import type { Main } from '../contract.ts'
import { fields, text } from '../records/helpers.ts'
import { isOwner } from '../records/users.ts'
import type { BusinessProfile } from '../shared/installation.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import type { BootState } from '../shared/state.ts'
import * as profiles from '../vault/profiles.ts'
import { saveMeta } from './metadata.ts'
import { currentUser, type ProcessState, vault } from './process.ts'

interface Shell {
  lock(): void
  bootState(): BootState
}

/** The businesses of this installation, of which one at a time is open. */
export function businessHandlers(main: Main, state: ProcessState, { lock, bootState }: Shell) {
  /** Neither may a business be put away while somebody works in it. */
  function requireIdle() {
    // here: an e-mail that is being sent
    if (state.unlocking || state.pendingOperations > 1) throw refusal('Wait for the current operation to finish.')
  }

  function show({ id }: BusinessProfile): BootState {
    lock()
    state.meta.activeBusinessId = id
    saveMeta(state)
    return bootState()
  }

  /** Nobody has begun yet: there is no Owner who could be asked. */
  function isFresh(): boolean {
    const [first, ...others] = state.meta.profiles
    return first?.id === 'legacy' && !others.length && !first.vaultCreated && !existsSync(vault(state))
  }

  return {
    'business-create'(input) {
      requireIdle()
      if (state.metadataFault) throw state.metadataFault
      if (!isFresh()) {
        main.requireOpen()
        if (!isOwner(currentUser(state))) throw refusal('Only the business Owner can create another local business.')
      }
      const { label, businessType } = typeof input === 'string' ? { label: input } : fields(input)
      const profile = profiles.add(state.meta, state.folder, label)
      profile.businessType = businessType === 'sole' ? 'sole' : 'limited'
      return show(profile)
    },

    'business-rename'(input) {
      main.requireOpen()
      const { profile } = main
      const label = text(text(input, 80))
      if (!label) throw refusal('Enter a business label.')
      if (profiles.isLabelTaken(state.meta.profiles, label, profile.id)) throw refusal('This label is already used.')
      const before = profile.label
      profile.label = label
      try {
        main.saveMetadata()
      } catch (error) {
        profile.label = before
        throw error
      }
      return main.publicState()
    },

    'business-switch'(id) {
      requireIdle()
      const profile = state.meta.profiles.find(profile => profile.id === id)
      if (!profile) throw refusal('Business not found.')
      // here: a dedicated folder must be there and belong to this business
      return show(profile)
    },
  } satisfies Partial<Handlers>
}
