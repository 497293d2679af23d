import { existsSync } from 'node:fs'
import type { Main } from '../../contract.ts'
import { fields, text } from '../../records/helpers.ts'
import { isOwner } from '../../records/users/users.ts'
import type { BusinessProfile, Metadata } from '../../shared/installation.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { refusal } from '../../shared/refusal.ts'
import type { BootState } from '../../shared/state.ts'
import * as profiles from '../../vault/profiles.ts'
import { requireAvailable } from '../../vault/storage-folder.ts'
import { changeMeta } from '../saving/metadata.ts'
import { type ProcessState, vault } from '../process.ts'
import { isWorking } from './gates.ts'

interface Shell {
  lock(): void
  bootState(): BootState
}

/** Nobody's work is put away for a business that can't be opened now. */
function requireAtHand(profile: BusinessProfile) {
  try {
    requireAvailable(profile)
  } catch {
    throw refusal(
      'The drive with “{name}” is not connected, so this business stays open. Connect the drive and try again. If the drive is lost, lock this business and choose the other one there: you can restore a backup of it.',
      { name: profile.label },
    )
  }
}

/** The businesses of this installation, of which one at a time is open. */
export function businessHandlers(main: Main, state: ProcessState, { lock, bootState }: Shell) {
  /** Neither may a business be put away while somebody works in it. */
  function requireIdle() {
    if (state.unlocking || isWorking(state, 1)) throw refusal('Wait for the current operation to finish.')
  }

  /** Unless the choice can be saved, everything stays open. */
  function show(choose: (meta: Metadata) => BusinessProfile): BootState {
    changeMeta(state, meta => {
      meta.activeBusinessId = choose(meta).id
    })
    lock()
    return bootState()
  }

  /** Nobody has begun yet: there is no Owner who could be asked. */
  function isFresh(): boolean {
    const [first, ...others] = state.meta.profiles
    return first?.id === 'legacy' && !others.length && !first.vaultCreated && !existsSync(vault(state))
  }

  /** Whoever began without a name, or brought a business back, finds it under the name that its invoices have. */
  main.onOpen(() => {
    const { profile, records } = main
    const name = text(records.company.name, 80)
    if (state.metadataFault || !name || !profiles.isNameless(profile)) return
    if (!profiles.isLabelTaken(state.meta.profiles, name, profile.id)) main.changeMetadata(() => (profile.label = name))
  })

  return {
    'business-create'(input) {
      requireIdle()
      if (state.metadataFault) throw state.metadataFault
      if (!isFresh()) {
        main.requireOpen()
        if (!isOwner(main.user)) throw refusal('Only the business Owner can create another local business.')
      }
      const { label, businessType } = typeof input === 'string' ? { label: input } : fields(input)
      return show(meta =>
        Object.assign(profiles.add(meta, state.folder, label), { businessType: businessType === 'sole' ? 'sole' : 'limited' }),
      )
    },

    'business-rename'(input) {
      main.requireOpen()
      const { profile } = main
      const label = text(text(input, 80))
      if (!label) throw refusal('Enter a business label.')
      if (profiles.isLabelTaken(state.meta.profiles, label, profile.id)) throw refusal('This label is already used.')
      main.changeMetadata(() => {
        profile.label = label
      })
      return main.publicState()
    },

    'business-switch'(id) {
      requireIdle()
      const profile = state.meta.profiles.find(profile => profile.id === id)
      if (!profile) throw refusal('Business not found.')
      if (state.session) requireAtHand(profile)
      return show(() => profile)
    },
  } satisfies Partial<Handlers>
}
